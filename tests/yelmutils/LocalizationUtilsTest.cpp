#include "yelmutils/LocalizationUtils.h"

#include <gtest/gtest.h>

#include <set>

#include "platform/Locales.h"

namespace YELMUtils {
namespace {

TEST(LocalizationUtils, TheTableHasAllFormsOfEachLocale) {
  const std::map<std::string, std::string>& table = *GetVeltoLanguageConversionTable();
  EXPECT_EQ(table.size(), 107u);
  std::set<std::string> locales;
  for (const auto& [key, locale] : table) locales.insert(locale);
  EXPECT_EQ(locales.size(), 27u);
}

TEST(LocalizationUtils, ConvertsLanguageTags) {
  const struct {
    const char* tag;
    const char* locale;
  } cases[] = {
      {"de-DE", "de_DE"},         {"en-GB", "en_GB"},     {"fr-CA", "fr_CA"},
      {"zh-HK", "zh_TW"},         {"zh_HK", "zh_TW"},     {"zh-Hans", "zh_CN"},
      {"zh-Hant", "zh_TW"},       {"zh_tw", "zh_TW"},     {"nb_NO", "nb_NO"},
      {"es-LA", "es_LA"},         {"es_na", "es_NA"},     {"pt-PT", "pt_BR"},
      {"en-AU", "en_US"},         {"es-MX", "es_ES"},     {"es-419", "es_ES"},
      {"de_DE-variant", "de_DE"}, {"DE_de", "de_DE"},     {"zh-Hant-TW", "zh_CN"},
      {"en_", "en_US"},           {"no", "unchanged"},    {"nn", "unchanged"},
      {"d", "unchanged"},         {"", "unchanged"},      {"DE", "de_DE"},
      {"ar-SA", "unchanged"},     {"he-IL", "unchanged"},
  };
  for (const auto& [tag, locale] : cases) {
    std::string out = "unchanged";
    const bool isConverted = Convert1766ToVeltoLanguage(tag, out);
    EXPECT_EQ(isConverted, out != "unchanged") << tag;
    EXPECT_EQ(out, locale) << tag;
  }
}

TEST(LocalizationUtils, TheFirstLanguageWithALocaleCounts) {
  const struct {
    std::vector<std::string> languages;
    const char* current;
    const char* locale;
  } cases[] = {
      {{}, "de_DE", "en_US"},
      {{"nn", "no"}, "nn_NO", "en_US"},
      {{"nn", "no", "sv-SE"}, "nn_NO", "sv_SE"},
      {{"he-IL", "de"}, "he_IL", "de_DE"},
      {{"HE", "de"}, "he_IL", "en_IL"},
      {{"ar"}, "ar_SA", "en_AE"},
      {{"ar"}, "AR_ma", "fr_MA"},
      {{"Ar", "de"}, "ar_TN", "fr_MA"},
      {{"ar"}, "ar_DZ", "fr_MA"},
      {{"pt-PT", "ar"}, "ar_MA", "pt_BR"},
      {{"fil_PH", "fil", "de"}, "fil_PH", "de_DE"},
      {{"kok", "csb-PL"}, "kok_IN", "en_US"},
  };
  for (const auto& [languages, current, locale] : cases) {
    const auto preferred = platform::preferredLanguages.replaceWith([&] { return languages; });
    const auto currentLocale = platform::currentLocale.replaceWith([&] { return current; });
    std::string out;
    EXPECT_TRUE(LocalizationUtils::GetOSLocale(out));
    EXPECT_EQ(out, locale) << testing::PrintToString(languages) << " " << current;
  }
}

}  // namespace
}  // namespace YELMUtils
