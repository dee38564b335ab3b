#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <set>
#include <string>

#include "catalog/ResolveCommands.h"
#include "core/base/NotificationBodies.h"
#include "pimdb/PIMDBInterface.h"
#include "tests/catalog/Catalogue.h"
#include "tests/support/Features.h"
#include "tests/support/InstalledProducts.h"
#include "tests/support/InterfaceLayer.h"
#include "tests/support/Panel.h"
#include "tests/support/Updates.h"

namespace test {

// A "zvPackage". As a patch it builds on an earlier version; `builds` are those of other kinds.
inline std::string package(const std::string& sapCode, const std::string& version,
                           const std::string& baseVersion, const YELMUtils::XmlFields& entries = {},
                           const std::string& builds = "", const std::string& elements = "") {
  const std::string attributes =
      "packageType='zvPackage' packageCode='" + sapCode + "' baseVersion='" + baseVersion + "'";
  return product(sapCode, version, entries,
                 platform("OSX10-64", languageSet(attributes, "en_US", elements)) + builds);
}

// The rows of a small catalogue, on a machine where products come and go. The commands that resolve
// rows answer.
class ResolveFixture : public testing::Test {
 protected:
  using ProductSessionData = velto::ProductsPanel::ProductSessionData;

  ResolveFixture() {
    auto* facade = velto::ProductsPanel::FacadeWrapper::getInstance();
    facade->registerCommand("RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND", &resolveAllRows);
    facade->registerCommand("RESOLVE_ALL_STANDALONE_PATCHES_COMMAND", &resolveStandAloneRows);
    facade->registerCommand("RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND", &resolveRow);
    facade->registerCommand("RESOLVE_DEPENDENCIES_FOR_SINGLE_PRODUCT_COMMAND", &resolveRow);
    answerInstalled(panel.host, installedCodes);
  }

  // The group "2015" has the current versions.
  void read(const std::string& products) {
    readCatalogue(panel,
                  "<channel name=\"qzm\"><latestVersionGroup>2015</latestVersionGroup>"
                  "<products>" +
                      products + "</products></channel>");
  }
  ProductSessionData& row(const std::string& sapCode, const std::string& version) {
    return *rows.findRow({sapCode, version});
  }

  void resolveAll(bool forceResolve = false) {
    const velto::ProductsPanel::ResolveAllProductsOptions options{forceResolve};
    velto::ProductsPanel::notify(
        velto::ProductsPanel::notifications::ResolveAllProductsInTheListCommand::
            RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND,
        &options);
  }
  void resolve(ProductSessionData& row, const std::string& language = "") {
    const velto::ProductsPanel::ResolveLanguageRequest request{&row, false, language};
    velto::ProductsPanel::notify(
        velto::ProductsPanel::notifications::ResolveInstallLanguageForProductSession::
            RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND,
        &request);
  }

  // A "zvPackage", which is known by its record in the database.
  std::string installPackage(const std::string& sapCode, const std::string& version,
                             const std::string& language = "en_US",
                             const std::string& platform = "OSX10-64") {
    return installProduct(
        panel.machine, sapCode, version,
        {{ProductMetaInfoKey::InstallLang, language},
         {ProductMetaInfoKey::Platform, platform},
         {ProductMetaInfoKey::AppLaunch, "[InstallDir]/App"}},
        velto::ProductsPanel::PIMDBInterface::platformToProcessorFamilyEnum(platform));
  }

  // The updater has an update that needs a restart, for the product with that installer code. It
  // comes through a channel of the same name; one of the type "STI" is for a row of its own.
  void offerUpdate(const std::string& name, const std::string& productCode,
                   const std::string& payloadType = "") {
    panel.host.answer("getApplicableVeltoCodes", channelReply(productCode, payloadType));
    offerUpdates(panel, update(name, {name}, "<NeedsReboot>1</NeedsReboot>"));
  }

  // What the interface layer knows: installer codes, and the package codes of other installers.
  std::set<std::string> installedCodes;
  Panel panel;
  velto::ProductsPanel::ProductsContainer& rows = *panel.session.productsContainer;
  velto::ProductsPanel::UpdatesContainer& updates = *panel.session.updatesContainer;

 private:
  velto::ProductsPanel::ResolveAllProductsInTheListCommand resolveAllRows;
  velto::ProductsPanel::ResolveAllStandAlonePatchesCommand resolveStandAloneRows;
  velto::ProductsPanel::ResolveInstallLanguageForProductSession resolveRow;
};

}  // namespace test
