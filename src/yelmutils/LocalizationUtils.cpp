#include "yelmutils/LocalizationUtils.h"

#include "platform/Locales.h"
#include "yelmutils/StringUtils.h"

namespace YELMUtils {
namespace {

using StringUtils::ToLower;
using Table = std::map<std::string, std::string>;

// The first locale of each language also stands for the language alone.
constexpr const char* kLocales[] = {
    "cs_CZ", "da_DK", "de_DE", "el_GR", "en_US", "en_GB", "es_ES", "es_LA", "es_NA",
    "fi_FI", "fr_FR", "fr_CA", "hu_HU", "it_IT", "ja_JP", "ko_KR", "nb_NO", "nl_NL",
    "pl_PL", "pt_BR", "ro_RO", "ru_RU", "sv_SE", "tr_TR", "uk_UA", "zh_CN", "zh_TW",
};

Table buildTable() {
  Table table = {
      {"zh-Hans", "zh_CN"}, {"zh-Hant", "zh_TW"}, {"zh-hk", "zh_TW"}, {"zh_HK", "zh_TW"}};
  for (const std::string locale : kLocales) {
    const std::string language = locale.substr(0, 2);
    const std::string region = ToLower(locale.substr(3));
    for (const std::string& key :
         {language, language + "-" + region, language + "_" + region, locale}) {
      table.emplace(key, locale);
    }
  }
  return table;
}

// Arabic readers get French in the Maghreb and English elsewhere.
std::string localeForArabic() {
  const std::string current = ToLower(platform::currentLocale());
  for (const char* locale : {"ar_dz", "ar_tn", "ar_ma"}) {
    if (current == locale) return "fr_MA";
  }
  return "en_AE";
}

}  // namespace

const Table* GetVeltoLanguageConversionTable() {
  static const Table table = buildTable();
  return &table;
}

bool Convert1766ToVeltoLanguage(const std::string& tag, std::string& out) {
  const Table& table = *GetVeltoLanguageConversionTable();
  const std::string start = tag.substr(0, 5);
  const std::string lowered = ToLower(start);
  const std::string language = lowered.substr(0, lowered.find_first_of("-_"));
  for (const std::string* candidate : {&tag, &start, &lowered, &language}) {
    const auto found = table.find(*candidate);
    if (found == table.end()) continue;
    out = found->second;
    return true;
  }
  return false;
}

bool LocalizationUtils::GetOSLocale(std::string& out) {
  for (const std::string& tag : platform::preferredLanguages()) {
    const std::string lowered = ToLower(tag);
    if (lowered == "ar") {
      out = localeForArabic();
    } else if (lowered == "he") {
      out = "en_IL";
    } else if (!Convert1766ToVeltoLanguage(tag, out)) {
      continue;
    }
    break;
  }
  if (out.empty()) out = "en_US";
  return true;
}

}  // namespace YELMUtils
