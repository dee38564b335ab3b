#include "catalog/InstallLanguage.h"

#include "catalog/BaseProduct.h"
#include "catalog/ProductSessionData.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "global/ProductsAppConfiguration.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "getNextBestLanguage";
constexpr char kLastResort[] = "en_US";

}  // namespace

std::string QZMGlobalCommonUtils::getNextBestLanguage(const BaseProduct* product,
                                                      const std::string& locale,
                                                      const std::vector<std::string>& candidates,
                                                      bool exactOnly) {
  const char* name = product->displayName.c_str();
  const auto isAvailable = [&](const std::string& language) {
    return product->getLocalizedProductForLocale(language, exactOnly) != nullptr;
  };
  if (isAvailable(locale)) return locale;
  if (locale == ProductsAppConfiguration::skipLangCode) {
    PANEL_LOG(Detail, kComponent,
              "Preference is set to fr_FR. So, no fallback will happen for product - %s", name);
    return {};
  }

  const std::string prefix = getLangPrefix(locale);
  for (const std::string& candidate :
       candidates.empty() ? ProductsAppConfiguration::installLangList() : candidates) {
    if (!areLocalesRelated(candidate, prefix)) continue;
    PANEL_LOG(Detail, kComponent, "Going to try the next best locale - %s for product - ",
              candidate.c_str());
    if (!isAvailable(candidate)) continue;
    PANEL_LOG(Detail, kComponent,
              "The locale %s is available for product - %s. So, going to install in this locale",
              candidate.c_str(), name);
    return candidate;
  }

  PANEL_LOG(Warning, kComponent,
            "No best language available for this product. so, installing it in en_US");
  if (isAvailable(kLastResort)) return kLastResort;
  PANEL_LOG(Warning, kComponent,
            "no best language. Even en_US is unavailable for this product - %s", name);
  return {};
}

std::string QZMGlobalCommonUtils::getNextBestLanguage(const ProductSessionData* row,
                                                      const std::string& locale,
                                                      const std::vector<std::string>& candidates,
                                                      bool exactOnly) {
  return getNextBestLanguage(row->baseProduct, locale, candidates, exactOnly);
}

std::string QZMGlobalCommonUtils::getNextBestLanguage(const ProductSessionData* row,
                                                      const std::string& locale,
                                                      const std::set<std::string>& candidates,
                                                      bool exactOnly) {
  return getNextBestLanguage(row, locale, std::vector(candidates.begin(), candidates.end()),
                             exactOnly);
}

std::string QZMGlobalCommonUtils::getLangPrefix(const std::string& locale) {
  return locale.substr(0, 2);
}

bool QZMGlobalCommonUtils::areLocalesRelated(const std::string& locale, const std::string& prefix) {
  return getLangPrefix(locale) == prefix;
}

std::vector<std::string> QZMGlobalCommonUtils::sortLanguagesBasedOnOS(
    const std::vector<std::string>& languages) {
  JobReply reply(interfaceLayer().sendMessageSync(
      "sortLanguageListAccordingToOs",
      JobDocument().addList("languages", "language", languages).text()));
  if (reply.value("//output/result") != "success") return {};
  std::vector<std::string> sorted = reply.values("//output/languages/language");
  std::erase(sorted, "");
  return sorted;
}

}  // namespace velto::ProductsPanel
