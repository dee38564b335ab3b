#include "yelmutils/XmlNode.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "yelmutils/XMLParser.h"

namespace YELMUtils {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> texts(const std::vector<XmlNode>& nodes) {
  std::vector<std::string> texts;
  for (const XmlNode node : nodes) texts.push_back(node.text());
  return texts;
}

class XmlNodeTest : public testing::Test {
 protected:
  XmlNodeTest() {
    document.initWithXMLString(
        "<a id='1&amp;2' empty='' p:id='3' xmlns:p='urn:p'><!-- b --><b>x "
        "&lt;</b><list><c>1</c></list>"
        "text<p:b>other</p:b><b><i>y</i>z</b><list><b>4</b><c/><c>2</c></list></a>");
  }

  XMLParser document;
};

TEST_F(XmlNodeTest, WalksTheElements) {
  const XmlNode root(document);
  EXPECT_TRUE(root.is("a"));
  EXPECT_TRUE(XmlNode(document, "a"));
  EXPECT_EQ(root.child("b").text(), "x <");
  std::vector<std::string> children;
  for (const XmlNode child : root.children("b")) children.push_back(child.text());
  EXPECT_THAT(children, ElementsAre("x <", "yz"));
  EXPECT_THAT(texts(root.items("list", "c")), ElementsAre("1", "", "2"));
  EXPECT_THAT(texts(root.descendants("b")), ElementsAre("x <", "yz", "4"));
  EXPECT_EQ(root.descendant("i").text(), "y");
  EXPECT_EQ(root.child("p:b").text(), "other");
}

TEST_F(XmlNodeTest, ReadsAttributesAndMarkup) {
  const XmlNode root(document);
  EXPECT_EQ(root.attribute("id"), "1&2");
  EXPECT_TRUE(root.hasAttribute("empty"));
  EXPECT_EQ(root.attribute("empty"), "");
  EXPECT_FALSE(root.hasAttribute("missing"));
  EXPECT_EQ(root.child("b").firstChildMarkup(), "x &lt;");
  EXPECT_EQ(root.child("list").firstChildMarkup(), "<c>1</c>");
}

TEST_F(XmlNodeTest, AMissingElementIsEmptyAllTheWayDown) {
  XMLParser empty;
  for (const XmlNode missing :
       {XmlNode(document).child("x"), XmlNode(document, "b"), XmlNode(empty), XmlNode()}) {
    EXPECT_FALSE(missing);
    EXPECT_EQ(missing.child("b").child("c").text() + missing.attribute("id"), "");
    EXPECT_EQ(missing.firstChildMarkup(), "");
    EXPECT_THAT(missing.items("list", "c"), IsEmpty());
    EXPECT_THAT(missing.descendants("b"), IsEmpty());
    for ([[maybe_unused]] const XmlNode child : missing.children("b")) ADD_FAILURE();
  }
}

}  // namespace
}  // namespace YELMUtils
