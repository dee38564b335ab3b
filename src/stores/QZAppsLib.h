#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/Export.h"

struct StoreSession;

namespace YELMUtils {
class YELMLogger;
}

// Tells other programs about the products of the catalogue: which there are, which of them are
// installed, and whether the desktop client may be uninstalled. For that the panel leaves a copy of
// the catalogue where every user can read it.
//
// A `logger` is a YELMUtils::YELMLogger or null. A failure is logged, and the result is false,
// empty or 0.
namespace QZAppsLib {

// Whether the desktop client may be uninstalled: no product of the catalogue is installed, and the
// database of installed products is empty or damaged. False also while a database is busy or may
// not be read, and when the copy of the catalogue exists but can't be used.
PANEL_EXPORT bool CanUninstallZarvik(void* logger = nullptr);

// Makes the copy of the catalogue that all users can read. `text` is the catalogue itself when
// `isContent`, else the path of its file.
PANEL_EXPORT bool CacheFFCxml(const std::string& text, bool isContent, void* logger = nullptr);
// Removes the copy of the catalogue that `CacheFFCxml` has made, and its folder when that is empty
// then. True also when there was no copy.
PANEL_EXPORT bool DeleteCachedFile(void* logger = nullptr);

// How a product is installed. That says where to look for it on the machine.
enum ProductPackageType : int {
  NATIVE_PACKAGE = 0,  // with an installer of its own
  ZORB_PACKAGE = 1,
  ZV_PACKAGE = 2,
};

// A product of the catalogue. Two are the same when their codes are.
struct ProductID {
  // The bundle's identifier for a NATIVE_PACKAGE, the installer code for a ZORB_PACKAGE, or the
  // product code for a ZV_PACKAGE.
  std::string code;
  std::string version;   // empty for a ZORB_PACKAGE
  std::string platform;  // only for a ZV_PACKAGE

  bool operator<(const ProductID& other) const { return code < other.code; }
};

struct ProductInfo {
  std::string name;
};

// Tells which products of the catalogue are installed. The databases that know it stay open as long
// as the object lives.
class ProductInstallationInfo {
 public:
  using ProductCodes = std::map<ProductID, ProductPackageType>;

  PANEL_EXPORT ProductInstallationInfo();
  PANEL_EXPORT ~ProductInstallationInfo();
  ProductInstallationInfo(const ProductInstallationInfo&) = delete;
  ProductInstallationInfo& operator=(const ProductInstallationInfo&) = delete;

  // Sets the logger, a YELMUtils::YELMLogger, and takes it over. The previous one belongs to the
  // caller again.
  PANEL_EXPORT void setLogger(void* newLogger);

  // Returns the products in the copy of the catalogue, except those that may stay when the desktop
  // client is uninstalled.
  PANEL_EXPORT ProductCodes getProductCodes();
  // Returns 2 when the product is installed, and 0 when it isn't. For a ZORB_PACKAGE it may be any
  // install state in the payload store (`pdbGetPayloads`).
  PANEL_EXPORT int isProductInstalled(const ProductID& product, ProductPackageType type);
  // Lists the installed products of the catalogue.
  PANEL_EXPORT std::vector<ProductInfo> getInstalledProductList();
  // Returns the name "DummyName" for every product.
  PANEL_EXPORT ProductInfo getProductInfo(const ProductID& product);
  // Returns the text of the catalogue's copy. Reads the file only the first time.
  PANEL_EXPORT std::string getCachedFFCXml();
  // Returns the id of the open session of the database of installed products, or null
  // (PimDbFunctions.h).
  PANEL_EXPORT const char* getPimDbSession();

  PANEL_EXPORT static bool utilGetStringFromNativeString(const char* text, std::string& out);
  // Returns the ZVProcessorFamily of a platform such as "OSX10-64".
  PANEL_EXPORT static int platformToProcessorFamilyEnum(std::string platform);

 private:
  friend bool CanUninstallZarvik(void* logger);

  // Opens the databases. `isAnyClosed` may be null, and tells whether one of them has content but
  // is busy or may not be read.
  explicit ProductInstallationInfo(bool* isAnyClosed);
  // Lists the products in the copy of the catalogue. Returns false when that exists but can't be
  // used.
  bool getProductCodes(ProductCodes& codes);
  // Tells the product's install state. Returns false when the database is busy or may not be read.
  bool isProductInstalled(const ProductID& product, ProductPackageType type, int& state);

  std::unique_ptr<YELMUtils::YELMLogger> logger;
  // The session of the payload store. Null when it can't be opened.
  StoreSession* payloads = nullptr;
  // The session of the database of installed products. Null when it can't be opened.
  const char* pimDbSession = nullptr;
  std::string catalogue;  // text of the catalogue's copy; empty until it is read
};

}  // namespace QZAppsLib
