#pragma once

#include <gtest/gtest.h>

#include <string>

#include "yelmutils/XMLParser.h"

namespace test {

// A document without its declaration and indentation, so that a test can compare it with a literal.
// What isn't XML stays as it is.
inline std::string markup(const std::string& xml) {
  YELMUtils::XMLParser parser;
  void* root = nullptr;
  std::string text = xml;
  if (parser.initWithXMLString(xml) && parser.getRootNode(root)) {
    parser.getXMLStringOfNode(root, text);
  }
  return text;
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
