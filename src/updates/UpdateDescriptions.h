#pragma once

#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;

// What the maker's service says about updates of the newer installer technology.
namespace QZMGlobalCommonUtils {

// Asks for those that are missing, for each once. True when there was one.
bool downloadZVUpdateDescriptions();
std::string getUpdateDescriptionForProduct(const ProductSessionData* row);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
