#pragma once

#include <string>

#include "host/ProductList.h"

namespace test {

// What the list says, a line for each row; and only its modes.
std::string listText(const host::ProductList& products);
std::string modesText(const host::ProductList& products);

// Empty when both lists say the same.
std::string compareLists(const std::string& list, const std::string& other,
                         const std::string& otherList);

}  // namespace test
