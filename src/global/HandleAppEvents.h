#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Knows the end of the application, the sign-in and the sign-out, and does nothing for them.
class HandleAppEvents : public BaseCommand {
 public:
  HandleAppEvents() {
    addCommandNameToMap(notifications::HandleAppEvents::APP_SHUTTING_DOWN_SIGNAL, 0);
    addCommandNameToMap(notifications::HandleAppEvents::APP_SIGN_IN_SIGNAL, 1);
    addCommandNameToMap(notifications::HandleAppEvents::APP_SIGN_OUT_SIGNAL, 2);
  }
};

}  // namespace velto::ProductsPanel
