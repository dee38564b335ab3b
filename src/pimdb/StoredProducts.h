#pragma once

#include <map>
#include <optional>
#include <string>
#include <tuple>
#include <vector>

#include "pimdb/PimDbTypes.h"

class PIMSqliteWrapper;

namespace PIMWrapper {

// What the database says about all products at one moment, read at once for many questions. It
// holds no packages.
class StoredProducts {
 public:
  // Code, version and processor family, in the order of the database's keys.
  using Product = std::tuple<std::string, std::string, ZVProcessorFamily>;

  // False when they can't be read.
  bool read(PIMSqliteWrapper& database);

  // Null for what isn't stored.
  const std::string* status(const Product& product) const;
  const std::string* metaInfo(const Product& product, const std::string& key) const;
  std::vector<std::string> versions(const std::string& sapCode, ZVProcessorFamily family) const;

 private:
  struct Content {
    std::optional<std::string> status;
    std::map<std::string, std::string> metaInfo;
  };

  using Products = std::map<Product, Content>;

  static int addRow(void* products, int, const char* const* values, const char* const*);

  Products products;
};

}  // namespace PIMWrapper
