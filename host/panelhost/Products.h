#pragma once

#include <string>
#include <vector>

#include "host/ProductList.h"

namespace host {
class Desktop;
}

using Row = host::ProductList::Row;

// Returns the panel's rows, and one more for each older version in a row's menu.
std::vector<Row> allProducts(const host::Desktop& desktop);
// Returns the row with this context as it is now. Empty when it isn't shown.
Row currentRow(const host::Desktop& desktop, const std::string& context);

// Whether the row is for an older version that the panel offers.
bool isOlder(Row& row);

// Returns the code of the row's product. The row's context consists of it and, in most rows, of the
// version.
std::string codeOf(Row row);
// Returns the product's name and version as people say them, such as "Alpha 1.0".
std::string nameOf(Row row);

// Returns the versions of the product that are installed. The list may show an update instead of
// one of them.
std::vector<std::string> installedVersions(host::Desktop& desktop, const std::string& code);

// Returns a table for people, with a line for each row.
std::string productTable(const std::vector<Row>& rows);
