#pragma once

#include "stores/StoreHandle.h"

// Functions for other programs to find an installed payload. People move applications, rename them
// and throw them away, and the payload store only knows where a payload was installed.

#ifdef __cplusplus
extern "C" {
#endif

// Finds out where an installed payload is now. `state` becomes:
//
//   0 when the payload isn't installed, or no folder is stored for it
//   1 when it is still in the folder that is stored for it, as far as that can be checked
//   2 when it has moved to another folder
//   3 when it can't be found
//
// Use `folder` only in the states 1 and 2. In the state 2 it is null when the new folder isn't
// known. The session owns the path.
//
// Returns a `StoreResult`. Go by `state`: in the states 0 and 3, the result may be OK or NOT_FOUND
// (8).
PANEL_EXPORT int pdbGetInstalledPayloadState(StoreSession* session, const char* payloadID,
                                             int* state, const char** folder);
// Finds out where the folder of a payload is now, whether or not the payload is installed. `state`
// says what has become of the folder:
//
//   0 when none is stored for the payload
//   1 when it is still at the stored path, as far as that can be checked
//   2 when it has moved to the path `folder`
//   3 when it can't be found. The state 2 with a null as `folder` means the same
//
// Use `folder` only in the states 1 and 2. The session owns the path. With `update`, also stores
// the new path; the caller has to commit that.
//
// Returns a `StoreResult`. An OK doesn't mean that the folder was found.
PANEL_EXPORT int pdbGetSetInstalledPayloadState(StoreSession* session, const char* payloadID,
                                                int* state, const char** folder, bool update);

// Finds the path that starts the payload's application: that of a program or of an application
// bundle. There may be nothing at the path any more. Returns a `StoreResult`, such as NOT_FOUND (8)
// when there is no such path.
//
// `size` is the buffer's size, and becomes the length of the whole path, without the NUL. If the
// buffer is too small, it gets the beginning of the path, and the result is OK all the same. A null
// as `buffer` only asks for the length.
PANEL_EXPORT int pdbGetAppLaunchPath(const char* payloadID, char* buffer, unsigned* size);

#ifdef __cplusplus
}
#endif
