#pragma once

#include "stores/StoreHandle.h"

// Where an installed payload is now. People move applications, rename them and throw them away, and
// what the payload store says about their place is only true for the day of the install.

#ifdef __cplusplus
extern "C" {
#endif

// States: 0 not installed; 1 where the store says; 2 elsewhere; 3 installed, but lost. The folder
// is null when there is none, and for a payload that isn't installed it stays as it is.
PANEL_EXPORT int pdbGetInstalledPayloadState(StoreSession* session, const char* payloadID,
                                             int* state, const char** folder);
// Takes the payload for installed. With `update`, the store learns where a moved one is now, unless
// another program records a place meanwhile: then the answer is 14.
PANEL_EXPORT int pdbGetSetInstalledPayloadState(StoreSession* session, const char* payloadID,
                                                int* state, const char** folder, bool update);

// The path of the program or bundle to start. `size` is the buffer's size and becomes the path's
// length, without the NUL; a path that is too long is cut. Without a buffer only the length is
// told. Answers 8 when no path is found.
PANEL_EXPORT int pdbGetAppLaunchPath(const char* payloadID, char* buffer, unsigned* size);

#ifdef __cplusplus
}
#endif
