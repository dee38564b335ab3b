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

// One language set of a catalogue product: a package, the languages it serves, where it comes from,
// and how it is recognised once installed. Its product owns it.
class LocalizedProduct {
 public:
  LocalizedProduct(const std::string& suiteType, BaseProduct* product);
  LocalizedProduct(const LocalizedProduct&) = delete;
  LocalizedProduct& operator=(const LocalizedProduct&) = delete;

  // Reads one `languageSet` element, and enters the set in the table for each of its locales.
  void initLocalizedProdInfo(YELMUtils::XmlNode languageSet,
                             std::map<std::string, LocalizedProduct*>& setsByLocale,
                             std::shared_ptr<const channelSpecificInfo> channel,
                             const GlobalDataProxy& data);

  const std::string& getManifestName() const { return manifestName; }
  const std::string& getManifestURL() const { return manifestURL; }
  // Unless `exactOnly`, a multi-language set answers with its "mul" record. Empty for a locale that
  // the set doesn't serve.
  LocaleSpecificProdInfoVo getAppropriateLocaleSpecificProdInfo(const std::string& locale,
                                                                bool exactOnly) const;
  // The code by which the installed product is known. It may be empty.
  std::string getProdCodeIdentifier() const;

  // These ask the database or the interface layer. Codes are appended to the lists, and what stood
  // there before counts as installed. `canBeUninstalled` may be null; it is only ever cleared.
  bool isProductInstalledOnMachine(const std::string& language,
                                   std::vector<std::string>& installedCodes,
                                   std::vector<std::string>& installedPackageCodes,
                                   bool* canBeUninstalled = nullptr);
  // In any language.
  bool isProductInstalledOnMachine(std::vector<std::string>& installedCodes);
  // The one to ask about for a user of this language. The medium of a multi-language set may have
  // lacked it, and the best of the others was installed.
  std::string languageOnMachine(const std::string& language);
  bool isProductPartiallyInstalledOnMachine(std::vector<std::string>& partlyInstalledCodes);
  // Whether anything of this build is there, in any language.
  bool isAnyPartOnMachine();

  // Empty when there is no such path.
  static std::string getAppLaunchPath(const std::string& productCode,
                                      const std::vector<std::string>& additionalProductCodes);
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
  std::vector<std::string> upgradeProductCodes;
  std::string packageCode;
  std::string bundleId;
  std::string bundleVersion;
  std::string fileType;
  // The installer's code: a GUID in braces.
  std::string productCode;
  std::vector<std::string> additionalProductCodes;
  std::vector<std::string> additionalPackageCodes;
  DeploymentType packageType = DeploymentType::ZORB;
  // Relative addresses are appended to it.
  std::string downloadBaseURL;
  std::string deVersion;
  // As it was when the set was read, which all its products share. Null before that.
  std::shared_ptr<const channelSpecificInfo> channelInfo;
  // These two are known after the installed test of a "zvPackage".
  std::vector<std::string> installedVersions;
  std::string installedBuildVersion;
  // Product code and base version of what must be there too.
  std::vector<std::pair<std::string, std::string>> dependencies;

 private:
  bool hasInstallerCode() const;
  bool isOtherPackage() const;
  bool isZVPackageInstalled(const std::string& language);
  void readCodes(YELMUtils::XmlNode languageSet);
  void readAddresses(YELMUtils::XmlNode languageSet, const GlobalDataProxy& data);
};

}  // namespace velto::ProductsPanel
