#pragma once

#include <map>
#include <string>
#include <vector>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "tests/support/PanelState.h"
#include "ui/BaseProdViewMode.h"
#include "yelmutils/StringUtils.h"

namespace test {

// Something is being installed all the time.
inline const velto::ProductsPanel::ProductSessionData* busyRow() {
  static velto::ProductsPanel::BaseProduct product;
  static const velto::ProductsPanel::ProductSessionData row(&product);
  static const velto::ProductsPanel::RowClaim install(row.workers,
                                                      velto::ProductsPanel::RowWork::INSTALL);
  return &row;
}

// What a row can be, in words.
inline const std::map<std::string, void (*)(velto::ProductsPanel::ProductSessionData&)> kTraits = {
    {"install", [](auto& row) { row.productMode = velto::ProductsPanel::ProductMode::INSTALL; }},
    {"installed", [](auto& row) { row.isInstalled = true; }},
    {"update", [](auto& row) { row.productMode = velto::ProductsPanel::ProductMode::UPDATE; }},
    {"inapplicable",
     [](auto& row) { row.productMode = velto::ProductsPanel::ProductMode::NOT_APPLICABLE; }},
    {"appUpdate", [](auto& row) { row.isAppUpdate = true; }},
    {"newVersion", [](auto& row) { row.isNewVersion = true; }},
    {"outdated",
     [](auto& row) {
       velto::ProductsPanel::productsContainer().ignoreProductForLatestVersion(
           row.baseProduct->sapCode, &row);
     }},
    {"old", [](auto& row) { row.baseProduct->isInCurrentVersionGroup = false; }},
    {"notNew", [](auto& row) { row.baseProduct->isShownInNewApps = false; }},
    {"notPrevious", [](auto& row) { row.baseProduct->isShownInPreviousVersion = false; }},
    {"upgrades", [](auto& row) { row.baseProduct->upgradesOlderVersion = true; }},
    {"patched", [](auto& row) { row.isPatchApplied = true; }},
    {"justInstalled", [](auto& row) { row.isInstalledInSession = true; }},
    {"justUpdated", [](auto& row) { row.isUpdateCompleted = true; }},
    {"busy", [](auto& row) { keepBusy(row); }},
    {"hidden", [](auto& row) { row.replacements.insert(busyRow()); }},
    {"viewless",
     [](auto& row) { row.setCurrentProdViewMode(velto::ProductsPanel::ProductViewMode::NO_ROW); }},
    {"languageless", [](auto& row) { row.localizedProduct = nullptr; }},
    {"internal", [](auto& row) { row.sharedComponentKind = row.INTERNAL_COMPONENT; }},
    {"external", [](auto& row) { row.sharedComponentKind = row.EXTERNAL_COMPONENT; }},
    {"zv",
     [](auto& row) {
       row.baseProduct->deploymentType = velto::ProductsPanel::DeploymentType::ZV_PACKAGE;
     }},
};

// An installed row of the current versions, unless the traits say otherwise.
inline velto::ProductsPanel::ProductSessionData* addListedRow(
    PanelState& panel, const std::string& sapCode, const std::string& version,
    const std::string& traits, velto::ProductsPanel::DeploymentType packageType) {
  velto::ProductsPanel::ProductSessionData* row = panel.addRow(sapCode, version, packageType);
  row->baseProduct->isInCurrentVersionGroup = true;
  row->setCurrentProdViewMode(velto::ProductsPanel::ProductViewMode::INSTALLED);
  std::vector<std::string> words;
  StringUtils::SplitStrings(words, traits, " ");
  for (const std::string& word : words) kTraits.at(word)(*row);
  return row;
}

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
