#pragma once

#include <map>
#include <string>
#include <vector>

namespace dbcore {

// Texts by the name of their column, as the conditions of a query or the content of a row.
using ColumnTexts = std::map<std::string, std::string>;

// These write the parts of a statement that depend on the columns. The texts never become part of
// it: each is a question mark there, and textsOf() lists them in the same order. `quote` stands
// before and after each column's name.

// "( a, b ) VALUES ( ?, ? )"
std::string insertPart(const ColumnTexts& row, const std::string& quote = {});

// "a == ? AND b == ?" for the comparison " == " and the conjunction " AND ".
std::string conditionPart(const ColumnTexts& conditions, const std::string& comparison,
                          const std::string& conjunction, const std::string& quote = {});

std::vector<std::string> textsOf(const ColumnTexts& columns);

}  // namespace dbcore
