#pragma once

#include <string>

#include "host/ProductList.h"

namespace test {

// Returns all that the list says, with a line for each row.
std::string listText(const host::ProductList& products);
// Returns only the mode of each row in the list, with a line for each.
std::string modesText(const host::ProductList& products);

// Compares the texts of two lists. Returns where they differ, or an empty text. `other` says what
// the other list is.
std::string compareLists(const std::string& list, const std::string& other,
                         const std::string& otherList);

}  // namespace test
