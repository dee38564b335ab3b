#pragma once

#include "stores/StoreHandle.h"

// Functions for other programs to find applications that an installer of their own has put on the
// machine, by what their bundles say.

#ifdef __cplusplus
extern "C" {
#endif

// An application to look for and, after the search, what was found.
typedef struct {
  const char* bundleIdentifier;
  // The beginning of the wanted version. An empty text accepts any.
  const char* version;
  // An extension such as "txt": then only applications that open such documents count. May be null.
  const char* documentExtension;

  // Whether the application was found. The texts after it are empty if it wasn't.
  bool isInstalled;
  // The path of the folder that holds the bundle.
  char installFolder[1024];
  char bundlePath[1024];
} NativeProductInfo;

// Looks for the application, and fills in what was found. Returns 1 when the identifier or the
// version is null, and 0 otherwise, even if nothing was found.
PANEL_EXPORT int nrGetNative_InstallState(NativeProductInfo* product);

// Adds the texts of the bundle's "Info.plist" to `info`, which is a std::map<std::string,
// std::string>, and the bundle's path under the key "ApplicationBundlePath". What the map has
// already stays. Returns false when the path is no bundle.
PANEL_EXPORT bool nrGetApplicationInfo(const char* bundlePath, void* info);

#ifdef __cplusplus
}
#endif
