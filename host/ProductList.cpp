#include "host/ProductList.h"

#include <utility>

#include "yelmutils/XMLParser.h"

namespace host {

bool ProductList::update(const std::string& document) {
  YELMUtils::XMLParser xml;
  if (!xml.initWithXMLString(document)) return false;
  int count = 0;
  void* const objects = xml.getNodeListForXQuery("//productsInfo/objects/object", &count);

  const std::lock_guard lock(mutex);
  if (xml.nodeExistsXQuery("//productsInfo/actionDetails/ShowSpinner")) hasSpinner = true;
  const bool isWhole = xml.nodeExistsXQuery("//productsInfo/actionDetails/RefreshAll");
  if (isWhole) forget();
  for (int i = 0; i < count; ++i) {
    Row changes = xml.getMapFromNode(xml.getNodeAtIndexFromNodeList(objects, i));
    const auto [place, isNew] = places.emplace(changes["context"], list.size());
    if (isNew) {
      list.push_back(std::move(changes));
    } else {
      Row& row = list[place->second];
      // A row that is sent alone comes without its name and the like.
      if (!changes.contains("productName")) changes.merge(row);
      row = std::move(changes);
    }
  }
  return isWhole;
}

void ProductList::clear() {
  const std::lock_guard lock(mutex);
  forget();
}

void ProductList::showSpinner() {
  const std::lock_guard lock(mutex);
  hasSpinner = true;
}

void ProductList::forget() {
  hasSpinner = false;
  list.clear();
  places.clear();
}

std::vector<ProductList::Row> ProductList::rows() const {
  const std::lock_guard lock(mutex);
  return list;
}

bool ProductList::isSpinnerShown() const {
  const std::lock_guard lock(mutex);
  return hasSpinner;
}

}  // namespace host
