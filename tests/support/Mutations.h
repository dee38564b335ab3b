#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "yelmutils/XMLParser.h"

namespace test {

// Calls `use` with damaged copies of a valid document: with `count` of them, or with ten times as
// many in `./test --long`. They are the same ones in each run. Most copies of an XML document stay
// well-formed: a value is replaced by a strange one, or an element is missing or stands there
// twice. A document with a NUL in it counts as binary, and most of its copies keep its length. If a
// copy ends the process, a sanitizer's build prints it.
//
//   forEachMutation(kCatalogue, 1000, [&](const std::string& damaged) { ... does it still work? });
void forEachMutation(const std::string& document, int count,
                     const std::function<void(const std::string& damaged)>& use);

// Empties the list of sent messages, and returns the data of those that aren't well-formed XML.
inline std::vector<std::string> takeUnreadable(
    std::vector<std::pair<std::string, std::string>>& sent) {
  std::vector<std::string> unreadable;
  for (const auto& [name, document] : std::exchange(sent, {})) {
    YELMUtils::XMLParser reader;
    if (!document.empty() && !reader.initWithXMLString(document)) unreadable.push_back(document);
  }
  return unreadable;
}

// Calls `receive` once for each element and attribute of the document, with a copy in which the
// text replaces the content of that one.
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
