#pragma once

#include <map>
#include <string>
#include <vector>

namespace dbcore {

// Texts by the names of their columns: the content of a row, or the conditions of a query.
using ColumnTexts = std::map<std::string, std::string>;

// Functions that write the parts of an SQL statement that depend on its columns. The texts never
// become part of the statement: it has question marks in their places, and takes them as values.

// Returns the end of an INSERT statement, such as "( a, b ) VALUES ( ?, ? )" for a row with the
// columns a and b. The values for the question marks come from `textsOf`. `quote` is put before and
// after each column's name.
std::string insertPart(const ColumnTexts& row, const std::string& quote = {});

// Returns conditions for an SQL statement, such as "a == ? AND b == ?" for the comparison " == "
// and the conjunction " AND ". The values for the question marks come from `textsOf`. `quote` is
// put before and after each column's name.
std::string conditionPart(const ColumnTexts& conditions, const std::string& comparison,
                          const std::string& conjunction, const std::string& quote = {});

// Returns the values for the question marks in what `insertPart` and `conditionPart` return, in
// their order.
std::vector<std::string> textsOf(const ColumnTexts& columns);

}  // namespace dbcore
