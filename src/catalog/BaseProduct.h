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

// Names one version of a product: its product code and its version, such as {"AAAA", "1.0"}.
using ProductKey = std::pair<std::string, std::string>;

// When to install a product that the catalogue wants together with another one: before that one, or
// after it.
enum class InstallSequence { BEFORE = 0, AFTER = 1 };

// A build: one version of a product as it is made for one platform and one way to install. It is
// read from the catalogue, and belongs to the row of its version.
class BaseProduct {
 public:
  // What the host is told about one version of a product: how its installed application is
  // launched, and whether somebody works on it. The version is installed if something exists at
  // `appLaunchPath`.
  struct InstalledProdInfo {
    // Where the installed application is, for a host that asks with the message "GetProductInfo".
    // The panel itself launches by `ProductSessionData::launchPath`. Empty when none was found.
    std::string appLaunchPath = {};
    std::string version = {};
    // "1" if somebody was working on this version when the host asked about the product with the
    // message "GetProductInfo". Otherwise empty.
    std::string isActive = {};
    // Further values that the host is told about the version, by their names, such as
    // "displayName".
    std::map<std::string, std::string> additionalInfo = {};
  };

  // What a search for a version's installed applications needs to know, such as the product code
  // and the installer codes. The values are copies, so that the search can run while the worker
  // changes the product.
  struct InstallQuery {
    std::string sapCode = {};
    std::string version = {};
    std::string platformId = {};
    std::string displayName = {};
    bool isZVPackage = false;
    // The next later version that the catalogue has for "Setup". Empty when there is none.
    std::string nextVersion = {};
    // The first installer code of a ZORB product.
    std::string productCode = {};
    // The installer codes that a ZORB product has besides `productCode`.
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
  // Takes only the language sets whose packages have this type. Returns false when there is none:
  // then the object can't be used. `channel` is the catalogue channel with the product.
  bool initWithXML(YELMUtils::XmlNode product, YELMUtils::XmlNode platform,
                   const GlobalDataProxy* globalData,
                   const std::shared_ptr<const channelSpecificInfo>& channel, DeploymentType type);
  // Fills the product of a row for stand-alone updates. Its name and icon are those of the updates'
  // channel, and it has no language set.
  void initProductFromRecommendingProd(const RecommendingProductsInfo* channel);
  // Returns the product's icon in the size that suits the screen best: a path, or a "data:" address
  // that contains the picture. Empty when the icon isn't among the downloaded ones.
  std::string findIcon(const GlobalDataProxy& globalData) const;

  // Returns the language set for the locale, such as "de_DE", or else the one for all languages.
  // With `exactOnly`, the one for all languages doesn't count. This object owns it. Null when none
  // is found.
  LocalizedProduct* getLocalizedProductForLocale(const std::string& locale, bool exactOnly) const;
  // Returns the language to install for a user who wants this locale: the locale itself, or the
  // best one that the product has instead. Empty when there is none.
  std::string getBestLanguage(const std::string& locale) const;
  // Returns the language set for the language, such as "de_DE", or else the one for all languages.
  // Null when there is neither, or when the language is empty.
  LocalizedProduct* getLanguageSet(const std::string& language) const;
  // Whether the product has a language set for all languages, which the catalogue calls "mul". A
  // ZORB product with one is still installed in a single language.
  bool isProductMul() const;
  // Returns the language in which to look for an installed "zvPackage", for a user who wants
  // `language`: that one, or an empty text if an install in any language counts.
  std::string installedLanguage(const std::string& language) const;
  // If the product has a language set for all languages, changes `languageSetsByLocale` so that
  // each of these locales leads to it. Otherwise does nothing.
  void addLangEntriesForMulBuild(const std::set<std::string>& locales);

  // Returns the values that the catalogue's custom data has for the key, without empty ones. An
  // empty list when there are none.
  const std::vector<std::string>& getCustomDataVec(const std::string& key) const;
  // Returns the first value that the catalogue's custom data has for the key, and skips empty ones.
  // An empty text when there is none.
  const std::string& getCustomData(const std::string& key) const;
  // Whether the catalogue's custom data has this key. The panel doesn't call this.
  bool hasCustomData(const std::string& key) const;
  const std::string& prodWhatsNewLink() const { return getCustomData("prodWhatsNewPage"); }

  // Returns "true" when an install in any language makes the product count as installed.
  const std::string& ignoreInstalledLang() const { return getCustomData("ignoreInstalledLang"); }

  // Returns a text that lists older versions: where one of them is installed, the panel offers this
  // version, beside it or in its place. Commas separate them, and each may be a range, such as
  // "12.0,13.0-14.0".
  const std::string& appUpdateVersions() const { return getCustomData("updateVersion"); }

  // Returns the older versions that this one replaces, each as a text such as "14.0,true". The
  // "true" means that the user can still choose the version from the menu of older versions. An
  // install doesn't always remove just these: `ProductSessionData::versionsToRemove` tells which.
  const std::vector<std::string>& uninstallVersions() const {
    return getCustomDataVec("uninstallVersions");
  }
  // Returns the name of this version in the menu of older versions, such as "Draw". Empty if the
  // catalogue has none: the menu shows no other name in its place.
  const std::string& brandingName() const { return getCustomData("branding_name"); }

  // Returns "true" if the catalogue wants an install of this version to keep all older ones when
  // one of them has a perpetual licence. Doesn't look at what is installed:
  // `ProductSessionData::keepsPerpetualVersions` does.
  const std::string& doNotAutoRemoveOlderPerpetualVersion() const {
    return getCustomData("doNotAutoRemoveOlderPerpetualVersion");
  }
  // Whether the user must have accepted the privacy notice before an install. `isPIIAlreadyShown`
  // says whether he has.
  bool shouldShowPII() const;

  // Returns a copy of the values, such as installer codes, by which `addInstalledProductInfo` finds
  // this version's installed applications.
  InstallQuery getInstallQuery() const;
  // Looks for the installed applications of a version, and appends a record for each. If there is
  // none, appends one without a path. Asks the database or the interface layer. Any thread may call
  // it.
  static void addInstalledProductInfo(const InstallQuery& query,
                                      std::vector<InstalledProdInfo>& records);

  bool isProdIncludedInCategory(const std::string& name) const;
  // Adds the `categories` element, with the product's categories, to the row's document.
  void addCategories(const YELMUtils::XmlElement& row) const;

  // The values in the catalogue's custom data for the product, by their keys, such as
  // "branding_name". Empty values are left out, so a key may have none.
  std::map<std::string, std::vector<std::string>> customData;
  // The product code, such as "AAAA".
  std::string sapCode;
  std::string version;
  std::string displayName;
  // The line below the product's name in the list. Empty for none.
  std::string subHeading;
  // The line below the name in the extra row that has the menu of older versions (`family`). Empty
  // for none.
  std::string familySubHeading;
  // The attribute "suiteType" of the catalogue's `platform` element. Nothing uses it.
  std::string suiteType;
  // The icon: a path, or a "data:" address that contains the picture. While no icon is downloaded,
  // the address that the catalogue gives for it.
  std::string iconPath;
  // The same as `iconPath` in a row for stand-alone updates, otherwise empty. Nothing uses it.
  std::string recommendedIconPath;
  // The platform that this build is for, such as "OSX10-64".
  std::string platformId;
  // The number by which the rows are sorted in the list, as a text.
  std::string sortIndex = "0";
  std::string productInfoPage;
  // The address of the tutorials in the row's install language, or else in English.
  std::string tutorialPage;
  // The product's name where no single version is meant: in the extra row of the list that has the
  // menu of older versions, and in the dialog that refuses an update. Empty if the catalogue has
  // none: no other name takes its place.
  std::string family;
  // For a patch, the version that it changes. For any other version, the version itself.
  std::string baseVersion;
  // The build number, such as "13.0.1". It rises when the maker replaces the package of the same
  // `version`: an installed "zvPackage" with a lower build number can be updated.
  std::string productVersion;
  // The type of this build's packages, such as ZORB or ZV_PACKAGE, which decides how they are
  // installed.
  DeploymentType deploymentType = DeploymentType::UNKNOWN;
  // Whether the panel may offer this version as a new application, and list it among the current
  // versions. When false, the user may still get it: from the menu of older versions or, where an
  // older version is installed, as an update.
  bool isShownInNewApps = true;
  // Whether the menu of older versions may offer this version.
  bool isShownInPreviousVersion = true;
  // Only for a component that several products share: if this is "visible", the panel lists the
  // component once it is installed. Otherwise it never does.
  std::string dependencyType;
  // The addresses of the tutorials by locale, such as "de_DE". `tutorialPage` is the one that the
  // user gets.
  std::map<std::string, std::string> tutorialPages;
  // The product's categories: the sort order, which is compared as a text, and the catalogue's name
  // for the category. `channelSpecificInfo::categoryLocalizedNames` has those that the user sees.
  std::set<std::pair<std::string, std::string>> categories;
  // The names of the catalogue's groups that this version is in.
  std::vector<std::string> groups;
  // Whether this is a current version: `groups` contains the group of the latest versions.
  bool isInCurrentVersionGroup = false;
  // The language set for each locale, and under "mul" the one for all languages. The sets belong to
  // `languageSets`.
  std::map<std::string, LocalizedProduct*> languageSetsByLocale;
  std::vector<std::unique_ptr<LocalizedProduct>> languageSets;
  // Versions of other products that are installed together with this one, if they are missing. Each
  // has an install of its own, before this one's or after it. The products that this one needs are
  // in `LocalizedProduct::dependencies`.
  std::map<InstallSequence, std::set<ProductKey>> referencedProducts;
  FullAppUpdateDialogData fullAppUpdateDialogData{"false", "false", {}, {}, {}};
  CurrentVersionDialogData currentVersionDialogData;
  // For each older version, such as "14.0", the lowest build number that can be updated to this
  // version, such as "14.0.2". If a lower one is installed, `blockInstallationIfRequired` refuses
  // the update, but not every update is checked. An older version that isn't in the map can always
  // be updated.
  std::map<std::string, std::string> baseCompatibleVersions;
  // Whether the panel has older versions removed before it installs this one. They are those that
  // `LocalizedProduct::upgradeProductCodes` names.
  bool upgradesOlderVersion = false;
  // Whether an install removes products that conflict with this one. If not, they make it fail.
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
