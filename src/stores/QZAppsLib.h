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

// What other programs ask about the products of the catalogue: which are there, which of them are
// installed, and whether the desktop client may be uninstalled. The panel leaves a copy of the
// catalogue for that where every user can read it.
//
// A logger is a YELMUtils::YELMLogger or null. What fails is logged, and the answer is false, empty
// or 0.
namespace QZAppsLib {

// True when no product of the catalogue is installed and the database of installed products is
// empty, as a damaged one counts. False also while a database is busy or may not be read, and when
// the catalogue's copy is there but can't be used.
PANEL_EXPORT bool CanUninstallZarvik(void* logger = nullptr);

// Keeps the catalogue, which is the text itself or else the file of that path.
PANEL_EXPORT bool CacheFFCxml(const std::string& text, bool isContent, void* logger = nullptr);
// Removes it, and its folder when that is empty then. True also when there was none.
PANEL_EXPORT bool DeleteCachedFile(void* logger = nullptr);

// What installed a product, and so who knows whether it is there.
enum ProductPackageType : int {
  NATIVE_PACKAGE = 0,  // an installer of its own
  ZORB_PACKAGE = 1,
  ZV_PACKAGE = 2,
};

// Products are told apart by their code alone.
struct ProductID {
  std::string code;      // the bundle's identifier for a native package
  std::string version;   // of a native or ZV package
  std::string platform;  // of a ZV package

  bool operator<(const ProductID& other) const { return code < other.code; }
};

struct ProductInfo {
  std::string name;
};

// The products of the catalogue, and the databases that know about them, which are open as long as
// the object lives.
class ProductInstallationInfo {
 public:
  using ProductCodes = std::map<ProductID, ProductPackageType>;

  PANEL_EXPORT ProductInstallationInfo();
  PANEL_EXPORT ~ProductInstallationInfo();
  ProductInstallationInfo(const ProductInstallationInfo&) = delete;
  ProductInstallationInfo& operator=(const ProductInstallationInfo&) = delete;

  // Takes the logger over. The one before it belongs to the caller again.
  PANEL_EXPORT void setLogger(void* newLogger);

  // What the catalogue lists, except what it excludes from these questions.
  PANEL_EXPORT ProductCodes getProductCodes();
  // 0 for "not installed" and 2 for "installed". Of a ZORB package it is the state that the payload
  // store has.
  PANEL_EXPORT int isProductInstalled(const ProductID& product, ProductPackageType type);
  PANEL_EXPORT std::vector<ProductInfo> getInstalledProductList();
  // The catalogue's copy has no names: this is always "DummyName".
  PANEL_EXPORT ProductInfo getProductInfo(const ProductID& product);
  // Read once.
  PANEL_EXPORT std::string getCachedFFCXml();
  PANEL_EXPORT const char* getPimDbSession();

  PANEL_EXPORT static bool utilGetStringFromNativeString(const char* text, std::string& out);
  // A ZVProcessorFamily, for a text such as "OSX10-64".
  PANEL_EXPORT static int platformToProcessorFamilyEnum(std::string platform);

 private:
  friend bool CanUninstallZarvik(void* logger);

  // Also tells whether a database is busy or may not be read.
  explicit ProductInstallationInfo(bool* isAnyClosed);
  // False when the catalogue's copy is there but can't be used.
  bool getProductCodes(ProductCodes& codes);
  // False when the database is busy or may not be read.
  bool isProductInstalled(const ProductID& product, ProductPackageType type, int& state);

  std::unique_ptr<YELMUtils::YELMLogger> logger;
  StoreSession* payloads = nullptr;    // null when the store can't be opened
  const char* pimDbSession = nullptr;  // likewise
  std::string catalogue;               // empty until it is read
};

}  // namespace QZAppsLib
