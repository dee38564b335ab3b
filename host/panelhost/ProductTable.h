#pragma once

#include <string>
#include <vector>

#include "host/ProductList.h"

// The rows as a table for people, a line each.
std::string productTable(const std::vector<host::ProductList::Row>& rows);
