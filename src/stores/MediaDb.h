#pragma once

#include <string>
#include <vector>

#include "stores/SQLiteWrapper.h"

namespace velto::ProductsPanel {

// A payload, as the database of an install medium describes it.
struct PayloadsTableData {
  std::string payloadId;
  std::string family;
  std::string name;
  std::string version;
  std::string type;
};

// A payload's relation to another one, which it needs, extends or excludes, as `type` says (such as
// "required" or "conflict"). The other one is named by `payloadIdB` or, for some types, by
// `productFamily` and `productName`.
struct DependencyTableData {
  std::string payloadIdB;
  std::string type;
  std::string productFamily;
  std::string productName;
  std::string version;
};

// Reads the database of an install medium. It describes one product: the payloads that make it up,
// what each of them needs, and their installer information.
class MediaDb : public SQLiteWrapper {
 public:
  // `path` is the database file's. The file isn't opened yet.
  explicit MediaDb(const std::string& path);

  // Opens the file. Returns false when that fails.
  bool open();

  // Reads the id of the product on the medium, which is called the medium's signature. Returns
  // false when the medium has no product, or several.
  bool getMediaSignature(std::string& signature);
  // Appends the payloads of a product to `rows`. `signature` is the product's id, as
  // `getMediaSignature` reads it. Returns false when that fails, but not when there are none.
  bool getPayloadListForMediaSignature(const std::string& signature,
                                       std::vector<PayloadsTableData>& rows);
  // Appends the payload's relations to others to `rows`, but not to those that it upgrades. With
  // `includeConflicts`, also those to payloads that it excludes. Returns false when that fails, but
  // not when there are none.
  bool getPayloadDependencyData(const std::string& payloadId, bool includeConflicts,
                                std::vector<DependencyTableData>& rows);
  // Reads the payload's installer information, an XML document that `Payload::addProxyInfo` reads.
  // Returns false when there is none.
  bool getPayloadProxy(const std::string& payloadId, std::string& payloadInfo);

 private:
  const std::string dbPath;
};

}  // namespace velto::ProductsPanel
