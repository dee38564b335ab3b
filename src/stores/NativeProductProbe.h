#pragma once

#include "stores/StoreHandle.h"

// Finds applications that an installer of their own put on the machine, by what their bundles say.

#ifdef __cplusplus
extern "C" {
#endif

typedef struct {
  // What to look for. With a document extension such as "txt", only applications that open such
  // documents count; it may be null. The bundle's version has to begin with the given one.
  const char* bundleIdentifier;
  const char* version;
  const char* documentExtension;

  // What was found. The folder is the one that the bundle lies in.
  bool isInstalled;
  char installFolder[1024];
  char bundlePath[1024];
} NativeProductInfo;

// Answers 1 when the identifier or the version is missing, else 0.
PANEL_EXPORT int nrGetNative_InstallState(NativeProductInfo* product);

// Adds the texts of the bundle's information list, and its path as "ApplicationBundlePath", to a
// std::map<std::string, std::string>. What the map holds already stays.
PANEL_EXPORT bool nrGetApplicationInfo(const char* bundlePath, void* info);

#ifdef __cplusplus
}
#endif
