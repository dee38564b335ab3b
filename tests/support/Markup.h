#pragma once

#include <gtest/gtest.h>

#include <string>

#include "yelmutils/XMLParser.h"

namespace test {

// Returns the document without its declaration and indentation, so that a test can compare it with
// a literal. Returns a text that isn't XML as it is.
inline std::string markup(const std::string& xml) {
  YELMUtils::XMLParser parser;
  void* root = nullptr;
  std::string text = xml;
  if (parser.initWithXMLString(xml) && parser.getRootNode(root)) {
    parser.getXMLStringOfNode(root, text);
  }
  return text;
}

}  // namespace test
