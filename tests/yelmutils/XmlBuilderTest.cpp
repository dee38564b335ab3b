#include "yelmutils/XmlBuilder.h"

#include <gtest/gtest.h>

#include "yelmutils/XMLParser.h"

namespace YELMUtils {
namespace {

// What the text must lose to stand in a document, by the rules of XML and UTF-8.
TEST(XmlBuilder, TextsLoseWhatXmlCannotHold) {
  const std::pair<std::string, const char*> cases[] = {
      {"", ""},
      {"a\t\r\n\x7F", "a\t\r\n\x7F"},
      {{'a', '\0', '\x1F', 'b'}, "ab"},
      {"\u0080\uD7FF\uE000\uFFFD\U00010000\U0010FFFF",
       "\u0080\uD7FF\uE000\uFFFD\U00010000\U0010FFFF"},
      {"\uFFFE\uFFFF", ""},
      {"a\x80\xFF\xC3", "a"},
      {"\xC0\xAF\xE0\x80\xAF", ""},          // longer than need be
      {"\xED\xA0\x80\xF4\x90\x80\x80", ""},  // a surrogate; beyond the last character
      {"\xE2\x82z\xE2\x82\xAC", "z\u20AC"},  // a character that ends early
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(xmlText(text), expected) << text;
}

TEST(XmlBuilder, EveryTextReadsBack) {
  const std::string text = " <a b='1' c=\"2\">&amp; &#10;\r\n\t]]></a>\u20AC ";
  EXPECT_EQ(unescapeXml(escapeXml(text)), text);

  XMLParser parser;
  std::string value;
  ASSERT_TRUE(parser.initWithXMLString("<r a=\"" + escapeXml(text) + "\" b='" + escapeXml(text) +
                                       "'>" + escapeXml(text) + "</r>"));
  for (const char* query : {"/r", "/r/@a", "/r/@b"}) {
    EXPECT_TRUE(parser.stringValueForXQuery(query, value));
    EXPECT_EQ(value, text) << query;
  }
}

TEST(XmlBuilder, FieldsKeepTheirOrder) {
  EXPECT_EQ(buildXml("root", {{"b", "1 < 2"}, {"a", ""}, {"b", "3"}}),
            "<root><b>1 &lt; 2</b><a></a><b>3</b></root>");
  EXPECT_EQ(buildXml("root", {}), "<root></root>");
}

}  // namespace
}  // namespace YELMUtils
