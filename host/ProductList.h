#pragma once

#include <cstddef>
#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace host {

// The panel's rows, as the plug-in's documents tell them and from nowhere else.
class ProductList {
 public:
  // The elements of a row, such as "context", "productName", "productVersion" and "mode".
  using Row = std::map<std::string, std::string>;

  // Takes a "productsInfo" document: the whole list, or rows that changed. Answers whether it was
  // the whole.
  bool update(const std::string& document);
  void clear();
  // In the order of the list.
  std::vector<Row> rows() const;
  // Shown in place of the list until the next one comes.
  bool isSpinnerShown() const;

 private:
  void forget();  // under the lock

  mutable std::mutex mutex;
  std::vector<Row> list;
  std::map<std::string, std::size_t> places;  // in the list, by "context"
  bool hasSpinner = false;
};

}  // namespace host
