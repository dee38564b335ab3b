#pragma once

#include <map>
#include <string>
#include <vector>

namespace dbcore {

// Texts by the names of their columns: the content of a row, or the conditions of a query.
using ColumnTexts = std::map<std::string, std::string>;

// Functions that write the parts of an SQL statement that depend on its columns. The texts never
// become part of the statement: it has question marks in their places, and takes them as values.

// Returns the end of an INSERT statement for this row, such as "( a, b ) VALUES ( ?, ? )". `quote`
// is put before and after each column's name. `textsOf` lists the values.
std::string insertPart(const ColumnTexts& row, const std::string& quote = {});

// Returns conditions for an SQL statement, such as "a == ? AND b == ?" for the comparison " == "
// and the conjunction " AND ". `quote` is put before and after each column's name. `textsOf` lists
// the values.
std::string conditionPart(const ColumnTexts& conditions, const std::string& comparison,
                          const std::string& conjunction, const std::string& quote = {});

// Returns the texts in the order of the question marks that `insertPart` and `conditionPart` write.
std::vector<std::string> textsOf(const ColumnTexts& columns);

}  // namespace dbcore
