/*
 * Builds everything from one table: the included definition file becomes an array of rows, each of
 * which ties a member of the structure to its key, English text and element name. fill writes the
 * members through these rows, and initPayload reads them back, so fill has to run first. A new
 * text needs just a new entry in the definition file.
 */
#include "localisation/AppsPanelUIStrings.h"

#include <algorithm>
#include <iterator>

#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {
namespace {

// Batched rows are listed by batchedLiterals, Single ones aren't. fill localizes both kinds.
enum Request { Batched, Single };

// `literal` is "key=English text" without the prefix. `element` is empty, not null, for a text
// that "INIT" doesn't contain.
struct Row {
  std::string AppsPanelUIStrings::*text;
  Request request;
  const char* element;
  const char* literal;
};

constexpr Row kRows[] = {
#define UI_STRING(member, request, element, literal) \
  {&AppsPanelUIStrings::member, request, element, literal},
#include "localisation/UIStringTable.def"
};

std::string literalOf(const Row& row) {
  return std::string(AppsPanelUIStrings::KEY_PREFIX) + row.literal;
}

// Returns the entries that the message "INIT" contains, in its order: that of the table, except
// that the texts of the filter come later.
std::vector<Row> initRows() {
  std::vector<Row> rows;
  std::ranges::copy_if(kRows, std::back_inserter(rows),
                       [](const Row& row) { return *row.element != '\0'; });
  const auto at = [&](std::string AppsPanelUIStrings::*text) {
    return std::ranges::find(rows, text, &Row::text);
  };
  // Swaps two neighbouring blocks: A F1 F2 E1 E2 M becomes A E1 E2 F1 F2 M, where F1, E1 and M are
  // the three members named here. All three need an element name and have to stand in the table in
  // this order, or the ranges are invalid.
  std::rotate(at(&AppsPanelUIStrings::filterAndVersion),
              at(&AppsPanelUIStrings::errorQuitConfirmation),
              at(&AppsPanelUIStrings::manageApplication));
  return rows;
}

}  // namespace

std::string_view AppsPanelUIStrings::englishText(std::string_view key) {
  std::string start(key.starts_with(KEY_PREFIX) ? key.substr(sizeof KEY_PREFIX - 1) : key);
  // With the "=", the key "Open" doesn't match a row such as "OpenFolder=Open folder".
  start += '=';
  for (const Row& row : kRows) {
    const std::string_view literal = row.literal;
    if (literal.starts_with(start)) return literal.substr(start.size());
  }
  // This view points into the caller's text, so it is valid no longer than that text.
  return key;
}

std::vector<std::string> AppsPanelUIStrings::batchedLiterals() {
  std::vector<std::string> literals;
  for (const Row& row : kRows) {
    if (row.request == Batched) literals.push_back(literalOf(row));
  }
  return literals;
}

void AppsPanelUIStrings::fill(
    const std::function<std::string(const std::string& literal)>& localize) {
  for (const Row& row : kRows) this->*row.text = localize(literalOf(row));
}

std::string AppsPanelUIStrings::initPayload() const {
  YELMUtils::XmlBuilder payload("<data/>");
  for (const Row& row : initRows()) payload.add(row.element, this->*row.text);
  return payload.text();
}

}  // namespace velto::ProductsPanel
