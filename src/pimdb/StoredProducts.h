#pragma once

#include <map>
#include <optional>
#include <string>
#include <tuple>
#include <vector>

#include "pimdb/PimDbTypes.h"

class PIMSqliteWrapper;

namespace PIMWrapper {

// Holds what the database says about all products at one moment. It is read at once, to answer many
// questions fast. Packages and references aren't part of it.
class StoredProducts {
 public:
  // A product version: its product code, version and processor family.
  using Product = std::tuple<std::string, std::string, ZVProcessorFamily>;

  // Reads all products from the database, in place of those read before. Returns false when that
  // fails: then this object lacks some products, or all.
  bool read(PIMSqliteWrapper& database);

  // Returns the product version's install status, a number as a text, or null when the database
  // doesn't have it. The text is valid until the next `read`.
  const std::string* status(const Product& product) const;
  // Returns what is stored about the product version under this key, such as "InstallLang", or null
  // when there is nothing. The text is valid until the next `read`.
  const std::string* metaInfo(const Product& product, const std::string& key) const;
  // Returns all stored versions of the product for this processor family, whatever their install
  // status.
  std::vector<std::string> versions(const std::string& sapCode, ZVProcessorFamily family) const;

 private:
  struct Content {
    std::optional<std::string> status;
    std::map<std::string, std::string> metaInfo;
  };

  using Products = std::map<Product, Content>;

  // Adds a row of the query's result to the `Products` map to which `products` points. A row has
  // either the status of a product or one of the texts about it. `PIMSqliteWrapper` calls this for
  // each row.
  static int addRow(void* products, int, const char* const* values, const char* const*);

  Products products;
};

}  // namespace PIMWrapper
