/*
 * Checks how payloads are gathered into one uninstall document per media signature, how the
 * documents are handed out in turn, and how the one last taken tells whether a whole product goes.
 * Generating adds to the list and moves the position back before the first document, and taking a
 * document moves it on.
 */
#include "operations/ProductUninstallData.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/support/Markup.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::HasSubstr;

class ProductUninstallDataTest : public testing::Test {
 protected:
  void add(const std::string& code, const std::string& mediaSignature,
           UninstallPayloadType type = PRODUCT_PAYLOAD) {
    UninstallPayloadInfo payload(type);
    payload.payloadCode = code;
    data.addUninstallData(payload, mediaSignature);
  }

  ProductUninstallData data;
};

TEST_F(ProductUninstallDataTest, WritesADocumentForEachMedium) {
  data.generateUninstallXMLs(true);
  EXPECT_EQ(data.getUninstallXMLCount(), 0);

  add("x", "a&b");
  add("B", "B");
  add("x", "B");
  add("b", "B");
  add("x", "B");
  // Documents come in byte order of their signatures, so "B" precedes "a&b". A payload named like
  // the medium leads each document and is added where missing, as for "a&b". Repeated codes stay,
  // and "b" differs from "B".
  data.generateUninstallXMLs(true);
  ASSERT_EQ(data.getUninstallXMLCount(), 2);
  EXPECT_EQ(markup(data.getUninstallXML(true)),
            "<Deployment><Properties><Property name=\"removeUserPrefs\">0</Property>"
            "<Property name=\"mediaSignature\">B</Property></Properties><Payloads>"
            "<Payload veltoCode=\"B\"><Action>remove</Action></Payload>"
            "<Payload veltoCode=\"x\"><Action>remove</Action></Payload>"
            "<Payload veltoCode=\"b\"><Action>remove</Action></Payload>"
            "<Payload veltoCode=\"x\"><Action>remove</Action></Payload></Payloads></Deployment>");
  EXPECT_EQ(markup(data.getUninstallXML(true)),
            "<Deployment><Properties><Property name=\"removeUserPrefs\">0</Property>"
            "<Property name=\"mediaSignature\">a&amp;b</Property></Properties><Payloads>"
            "<Payload veltoCode=\"a&amp;b\"><Action>remove</Action></Payload>"
            "<Payload veltoCode=\"x\"><Action>remove</Action></Payload></Payloads></Deployment>");

  // The flag says whether preferences are kept, so false writes 1 for their removal. Two more
  // documents join the two from before.
  data.generateUninstallXMLs(false);
  EXPECT_EQ(data.getUninstallXMLCount(), 4) << "the documents from before stay";
  EXPECT_EQ(data.getCurrentUninstallXMLIndex(), -1);
  EXPECT_THAT(data.uninstallXmls[2], HasSubstr("\"removeUserPrefs\">1<"));
}

TEST_F(ProductUninstallDataTest, HandsOutOneDocumentAfterTheOther) {
  data.addUninstallXmlToList("first");
  data.addUninstallXmlToList("second");
  // Without advancing, the next document is only looked at and the index stays. Past the end the
  // text is empty and the index remains at the last document.
  const struct {
    bool advance;
    const char* document;
    int index;
  } steps[] = {
      {false, "first", -1}, {false, "first", -1}, {true, "first", 0}, {false, "second", 0},
      {true, "second", 1},  {false, "", 1},       {true, "", 1},
  };
  for (const auto& [advance, document, index] : steps) {
    EXPECT_EQ(data.getUninstallXML(advance), document);
    EXPECT_EQ(data.getCurrentUninstallXMLIndex(), index);
  }
}

TEST_F(ProductUninstallDataTest, KnowsWhetherAWholeProductGoes) {
  // The leading digits fix the order of the documents. Only the first, made of product payloads
  // alone, counts as a product: one conflicting payload is enough to spoil the second.
  add("x", "1 product");
  add("y", "1 product");
  add("x", "2 conflict");
  add("y", "2 conflict", CONFLICTING_PAYLOAD);
  add("x", "3 upgrade", UPGRADE_PAYLOAD);
  data.generateUninstallXMLs(false);
  data.addUninstallXmlToList("<Deployment><Properties/></Deployment>");
  data.addUninstallXmlToList("no markup");
  EXPECT_FALSE(data.isProductGetttingUninstalled()) << "nothing was taken";
  for (const bool isProduct : {true, false, false, false, false}) {
    data.getUninstallXML(true);
    EXPECT_EQ(data.isProductGetttingUninstalled(), isProduct) << data.getCurrentUninstallXMLIndex();
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
