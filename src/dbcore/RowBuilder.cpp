/*
 * Writes column names and question marks into SQL text, while the values travel separately: both
 * sides walk the same sorted map, so the n-th mark belongs to the n-th text.
 */
#include "dbcore/RowBuilder.h"

namespace dbcore {

std::string insertPart(const ColumnTexts& row, const std::string& quote) {
  std::string names, marks;
  for (const auto& [name, text] : row) {
    const char* separator = names.empty() ? "" : ", ";
    names += separator + quote + name + quote;
    marks += std::string(separator) + "?";
  }
  return "( " + names + " ) VALUES ( " + marks + " )";
}

std::string conditionPart(const ColumnTexts& conditions, const std::string& comparison,
                          const std::string& conjunction, const std::string& quote) {
  // Stays empty when there are no conditions, so a caller can't put a bare WHERE before it.
  std::string part;
  for (const auto& [name, text] : conditions) {
    if (!part.empty()) part += conjunction;
    part += quote + name + quote + comparison + "?";
  }
  return part;
}

std::vector<std::string> textsOf(const ColumnTexts& columns) {
  std::vector<std::string> texts;
  texts.reserve(columns.size());
  for (const auto& [name, text] : columns) texts.push_back(text);
  return texts;
}

}  // namespace dbcore
