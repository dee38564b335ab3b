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
  // `setsByLocale` for each of its locales.
  void initLocalizedProdInfo(YELMUtils::XmlNode languageSet,
                             std::map<std::string, LocalizedProduct*>& setsByLocale,
                             std::shared_ptr<const channelSpecificInfo> channel,
                             const GlobalDataProxy& data);

  const std::string& getManifestName() const { return manifestName; }
  const std::string& getManifestURL() const { return manifestURL; }
  // Returns the record for the locale, or for "mul" if this is the set for all languages and
  // `exactOnly` is false. The record is empty when there is none.
  LocaleSpecificProdInfoVo getAppropriateLocaleSpecificProdInfo(const std::string& locale,
                                                                bool exactOnly) const;
  // Returns the code or bundle id by which this kind of package is known once it is installed. It
  // may be empty.
  std::string getProdCodeIdentifier() const;

  // Whether the product is installed in the language. Appends the codes that are installed to the
  // two lists; pass them empty, since any code in them counts as installed. Sets
  // `canBeUninstalled`, which may be null, to false when no installer could remove the product, and
  // never to true. Asks the database or the interface layer.
  bool isProductInstalledOnMachine(const std::string& language,
                                   std::vector<std::string>& installedCodes,
                                   std::vector<std::string>& installedPackageCodes,
                                   bool* canBeUninstalled = nullptr);
  // Whether the product is installed in any language. Appends its installed codes to the list; pass
  // it empty, since any code in it counts as installed. Asks the database or the interface layer.
  bool isProductInstalledOnMachine(std::vector<std::string>& installedCodes);
  // Returns the language in which the product is installed, for a user who wants `language`. That
  // may be another one: a medium for several languages may lack the user's. Returns `language` when
  // the product isn't installed.
  std::string languageOnMachine(const std::string& language);
  // Whether the interface layer reports the product as partly installed. Appends the installer
  // codes for which it does; pass the list empty.
  bool isProductPartiallyInstalledOnMachine(std::vector<std::string>& partlyInstalledCodes);
  // Whether the product is installed, or a part of it, in any language.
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
  std::string manifestURL;
  std::string lbsURL;
  std::string installSize;
  std::string manifestName;
  std::map<std::string, LocaleSpecificProdInfoVo> localeInfo;
  std::string name;
  BaseProduct* baseProduct;
  // The installer codes of the older versions that the medium of this one removes.
  std::vector<std::string> upgradeProductCodes;
  std::string packageCode;
  std::string bundleId;
  std::string bundleVersion;
  std::string fileType;
  // The installer code of the product: a GUID in braces.
  std::string productCode;
  std::vector<std::string> additionalProductCodes;
  std::vector<std::string> additionalPackageCodes;
  DeploymentType packageType = DeploymentType::ZORB;
  // The server, and perhaps a folder there, for files whose address in the manifest lacks a server.
  std::string downloadBaseURL;
  // The version of the ZORB installer that the package asks for. It may be empty.
  std::string deVersion;
  // What the catalogue said about the set's catalogue channel when the set was read. Null before
  // that.
  std::shared_ptr<const channelSpecificInfo> channelInfo;
  // The installed versions of the product, if it is a "zvPackage". `isProductInstalledOnMachine`
  // finds them.
  std::vector<std::string> installedVersions;
  // The build number of the installed "zvPackage". `isProductInstalledOnMachine` finds it.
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
