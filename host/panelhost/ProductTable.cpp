#include "host/panelhost/ProductTable.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <span>

namespace {

constexpr std::size_t kColumns = 5;
using Line = std::array<std::string, kColumns>;

struct Word {
  const char* panel;
  const char* person;
};
constexpr Word kSections[] = {
    {"current-version", "current"}, {"newapp", "new"}, {"previous-version", "previous"}};
constexpr Word kStates[] = {{"install", "available"},
                            {"uptodate", "installed"},
                            {"installationComplete", "installed"},
                            {"update", "update available"},
                            {"progress", "in progress"},
                            {"error", "failed"}};

std::string wordFor(const std::string& text, std::span<const Word> words) {
  const auto found = std::ranges::find(words, text, &Word::panel);
  return found == words.end() ? text : found->person;
}

std::size_t widthOf(const std::string& text) {
  return std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; });
}

}  // namespace

std::string codeOf(host::ProductList::Row row) {
  std::string code = row["context"];
  const std::string version = "_" + row["productVersion"];
  if (code.ends_with(version)) code.resize(code.size() - version.size());
  return code;
}

std::string productTable(const std::vector<host::ProductList::Row>& rows) {
  if (rows.empty()) return "There are no products on offer.\n";
  std::vector<Line> lines = {{"SECTION", "CODE", "VERSION", "NAME", "STATE"}};
  for (host::ProductList::Row row : rows) {
    lines.push_back({wordFor(row["section"], kSections), codeOf(row), row["productVersion"],
                     row["productName"], wordFor(row["mode"], kStates)});
  }
  std::array<std::size_t, kColumns> widths{};
  for (const Line& line : lines) {
    for (std::size_t i = 0; i < kColumns; ++i) widths[i] = std::max(widths[i], widthOf(line[i]));
  }
  std::string table;
  for (const Line& line : lines) {
    for (std::size_t i = 0; i + 1 < kColumns; ++i) {
      table += line[i] + std::string(widths[i] - widthOf(line[i]) + 2, ' ');
    }
    table += line.back() + '\n';
  }
  return table;
}
