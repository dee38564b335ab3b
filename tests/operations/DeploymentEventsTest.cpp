/*
 * Checks which messages reach the host when a product has been installed or removed. The tests
 * script the host's replies by message name, trigger the sending directly or through a watched
 * session, and then read the recorded messages. The deployment event goes out first, and an
 * install also brings a message for the exchange plugin. The upload of the installed products
 * comes last, and only if the host has just answered the question before it with "true".
 */
#include "operations/DeploymentEvents.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "clients/CmdCntrClient.h"
#include "core/host/ProcessMessageManager.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "tests/support/Sessions.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::Contains;
using testing::ElementsAre;
namespace Utils = QZMGlobalCommonUtils;

constexpr char kEvent[] = "any.vorq.app.ProductDeploymentEvent";

class DeploymentEventsTest : public testing::Test {
 protected:
  DeploymentEventsTest() {
    panel.manager.cmdCntrClient = &cmdCntrClient;
    // This country comes back as countryCode in the event payloads below.
    panel.data.currentUser.setProfileData(
        "<profileData><CountryCode>AT</CountryCode></profileData>");
  }

  // The index is a position in the order of messageNames(), so a test must check the names before
  // it reads payloads by number.
  std::string payload(std::size_t index) const {
    return markup(panel.host.messages()[index].xmlData);
  }

  test::Panel panel;
  CmdCntrClient cmdCntrClient{GetMessageManager()->getExternalGateway(), {}};
};

TEST_F(DeploymentEventsTest, TellsEverybodyAboutAnInstall) {
  panel.host.answer("isKPSServiceEnabled", "true");
  ProductSessionData* row = panel.addRow("BBBB", "2.0", DeploymentType::ZV_PACKAGE);
  // The language differs from the one passed to the call below, which shows where each message
  // takes it from: the event and the plugin message carry fr_FR, the upload carries the row's
  // de_DE.
  row->sessionPreferences->installLanguage.set("de_DE");
  panel.addStandAloneRow("CCCC", "");

  // It was installed before the user chose another language.
  Utils::sendExternalDeploymentEvents(row, "Install", "2.0", "fr_FR");
  // An ASSERT, because the indexes 0 to 3 below exist only if all four messages were sent.
  ASSERT_THAT(panel.host.messageNames(), ElementsAre(kEvent, "drvl.exchangeplugin.appInstall",
                                                     "isKPSServiceEnabled", "UploadDataToKPS"));
  EXPECT_EQ(payload(0),
            "<message><eventType>Install</eventType><productCode>BBBB</productCode>"
            "<productVersion>2.0</productVersion><productLanguage>fr_FR</productLanguage>"
            "<countryCode>AT</countryCode></message>");
  EXPECT_EQ(payload(1),
            "<product><productSAPCode>BBBB</productSAPCode><productVersion>2.0</productVersion>"
            "<productLanguage>fr_FR</productLanguage><productStatus>Installed</productStatus>"
            "</product>");
  EXPECT_EQ(payload(2), "");
  // The upload lists the other installed product too, not just the one the event is about. What
  // the stand-alone row lacks appears as an empty element instead of being left out.
  EXPECT_EQ(payload(3),
            "<applications>"
            "<application><sapcode>BBBB</sapcode><version>2.0</version><locale>de_DE</locale>"
            "<install-type>zvPackage</install-type></application>"
            "<application><sapcode>CCCC</sapcode><version/><locale/><install-type/></application>"
            "</applications>");

  EXPECT_EQ(panel.host.messages()[0].targetID, "Broadcast");
  EXPECT_EQ(panel.host.messages()[1].targetID, "DRVL");
  // Both go out synchronously, since the reply to the first decides whether the second is sent at
  // all.
  for (const int i : {2, 3}) {
    EXPECT_EQ(panel.host.messages()[i].targetID, "K7Container_BL");
    EXPECT_EQ(panel.host.messages()[i].targetVersion, "1.0");
    EXPECT_FALSE(panel.host.messages()[i].isAsync);
  }
}

TEST_F(DeploymentEventsTest, TellsNoFileSyncAboutAnUninstall) {
  panel.host.answer("isKPSServiceEnabled", "true");
  Utils::sendExternalDeploymentEvents(panel.addStandAloneRow("AAAA", "1.0"), "Uninstall", "0.9",
                                      "");
  EXPECT_THAT(panel.host.messageNames(),
              ElementsAre(kEvent, "isKPSServiceEnabled", "UploadDataToKPS"));
  // The version is the 0.9 passed to the call, not the row's 1.0, and an empty language still
  // yields its element.
  EXPECT_EQ(payload(0),
            "<message><eventType>Uninstall</eventType><productCode>AAAA</productCode>"
            "<productVersion>0.9</productVersion><productLanguage/>"
            "<countryCode>AT</countryCode></message>");
}

// The user signs out, and the interface layer hasn't closed the session.
TEST_F(DeploymentEventsTest, TellsOfAnInstallWhoseSessionNeverEnds) {
  SingleProductSession* session = test::openSession(panel, "1.0");
  Utils::watchDeployment(*session);
  session->row()->setProdModeInstalled();
  panel.productSessions.resetProxyData();
  // Looks for the event alone, whatever else is sent on the way.
  EXPECT_THAT(panel.host.messageNames(), Contains(kEvent));
}

TEST_F(DeploymentEventsTest, UploadsTheInstalledProductsOnlyWhereTheyAreWanted) {
  // Just the exact text "true" counts as consent. After each of these replies the question stays
  // the last message, so no upload followed it.
  for (const char* reply : {"TRUE", "1", ""}) {
    panel.host.answer("isKPSServiceEnabled", reply);
    Utils::sendAppStateChangedNotificationDataToKPS();
    EXPECT_EQ(panel.host.messageNames().back(), "isKPSServiceEnabled") << reply;
  }
  panel.host.answer("isKPSServiceEnabled", "true");
  Utils::sendAppStateChangedNotificationDataToKPS();
  EXPECT_EQ(panel.host.messageNames().back(), "UploadDataToKPS");
  // With no product on the panel the upload is still sent, as an empty list.
  EXPECT_EQ(panel.host.lastDocument(), "<applications/>");
}

}  // namespace
}  // namespace velto::ProductsPanel
