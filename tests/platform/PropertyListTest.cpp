#include "platform/PropertyList.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

constexpr char kImages[] = R"(<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
  <!-- the mounted images -->
  <key>count</key>
  <integer>2</integer>
  <key>images</key>
  <array>
    <dict><key>path</key><string>a &amp; <![CDATA[<b>]]></string></dict>
    <dict/>
  </array>
  <key>blank</key>
  <string> </string>
</dict>
</plist>)";

TEST(PropertyList, ReadsNestedValues) {
  PropertyListValue list;
  ASSERT_TRUE(parsePropertyList(kImages, list));
  const PropertyListValue* images = list.find("images");
  ASSERT_TRUE(images);
  ASSERT_EQ(images->items.size(), 2u);
  ASSERT_TRUE(images->items[0].findText("path"));
  EXPECT_EQ(*images->items[0].findText("path"), "a & <b>");
  EXPECT_EQ(images->items[1].kind, PropertyListValue::Kind::Dictionary);
  ASSERT_TRUE(list.findText("blank"));
  EXPECT_EQ(*list.findText("blank"), " ");
  EXPECT_TRUE(list.find("count"));
  EXPECT_FALSE(list.findText("count")) << "a number is no text";
  EXPECT_FALSE(images->find("path"));
}

TEST(PropertyList, RefusesEverythingElse) {
  PropertyListValue list;
  ASSERT_TRUE(parsePropertyList("<plist><string>kept</string></plist>", list));
  for (const char* text : {
           "",
           "bplist00\xD1\x01\x02",
           "<dict/>",
           "<plist/>",
           "<plist><dict>",
           "<plist><dict><key>without value</key></dict></plist>",
           "<plist><dict><string>without key</string><string/></dict></plist>",
           "<plist><array><dict><key>deep</key></dict></array></plist>",
       }) {
    EXPECT_FALSE(parsePropertyList(text, list)) << text;
  }
  EXPECT_EQ(list.text, "kept");
}

}  // namespace
}  // namespace platform
