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
  // Takes the path of the database file, which is "payloads/Media_db.db" on the medium. `open`
  // opens the file.
  explicit MediaDb(const std::string& path);

  // Opens the database file on the install medium, and makes an empty one when it is missing.
  // Returns false when that fails.
  bool open();

  // Reads the id of the product on the medium, which is called the medium's signature. Returns
  // false when the medium has no product, or several.
  bool getMediaSignature(std::string& signature);
  // Appends the payloads of a product to `rows`. `signature` is the product's id, as
  // `getMediaSignature` reads it. Returns true also when there are none, and false when reading
  // fails.
  bool getPayloadListForMediaSignature(const std::string& signature,
                                       std::vector<PayloadsTableData>& rows);
  // Appends the payload's relations to `rows`: which other payloads it needs or extends. With
  // `includeConflicts`, also those that it excludes. Payloads that it upgrades are always left out.
  // Returns true also when there are no relations, and false when reading fails.
  bool getPayloadDependencyData(const std::string& payloadId, bool includeConflicts,
                                std::vector<DependencyTableData>& rows);
  // Reads the payload's installer information, an XML document that `Payload::addProxyInfo` reads.
  // Returns false when there is none.
  bool getPayloadProxy(const std::string& payloadId, std::string& payloadInfo);

 private:
  const std::string dbPath;
};

}  // namespace velto::ProductsPanel
