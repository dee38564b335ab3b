#include "clients/NotificationPayloads.h"

#include <gtest/gtest.h>

#include "tests/support/Markup.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;

std::string documentOf(const auto& product) {
  std::string xml = "old";
  product.createXmlForCurrentProdVo(xml);
  return markup(xml);
}

std::string documentOf(const InstallationCompleteVo& product) {
  std::string xml = "old";
  product.createXmlForCurrentVo(xml);
  return markup(xml);
}

TEST(NotificationPayloads, DescribeAnUpdate) {
  ProdUpdateAvailableVo update;
  update.updateContext = "K";
  EXPECT_EQ(documentOf(update),
            "<product><productName/><iconInfo iconId=\"\" iconPath=\"\"/>"
            "<updateContext>K</updateContext><updateType>WhatsNew</updateType>"
            "<rebootRequired>false</rebootRequired><updatesInfo><infoList/></updatesInfo>"
            "</product>");

  update.productName = "A & B";
  update.iconId = "id";
  update.iconPath = "/icon \"1\".png";
  update.updatesInfo = {"two", "one", "two"};
  update.rebootRequired = true;
  update.isAppUpdate = true;
  update.prodInfoURL = "https://news";
  EXPECT_EQ(documentOf(update),
            "<product><productName>A &amp; B</productName>"
            "<iconInfo iconId=\"id\" iconPath=\"/icon &quot;1&quot;.png\"/>"
            "<updateContext>K</updateContext><updateType>AppUpdate</updateType>"
            "<ProdInfoURL>https://news</ProdInfoURL><rebootRequired>true</rebootRequired>"
            "<updatesInfo><infoList><info>two</info><info>one</info><info>two</info></infoList>"
            "</updatesInfo></product>");
}

TEST(NotificationPayloads, DescribeANewVersion) {
  NewAppAvailableVo version;
  version.productName = "A";
  version.iconId = "id";
  version.iconPath = "/icon.png";
  version.updateContext = "K";
  version.mode = "install";
  version.version = "2.0";
  EXPECT_EQ(documentOf(version),
            "<product><productName>A</productName><iconInfo iconId=\"id\" iconPath=\"/icon.png\"/>"
            "<updateContext>K</updateContext><updateType>WhatsNew</updateType>"
            "<version>2.0</version><ProdInfoURL/><mode>install</mode></product>");
}

TEST(NotificationPayloads, DescribeAFinishedInstall) {
  InstallationCompleteVo install;
  EXPECT_EQ(documentOf(install),
            "<product><productName/><iconInfo iconId=\"\" iconPath=\"\"/><ProdInfoURL/>"
            "<ProdTutorialURL/><productLanguage/><willLaunch/></product>");

  install = {"A", "id", "/icon.png", "/A/launch", "2.0", "url", "tutorial url", "en_US", "true"};
  EXPECT_EQ(documentOf(install),
            "<product><productName>A</productName><iconInfo iconId=\"id\" iconPath=\"/icon.png\"/>"
            "<version>2.0</version><launchPath>/A/launch</launchPath><ProdInfoURL>url</ProdInfoURL>"
            "<ProdTutorialURL>tutorial url</ProdTutorialURL>"
            "<productLanguage>en_US</productLanguage><willLaunch>true</willLaunch></product>");
}

TEST(NotificationPayloads, ReadNameAndContextBack) {
  NewAppAvailableVo version;
  version.version = "2.0";
  version.deserializeFromXmlStr(
      "<product><productName>A &amp; B</productName><updateContext>K</updateContext>"
      "<version>3.0</version></product>");
  version.deserializeFromXmlStr("no markup");
  EXPECT_EQ(version.productName, "A & B");
  EXPECT_EQ(version.updateContext, "K");
  EXPECT_EQ(version.version, "2.0");
}

}  // namespace
}  // namespace velto::ProductsPanel
