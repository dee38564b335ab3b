#include "clients/Analytics.h"

#include <gtest/gtest.h>

#include "tests/support/Markup.h"

namespace velto::ProductsPanel::Analytics {
namespace {

std::string documentOf(const ETSEvent& event) {
  std::string xml;
  EXPECT_TRUE(event.toXMLString(xml));
  return test::markup(xml);
}

TEST(ETSEvent, WritesWhatIsSet) {
  ETSEvent event;
  EXPECT_EQ(documentOf(event), "<event><eventCode/><eventParamData/></event>");

  event = {{}, "code", "sub", "guid", "action", "tid", "blob"};
  EXPECT_TRUE(event.addEventAttribute("b", "<1>"));
  EXPECT_TRUE(event.addEventAttribute("a & c", ""));
  EXPECT_TRUE(event.addEventAttribute("b", "2"));
  EXPECT_FALSE(event.addEventAttribute("b", nullptr));
  EXPECT_FALSE(event.addEventAttribute(nullptr, "3"));
  EXPECT_EQ(documentOf(event),
            "<event><eventCode>code</eventCode><eventSubCode>sub</eventSubCode>"
            "<userGuid>guid</userGuid><eventReqActionCode>action</eventReqActionCode>"
            "<userTID>tid</userTID><blob>blob</blob><eventParamData>"
            "<eventParam name=\"b\">&lt;1&gt;</eventParam><eventParam name=\"a &amp; c\"/>"
            "<eventParam name=\"b\">2</eventParam></eventParamData></event>");
}

}  // namespace
}  // namespace velto::ProductsPanel::Analytics
