#include "tests/lives/ListText.h"

#include <numeric>
#include <set>

namespace test {
namespace {

using Row = host::ProductList::Row;

// The lines are sorted, since a list that only tells of changes leaves the rows where they are.
std::string sortedText(const host::ProductList& products, std::string (*textOf)(const Row& row)) {
  std::set<std::string> lines;
  for (const Row& row : products.rows()) lines.insert(textOf(row) + "\n");
  return std::accumulate(lines.begin(), lines.end(), std::string());
}

// Returns the first line of `first` that `second` lacks.
std::string difference(const std::string& first, const std::string& second) {
  for (std::size_t at = 0, end; at < first.size(); at = end + 1) {
    end = first.find('\n', at);
    const std::string line = first.substr(at, end - at);
    if (("\n" + second).find("\n" + line + "\n") == std::string::npos) return line;
  }
  return "";
}

}  // namespace

std::string listText(const host::ProductList& products) {
  return sortedText(products, [](const Row& row) {
    std::string line;
    for (const auto& [name, text] : row) line += name + "=" + text + " ";
    return line;
  });
}

std::string modesText(const host::ProductList& products) {
  return sortedText(products,
                    [](const Row& row) { return row.at("context") + " " + row.at("mode"); });
}

std::string compareLists(const std::string& list, const std::string& other,
                         const std::string& otherList) {
  if (list == otherList) return "";
  return "the list says \"" + difference(list, otherList) + "\", and " + other + " \"" +
         difference(otherList, list) + "\"";
}

}  // namespace test
