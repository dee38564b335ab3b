#pragma once

#include <map>
#include <string>

namespace YELMUtils {

// Returns a table from language tags, such as "de" or "de-de", to the locale codes that the maker's
// web service knows, such as "de_DE". The first call makes the table, and it never changes.
const std::map<std::string, std::string>* GetVeltoLanguageConversionTable();

// Finds the locale code, such as "de_DE", for a language tag, such as "de-DE". If there is none for
// the whole tag, takes the one for its language. Returns false, and leaves `out` alone, when there
// is neither.
bool Convert1766ToVeltoLanguage(const std::string& tag, std::string& out);

class LocalizationUtils {
 public:
  // Finds the locale code, such as "de_DE", for the language that the user prefers. Languages
  // without such a code are skipped, and if none is left the code is "en_US". The languages "ar"
  // and "he" give an English or French code, such as "en_IL". `out` has to be empty before. Always
  // returns true.
  static bool GetOSLocale(std::string& out);
};

}  // namespace YELMUtils
