#include "catalog/LocalizedProduct.h"

namespace velto::ProductsPanel {

LocalizedProduct::LocalizedProduct(const std::string& suiteType, BaseProduct* product)
    : suiteType(suiteType), baseProduct(product) {}

}  // namespace velto::ProductsPanel
