#pragma once

#include <cstddef>
#include <map>
#include <string>
#include <vector>

namespace velto::ProductsPanel {

// The steps in the removal of a product by the interface layer. Their numbers don't tell their
// order.
enum class UninstallStep {
  ASK_FOR_ELEVATION = 0,  // asks for administrator rights, while the row shows nothing; never used
  ELEVATION_GRANTED = 1,
  CHECK_CONFLICTING_PROCESSES = 2,
  BEGIN = 3,  // asks for administrator rights, while the row shows that it waits
  WAIT_IN_QUEUE = 4,
  WAIT_DEPLOYMENT_LOCK = 5,
  DEPLOYMENT_LOCK_ACQUIRED = 6,
  START_NEXT_DOCUMENT = 7,
  DOCUMENT_RUNNING = 8,
  FINISHED = 9,
  CANCELLED = 10,  // the removal was cancelled while it waited for others to finish
};

// Why a payload is removed: with its product, or to make way for an install. The installer isn't
// told.
enum UninstallPayloadType {
  CONFLICTING_PAYLOAD = 0,  // the payload conflicts with the new product
  UPGRADE_PAYLOAD = 1,      // removed before the install of a newer version, which replaces it
  PRODUCT_PAYLOAD = 2,      // the payload's whole product is removed, by the user or by an install
};

// A part of an installed product that is to be removed.
struct UninstallPayloadInfo {
  explicit UninstallPayloadInfo(UninstallPayloadType type) : payloadType(type) {}

  std::string payloadCode;
  UninstallPayloadType payloadType;
};

// What a product session removes: payloads, grouped by the medium that they came from, and the
// documents that tell the installer to remove them. The installer gets one after the other. Call
// `resetUninstallData` before you fill this again, since nothing is replaced.
class ProductUninstallData {
 public:
  // Adds a payload to remove. `mediaSignature` is the code of the medium that it came from. The
  // installer learns of the payload only from the documents of `generateUninstallXMLs`.
  void addUninstallData(const UninstallPayloadInfo& payload, const std::string& mediaSignature);
  // Makes the documents that tell the installer what to remove, and adds them to `uninstallXmls`:
  // one for each medium, with all payloads that came from it. `getUninstallXML` begins with the
  // first document again.
  void generateUninstallXMLs(bool keepUserPreferences);
  void addUninstallXmlToList(const std::string& document) { uninstallXmls.push_back(document); }

  int getUninstallXMLCount() const { return static_cast<int>(uninstallXmls.size()); }

  // Returns the next document that tells the installer what to remove. Empty when none is left.
  // Without `advance`, the next call returns the same document again.
  std::string getUninstallXML(bool advance);
  // Returns the place in `uninstallXmls` of the document that the installer has got last. -1 before
  // it gets the first.
  int getCurrentUninstallXMLIndex() const { return static_cast<int>(nextXmlIndex) - 1; }

  // Whether the document that the installer has got last removes a whole ZORB product, and not just
  // payloads in the way of an install. False before the installer gets the first document.
  bool isProductGetttingUninstalled() const;

  void resetUninstallData() { *this = {}; }

  // The payloads to remove, by the code of the medium that they came from. Where that isn't known,
  // the key is the payload's own code.
  std::map<std::string, std::vector<UninstallPayloadInfo>> payloadsByMediaSignature;
  std::vector<std::string> uninstallXmls;
  // The place in `uninstallXmls` of the document that the installer gets next.
  std::size_t nextXmlIndex = 0;
  // Whether the installer works on a document of a removal, and hasn't reported the end yet. In an
  // install, this stays false even while payloads in its way are removed.
  bool isRunning = false;
  // How many of the documents in `uninstallXmls` the installer has carried out in a removal. When
  // that is all of them, and at least one, the product is removed. In an install, this stays 0
  // even when payloads in its way are removed.
  int removedCount = 0;
};

}  // namespace velto::ProductsPanel
