#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "platform/Export.h"

struct StoreSession;

namespace YELMUtils {
class YELMLogger;
}

// Tells other programs about the products of the catalogue: which there are, which of them are
// installed, and whether the desktop client may be uninstalled. The panel saves a copy of the
// catalogue for these programs, where every user can read it.
//
// A `logger` is a YELMUtils::YELMLogger or null. A failure is logged, and the result is false,
// empty or 0.
namespace QZAppsLib {

// Returns whether the desktop client may be uninstalled. That is so when no product of the
// catalogue is installed, apart from those that may stay without the client, and the database of
// installed products lists none. A product in the install state 1 counts as installed here.
//
// Returns false also as long as that can't be known: when a database is busy, forbidden to this
// user or made by a newer client, or when the copy of the catalogue exists but can't be used.
//
// A missing or damaged database counts as empty, since waiting wouldn't help. Without a copy of the
// catalogue (`CacheFFCxml`), only the database of installed products counts.
//
// `logger` is a YELMUtils::YELMLogger or null.
PANEL_EXPORT bool CanUninstallZarvik(void* logger = nullptr);

// Saves a copy of the catalogue where all users can read it. The panel calls this when it has
// loaded the catalogue. Other programs use the copy through the other functions here.
//
// With `isContent`, `text` is the catalogue itself, an XML document; otherwise it is the path of
// its file. Doesn't check whether the catalogue is well-formed. Returns false when it can't be
// saved. `logger` is a YELMUtils::YELMLogger or null.
PANEL_EXPORT bool CacheFFCxml(const std::string& text, bool isContent, void* logger = nullptr);
// Removes the copy of the catalogue that `CacheFFCxml` has saved, and its folder if nothing else is
// in it. Returns false when that fails, but not when there is no copy. `logger` is a
// YELMUtils::YELMLogger or null.
PANEL_EXPORT bool DeleteCachedFile(void* logger = nullptr);

// How a product is installed, which also says where to look for it on the machine.
enum ProductPackageType : int {
  NATIVE_PACKAGE = 0,  // the product has an installer of its own
  ZORB_PACKAGE = 1,    // the older way: installed from a medium with a database
  ZV_PACKAGE = 2,      // the newer way: installed by `Setup`
};

// A version of a product of the catalogue. In a map, versions with the same code count as one.
struct ProductID {
  // The application's bundle identifier for a NATIVE_PACKAGE, the installer code for a
  // ZORB_PACKAGE, or the product code for a ZV_PACKAGE.
  std::string code;
  // The version to look for on the machine. For a NATIVE_PACKAGE, the first characters are enough:
  // "13" finds "13.0.1", but also "130". Empty for a ZORB_PACKAGE.
  std::string version;
  // The platform of a ZV_PACKAGE, such as "OSX10-64". Empty for the other types.
  //
  // `getProductCodes` may give "osx10" for a product that is made for 64 bits. Then
  // `isProductInstalled` looks for a 32-bit one, and doesn't find the product.
  std::string platform;

  bool operator<(const ProductID& other) const { return code < other.code; }
  bool operator==(const ProductID& other) const = default;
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

  // Sets the logger for this object's log lines, a YELMUtils::YELMLogger. This object deletes it at
  // the end of its own life. If you set another logger before that, you have to delete the first
  // one yourself.
  PANEL_EXPORT void setLogger(void* newLogger);

  // Returns the products in the copy of the catalogue that `CacheFFCxml` has saved, installed or
  // not. Leaves out those that may stay on the machine without the desktop client. Of several
  // versions with the same code, lists only the first one in the catalogue. Empty when there is no
  // copy that can be used.
  PANEL_EXPORT ProductCodes getProductCodes();
  // Returns 2 when the product is installed, and 0 when it isn't or when that can't be found out.
  // For a ZORB_PACKAGE, 1 or 3 may come back, too: states that only other installers set. Such a
  // product doesn't count as installed, so compare the result with 2. But one in the state 1 keeps
  // the desktop client from being uninstalled (`CanUninstallZarvik`).
  PANEL_EXPORT int isProductInstalled(const ProductID& product, ProductPackageType type);
  // Returns a record for each installed product that the saved copy of the catalogue has, as
  // `getProductCodes` lists them. Empty also when there is no copy that can be used. All records
  // have the same name, "DummyName", so only their number tells something.
  PANEL_EXPORT std::vector<ProductInfo> getInstalledProductList();
  // Not supported: returns the name "DummyName" for every product.
  PANEL_EXPORT ProductInfo getProductInfo(const ProductID& product);
  // Returns the catalogue, an XML document, from the copy that `CacheFFCxml` has saved. Empty when
  // there is no copy that can be read. Doesn't check whether the text is well-formed. Once this
  // object has read the text, it keeps it, and doesn't notice a newer copy.
  PANEL_EXPORT std::string getCachedFFCXml();
  // Returns the id of this object's session of the database of installed products, for the
  // functions in PimDbFunctions.h. Null when the constructor couldn't open the database. Don't
  // close the session.
  PANEL_EXPORT const char* getPimDbSession();

  // Copies `text` to `out`. A null becomes an empty text. Always returns true.
  PANEL_EXPORT static bool utilGetStringFromNativeString(const char* text, std::string& out);
  // Returns the processor family of a platform, a `ZVProcessorFamily`: 0 (32 bits) for "32",
  // "WIN32", "OSX10" and "OSX", in capital or small letters, and 1 (64 bits) for any other, such as
  // "OSX10-64".
  PANEL_EXPORT static int platformToProcessorFamilyEnum(std::string platform);

 private:
  friend bool CanUninstallZarvik(void* logger);
  // Each version of a product, where `ProductCodes` has only the first one.
  using Versions = std::vector<std::pair<ProductID, ProductPackageType>>;

  // Opens the databases that know what is installed. Sets `*isAnyClosed` to whether products may be
  // missing from the answers, since a database is locked by another program, forbidden to this
  // user, or made by a newer client. The pointer may be null.
  explicit ProductInstallationInfo(bool* isAnyClosed);
  // Adds to `versions` the products in the saved copy of the catalogue that keep the desktop client
  // from being uninstalled while they are installed. `ProductID::code` tells which code stands for
  // a product. Doesn't check whether the products are installed. Returns false when the copy exists
  // but can't be used. Without a copy, adds nothing and returns true.
  bool readVersions(Versions& versions);
  // Sets `state` to 2 when the product is installed, and to 0 when it isn't. Returns false when
  // that can't be found out, since the database is busy or forbidden to this user. For a database
  // that the constructor couldn't open, returns true and sets 0.
  //
  // For a ZORB_PACKAGE, `state` may also become 1 or 3, which only other installers set. Such a
  // product doesn't count as installed, but one in the state 1 keeps the desktop client from being
  // uninstalled.
  bool isProductInstalled(const ProductID& product, ProductPackageType type, int& state);

  std::unique_ptr<YELMUtils::YELMLogger> logger;
  // The session of the payload store. Null when it can't be opened.
  StoreSession* payloads = nullptr;
  // The id of the session by which this object reads the database of installed products. Null when
  // the database couldn't be opened.
  const char* pimDbSession = nullptr;
  std::string catalogue;  // text of the catalogue's copy; empty until it is read
};

}  // namespace QZAppsLib
