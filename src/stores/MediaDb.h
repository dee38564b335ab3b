#pragma once

#include <string>
#include <vector>

#include "stores/SQLiteWrapper.h"

namespace velto::ProductsPanel {

// A payload in the database of an install medium.
struct PayloadsTableData {
  std::string payloadId;
  std::string family;
  std::string name;
  std::string version;
  std::string type;
};

// A payload's relation to another one, which it needs, extends or excludes, as `type` says.
// Depending on the type, the other one is named by `payloadIdB`, or by family and product name.
struct DependencyTableData {
  std::string payloadIdB;
  std::string type;
  std::string productFamily;
  std::string productName;
  std::string version;
};

// Reads the database of an install medium. It describes one suite: the payloads that make it up,
// what each of them needs, and their installer information.
class MediaDb : public SQLiteWrapper {
 public:
  explicit MediaDb(const std::string& path);

  bool open();

  // Reads the medium's signature, which is the id of its suite. Returns false unless the medium has
  // exactly one suite.
  bool getMediaSignature(std::string& signature);
  // Appends the payloads of the suite with this signature. It is a success when there are none.
  bool getPayloadListForMediaSignature(const std::string& signature,
                                       std::vector<PayloadsTableData>& rows);
  // Appends the payload's relations to others. Those that it excludes come only when
  // `includeConflicts`. It is a success when there are none.
  bool getPayloadDependencyData(const std::string& payloadId, bool includeConflicts,
                                std::vector<DependencyTableData>& rows);
  // Reads the payload's installer information, an XML document. Returns false when there is none.
  bool getPayloadProxy(const std::string& payloadId, std::string& payloadInfo);

 private:
  const std::string dbPath;
};

}  // namespace velto::ProductsPanel
