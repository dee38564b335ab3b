#pragma once

#include "stores/StoreHandle.h"

// Functions for other programs to find an installed payload. People move applications, rename them
// and throw them away, and the payload store only knows where a payload was installed.

#ifdef __cplusplus
extern "C" {
#endif

// Tells where a payload is now. `state` becomes 0 when it isn't installed, 1 when it is in the
// folder that the store names, 2 when it has moved, and 3 when it is installed but can't be found.
// `folder` becomes null when none is known, and doesn't change for a payload that isn't installed.
PANEL_EXPORT int pdbGetInstalledPayloadState(StoreSession* session, const char* payloadID,
                                             int* state, const char** folder);
// Tells where a payload is now, as `pdbGetInstalledPayloadState` does, but without asking the store
// whether it is installed. With `update`, the store learns the new folder of one that has moved. If
// another program has stored a folder meanwhile, that stays, and the result is BUSY (14).
PANEL_EXPORT int pdbGetSetInstalledPayloadState(StoreSession* session, const char* payloadID,
                                                int* state, const char** folder, bool update);

// Finds the program or bundle that starts the payload's application. `size` is the buffer's size,
// and becomes the length of the path without the NUL. A path that is too long is cut; without a
// buffer only the length is told. Returns NOT_FOUND (8) when there is no such path.
PANEL_EXPORT int pdbGetAppLaunchPath(const char* payloadID, char* buffer, unsigned* size);

#ifdef __cplusplus
}
#endif
