#include "catalog/BaseProduct.h"

#include "catalog/LocalizedProduct.h"

namespace velto::ProductsPanel {

BaseProduct::BaseProduct() = default;
BaseProduct::~BaseProduct() = default;

}  // namespace velto::ProductsPanel
