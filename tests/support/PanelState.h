#pragma once

#include <list>
#include <memory>
#include <string>
#include <utility>

#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "core/base/Notify.h"
#include "global/CommandLineProxy.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ScreenInfoProxy.h"
#include "sessions/SessionRegistries.h"

namespace test {

// A proxy that commands can find as long as it exists.
template <typename Proxy>
class Registered : public Proxy {
 public:
  Registered() { velto::ProductsPanel::FacadeWrapper::getInstance()->registerProxy(this); }
  ~Registered() override {
    velto::ProductsPanel::FacadeWrapper::getInstance()->removeProxy(Proxy::NAME);
  }
};

// Keeps the row busy with this work up to the end of the process.
inline void keepBusy(const velto::ProductsPanel::ProductSessionData& row,
                     velto::ProductsPanel::RowWork work = velto::ProductsPanel::RowWork::INSTALL) {
  static std::list<velto::ProductsPanel::RowClaim> claims;
  claims.emplace_back(row.workers, work);
}

// The panel's state as commands find it, and its rows. `Panel` also has what surrounds the panel.
struct PanelState {
  Registered<velto::ProductsPanel::GlobalDataProxy> data;
  Registered<velto::ProductsPanel::GlobalSessionProxy> session;
  Registered<velto::ProductsPanel::ScreenInfoProxy> screen;
  Registered<velto::ProductsPanel::CommandLineProxy> commandLine;
  Registered<velto::ProductsPanel::ProductsSessionProxy> productSessions;
  Registered<velto::ProductsPanel::AllUpdateSessionsProxy> updateSessions;
  Registered<velto::ProductsPanel::AllSessionsDataProxy> allSessions;

  // Adds the row of an installed version, which isn't drawn yet. Its product has one language set,
  // for "en_US".
  velto::ProductsPanel::ProductSessionData* addRow(
      const std::string& sapCode, const std::string& version,
      velto::ProductsPanel::DeploymentType packageType =
          velto::ProductsPanel::DeploymentType::ZORB) {
    using namespace velto::ProductsPanel;
    auto product = std::make_unique<BaseProduct>();
    product->sapCode = sapCode;
    product->version = version;
    product->baseVersion = version;
    product->displayName = sapCode + " " + version;
    product->platformId = "OSX10-64";
    product->deploymentType = packageType;
    auto languageSet = std::make_unique<LocalizedProduct>("", product.get());
    languageSet->packageType = packageType;
    product->languageSetsByLocale["en_US"] = languageSet.get();

    auto row = std::make_unique<ProductSessionData>(product.get());
    row->localizedProduct = languageSet.get();
    row->sessionPreferences = std::make_unique<AppsProductSessionPreferences>();
    row->productMode = ProductMode::INSTALLED;
    row->viewContext = sapCode + "_" + version;
    product->languageSets.push_back(std::move(languageSet));
    row->candidateProducts.push_back(std::move(product));
    ProductSessionData* added = row.get();
    session.productsContainer->addProdInfo("qzm", {sapCode, version}, std::move(row));
    return added;
  }

  // Adds a row as stand-alone updates have it, without a language set and preferences.
  velto::ProductsPanel::ProductSessionData* addStandAloneRow(const std::string& sapCode,
                                                             const std::string& version) {
    velto::ProductsPanel::ProductSessionData* row = addRow(sapCode, version);
    row->localizedProduct = nullptr;
    row->sessionPreferences.reset();
    return row;
  }
};

}  // namespace test
