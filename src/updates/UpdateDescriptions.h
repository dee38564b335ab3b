#pragma once

#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;

// What the maker's service says about updates of the newer installer technology.
namespace QZMGlobalCommonUtils {

// True when at least one was asked for.
bool downloadZVUpdateDescriptions();
std::string getUpdateDescriptionForProduct(const ProductSessionData* row);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
