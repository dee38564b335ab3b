/*
 * Turns the collected payloads into removal documents and hands these out one after the other.
 * Payloads are first grouped by medium code, then each group becomes one document in
 * `uninstallXmls`, and `nextXmlIndex` moves through that list. The document handed out last is
 * therefore at `nextXmlIndex - 1`.
 */
#include "operations/ProductUninstallData.h"

#include <algorithm>

#include "stores/DeploymentDocument.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

// Makes the document that removes the payloads of one medium. The medium's own code comes first,
// and only once.
std::string uninstallDocument(const std::string& mediaSignature,
                              const std::vector<UninstallPayloadInfo>& payloads,
                              bool keepUserPreferences) {
  DeploymentDocument document;
  document.addProperty("removeUserPrefs", keepUserPreferences ? "0" : "1");
  // `isProductGetttingUninstalled` reads this property back to find the payload group, so the name
  // must match there.
  document.addProperty("mediaSignature", mediaSignature);
  document.addPayload(mediaSignature, "remove");
  for (const UninstallPayloadInfo& payload : payloads) {
    // For medium M with payloads M and A, the document lists M and A, not M twice.
    if (payload.payloadCode != mediaSignature) document.addPayload(payload.payloadCode, "remove");
  }
  std::string text;
  document.getXMLString(text);
  return text;
}

}  // namespace

void ProductUninstallData::addUninstallData(const UninstallPayloadInfo& payload,
                                            const std::string& mediaSignature) {
  payloadsByMediaSignature[mediaSignature].push_back(payload);
}

void ProductUninstallData::generateUninstallXMLs(bool keepUserPreferences) {
  // The map is sorted, so documents follow the order of the medium codes. A second call without a
  // reset would add them all again.
  for (const auto& [mediaSignature, payloads] : payloadsByMediaSignature) {
    addUninstallXmlToList(uninstallDocument(mediaSignature, payloads, keepUserPreferences));
  }
  nextXmlIndex = 0;
}

std::string ProductUninstallData::getUninstallXML(bool advance) {
  if (nextXmlIndex >= uninstallXmls.size()) return "";
  const std::string& document = uninstallXmls[nextXmlIndex];
  if (advance) ++nextXmlIndex;
  return document;
}

bool ProductUninstallData::isProductGetttingUninstalled() const {
  // Index 0 means that no document was handed out yet, and would make the subtraction below wrap
  // around.
  if (nextXmlIndex == 0 || nextXmlIndex > uninstallXmls.size()) return false;
  DeploymentDocument document(uninstallXmls[nextXmlIndex - 1]);
  std::string mediaSignature;
  if (!document.stringValueForXQuery("/Deployment/Properties/Property[@name = 'mediaSignature']",
                                     mediaSignature)) {
    PANEL_LOG(Trace, "ProductUninstallData", "Could not find media signature in deployment xml,");
    return false;
  }
  const auto found = payloadsByMediaSignature.find(mediaSignature);
  // A medium without a group counts as a whole product. Otherwise a single payload of a lower
  // type, such as `UPGRADE_PAYLOAD`, makes the result false. This relies on `PRODUCT_PAYLOAD`
  // having the highest number.
  return found == payloadsByMediaSignature.end() ||
         std::ranges::all_of(found->second, [](const UninstallPayloadInfo& payload) {
           return payload.payloadType >= PRODUCT_PAYLOAD;
         });
}

}  // namespace velto::ProductsPanel
