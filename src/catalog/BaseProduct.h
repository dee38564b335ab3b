#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "catalog/UpdateDialogData.h"
#include "core/base/StringToEnumContainer.h"
#include "yelmutils/XmlNode.h"

namespace YELMUtils {
struct XmlElement;
}

namespace velto::ProductsPanel {

class GlobalDataProxy;
class LocalizedProduct;
class RecommendingProductsInfo;
struct channelSpecificInfo;

// Product code and version.
using ProductKey = std::pair<std::string, std::string>;

// When the products that one refers to are installed: before it is queued, or after that.
enum class InstallSequence { BEFORE = 0, AFTER = 1 };

// One version of a catalogue product, for one platform and one kind of package. It is read once,
// and belongs to the row that may show it.
class BaseProduct {
 public:
  // What the host learns about a version.
  struct InstalledProdInfo {
    // Empty when the version isn't installed.
    std::string appLaunchPath = {};
    std::string version = {};
    // "1" while a workflow of its row runs, else empty.
    std::string isActive = {};
    std::map<std::string, std::string> additionalInfo = {};
  };

  // What tells whether the version is installed: a copy, which can be asked about while the product
  // changes.
  struct InstallQuery {
    std::string sapCode = {};
    std::string version = {};
    std::string platformId = {};
    std::string displayName = {};
    bool isZVPackage = false;
    // The installer's codes.
    std::string productCode = {};
    std::set<std::string> furtherProductCodes = {};
    // Of each other package the code, bundle id, bundle version and file type, joined by "{|}".
    std::set<std::string> packages = {};
  };

  BaseProduct();
  ~BaseProduct();
  BaseProduct(const BaseProduct&) = delete;
  BaseProduct& operator=(const BaseProduct&) = delete;

  // Reads a `product` element and one of its `platform` elements. False when that has no language
  // set of the type: the product is of no use then.
  bool initWithXML(YELMUtils::XmlNode product, YELMUtils::XmlNode platform,
                   const GlobalDataProxy* globalData,
                   const std::shared_ptr<const channelSpecificInfo>& channel, DeploymentType type);
  // A stand-alone update: it has a name and an icon, and no language set.
  void initProductFromRecommendingProd(const RecommendingProductsInfo* channel);
  // Empty when it isn't among the icons that have come.
  std::string findIcon(const GlobalDataProxy& globalData) const;

  // Unless `exactOnly`, a multi-language set serves every locale that has none of its own. Null
  // when there is none.
  LocalizedProduct* getLocalizedProductForLocale(const std::string& locale, bool exactOnly) const;
  // The locale, or the best one that the product has in its place; empty for none.
  std::string getBestLanguage(const std::string& locale) const;
  // Null also for the empty language.
  LocalizedProduct* getLanguageSet(const std::string& language) const;
  bool isProductMul() const;
  // In which an installed "zvPackage" counts as this product; empty for any.
  std::string installedLanguage(const std::string& language) const;
  // Has the multi-language set serve these locales by name.
  void addLangEntriesForMulBuild(const std::set<std::string>& locales);

  // What is missing is empty.
  const std::vector<std::string>& getCustomDataVec(const std::string& key) const;
  const std::string& getCustomData(const std::string& key) const;
  bool hasCustomData(const std::string& key) const;
  const std::string& prodWhatsNewLink() const { return getCustomData("prodWhatsNewPage"); }
  const std::string& ignoreInstalledLang() const { return getCustomData("ignoreInstalledLang"); }
  const std::string& appUpdateVersions() const { return getCustomData("updateVersion"); }
  const std::vector<std::string>& uninstallVersions() const {
    return getCustomDataVec("uninstallVersions");
  }
  const std::string& brandingName() const { return getCustomData("branding_name"); }
  const std::string& doNotAutoRemoveOlderPerpetualVersion() const {
    return getCustomData("doNotAutoRemoveOlderPerpetualVersion");
  }
  bool shouldShowPII() const;

  InstallQuery getInstallQuery() const;
  // Asks the database or the interface layer, and adds one record or more. Any thread may call it.
  static void addInstalledProductInfo(const InstallQuery& query,
                                      std::vector<InstalledProdInfo>& records);

  bool isProdIncludedInCategory(const std::string& name) const;
  // Adds the `categories` element to the row's.
  void addCategories(const YELMUtils::XmlElement& row) const;

  std::map<std::string, std::vector<std::string>> customData;
  std::string sapCode;
  std::string version;
  std::string displayName;
  std::string subHeading;
  std::string familySubHeading;
  std::string suiteType;
  // The cached icon, or the catalogue's address.
  std::string iconPath;
  std::string recommendedIconPath;
  // Such as "OSX10-64".
  std::string platformId;
  std::string sortIndex = "0";
  std::string productInfoPage;
  // In the row's install language.
  std::string tutorialPage;
  std::string family;
  // A patch has the version that it builds on; all others their own.
  std::string baseVersion;
  // Of the build.
  std::string productVersion;
  DeploymentType deploymentType = DeploymentType::UNKNOWN;  // the same for all language sets
  bool isShownInNewApps = true;
  bool isShownInPreviousVersion = true;
  std::string dependencyType;
  // By locale.
  std::map<std::string, std::string> tutorialPages;
  // Sort order, which is a text too, and name.
  std::set<std::pair<std::string, std::string>> categories;
  std::vector<std::string> groups;
  bool isInCurrentVersionGroup = false;
  // "mul" is the multi-language set. Borrowed from `languageSets`.
  std::map<std::string, LocalizedProduct*> languageSetsByLocale;
  std::vector<std::unique_ptr<LocalizedProduct>> languageSets;
  // Installed together with this one.
  std::map<InstallSequence, std::set<ProductKey>> referencedProducts;
  FullAppUpdateDialogData fullAppUpdateDialogData{"false", "false", {}, {}, {}};
  CurrentVersionDialogData currentVersionDialogData;
  // By older version: the lowest of its builds that goes together with this one.
  std::map<std::string, std::string> baseCompatibleVersions;
  bool upgradesOlderVersion = false;
  bool removeConflicts = false;

 private:
  void readCustomValues(YELMUtils::XmlNode product, YELMUtils::XmlNode platform);
  void readBaseCompatibleVersions();
  void readGroups(const std::string& names, const std::string& latestVersionGroup);
  void readCategories(YELMUtils::XmlNode product);
  void readReferencedProducts(YELMUtils::XmlNode product);
  bool readLanguageSets(YELMUtils::XmlNode platform,
                        const std::shared_ptr<const channelSpecificInfo>& channel,
                        const GlobalDataProxy& data);
};

}  // namespace velto::ProductsPanel
