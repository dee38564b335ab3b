#pragma once

#include <set>
#include <string>
#include <vector>

namespace velto::ProductsPanel {

class BaseProduct;
class ProductSessionData;

namespace QZMGlobalCommonUtils {

// Returns the language to install for a user who wants `locale`: the locale itself, a candidate of
// the same language, such as "es_ES" for "es_LA", or else "en_US". Empty when the product has none
// of them. A user who wants "fr_FR" gets no other language. An empty list of candidates stands for
// all languages that the panel offers. With `exactOnly` a language set for all languages doesn't
// count.
std::string getNextBestLanguage(const BaseProduct* product, const std::string& locale,
                                const std::vector<std::string>& candidates, bool exactOnly);
// Returns the language in which to install the row's build for a user who wants `locale`: the
// locale itself, one of the `candidates` in the same language, or else "en_US". Empty when the
// build has none of them. The `getNextBestLanguage` for a `BaseProduct` explains the exceptions and
// `exactOnly`.
std::string getNextBestLanguage(const ProductSessionData* row, const std::string& locale,
                                const std::vector<std::string>& candidates, bool exactOnly);
// Returns the language in which to install the row's build for a user who wants `locale`: the
// locale itself, one of the `candidates` in the same language, or else "en_US". Empty when the
// build has none of them. The `getNextBestLanguage` for a `BaseProduct` explains the exceptions and
// `exactOnly`.
std::string getNextBestLanguage(const ProductSessionData* row, const std::string& locale,
                                const std::set<std::string>& candidates, bool exactOnly);
// Returns the language of a locale, such as "es" for "es_LA".
std::string getLangPrefix(const std::string& locale);
// Whether the locale belongs to the language, as "es_LA" belongs to "es".
bool areLocalesRelated(const std::string& locale, const std::string& prefix);
// Returns the languages in the order in which the user prefers them in the operating system. Empty
// when the interface layer can't tell.
std::vector<std::string> sortLanguagesBasedOnOS(const std::vector<std::string>& languages);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
