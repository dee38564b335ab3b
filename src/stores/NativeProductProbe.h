#pragma once

#include "stores/StoreHandle.h"

// Functions for other programs to find applications that an installer of their own has put on the
// machine, by what their bundles say.

#ifdef __cplusplus
extern "C" {
#endif

// An application that `nrGetNative_InstallState` looks for, and what it has found.
typedef struct {
  const char* bundleIdentifier;
  // The beginning of the wanted version: "1" finds "1.5" and "10.0". An empty text accepts any.
  const char* version;
  // An extension such as "txt": then only an application that opens such documents is found. Null
  // or an empty text for any application.
  const char* documentExtension;

  // Whether the application was found. If not, `installFolder` and `bundlePath` are empty.
  bool isInstalled;
  // The path of the folder that holds the bundle.
  char installFolder[1024];
  char bundlePath[1024];
} NativeProductInfo;

// Looks for an application with the record's identifier and version, and fills in whether it is
// installed, and where. With a `documentExtension`, looks at all applications that open such
// documents. Without one, looks only at the first application with the identifier, even if another
// one has the right version. Returns 1 when the identifier or the version is null, and 0 otherwise,
// even if nothing was found.
PANEL_EXPORT int nrGetNative_InstallState(NativeProductInfo* product);

// Reads the texts in the "Info.plist" of an application bundle, by their keys. `info` points to a
// std::map<std::string, std::string>, to which they are added; what it has already stays. The key
// "ApplicationBundlePath" gives the bundle's path. Returns false when there is no "Info.plist" that
// can be read.
PANEL_EXPORT bool nrGetApplicationInfo(const char* bundlePath, void* info);

#ifdef __cplusplus
}
#endif
