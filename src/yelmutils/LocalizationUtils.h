#pragma once

#include <map>
#include <string>

namespace YELMUtils {

// Language tags, as in "de" or "de-DE", to the locale codes that the maker's web service knows, as
// in "de_DE". Made by the first call, and never changed.
const std::map<std::string, std::string>* GetVeltoLanguageConversionTable();

// Falls back from the whole tag to its language. False, and `out` unchanged, when there is no code.
bool Convert1766ToVeltoLanguage(const std::string& tag, std::string& out);

class LocalizationUtils {
 public:
  // The locale code for the first of the user's languages that has one, else "en_US". Always true.
  // `out` has to be empty.
  static bool GetOSLocale(std::string& out);
};

}  // namespace YELMUtils
