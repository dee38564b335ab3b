#pragma once

#include <set>
#include <string>
#include <vector>

namespace velto::ProductsPanel {

class BaseProduct;
class ProductSessionData;

namespace QZMGlobalCommonUtils {

// Returns the language in which to install the product for a user who wants `locale`. That is
// `locale` itself if the product has it. If not, it is the first of the `candidates` that the
// product has in the same language, such as "es_ES" for "es_LA", and otherwise "en_US". Empty when
// the product has none of these.
//
// For a user who wants "fr_FR", no other language is taken: without that one, the result is empty.
// If `candidates` is empty, all languages that the panel offers are tried. With `exactOnly`, a
// language set for all languages doesn't count.
std::string getNextBestLanguage(const BaseProduct* product, const std::string& locale,
                                const std::vector<std::string>& candidates, bool exactOnly);
// Returns the language in which to install the row's build for a user who wants `locale`. That is
// `locale` itself if the build has it. If not, it is the first of the `candidates` that the build
// has in the same language, such as "es_ES" for "es_LA", and otherwise "en_US". Empty when the
// build has none of these.
//
// For a user who wants "fr_FR", no other language is taken: without that one, the result is empty.
// If `candidates` is empty, all languages that the panel offers are tried. With `exactOnly`, a
// language set for all languages doesn't count.
std::string getNextBestLanguage(const ProductSessionData* row, const std::string& locale,
                                const std::vector<std::string>& candidates, bool exactOnly);
// Returns the language in which to install the row's build for a user who wants `locale`. That is
// `locale` itself if the build has it. If not, it is the first of the `candidates` that the build
// has in the same language, such as "es_ES" for "es_LA", and otherwise "en_US". Empty when the
// build has none of these. The `candidates` are tried in alphabetical order.
//
// For a user who wants "fr_FR", no other language is taken: without that one, the result is empty.
// If `candidates` is empty, all languages that the panel offers are tried. With `exactOnly`, a
// language set for all languages doesn't count.
std::string getNextBestLanguage(const ProductSessionData* row, const std::string& locale,
                                const std::set<std::string>& candidates, bool exactOnly);
// Returns the first two letters of a locale, which name its language, such as "es" for "es_LA".
std::string getLangPrefix(const std::string& locale);
// Whether the locale, such as "es_LA", belongs to the language `prefix`, such as "es". Always false
// when `prefix` is a whole locale.
bool areLocalesRelated(const std::string& locale, const std::string& prefix);
// Returns the languages in the order in which the user prefers them in the operating system. Empty
// when the interface layer can't tell.
std::vector<std::string> sortLanguagesBasedOnOS(const std::vector<std::string>& languages);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
