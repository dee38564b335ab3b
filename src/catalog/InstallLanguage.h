#pragma once

#include <set>
#include <string>
#include <vector>

namespace velto::ProductsPanel {

class BaseProduct;
class ProductSessionData;

namespace QZMGlobalCommonUtils {

// Returns the language in which to install the product for a user who wants `locale`: `locale`
// itself, or else a related one, such as "es_ES" for "es_LA", or else "en_US". Only "fr_FR" is
// never replaced by another language. Empty when the product has no fitting one.
//
// Related languages are looked for in `candidates`, in this order, or in all that the panel offers
// if it is empty.
//
// A language set for all languages fits any `locale`, unless `exactOnly` is set. In spite of its
// name, the flag doesn't rule out related languages.
std::string getNextBestLanguage(const BaseProduct* product, const std::string& locale,
                                const std::vector<std::string>& candidates, bool exactOnly);
// Returns the language in which to install the row's build for a user who wants `locale`: `locale`
// itself, or else a related one, such as "es_ES" for "es_LA", or else "en_US". Only "fr_FR" is
// never replaced by another language. Empty when the build has no fitting one.
//
// Related languages are looked for in `candidates`, in this order, or in all that the panel offers
// if it is empty.
//
// A language set for all languages fits any `locale`, unless `exactOnly` is set. In spite of its
// name, the flag doesn't rule out related languages.
std::string getNextBestLanguage(const ProductSessionData* row, const std::string& locale,
                                const std::vector<std::string>& candidates, bool exactOnly);
// Returns the language in which to install the row's build for a user who wants `locale`: `locale`
// itself, or else a related one, such as "es_ES" for "es_LA", or else "en_US". Only "fr_FR" is
// never replaced by another language. Empty when the build has no fitting one.
//
// Related languages are looked for in `candidates`, in alphabetical order, or in all that the panel
// offers if it is empty.
//
// A language set for all languages fits any `locale`, unless `exactOnly` is set. In spite of its
// name, the flag doesn't rule out related languages.
std::string getNextBestLanguage(const ProductSessionData* row, const std::string& locale,
                                const std::set<std::string>& candidates, bool exactOnly);
// Returns the first two letters of a locale, which name its language, such as "es" for "es_LA".
std::string getLangPrefix(const std::string& locale);
// Whether the locale, such as "es_LA", belongs to the language `prefix`, such as "es". Always false
// when `prefix` is a whole locale.
bool areLocalesRelated(const std::string& locale, const std::string& prefix);
// Asks the interface layer to sort the languages as the user prefers them in the operating system,
// and returns its answer. Empty when that fails.
std::vector<std::string> sortLanguagesBasedOnOS(const std::vector<std::string>& languages);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
