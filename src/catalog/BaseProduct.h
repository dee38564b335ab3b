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

// Names one version of a product: its product code and its version.
using ProductKey = std::pair<std::string, std::string>;

// Whether a product that another one refers to gets its place in the queue before that one or after
// it.
enum class InstallSequence { BEFORE = 0, AFTER = 1 };

// A build: one version of a product as it is made for one platform and one way to install. It is
// read from the catalogue once, and belongs to the row of its version.
class BaseProduct {
 public:
  // Tells the host whether a version is installed, and where.
  struct InstalledProdInfo {
    // The path of the installed application. Empty when none is found.
    std::string appLaunchPath = {};
    std::string version = {};
    // "1" while somebody works on the version's row, else empty.
    std::string isActive = {};
    // Further values for the host's reply by name, such as "displayName".
    std::map<std::string, std::string> additionalInfo = {};
  };

  // What `addInstalledProductInfo` needs to know about a version. A copy, so that it can be used
  // while the worker changes the product.
  struct InstallQuery {
    std::string sapCode = {};
    std::string version = {};
    std::string platformId = {};
    std::string displayName = {};
    bool isZVPackage = false;
    // The first installer code of a ZORB product.
    std::string productCode = {};
    // All other installer codes of a ZORB product.
    std::set<std::string> furtherProductCodes = {};
    // One entry for each package that is neither ZORB nor a "zvPackage": its code, bundle id,
    // bundle version and file type, joined by "{|}".
    std::set<std::string> packages = {};
  };

  BaseProduct();
  ~BaseProduct();
  BaseProduct(const BaseProduct&) = delete;
  BaseProduct& operator=(const BaseProduct&) = delete;

  // Fills the product from a `product` element of the catalogue and one of its `platform` elements.
  // Returns false when the platform has no language set of the type: then the product is of no use.
  bool initWithXML(YELMUtils::XmlNode product, YELMUtils::XmlNode platform,
                   const GlobalDataProxy* globalData,
                   const std::shared_ptr<const channelSpecificInfo>& channel, DeploymentType type);
  // Makes this the product of a row for stand-alone updates. It takes its name and icon from their
  // channel, and has no language set.
  void initProductFromRecommendingProd(const RecommendingProductsInfo* channel);
  // Returns the product's icon in the size that suits the screen best. Empty when it isn't among
  // the downloaded icons.
  std::string findIcon(const GlobalDataProxy& globalData) const;

  // Finds the language set for the locale. If there is none, takes the one for all languages,
  // unless `exactOnly`. Null when there is neither.
  LocalizedProduct* getLocalizedProductForLocale(const std::string& locale, bool exactOnly) const;
  // Returns the language to install for a user who wants this locale: the locale itself, or the
  // best one that the product has instead. Empty when there is none.
  std::string getBestLanguage(const std::string& locale) const;
  // Finds the language set for the language. If there is none, takes the one for all languages.
  // Null when there is neither, or when the language is empty.
  LocalizedProduct* getLanguageSet(const std::string& language) const;
  // Whether the product has a language set for all languages, which the catalogue calls "mul".
  bool isProductMul() const;
  // Returns the language in which the database has to list this "zvPackage" for it to count as
  // installed. Empty when any language will do.
  std::string installedLanguage(const std::string& language) const;
  // Has the language set for all languages serve each of these locales by name, too. Does nothing
  // when the product has no such set.
  void addLangEntriesForMulBuild(const std::set<std::string>& locales);

  // Returns all values that the catalogue's custom data has for the key, or an empty list.
  const std::vector<std::string>& getCustomDataVec(const std::string& key) const;
  // Returns the first value that the catalogue's custom data has for the key, or an empty text.
  const std::string& getCustomData(const std::string& key) const;
  bool hasCustomData(const std::string& key) const;
  const std::string& prodWhatsNewLink() const { return getCustomData("prodWhatsNewPage"); }
  // "true" when the product counts as installed in whatever language that is.
  const std::string& ignoreInstalledLang() const { return getCustomData("ignoreInstalledLang"); }
  // The older versions beside which this one is offered as a new version. Commas separate them, and
  // each may be a range, such as "12.0,13.0-14.0".
  const std::string& appUpdateVersions() const { return getCustomData("updateVersion"); }
  // The older versions that this one replaces. Behind each may stand whether it can still be chosen
  // from the menu of older versions, such as "14.0,true".
  const std::vector<std::string>& uninstallVersions() const {
    return getCustomDataVec("uninstallVersions");
  }
  const std::string& brandingName() const { return getCustomData("branding_name"); }
  // "true" when an install of this version keeps the older ones that were bought for good.
  const std::string& doNotAutoRemoveOlderPerpetualVersion() const {
    return getCustomData("doNotAutoRemoveOlderPerpetualVersion");
  }
  // Whether the user has to see the privacy notice before an install.
  bool shouldShowPII() const;

  // Copies what `addInstalledProductInfo` needs to know about this version.
  InstallQuery getInstallQuery() const;
  // Finds out whether a version is installed, and appends a record for each of its applications. If
  // there is none, appends one without a path. Asks the database or the interface layer. Any thread
  // may call it.
  static void addInstalledProductInfo(const InstallQuery& query,
                                      std::vector<InstalledProdInfo>& records);

  bool isProdIncludedInCategory(const std::string& name) const;
  // Adds the `categories` element, with the product's categories, to the row's document.
  void addCategories(const YELMUtils::XmlElement& row) const;

  std::map<std::string, std::vector<std::string>> customData;
  // The product code, such as "AAAA".
  std::string sapCode;
  std::string version;
  std::string displayName;
  std::string subHeading;
  std::string familySubHeading;
  std::string suiteType;
  // The downloaded icon. While there is none, the address that the catalogue gives for it.
  std::string iconPath;
  std::string recommendedIconPath;
  // The platform that this build is for, such as "OSX10-64".
  std::string platformId;
  std::string sortIndex = "0";
  std::string productInfoPage;
  // The address of the tutorials in the row's install language, or else in English.
  std::string tutorialPage;
  std::string family;
  // The version that a patch changes. Any other version has its own here.
  std::string baseVersion;
  // The build number, such as "13.0.1". An installed "zvPackage" with a lower one can be updated.
  std::string productVersion;
  // How this build is installed. The same for all its language sets.
  DeploymentType deploymentType = DeploymentType::UNKNOWN;
  // Whether the panel may offer this version as a new application, and list it among the current
  // versions.
  bool isShownInNewApps = true;
  // Whether the menu of older versions may offer this version.
  bool isShownInPreviousVersion = true;
  // The panel lists a component that several products share only if this is "visible".
  std::string dependencyType;
  // The addresses of the tutorials by locale. One for no particular locale is under
  // "tutorialsPage".
  std::map<std::string, std::string> tutorialPages;
  // The product's categories: the sort order, which is compared as a text, and the name of each.
  std::set<std::pair<std::string, std::string>> categories;
  // The names of the catalogue's groups that this version is in.
  std::vector<std::string> groups;
  // Whether this is a current version: `groups` contains the group of the latest versions.
  bool isInCurrentVersionGroup = false;
  // The language set for each locale, and under "mul" the one for all languages. The sets belong to
  // `languageSets`.
  std::map<std::string, LocalizedProduct*> languageSetsByLocale;
  std::vector<std::unique_ptr<LocalizedProduct>> languageSets;
  // Other products that are installed together with this one, if they are missing.
  std::map<InstallSequence, std::set<ProductKey>> referencedProducts;
  FullAppUpdateDialogData fullAppUpdateDialogData{"false", "false", {}, {}, {}};
  CurrentVersionDialogData currentVersionDialogData;
  // For some older versions the lowest build number that can be updated to this version. A lower
  // build blocks the update.
  std::map<std::string, std::string> baseCompatibleVersions;
  // The medium of this version removes the older versions that `upgradeProductCodes` names.
  bool upgradesOlderVersion = false;
  // An install removes products that conflict with this one. Otherwise it fails because of them.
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
