#pragma once

#include <string>
#include <vector>

#include "host/ProductList.h"

namespace host {
class Desktop;
}

using Row = host::ProductList::Row;

// What the panel offers: its rows, and one more for each older version in a row's menu.
std::vector<Row> allProducts(const host::Desktop& desktop);
// The row of this context as it is now; empty when it isn't shown.
Row currentRow(const host::Desktop& desktop, const std::string& context);

// Whether it is an older version on offer.
bool isOlder(Row& row);

// A row's context is the product's code, with its version when the row stands for one.
std::string codeOf(Row row);
// For people: "Alpha 1.0".
std::string nameOf(Row row);

// Which versions of a product are installed. The list may show an update in the place of one.
std::vector<std::string> installedVersions(host::Desktop& desktop, const std::string& code);

// The rows as a table for people, a line each.
std::string productTable(const std::vector<Row>& rows);
