#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "yelmutils/XMLParser.h"

namespace test {

// Calls `use` with that many damaged copies of a valid document, the same ones in each run. In
// markup most stay well-formed: a value becomes a strange one, an element is gone or comes twice.
// What holds a NUL is no text, and most copies keep its length.
// The copy at work is printed when it ends the process. `./test --long` has ten times as many.
//
//   forEachMutation(kCatalogue, 1000, [&](const std::string& damaged) { ... does it still work? });
void forEachMutation(const std::string& document, int count,
                     const std::function<void(const std::string& damaged)>& use);

// Empties the list of what was sent, and answers what of it nobody can read.
inline std::vector<std::string> takeUnreadable(
    std::vector<std::pair<std::string, std::string>>& sent) {
  std::vector<std::string> unreadable;
  for (const auto& [name, document] : std::exchange(sent, {})) {
    YELMUtils::XMLParser reader;
    if (!document.empty() && !reader.initWithXMLString(document)) unreadable.push_back(document);
  }
  return unreadable;
}

// Hands out a copy of the document for each of its elements and attributes, with the text in the
// place of what that one holds.
template <typename Receiver>
void damageEachNode(const std::string& xml, const std::string& text, Receiver receive) {
  for (const char* nodes : {"(//*)[", "(//@*)["}) {
    for (int i = 1;; ++i) {
      const std::string node = nodes + std::to_string(i) + "]";
      SCOPED_TRACE(node);
      YELMUtils::XMLParser copy;
      ASSERT_TRUE(copy.initWithXMLString(xml));
      if (!copy.setValueForXQuery(node, text)) break;
      receive(copy);
    }
  }
}

}  // namespace test
