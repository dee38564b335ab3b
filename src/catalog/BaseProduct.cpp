#include "catalog/BaseProduct.h"

#include <algorithm>
#include <iterator>
#include <string_view>
#include <utility>

#include "catalog/CatalogueXml.h"
#include "catalog/IconDimension.h"
#include "catalog/InstallLanguage.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/RecommendingProductsInfo.h"
#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "global/ScreenInfoProxy.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlNode;
using YELMUtils::XMLParser;

namespace {

constexpr char kMultiLanguage[] = "mul";
// In the catalogue's custom data, the key of the tutorials' address. "_" and a locale may follow.
constexpr std::string_view kTutorialPage = "tutorialsPage";

// Reads the line below a product's name. The custom data has a document for it, whose root is named
// like the key. It says which of the panel's own texts to take, and what to fill in.
std::string readSubHeading(const BaseProduct& product, const char* key) {
  const std::string& xml = product.getCustomData(key);
  XMLParser document;
  if (xml.empty() || !document.initWithXMLString(xml)) return "";
  const XmlNode heading(document, key);
  if (heading.child("enabled").text() != "True") return "";
  std::string text = managerServices().getLocalizedString("$$$/VORQ/AppsPanel/Subheading_" +
                                                          heading.child("type").text());
  StringUtils::ReplaceFirst(text, "{0}", heading.child("value").text());
  return text;
}

}  // namespace

BaseProduct::BaseProduct() = default;
BaseProduct::~BaseProduct() = default;

bool BaseProduct::initWithXML(XmlNode product, XmlNode platform, const GlobalDataProxy* globalData,
                              const std::shared_ptr<const channelSpecificInfo>& channel,
                              DeploymentType type) {
  deploymentType = type;
  sapCode = product.attribute("id");
  version = baseVersion = product.attribute("version");
  platformId = platform.attribute("id");
  sortIndex = product.attribute("sortIndex");
  upgradesOlderVersion = product.attribute("upgradesOlderVersion") == "true";
  removeConflicts = product.attribute("removeConflicts") == "true";

  iconPath = findIcon(*globalData);
  if (iconPath.empty()) {
    PANEL_LOG(Error, "getCahcedIconPathForAnySize",
              "Failed to get the icon for this product:%s and version:%s.Configuration error. "
              "Configuration error.",
              sapCode.c_str(), version.c_str());
    iconPath = product.child("productIcon").text();
  }
  displayName = product.child("displayName").text();
  productInfoPage = product.child("productInfoPage").text();
  family = product.child("family").text();
  dependencyType = product.child("dependencyType").text();

  readCustomValues(product, platform);
  readGroups(product.child("groups").text(), channel->latestVersionGroup);
  readCategories(product);
  readReferencedProducts(product);
  return readLanguageSets(platform, channel, *globalData);
}

void BaseProduct::initProductFromRecommendingProd(const RecommendingProductsInfo* channel) {
  displayName = channel->channelDisplayName;
  recommendedIconPath = iconPath = channel->productIconPath;
}

std::string BaseProduct::findIcon(const GlobalDataProxy& globalData) const {
  const auto* screen = findProxy<ScreenInfoProxy>();
  const bool isHighDPI = screen != nullptr && screen->getDPIType() == ScreenInfoProxy::HIGH_DPI;
  for (const iconDimension size :
       {isHighDPI ? iconDimension::SIZE_96 : iconDimension::SIZE_OTHER, iconDimension::SIZE_64}) {
    std::string path = globalData.getCachedIconPath(size, sapCode, version);
    if (!path.empty()) return path;
  }
  return globalData.getCahcedIconPathForAnySize(sapCode, version);
}

void BaseProduct::readCustomValues(XmlNode product, XmlNode platform) {
  std::vector<CustomEntry> entries = readCustomData(product);
  for (const CustomEntry& entry : entries) {
    if (entry.values.empty() || !entry.key.starts_with(kTutorialPage)) continue;
    const std::string_view rest = std::string_view(entry.key).substr(kTutorialPage.size());
    if (rest.empty()) tutorialPages[entry.key] = entry.values[0];
    if (rest.starts_with('_')) tutorialPages[std::string(rest.substr(1))] = entry.values[0];
  }
  // The product's values come before those of the platform, since `getCustomData` returns the
  // first.
  std::ranges::move(readCustomData(platform), std::back_inserter(entries));
  for (CustomEntry& entry : entries) {
    if (entry.key.empty()) continue;
    std::vector<std::string>& values = customData[entry.key];
    std::ranges::copy_if(entry.values, std::back_inserter(values),
                         [](const std::string& value) { return !value.empty(); });
  }

  isShownInNewApps = getCustomData("showInNewApps") != "false";
  isShownInPreviousVersion = getCustomData("showInPrevVersion") != "false";
  PANEL_LOG(Trace, "initWithXML",
            "Received shouldShowInNewApps = %d and shouldShowInPreviousVersion = %d for product:%s "
            "and version:%s",
            isShownInNewApps, isShownInPreviousVersion, sapCode.c_str(), version.c_str());
  subHeading = readSubHeading(*this, "subHeadingData");
  familySubHeading = readSubHeading(*this, "familySubHeadingData");
  readFullAppUpdateDialog(getCustomData("FullAppUpdateDialogData"), fullAppUpdateDialogData);
  readCurrentVersionDialog(getCustomData("CurrentVersionUpdateDialogData"),
                           currentVersionDialogData);
  readBaseCompatibleVersions();
}

void BaseProduct::readBaseCompatibleVersions() {
  const std::string& xml = getCustomData("baseCompatibleVersion");
  XMLParser document;
  if (xml.empty() || !document.initWithXMLString(xml)) return;
  for (const XmlNode list : XmlNode(document).descendants("platforms")) {
    for (const XmlNode platform : list.children("platform")) {
      if (platform.attribute("id") != platformId) continue;
      for (const XmlNode versions : platform.descendants("BaseVersions")) {
        for (const XmlNode base : versions.children("BaseVersion")) {
          baseCompatibleVersions[base.attribute("id")] = base.child("value").text();
        }
      }
    }
  }
}

void BaseProduct::readGroups(const std::string& names, const std::string& latestVersionGroup) {
  if (names.empty()) return;
  StringUtils::SplitStrings(groups, names, ",");
  isInCurrentVersionGroup = std::ranges::find(groups, latestVersionGroup) != groups.end();
  if (isInCurrentVersionGroup) {
    PANEL_LOG(Detail, "populateGroupsInfo", " this product lies in current version group");
  }
}

void BaseProduct::readCategories(XmlNode product) {
  for (const XmlNode category : product.items("categories", "category")) {
    std::string order = category.attribute("sort-order");
    if (order.empty()) order = "100";
    const std::string name = category.text();
    if (!name.empty()) categories.emplace(order, name);
  }
}

void BaseProduct::readReferencedProducts(XmlNode product) {
  for (const XmlNode reference : product.items("referencedProducts", "referencedProduct")) {
    const std::string sequence = reference.attribute("sequence");
    const ProductKey key{reference.child("sapCode").text(), reference.child("version").text()};
    if (key.first.empty() || key.second.empty()) continue;
    const bool isAfter = sequence.empty() || sequence == "POST";
    referencedProducts[isAfter ? InstallSequence::AFTER : InstallSequence::BEFORE].insert(key);
  }
}

bool BaseProduct::readLanguageSets(XmlNode platform,
                                   const std::shared_ptr<const channelSpecificInfo>& channel,
                                   const GlobalDataProxy& data) {
  suiteType = platform.attribute("suiteType");
  for (const XmlNode element : platform.children("languageSet")) {
    if (packageTypeOf(element, data) != deploymentType) continue;
    languageSets.push_back(std::make_unique<LocalizedProduct>(suiteType, this));
    languageSets.back()->initLocalizedProdInfo(element, languageSetsByLocale, channel, data);
    if (element.hasAttribute("baseVersion")) baseVersion = element.attribute("baseVersion");
    if (element.hasAttribute("productVersion")) {
      productVersion = element.attribute("productVersion");
    }
  }
  return !languageSets.empty();
}

LocalizedProduct* BaseProduct::getLocalizedProductForLocale(const std::string& locale,
                                                            bool exactOnly) const {
  const auto exact = languageSetsByLocale.find(locale);
  const auto multi = languageSetsByLocale.find(kMultiLanguage);
  if (!exactOnly && multi != languageSetsByLocale.end()) {
    PANEL_LOG(Detail, "getLocalizedProductForLocale",
              "product %s  is available in mul language. Hence %s is applicable.",
              displayName.c_str(), locale.c_str());
  }
  if (exact != languageSetsByLocale.end()) return exact->second;
  return exactOnly || multi == languageSetsByLocale.end() ? nullptr : multi->second;
}

std::string BaseProduct::getBestLanguage(const std::string& locale) const {
  return QZMGlobalCommonUtils::getNextBestLanguage(this, locale, {}, false);
}

LocalizedProduct* BaseProduct::getLanguageSet(const std::string& language) const {
  return language.empty() ? nullptr : getLocalizedProductForLocale(language, false);
}

bool BaseProduct::isProductMul() const {
  return languageSetsByLocale.contains(kMultiLanguage);
}

std::string BaseProduct::installedLanguage(const std::string& language) const {
  return isProductMul() || ignoreInstalledLang() == "true" ? "" : language;
}

void BaseProduct::addLangEntriesForMulBuild(const std::set<std::string>& locales) {
  const auto multi = languageSetsByLocale.find(kMultiLanguage);
  if (multi == languageSetsByLocale.end()) return;
  LocalizedProduct* const languageSet = multi->second;
  for (const std::string& locale : locales) languageSetsByLocale[locale] = languageSet;
}

const std::vector<std::string>& BaseProduct::getCustomDataVec(const std::string& key) const {
  static const std::vector<std::string> kNone;
  const auto values = customData.find(key);
  return values == customData.end() ? kNone : values->second;
}

const std::string& BaseProduct::getCustomData(const std::string& key) const {
  static const std::string kNone;
  const std::vector<std::string>& values = getCustomDataVec(key);
  return values.empty() ? kNone : values.front();
}

bool BaseProduct::hasCustomData(const std::string& key) const {
  return customData.contains(key);
}

bool BaseProduct::shouldShowPII() const {
  const std::string answer = StringUtils::ToLower(getCustomData("showNotice"));
  return answer == "true" || answer == "1";
}

bool BaseProduct::isProdIncludedInCategory(const std::string& name) const {
  return std::ranges::any_of(categories,
                             [&](const auto& category) { return category.second == name; });
}

void BaseProduct::addCategories(const YELMUtils::XmlElement& row) const {
  const YELMUtils::XmlElement list = row.add("categories");
  for (const auto& [order, name] : categories) list.add("category", name, {{"sortOrder", order}});
}

}  // namespace velto::ProductsPanel
