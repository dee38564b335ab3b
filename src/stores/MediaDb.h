#pragma once

#include <string>
#include <vector>

#include "stores/SQLiteWrapper.h"

namespace velto::ProductsPanel {

struct PayloadsTableData {
  std::string payloadId;
  std::string family;
  std::string name;
  std::string version;
  std::string type;
};

// What one payload needs, extends or excludes. Depending on the type, the others are named by
// family and product name or by their code.
struct DependencyTableData {
  std::string payloadIdB;
  std::string type;
  std::string productFamily;
  std::string productName;
  std::string version;
};

// The database of an install medium, read only. It describes one suite: the payloads that make it
// up, what each needs, and their installer information.
class MediaDb : public SQLiteWrapper {
 public:
  explicit MediaDb(const std::string& path);

  bool open();

  // The suite's code. False unless the medium holds exactly one suite.
  bool getMediaSignature(std::string& signature);
  // Both append their rows; no row is a success.
  bool getPayloadListForMediaSignature(const std::string& signature,
                                       std::vector<PayloadsTableData>& rows);
  bool getPayloadDependencyData(const std::string& payloadId, bool includeConflicts,
                                std::vector<DependencyTableData>& rows);
  // The payload's installer information, an XML document. False when there is none.
  bool getPayloadProxy(const std::string& payloadId, std::string& payloadInfo);

 private:
  const std::string dbPath;
};

}  // namespace velto::ProductsPanel
