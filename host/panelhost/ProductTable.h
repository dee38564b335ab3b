#pragma once

#include <string>
#include <vector>

#include "host/ProductList.h"

// A row's context is the product's code, with its version when the row stands for one.
std::string codeOf(host::ProductList::Row row);

// The rows as a table for people, a line each.
std::string productTable(const std::vector<host::ProductList::Row>& rows);
