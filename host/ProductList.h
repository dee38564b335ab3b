#pragma once

#include <cstddef>
#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace host {

// The rows that the panel shows, as far as the plug-in's documents tell them.
class ProductList {
 public:
  // A row's elements by their names, such as "context", "productName", "productVersion" and "mode".
  using Row = std::map<std::string, std::string>;

  // Takes over a "productsInfo" document, which has the whole list or only rows that have changed.
  // Returns whether it had the whole list.
  bool update(const std::string& document);
  void clear();
  // Shows the spinner until the next whole list comes.
  void showSpinner();
  // Returns the rows in the order of the list.
  std::vector<Row> rows() const;
  // Whether the panel shows a spinner, since a new list is on its way.
  bool isSpinnerShown() const;

 private:
  // Does what `clear` does. The caller holds the lock.
  void forget();

  mutable std::mutex mutex;
  std::vector<Row> list;
  std::map<std::string, std::size_t> places;  // each row's index in `list`, by its "context"
  bool hasSpinner = false;
};

}  // namespace host
