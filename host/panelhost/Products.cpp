#include "host/panelhost/Products.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <map>
#include <set>
#include <span>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "platform/Clock.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"
#include "yelmutils/XmlNode.h"

namespace {

constexpr std::size_t kColumns = 5;
using Line = std::array<std::string, kColumns>;

// How the panel's documents say something, and how a person does.
struct Word {
  const char* panel;
  const char* person;
};
constexpr char kOlder[] = "older";
// The panel has two sections for installed products: one for current versions, one for previous
// ones.
constexpr Word kSections[] = {
    {"current-version", "yours"}, {"previous-version", "yours"}, {"newapp", "new"}};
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

// Returns a row for each version in the menu of this row. Versions without a name of their own get
// the one that is given.
std::vector<Row> olderVersions(Row row, const std::string& name) {
  std::vector<std::string> contexts, labels;  // a name and a version for each context
  StringUtils::SplitStrings(contexts, row["previousVersionsContext"], "{|}");
  StringUtils::SplitStrings(labels, row["previousVersionsLabel"], "{|}");
  std::vector<Row> versions;
  for (std::size_t i = 0; i < contexts.size() && 2 * i + 1 < labels.size(); ++i) {
    versions.push_back({{"context", contexts[i]},
                        {"section", kOlder},
                        {"mode", row["mode"]},
                        {"productName", labels[2 * i].empty() ? name : labels[2 * i]},
                        {"productVersion", labels[2 * i + 1]}});
  }
  return versions;
}

}  // namespace

std::vector<Row> allProducts(const host::Desktop& desktop) {
  std::vector<Row> products, menus;
  std::map<std::string, std::string> names;  // by the product's code
  std::set<std::string> contexts;
  for (Row& row : desktop.state.products.rows()) {
    if (row.contains("previousVersionsContext")) {
      menus.push_back(row);
      continue;
    }
    names.emplace(codeOf(row), row["productName"]);
    contexts.insert(row["context"]);
    products.push_back(row);
  }
  for (const Row& menu : menus) {
    const std::string code = codeOf(menu);
    for (Row& version : olderVersions(menu, names.emplace(code, code).first->second)) {
      // The version may have got a row of its own meanwhile.
      if (!contexts.contains(version["context"])) products.push_back(version);
    }
  }
  return products;
}

Row currentRow(const host::Desktop& desktop, const std::string& context) {
  for (Row& row : allProducts(desktop)) {
    if (row["context"] == context) return row;
  }
  return {};
}

bool isOlder(Row& row) {
  return row["section"] == kOlder;
}

std::string codeOf(Row row) {
  std::string code = row["context"];
  const std::string version = "_" + row["productVersion"];
  if (code.ends_with(version)) code.resize(code.size() - version.size());
  return code;
}

std::string nameOf(Row row) {
  return row["productName"] + " " + row["productVersion"];
}

std::vector<std::string> installedVersions(host::Desktop& desktop, const std::string& code) {
  constexpr int kPolls = 100;
  constexpr int kPollMs = 100;
  std::string answer;
  for (int polls = 0; polls < kPolls; ++polls) {
    answer = desktop.ask("GetProductInfo", YELMUtils::buildXml("productInfo", {{"sapCode", code}}));
    // The panel doesn't tell while it is busy.
    if (host::textAt(answer, "/output/reason") != "NotInitalized") break;
    platform::sleepMs(kPollMs);
  }
  YELMUtils::XMLParser document;
  document.initWithXMLString(answer);
  std::vector<std::string> versions;
  for (const YELMUtils::XmlNode version : YELMUtils::XmlNode(document).descendants("appInfo")) {
    // The panel also knows versions that somebody has removed by hand.
    if (YELMUtils::FileUtils::PathExists(version.child("appLaunchPath").text())) {
      versions.push_back(version.child("version").text());
    }
  }
  return versions;
}

std::string productTable(const std::vector<Row>& rows) {
  if (rows.empty()) return "There are no products on offer.\n";
  std::vector<Line> lines = {{"SECTION", "CODE", "VERSION", "NAME", "STATE"}};
  for (Row row : rows) {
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
