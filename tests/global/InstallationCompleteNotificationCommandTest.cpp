/*
 * Checks what the host gets when an installation ends: which notifications are posted, in which
 * order, and what markup the payload holds. A test sets up a row in the fixture's panel, puts it
 * into an InstallCompleteNotificationBody and sends that with notify; the registered commands turn
 * it into messages that a ScriptedHost records. The host has to exist before the notification is
 * sent, and a new one is made where messages of an earlier notification would get in the way. The
 * helpers of PostedNotifications.h then read the recorded messages back.
 */
#include "global/InstallationCompleteNotificationCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "catalog/IconDimension.h"
#include "core/base/NotificationBodies.h"
#include "global/ProductsAppConfiguration.h"
#include "global/SendAvailableUpdatesNotificationCommand.h"
#include "tests/global/PostedNotifications.h"
#include "tests/support/LogCapture.h"
#include "tests/support/PanelState.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using notifications::InstallationCompleteNotificationCommand::INSTALLATION_COMPLETE_COMMAND;
using testing::HasSubstr;
using testing::IsEmpty;

class InstallationCompleteNotificationCommandTest : public testing::Test {
 protected:
  // Both commands listen, so that whatever the one under test passes on to the one for offers ends
  // up at the host as well.
  InstallationCompleteNotificationCommandTest() {
    command.registerCommands(FacadeWrapper::getInstance());
    offers.registerCommands(FacadeWrapper::getInstance());
  }

  // Makes its own host for the call, so the payload read back belongs to this notification. The
  // empty sub-type leaves the choice of type to the command. Something must be posted for the row,
  // because lastPayload takes the last message without asking whether there is one.
  static std::string payloadOf(ProductSessionData* row, bool willLaunch = false) {
    const test::ScriptedHost host;
    const InstallCompleteNotificationBody body{row, true, "", willLaunch};
    notify(INSTALLATION_COMPLETE_COMMAND, &body);
    return test::lastPayload(host);
  }

  test::PanelState panel;
  SendAvailableUpdatesNotificationCommand offers;
  InstallationCompleteNotificationCommand command;
};

TEST_F(InstallationCompleteNotificationCommandTest, CompletesTheOfferFirst) {
  // The strings have the form that postedNotifications gives them: sub-type, then state, then the
  // context named in the payload. A message with neither state nor context leaves its bare
  // sub-type.
  const std::vector<std::string> install = {"APP_INSTALL_NOTIFICATIONS"};
  const std::vector<std::string> newVersion = {"NEWAPP_AVAILABLE_NOTIFICATIONS COMPLETE A_1",
                                               "APP_INSTALL_NOTIFICATIONS"};
  // The order is that of posting: the offer for A_1, which is product A in version 1, is completed
  // before the result is announced.
  const std::vector<std::string> update = {"UPDATES_AVAILABLE_NOTIFICATIONS COMPLETE A_1",
                                           "UPDATE_INSTALL_NOTIFICATIONS"};
  // An update needs both a body that isn't fresh and a row in update mode; with one of the two
  // missing, it counts as an install. The flag for an application update outweighs the one for a
  // new version. A sub-type given by the sender outweighs them all, and then no offer is
  // completed.
  const struct {
    const char* name;
    bool isFresh;
    bool isInUpdateMode;
    bool isAppUpdate;
    bool isNewVersion;
    const char* subType;
    std::vector<std::string> posted;
  } cases[] = {
      {"an install", true, false, false, false, "", install},
      {"an install of a row with updates", true, true, false, false, "", install},
      {"an update", false, true, false, false, "", update},
      {"no update after all", false, false, false, false, "", install},
      {"an application update", true, false, true, true, "", update},
      {"a new version", true, false, false, true, "", newVersion},
      {"the sender's own type", true, false, true, true, "X", {"X"}},
  };
  // One row serves all cases, so each round has to set the mode and both flags again.
  ProductSessionData* row = panel.addRow("A", "1", DeploymentType::ZV_PACKAGE);
  for (const auto& [name, isFresh, isInUpdateMode, isAppUpdate, isNewVersion, subType, posted] :
       cases) {
    row->productMode = isInUpdateMode ? ProductMode::UPDATE : ProductMode::INSTALLED;
    row->isAppUpdate = isAppUpdate;
    row->isNewVersion = isNewVersion;
    const InstallCompleteNotificationBody body{row, isFresh, subType};
    const test::ScriptedHost host;
    notify(INSTALLATION_COMPLETE_COMMAND, &body);
    EXPECT_EQ(test::postedNotifications(host), posted) << name;
  }
}

TEST_F(InstallationCompleteNotificationCommandTest, DescribesTheProduct) {
  ProductSessionData* row = panel.addRow("A", "1");
  row->baseProduct->iconPath = "/icon.png";
  row->baseProduct->productInfoPage = "https://info";
  row->baseProduct->tutorialPage = "https://learn";
  row->launchPath = "/A.app";
  row->sessionPreferences->installLanguage.set("de_DE");
  // The name in the payload is product name and version together, "A 1", while the icon's id joins
  // them with an underscore.
  EXPECT_EQ(
      payloadOf(row, true),
      "<product><productName>A 1</productName><iconInfo iconId=\"A_1\" iconPath=\"/icon.png\"/>"
      "<version>1</version><launchPath>/A.app</launchPath>"
      "<ProdInfoURL>https://info</ProdInfoURL><ProdTutorialURL>https://learn</ProdTutorialURL>"
      "<productLanguage>de_DE</productLanguage><willLaunch>true</willLaunch></product>");

  // No launch path was set here, and its element is missing altogether, whereas the links and the
  // language stay as empty elements.
  EXPECT_EQ(payloadOf(panel.addStandAloneRow("B", "1")),
            "<product><productName>B 1</productName><iconInfo iconId=\"B_1\" iconPath=\"\"/>"
            "<version>1</version><ProdInfoURL/><ProdTutorialURL/><productLanguage/>"
            "<willLaunch>false</willLaunch></product>");
}

TEST_F(InstallationCompleteNotificationCommandTest, PrefersTheCachedIconForTheScreen) {
  ProductSessionData* row = panel.addRow("A", "1");
  row->baseProduct->iconPath = "/own";
  ProductsAppConfiguration::parseNewIconUrl = true;  // else one icon serves all sizes
  panel.screen.setDPIType(true);
  // Nothing is cached yet, so the product's own path serves.
  EXPECT_THAT(payloadOf(row), HasSubstr("iconPath=\"/own\""));
  panel.data.setIconCachedPath(iconDimension::SIZE_24, "A", "1", "/small");
  panel.data.setIconCachedPath(iconDimension::SIZE_OTHER, "A", "1", "/large");
  EXPECT_THAT(payloadOf(row), HasSubstr("iconPath=\"/large\""));
  // Row and cache stay as they are and just the screen changes, so the icon has to be chosen anew
  // for each notification.
  panel.screen.setDPIType(false);
  EXPECT_THAT(payloadOf(row), HasSubstr("iconPath=\"/small\""));
}

// There are two ways to come without a row: no body at all, and a body made without one. Both are
// logged and nothing is posted.
TEST_F(InstallationCompleteNotificationCommandTest, ReportsARequestWithoutARow) {
  const test::ScriptedHost host;
  const test::LogCapture log;
  test::send("INSTALLATION_COMPLETE_COMMAND");
  const InstallCompleteNotificationBody body;
  notify(INSTALLATION_COMPLETE_COMMAND, &body);
  EXPECT_TRUE(log.has(40, "Invalid notifiVo..."));
  EXPECT_TRUE(log.has(40, "Invalid product session..."));
  EXPECT_THAT(host.messages(), IsEmpty());
}

}  // namespace
}  // namespace velto::ProductsPanel
