#pragma once

#include <set>
#include <string>
#include <vector>

namespace velto::ProductsPanel {

class BaseProduct;
class ProductSessionData;

namespace QZMGlobalCommonUtils {

// The locale, or else the best one that the product has; empty for none. Without candidates the
// configured languages are tried. With `exactOnly` a multi-language set doesn't count.
std::string getNextBestLanguage(const BaseProduct* product, const std::string& locale,
                                const std::vector<std::string>& candidates, bool exactOnly);
std::string getNextBestLanguage(const ProductSessionData* row, const std::string& locale,
                                const std::vector<std::string>& candidates, bool exactOnly);
std::string getNextBestLanguage(const ProductSessionData* row, const std::string& locale,
                                const std::set<std::string>& candidates, bool exactOnly);
std::string getLangPrefix(const std::string& locale);
bool areLocalesRelated(const std::string& locale, const std::string& prefix);
// In the operating system's order of preference; empty when nobody can tell.
std::vector<std::string> sortLanguagesBasedOnOS(const std::vector<std::string>& languages);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
