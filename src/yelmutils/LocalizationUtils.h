#pragma once

#include <map>
#include <string>

namespace YELMUtils {

// Returns a table from language tags, such as "de" or "zh-Hans", to the locale codes that the
// maker's web service knows, such as "de_DE". It doesn't have each tag in every spelling: look tags
// up with `Convert1766ToVeltoLanguage`. The first call makes the table, which then stays as it is
// to the end of the process.
const std::map<std::string, std::string>* GetVeltoLanguageConversionTable();

// Finds the locale code, such as "de_DE", for a language tag, such as "de" or "de-DE". For an
// unknown region takes the code of the language alone. Returns false, and leaves `out` alone, for
// an unknown language.
//
// For traditional Chinese, write "zh-Hant" or "zh-TW": "zh-hant" and "zh-Hant-TW" give "zh_CN".
bool Convert1766ToVeltoLanguage(const std::string& tag, std::string& out);

class LocalizationUtils {
 public:
  // Sets `out` to the locale code of the user's language, such as "de_DE". Takes the first of his
  // preferred languages that has a code, and "en_US" when none has one. For Arabic and Hebrew, the
  // code is that of an English or French locale, such as "en_IL". Always returns true.
  //
  // `out` has to be empty before: any text in it would stay in place of "en_US".
  static bool GetOSLocale(std::string& out);
};

}  // namespace YELMUtils
