// Operations that are declared, and that the linker asks for, before they are written. Each logs
// its name and ends the process.

// The headers through which the rooms meet.
#include "core/base/NotificationNames.h"
