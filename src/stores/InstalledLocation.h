#pragma once

#include "stores/StoreHandle.h"

// Functions for other programs to find an installed payload. People move applications, rename them
// and throw them away, and the payload store only knows where a payload was installed.

#ifdef __cplusplus
extern "C" {
#endif

// Tells where an installed payload is now. Returns a `StoreResult`. `state` becomes:
//
//   0 when the payload isn't installed, or no folder is stored for it. Then don't use `folder`
//   1 when it is in the folder that the payload store names
//   2 when it has moved to another folder
//   3 when it can't be found. Then `folder` may be an old one, or null
//
// In the state 2, `folder` is the new folder. It is null when that isn't known, since an installer
// has stored an empty text to find the payload by ("KeyFolderAlias").
//
// The state 1 doesn't always mean that the folder exists: for some payloads nothing is stored by
// which that could be checked. The session owns the folder's path.
PANEL_EXPORT int pdbGetInstalledPayloadState(StoreSession* session, const char* payloadID,
                                             int* state, const char** folder);
// Tells where a payload is now, as `pdbGetInstalledPayloadState` does, with two differences: the
// payload needn't be installed according to the payload store. And with `update`, the new folder of
// a payload that has moved is also stored. `state` becomes:
//
//   0 when no folder is stored for the payload. Then `folder` becomes null
//   1 when it is in the folder that the payload store names
//   2 when it has moved to another folder
//   3 when it can't be found. Then `folder` may be an old one, or null
//
// In the state 2, `folder` is the new folder. It is null when that isn't known, since an installer
// has stored an empty text to find the payload by ("KeyFolderAlias").
//
// The state 1 doesn't always mean that the folder exists: for some payloads nothing is stored by
// which that could be checked. The session owns the folder's path.
//
// Returns a `StoreResult`, such as NOT_FOUND (8) when no folder is stored. With `update` it is BUSY
// (14) when another program has stored a folder meanwhile, which then stays.
PANEL_EXPORT int pdbGetSetInstalledPayloadState(StoreSession* session, const char* payloadID,
                                                int* state, const char** folder, bool update);

// Finds the path that starts the payload's application: that of a program or of an application
// bundle. There may be nothing at the path any more. `size` is the buffer's size, and becomes the
// length of the path without the NUL. A path that is too long is cut; without a buffer only its
// length is told. Returns a `StoreResult`, such as NOT_FOUND (8) when there is no such path.
PANEL_EXPORT int pdbGetAppLaunchPath(const char* payloadID, char* buffer, unsigned* size);

#ifdef __cplusplus
}
#endif
