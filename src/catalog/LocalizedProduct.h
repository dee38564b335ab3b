#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "catalog/ChannelSpecificInfo.h"
#include "core/base/StringToEnumContainer.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

class BaseProduct;
class GlobalDataProxy;

// One locale of a language set, such as "de_DE". In spite of the type's name, it says nothing about
// the product.
struct LocaleSpecificProdInfoVo {
  std::string locale;
};

// A language set: a build's package for one language or for several. Says where the package is
// downloaded from and how the installed product is recognised. The `BaseProduct` owns it.
class LocalizedProduct {
 public:
  LocalizedProduct(const std::string& suiteType, BaseProduct* product);
  LocalizedProduct(const LocalizedProduct&) = delete;
  LocalizedProduct& operator=(const LocalizedProduct&) = delete;

  // Fills this object from a `languageSet` element of the catalogue, and enters it in
  // `setsByLocale` for each of its locales. `channel` is the catalogue channel with the product.
  void initLocalizedProdInfo(YELMUtils::XmlNode languageSet,
                             std::map<std::string, LocalizedProduct*>& setsByLocale,
                             std::shared_ptr<const channelSpecificInfo> channel,
                             const GlobalDataProxy& data);

  const std::string& getManifestName() const { return manifestName; }
  const std::string& getManifestURL() const { return manifestURL; }

  // Returns the name of a locale in this language set: "mul", which stands for all languages, or
  // else `locale`. Empty when the set has neither. With `exactOnly`, "mul" doesn't count. The panel
  // doesn't call this.
  LocaleSpecificProdInfoVo getAppropriateLocaleSpecificProdInfo(const std::string& locale,
                                                                bool exactOnly) const;
  // Returns a code that versions of the same application may share. Of the installed versions with
  // the same code, the product list shows only the highest. The type of the package decides whether
  // it is the installer code, the package code or the bundle id. It may be empty. To find out
  // whether the product is installed, call isProductInstalledOnMachine().
  std::string getProdCodeIdentifier() const;

  // Whether the product is installed in the language, or in any language if that doesn't matter for
  // this product. Asks the database or the interface layer.
  //
  // Appends the codes that are installed to `installedCodes` and `installedPackageCodes`, which
  // must be empty before. A "zvPackage" has no such codes. `canBeUninstalled`, which may be null,
  // becomes false if the ZORB installer can't remove the product. It only counts when the product
  // is installed.
  bool isProductInstalledOnMachine(const std::string& language,
                                   std::vector<std::string>& installedCodes,
                                   std::vector<std::string>& installedPackageCodes,
                                   bool* canBeUninstalled = nullptr);
  // Whether the product is installed under one of this language set's codes, or, for a "zvPackage",
  // in any language. Asks the database or the interface layer. Appends the installer codes that it
  // finds to `installedCodes`, which must be empty before.
  bool isProductInstalledOnMachine(std::vector<std::string>& installedCodes);
  // Returns the language in which the product is installed, but only for a ZORB product with a
  // language set for all languages. Returns `language` for all other products, and also when the
  // ZORB installer doesn't have the product. Asks the interface layer.
  std::string languageOnMachine(const std::string& language);
  // Whether the interface layer reports the product as partly installed. Appends the installer
  // codes for which it does; pass the list empty.
  bool isProductPartiallyInstalledOnMachine(std::vector<std::string>& partlyInstalledCodes);
  // Whether the product, or a part of it, is installed under one of this language set's codes.
  // Another language set usually has other codes, and needs a call of its own. A "zvPackage" counts
  // as soon as its version is installed in any language.
  bool isAnyPartOnMachine();

  // Returns the path of the application that is installed under one of these installer codes. Empty
  // when there is none. Asks the interface layer.
  static std::string getAppLaunchPath(const std::string& productCode,
                                      const std::vector<std::string>& additionalProductCodes);
  // Returns the path of the application that the package with this code or bundle id has installed,
  // if it isn't a ZORB package. Empty when there is none. Asks the interface layer.
  static std::string getAppLaunchPath(const std::string& packageCode, const std::string& bundleId,
                                      const std::string& bundleVersion,
                                      const std::string& fileType);

  std::string suiteType;
  // The complete address of the manifest, which lists the files to download.
  std::string manifestURL;
  // The address "lbsURL" in the catalogue. Nothing uses it.
  std::string lbsURL;
  std::string installSize;
  // The file name at the end of `manifestURL`.
  std::string manifestName;
  // The locales in this language set, by their names.
  std::map<std::string, LocaleSpecificProdInfoVo> localeInfo;
  // The catalogue's name for the language set, such as "en_US", or "mul" for all languages. The set
  // may have further locales: see `localeInfo`.
  std::string name;
  // The build that this language set belongs to.
  BaseProduct* baseProduct;
  // The installer codes of the older versions that are removed before this one is installed,
  // provided that `BaseProduct::upgradesOlderVersion` is set.
  std::vector<std::string> upgradeProductCodes;
  // The package's own id, which isn't an installer code. By this id the interface layer finds a
  // product that was installed without the ZORB installer.
  std::string packageCode;
  std::string bundleId;
  std::string bundleVersion;
  // The extension of the application's bundle, such as "app".
  std::string fileType;
  // The product's installer code, which is a GUID in braces. Only ZORB products have one.
  std::string productCode;
  // Further installer codes under which the product may be installed.
  std::vector<std::string> additionalProductCodes;
  // Further ids like `packageCode`, under which the product may be installed.
  std::vector<std::string> additionalPackageCodes;
  DeploymentType packageType = DeploymentType::ZORB;
  // What is put in front of an address that begins with "/" in the manifest: a server, and perhaps
  // a folder there.
  std::string downloadBaseURL;
  // The version of the ZORB installer that the package asks for. Empty when it asks for none. The
  // panel only passes it on to the interface layer.
  std::string deVersion;
  // What the catalogue says about the catalogue channel with the product. Null until this object is
  // filled.
  std::shared_ptr<const channelSpecificInfo> channelInfo;
  // All versions of the product that are installed, not only the row's own, such as "1.0" and
  // "2.0". Those in a language that doesn't suit the row are left out, but for some that the
  // catalogue lacks. Found out when the row is resolved, and only for a "zvPackage".
  std::vector<std::string> installedVersions;
  // The build number of the installed "zvPackage". Found out when the row is resolved. It stays
  // when the version is removed.
  std::string installedBuildVersion;
  // The other products that this one needs: the product code and base version of each.
  std::vector<std::pair<std::string, std::string>> dependencies;

 private:
  bool hasInstallerCode() const;
  bool isOtherPackage() const;
  bool isZVPackageInstalled(const std::string& language);
  void readCodes(YELMUtils::XmlNode languageSet);
  void readAddresses(YELMUtils::XmlNode languageSet, const GlobalDataProxy& data);
};

}  // namespace velto::ProductsPanel
