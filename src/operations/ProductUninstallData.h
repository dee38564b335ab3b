#pragma once

#include <cstddef>
#include <map>
#include <string>
#include <vector>

namespace velto::ProductsPanel {

// How far the removal of a product has got.
enum class UninstallStep {
  ASK_FOR_ELEVATION = 0,  // leaves the view alone; nothing enters it
  ELEVATION_GRANTED = 1,
  CHECK_CONFLICTING_PROCESSES = 2,
  BEGIN = 3,  // shows the row as waiting, and asks for elevation
  WAIT_IN_QUEUE = 4,
  WAIT_DEPLOYMENT_LOCK = 5,
  DEPLOYMENT_LOCK_ACQUIRED = 6,
  START_NEXT_DOCUMENT = 7,
  DOCUMENT_RUNNING = 8,
  FINISHED = 9,
  CANCELLED = 10,  // before a document ran
};

// Why a payload is removed.
enum UninstallPayloadType {
  CONFLICTING_PAYLOAD = 0,  // it conflicts with the new media
  UPGRADE_PAYLOAD = 1,      // the new version takes its place
  PRODUCT_PAYLOAD = 2,      // its product is removed
};

struct UninstallPayloadInfo {
  explicit UninstallPayloadInfo(UninstallPayloadType type) : payloadType(type) {}

  std::string payloadCode;
  UninstallPayloadType payloadType;
};

// What a product session removes: payloads, grouped by the media they came from, and the deployment
// documents made of them, which are handed out one after the other. Documents are appended: reset
// before you fill it again.
class ProductUninstallData {
 public:
  void addUninstallData(const UninstallPayloadInfo& payload, const std::string& mediaSignature);
  // One document for each media signature. The first document is the next again.
  void generateUninstallXMLs(bool keepUserPreferences);
  void addUninstallXmlToList(const std::string& document) { uninstallXmls.push_back(document); }

  int getUninstallXMLCount() const { return static_cast<int>(uninstallXmls.size()); }
  // The next document, empty when none is left. Without `advance` it stays the next.
  std::string getUninstallXML(bool advance);
  // Of the document that was taken last, -1 before the first.
  int getCurrentUninstallXMLIndex() const { return static_cast<int>(nextXmlIndex) - 1; }
  // The document taken last removes a whole product, not payloads in the way of an install.
  bool isProductGetttingUninstalled() const;

  void resetUninstallData() { *this = {}; }

  std::map<std::string, std::vector<UninstallPayloadInfo>> payloadsByMediaSignature;
  std::vector<std::string> uninstallXmls;
  std::size_t nextXmlIndex = 0;
  // A document runs, and its result counts.
  bool isRunning = false;
  // How many documents ended well. The removal is complete when all did, and there was one.
  int removedCount = 0;
};

}  // namespace velto::ProductsPanel
