#include "global/SendAvailableUpdatesNotificationCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/base/Notify.h"
#include "tests/global/PostedNotifications.h"
#include "tests/support/FakeManager.h"
#include "tests/support/PanelState.h"
#include "tests/support/Participants.h"
#include "tests/support/Updates.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Key;
using testing::Not;
using testing::Pair;
using namespace notifications::SendAvailableUpdatesNotificationCommand;

class SendAvailableUpdatesNotificationCommandTest : public testing::Test {
 protected:
  SendAvailableUpdatesNotificationCommandTest() {
    command.registerCommands(FacadeWrapper::getInstance());
    test::offerUpdates(panel, test::update("U/1", {}));
    panel.data.isSignedIn = panel.session.isOfferKnown = true;
    panel.session.currentGlobalState = GlobalSessionProxy::DOWNLOADING_STATE;
  }

  ProductSessionData* addUpdate(const std::string& sapCode,
                                DeploymentType packageType = DeploymentType::ZORB) {
    ProductSessionData* row = panel.addRow(sapCode, "1", packageType);
    row->productMode = ProductMode::UPDATE;
    row->setCurrentProdViewMode(ProductViewMode::UPDATE);
    row->updateData.applicableRefIDs = {"U/1"};
    return row;
  }
  ProductSessionData* addNewVersion(const std::string& sapCode) {
    ProductSessionData* row = panel.addRow(sapCode, "1");
    row->isNewVersion = true;
    row->setCurrentProdViewMode(ProductViewMode::NEW_VERSION);
    return row;
  }

  static std::vector<std::string> postedBy(Signal<void> pass) {
    const test::ScriptedHost host;
    notify(pass);
    return test::postedNotifications(host);
  }
  static std::string payloadOf(Signal<const ProductSessionData> signal,
                               const ProductSessionData* row) {
    const test::ScriptedHost host;
    notify(signal, row);
    return test::lastPayload(host);
  }
  static std::vector<std::string> updatePass() {
    return postedBy(SEND_AVAILABLE_UPDATES_NOTIFICATION_COMMAND);
  }
  static std::vector<std::string> newVersionPass() {
    return postedBy(SEND_NEW_VERSION_UPDATES_NOTIFICATION_COMMAND);
  }

  test::FakeManager manager;
  test::PanelState panel;
  SendAvailableUpdatesNotificationCommand command;
};

TEST_F(SendAvailableUpdatesNotificationCommandTest, PostsEachOfferOnceAndTakesItBack) {
  addUpdate("A");
  ProductSessionData* update = addUpdate("B");
  addNewVersion("C");
  ProductSessionData* newVersion = addNewVersion("D");
  EXPECT_THAT(updatePass(), ElementsAre("UPDATES_AVAILABLE_NOTIFICATIONS NEW A_1",
                                        "UPDATES_AVAILABLE_NOTIFICATIONS NEW B_1",
                                        "UPDATES_AVAILABLE_DONE_NOTIFICATION NEW 2"));
  EXPECT_THAT(newVersionPass(), ElementsAre("NEWAPP_AVAILABLE_NOTIFICATIONS NEW C_1",
                                            "NEWAPP_AVAILABLE_NOTIFICATIONS NEW D_1",
                                            "NEWAPP_AVAILABLE_DONE_NOTIFICATION NEW 2"));
  EXPECT_THAT(updatePass(), ElementsAre("UPDATES_AVAILABLE_DONE_NOTIFICATION NEW 0"));
  EXPECT_THAT(newVersionPass(), ElementsAre("NEWAPP_AVAILABLE_DONE_NOTIFICATION NEW 0"));

  update->productMode = ProductMode::INSTALLED;
  newVersion->isNewVersion = false;
  EXPECT_THAT(updatePass(), ElementsAre("UPDATES_AVAILABLE_NOTIFICATIONS EXPIRED B_1",
                                        "UPDATES_AVAILABLE_DONE_NOTIFICATION NEW 0"));
  EXPECT_THAT(newVersionPass(), ElementsAre("NEWAPP_AVAILABLE_NOTIFICATIONS EXPIRED D_1",
                                            "NEWAPP_AVAILABLE_DONE_NOTIFICATION NEW 0"));
  EXPECT_THAT(panel.data.notifiedUpdates, ElementsAre(Key("A_1")));
  EXPECT_THAT(panel.data.notifiedNewVersions, ElementsAre(Key("C_1")));
}

// A run that goes on, or has failed, left no rows.
TEST_F(SendAvailableUpdatesNotificationCommandTest, TakesNothingBackBeforeTheOfferIsKnown) {
  addUpdate("A");
  addNewVersion("B");
  updatePass();
  newVersionPass();
  panel.session.resetProxyData();
  panel.data.resetProxyData();
  EXPECT_THAT(updatePass(), ElementsAre("UPDATES_AVAILABLE_DONE_NOTIFICATION NEW 0"));
  EXPECT_THAT(newVersionPass(), ElementsAre("NEWAPP_AVAILABLE_DONE_NOTIFICATION NEW 0"));

  addUpdate("A");
  panel.session.isOfferKnown = true;
  EXPECT_THAT(updatePass(), ElementsAre("UPDATES_AVAILABLE_NOTIFICATIONS NEW A_1",
                                        "UPDATES_AVAILABLE_DONE_NOTIFICATION NEW 1"));
  EXPECT_THAT(newVersionPass(), ElementsAre("NEWAPP_AVAILABLE_NOTIFICATIONS EXPIRED B_1",
                                            "NEWAPP_AVAILABLE_DONE_NOTIFICATION NEW 0"));
}

TEST_F(SendAvailableUpdatesNotificationCommandTest, TakesAllBackWhenNobodyIsSignedIn) {
  addUpdate("A");
  addNewVersion("B");
  updatePass();
  newVersionPass();
  panel.data.isSignedIn = panel.session.isOfferKnown = false;
  EXPECT_THAT(updatePass(), ElementsAre("UPDATES_AVAILABLE_NOTIFICATIONS EXPIRED A_1",
                                        "UPDATES_AVAILABLE_DONE_NOTIFICATION NEW 0"));
  EXPECT_THAT(newVersionPass(), ElementsAre("NEWAPP_AVAILABLE_NOTIFICATIONS EXPIRED B_1",
                                            "NEWAPP_AVAILABLE_DONE_NOTIFICATION NEW 0"));
}

TEST_F(SendAvailableUpdatesNotificationCommandTest, ARowThatIsOnlyHiddenKeepsItsNotification) {
  ProductSessionData* row = addUpdate("A");
  panel.session.productsContainer->addProdSessionInViewList(row);
  updatePass();
  const ProductSessionData* newer = panel.addRow("A", "2");
  row->replacements = {newer};
  {
    const RowClaim install(newer->workers, RowWork::INSTALL);
    const RowClaim removal(row->workers, RowWork::MAKING_WAY);
    EXPECT_THAT(updatePass(), ElementsAre("UPDATES_AVAILABLE_DONE_NOTIFICATION NEW 0"));
  }
  EXPECT_THAT(updatePass(), ElementsAre("UPDATES_AVAILABLE_DONE_NOTIFICATION NEW 0"));
}

TEST_F(SendAvailableUpdatesNotificationCommandTest, TellsTheViewHowManyAreNew) {
  addUpdate("A");
  updatePass();
  newVersionPass();
  for (auto& [property, document] : manager.propertyChanges) document = markup(document);
  EXPECT_THAT(manager.propertyChanges,
              ElementsAre(Pair("UpdatesRequestDone", "<updatesAvailableRequest count=\"1\"/>"),
                          Pair("NewAppsRequestDone", "<updatesAvailableRequest count=\"0\"/>")));
}

TEST_F(SendAvailableUpdatesNotificationCommandTest, ABusyRowWithAnUpdateWaitsForItsNotification) {
  ProductSessionData* row = addUpdate("A");
  for (const auto& [isActive, isCompleted] : {std::pair(true, false), std::pair(false, true)}) {
    std::optional<RowClaim> update;
    if (isActive) update.emplace(row->workers, RowWork::INSTALL);
    row->isUpdateCompleted = isCompleted;
    EXPECT_THAT(updatePass(), ElementsAre("UPDATES_AVAILABLE_DONE_NOTIFICATION NEW 0"));
  }
  row->isUpdateCompleted = false;
  EXPECT_THAT(updatePass(), ElementsAre("UPDATES_AVAILABLE_NOTIFICATIONS NEW A_1",
                                        "UPDATES_AVAILABLE_DONE_NOTIFICATION NEW 1"));
  test::keepBusy(*row);
  EXPECT_THAT(updatePass(), ElementsAre("UPDATES_AVAILABLE_DONE_NOTIFICATION NEW 0"));
  EXPECT_THAT(panel.data.notifiedUpdates, ElementsAre(Key("A_1")));
}

TEST_F(SendAvailableUpdatesNotificationCommandTest, ABusyNewVersionCountsAsNotified) {
  ProductSessionData* row = addNewVersion("A");
  RowClaim install(row->workers, RowWork::INSTALL);
  EXPECT_THAT(newVersionPass(), ElementsAre("NEWAPP_AVAILABLE_DONE_NOTIFICATION NEW 0"));
  install.giveBack();
  EXPECT_THAT(newVersionPass(), ElementsAre("NEWAPP_AVAILABLE_DONE_NOTIFICATION NEW 0"));
}

TEST_F(SendAvailableUpdatesNotificationCommandTest, AnUpdateThatIsOfNoUseExpires) {
  ProductSessionData* removed = addUpdate("A");
  addUpdate("B", DeploymentType::ZV_PACKAGE);
  updatePass();
  test::keepBusy(*removed, RowWork::REMOVAL);
  // A later patch of the same product.
  panel.addRow("B", "2", DeploymentType::ZV_PACKAGE)->baseProduct->baseVersion = "1";
  EXPECT_THAT(updatePass(), ElementsAre("UPDATES_AVAILABLE_NOTIFICATIONS EXPIRED A_1",
                                        "UPDATES_AVAILABLE_NOTIFICATIONS EXPIRED B_1",
                                        "UPDATES_AVAILABLE_DONE_NOTIFICATION NEW 0"));
}

TEST_F(SendAvailableUpdatesNotificationCommandTest, TellsWhenAnOfferWasTaken) {
  const ProductSessionData* row = addUpdate("A", DeploymentType::ZV_PACKAGE);
  const test::ScriptedHost host;
  test::send("SEND_UPDATE_COMPLETE_NOTIFICATION");
  notify(SEND_UPDATE_COMPLETE_NOTIFICATION, row);
  notify(SEND_APP_UPATE_COMPLATE_NOTIFICATION, row);
  EXPECT_THAT(test::postedNotifications(host),
              ElementsAre("UPDATES_AVAILABLE_NOTIFICATIONS COMPLETE A_1",
                          "NEWAPP_AVAILABLE_NOTIFICATIONS COMPLETE A_1"));
  for (const MessageObject& message : host.messages()) {
    EXPECT_THAT(message.xmlData, Not(HasSubstr("additional-info")));
  }
}

TEST_F(SendAvailableUpdatesNotificationCommandTest, DescribesAnUpdate) {
  ProductSessionData* row = addUpdate("A");
  row->baseProduct->iconPath = "/icon.png";
  row->baseProduct->customData["prodWhatsNewPage"] = {"https://news"};
  row->updateData.needsReboot = true;
  const std::string product =
      "<product><productName>A 1</productName><iconInfo iconId=\"A_1\" iconPath=\"/icon.png\"/>"
      "<updateContext>A_1</updateContext>";
  EXPECT_EQ(payloadOf(SEND_UPDATE_COMPLETE_NOTIFICATION, row),
            product +
                "<updateType>WhatsNew</updateType><rebootRequired>true</rebootRequired>"
                "<updatesInfo><infoList><info>U/1: Fixes</info></infoList></updatesInfo>"
                "</product>");

  row->updateData.resetupdatesData();
  EXPECT_THAT(payloadOf(SEND_UPDATE_COMPLETE_NOTIFICATION, row), HasSubstr(product))
      << "once it is installed";
  row->isAppUpdate = true;
  EXPECT_EQ(payloadOf(SEND_UPDATE_COMPLETE_NOTIFICATION, row),
            product +
                "<updateType>AppUpdate</updateType><ProdInfoURL>https://news</ProdInfoURL>"
                "<rebootRequired>false</rebootRequired><updatesInfo><infoList/></updatesInfo>"
                "</product>");

  EXPECT_EQ(payloadOf(SEND_APP_UPATE_COMPLATE_NOTIFICATION, row),
            product +
                "<updateType>WhatsNew</updateType><version>1</version>"
                "<ProdInfoURL>https://news</ProdInfoURL><mode>install</mode></product>");
}

TEST_F(SendAvailableUpdatesNotificationCommandTest, DescribesThePatchOfAZVPackage) {
  ProductSessionData* row = addUpdate("A", DeploymentType::ZV_PACKAGE);
  row->zvUpdateDescription = "What is new";
  EXPECT_THAT(payloadOf(SEND_UPDATE_COMPLETE_NOTIFICATION, row),
              HasSubstr("<infoList><info>What is new</info></infoList>"));
}

// Such a row has neither a language set nor preferences.
TEST_F(SendAvailableUpdatesNotificationCommandTest, PostsAnUpdateThatBelongsToNoProduct) {
  ProductSessionData* row = addUpdate("A");
  row->localizedProduct = nullptr;
  row->sessionPreferences.reset();
  EXPECT_THAT(updatePass(), ElementsAre("UPDATES_AVAILABLE_NOTIFICATIONS NEW A_1",
                                        "UPDATES_AVAILABLE_DONE_NOTIFICATION NEW 1"));
}

}  // namespace
}  // namespace velto::ProductsPanel
