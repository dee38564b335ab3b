/*
 * Collects what a removal has to take away and stores it in the session's `uninstallData`, the
 * state that these functions share. For a ZORB product, the installed payload codes go in one by
 * one through `addProductPayload`, grouped by medium code, and `generateUninstallXMLs` then turns
 * each group into a document. A package that came without the ZORB installer has no such groups:
 * its single document is built here and put straight into the list.
 */
#include "operations/ProductSessionUninstallManagerDocuments.h"

#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/ProductsAppIL.h"
#include "sessions/SingleProductSession.h"
#include "stores/DeploymentDocument.h"
#include "ui/RowActions.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductSessionUninstallManager";

// With no row, the callers get null and return before they touch `uninstallData`, so its old
// content stays.
ProductSessionData* rowOf(const SingleProductSession& session) {
  ProductSessionData* const row = session.row();
  if (row == nullptr) {
    PANEL_LOG(Warning, kComponent, "No prod session available for Uninstall");
  }
  return row;
}

}  // namespace

void addProductPayload(ProductUninstallData& data, const std::string& code,
                       const std::string& mediaSignature) {
  PANEL_LOG(Warning, kComponent, "Installed conflicting payload: %s  mediaSignature: %s",
            code.c_str(), mediaSignature.c_str());
  if (mediaSignature.empty()) {
    PANEL_LOG(Warning, kComponent, "mediaSignature not found for payload: %s", code.c_str());
  }
  UninstallPayloadInfo payload(PRODUCT_PAYLOAD);
  payload.payloadCode = code;
  // With codes A and B and signature P, one group P holds both and gives one document. With an
  // empty signature, A and B become groups of their own and give two.
  data.addUninstallData(payload, mediaSignature.empty() ? code : mediaSignature);
}

void addUninstallInfo(SingleProductSession& session) {
  ProductSessionData* const row = rowOf(session);
  if (row == nullptr) return;
  // Payloads and documents are only appended later on, so leftovers of an earlier try would be
  // removed along with the new ones. This also clears `isRunning` and `removedCount`.
  session.uninstallData.resetUninstallData();

  const std::string productCode = row->localizedProduct ? row->localizedProduct->productCode : "";
  std::vector<std::string> installedCodes;
  row->getInstalledVeltoCodesForLocale(installedCodes, "");
  for (const std::string& code : installedCodes) {
    addProductPayload(session.uninstallData, code, productCode);
  }
  // Has to follow the loop, since it covers just the groups that exist by now. Without installed
  // codes there is no group, and the list of documents stays empty.
  session.uninstallData.generateUninstallXMLs(session.keepUserPreferences);
}

void addNonZorbUninstallInfo(SingleProductSession& session) {
  const ProductSessionData* const row = rowOf(session);
  if (row == nullptr) return;

  DeploymentDocument document;
  if (const std::string& proxyFile = row->getNonZorbProxyFilePath(); !proxyFile.empty()) {
    document.addProperty("proxyFile", proxyFile);
    document.addProperty("proxyBackupPath", proxyFile);
  }
  document.addPayload("remove");
  std::string text;
  document.getXMLString(text);
  if (session.uninstallData.getUninstallXMLCount() > 0) session.uninstallData.resetUninstallData();
  session.uninstallData.addUninstallXmlToList(text);
}

// The session must have a row. Payloads are only added to those already there, and no documents
// are made from them yet.
void QZMGlobalCommonUtils::addPrevVersionForUninstallation(SingleProductSession* session,
                                                           bool& found) {
  found = false;
  for (const auto& [key, isKept] : session->row()->uninstallSet) {
    const auto& [sapCode, version] = key;
    ProductSessionData* older =
        productsContainer().getProdSessForSapCodeAndVersion(sapCode, version);
    if (older == nullptr) {
      PANEL_LOG(Warning, "", "No prod session available for SAP: %s and Version: %s",
                sapCode.c_str(), version.c_str());
      continue;
    }
    std::vector<std::string> codes;
    older->getInstalledVeltoCodesForLocale(codes, "");
    if (!codes.empty() && older->isProdInUpdateMode()) {
      found = true;
      // An update that has failed still keeps the row busy.
      if (older->isErrorShown()) handleCancelClickAction(older);
    }
    for (const std::string& code : codes) {
      // The medium code is looked up for each payload, so the payloads of one version can end up
      // in different groups.
      addProductPayload(session->uninstallData, code,
                        interfaceLayer().getMediaSignatureOfInstalledProduct(code));
    }
  }
}

}  // namespace velto::ProductsPanel
