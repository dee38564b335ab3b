#pragma once

#include <map>
#include <string>
#include <vector>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"

namespace test {

// The rows' products, such as "DRAW 15.0".
inline std::vector<std::string> names(
    const std::vector<velto::ProductsPanel::ProductSessionData*>& rows) {
  std::vector<std::string> names;
  for (const auto* row : rows) names.push_back(row->baseProduct->displayName);
  return names;
}

// What the view shows, such as "current-version: DRAW 15.0; newapp: FILM 1.0; ".
inline std::string sections(velto::ProductsPanel::ProductsContainer& rows) {
  std::map<std::string, std::vector<velto::ProductsPanel::ProductSessionData*>> sections;
  rows.getAllApplicableProductsToShowOnUI(sections);
  std::string text;
  for (const auto& [section, shown] : sections) {
    text += section + ":";
    for (const std::string& name : names(shown)) text += " " + name;
    text += "; ";
  }
  return text;
}

}  // namespace test
