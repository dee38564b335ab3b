#include "host/ProductList.h"

#include <utility>

#include "yelmutils/XMLParser.h"

namespace host {

void ProductList::update(const std::string& document) {
  YELMUtils::XMLParser xml;
  if (!xml.initWithXMLString(document)) return;
  int count = 0;
  void* const objects = xml.getNodeListForXQuery("//productsInfo/objects/object", &count);

  const std::lock_guard lock(mutex);
  if (xml.nodeExistsXQuery("//productsInfo/actionDetails/ShowSpinner")) hasSpinner = true;
  if (xml.nodeExistsXQuery("//productsInfo/actionDetails/RefreshAll")) {
    hasSpinner = false;
    list.clear();
    places.clear();
  }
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
