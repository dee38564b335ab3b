/*
 * Finds applications by the information in their bundles. `nrGetNative_InstallState` empties the
 * results in the record, then `find` goes through the bundles from `candidatesFor` and takes the
 * first one that `isWanted` accepts. `nrGetApplicationInfo` searches for nothing and reads just
 * the bundle it is given.
 */
#include "stores/NativeProductProbe.h"

#include <map>
#include <string>
#include <vector>

#include "platform/AliasRecord.h"
#include "platform/Bundles.h"
#include "stores/StoreFiles.h"
#include "stores/StoreSession.h"

using namespace velto::ProductsPanel;

namespace {

using ApplicationInfo = std::map<std::string, std::string>;

template <std::size_t size>
void copyCut(const std::string& text, char (&out)[size]) {
  // `copy` writes at most `size - 1` bytes and returns their number, so the terminator still fits:
  // a path of 2000 bytes keeps 1023 of them in a field of 1024.
  out[text.copy(out, size - 1)] = '\0';
}

std::vector<std::string> candidatesFor(const NativeProductInfo& product) {
  if (product.documentExtension && *product.documentExtension) {
    return platform::findBundles("", product.documentExtension);
  }
  std::vector<std::string> bundles = platform::findBundles(product.bundleIdentifier, "");
  if (bundles.size() > 1) bundles.resize(1);
  return bundles;
}

bool isWanted(const NativeProductInfo& product, ApplicationInfo& info) {
  const std::string wanted = product.version;
  std::string version = info["CFBundleVersion"].substr(0, wanted.size());
  // The short version steps in only when `CFBundleVersion` gives no text, not when it differs. A
  // wanted "2" doesn't match a bundle with "145" and "2.0", since "1" is what gets compared.
  if (version.empty()) version = info["CFBundleShortVersionString"].substr(0, wanted.size());
  return info["CFBundleIdentifier"] == product.bundleIdentifier && version == wanted &&
         !platform::isInTrash(info["ApplicationBundlePath"]);
}

void find(NativeProductInfo& product) {
  // An empty identifier would ask for any application.
  if (*product.bundleIdentifier == '\0') return;
  for (const std::string& candidate : candidatesFor(product)) {
    ApplicationInfo info = platform::bundleInfo(candidate);
    if (!isWanted(product, info)) continue;
    const std::string& path = info["ApplicationBundlePath"];
    std::string folder;
    capsiPathParent(path, folder);
    copyCut(path, product.bundlePath);
    copyCut(folder, product.installFolder);
    product.isInstalled = true;
    return;
  }
}

}  // namespace

int nrGetNative_InstallState(NativeProductInfo* product) {
  if (!product || isAnyMissing(product->bundleIdentifier, product->version)) return 1;
  product->isInstalled = false;
  product->installFolder[0] = product->bundlePath[0] = '\0';
  // The result of the search is dropped here: a caller learns only from `isInstalled` how it
  // ended.
  withoutExceptions([&] {
    find(*product);
    return StoreResult::OK;
  });
  return 0;
}

bool nrGetApplicationInfo(const char* bundlePath, void* info) {
  if (isAnyMissing(bundlePath, info)) return false;
  return withoutExceptions([&] {
           ApplicationInfo found = platform::bundleInfo(bundlePath);
           if (found.empty()) return StoreResult::NOT_FOUND;
           static_cast<ApplicationInfo*>(info)->merge(found);
           return StoreResult::OK;
         }) == StoreResult::OK;
}
