#include "clients/ContainerClientWrapper.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>

#include "core/host/ProcessMessageManager.h"
#include "tests/support/FakeManager.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::Pair;
using testing::SizeIs;

class ContainerClientWrapperTest : public testing::Test {
 protected:
  ContainerClientWrapperTest() { manager.containerBL = &wrapper; }

  test::ScriptedHost host;
  test::FakeManager manager;
  ContainerClientWrapper wrapper{{"Apps", "2.0", "7", "K7Container_BL", "1.0"},
                                 GetMessageManager()->getExternalGateway()};
};

TEST_F(ContainerClientWrapperTest, SaysOnlyOnceWhetherThePanelMayQuit) {
  EXPECT_TRUE(wrapper.enableQuit(this));
  EXPECT_TRUE(wrapper.disableQuit(this, false));
  EXPECT_TRUE(manager.isQuitEnabled);
  EXPECT_THAT(host.messageNames(), IsEmpty());

  EXPECT_FALSE(wrapper.disableQuit(this, true)) << "the container's answer, which isn't \"true\"";
  EXPECT_FALSE(manager.isQuitEnabled);
  EXPECT_TRUE(wrapper.mustDisableQuit(this));
  EXPECT_TRUE(wrapper.disableQuit(this, true));
  host.answer("EnableQuit", "true");
  EXPECT_TRUE(wrapper.enableQuit(this));
  EXPECT_TRUE(wrapper.enableQuit(this));
  EXPECT_FALSE(wrapper.mustDisableQuit(this));
  EXPECT_THAT(host.messageNames(), ElementsAre("DisableQuit", "EnableQuit", "DisableQuit"));
}

TEST_F(ContainerClientWrapperTest, ThePanelMayQuitWhenNobodyForbidsItAnyMore) {
  const int first = 1, second = 2, stranger = 3;
  wrapper.mustDisableQuit(&first);
  wrapper.mustDisableQuit(&second);
  for (const int* who : {&stranger, &first}) {
    wrapper.enableQuit(who);
    EXPECT_FALSE(manager.isQuitEnabled) << *who;
  }
  wrapper.enableQuit(&second);
  EXPECT_TRUE(manager.isQuitEnabled);
  EXPECT_THAT(host.messageNames(), ElementsAre("DisableQuit", "EnableQuit"));
}

// The shut-down waits until quitting is enabled, and the panel is already closing then.
TEST_F(ContainerClientWrapperTest, AClosingPanelStillKnowsWhetherItMayQuit) {
  wrapper.mustDisableQuit(this);
  manager.isClosing = true;
  EXPECT_TRUE(wrapper.enableQuit(this));
  EXPECT_TRUE(manager.isQuitEnabled);
  EXPECT_TRUE(wrapper.disableQuit(this, true));
  EXPECT_FALSE(manager.isQuitEnabled);
  EXPECT_THAT(host.messageNames(), ElementsAre("DisableQuit"));
}

TEST_F(ContainerClientWrapperTest, SaysNothingOnceThePanelIsClosing) {
  const struct {
    std::function<int()> operation;
    const char* message;
  } cases[] = {
      {[&] { return wrapper.enableSignOut(); }, "EnableSignOut"},
      {[&] { return wrapper.disableSignOut(); }, "DisableSignOut"},
      {[&] { return wrapper.showHeaderBar({}); }, "ShowHeaderBar"},
      {[&] { return wrapper.hideHeaderBar(); }, "HideHeaderBar"},
      {[&] { return wrapper.ShowProxyDialog(); }, "ShowProxyDialog"},
      {[&] { return wrapper.ShowFileOpenDialog(); }, "ShowFileOpenDialog"},
      {[&] { return wrapper.doSelfUpdate({}); }, "DoSelfUpdate"},
      {[&] { return wrapper.openQWSJumpUrl({}); }, "OpenQWSJumpURL"},
      {[&] { return wrapper.pinNavigationTab({}); }, "PinNavigationTab"},
      {[&] { return wrapper.changeNotificationIcon({}); }, "ChangeNotificationIcon"},
      {[&] { return wrapper.enableMainWindowToHide(); }, "EnableMainWindowToHide"},
      {[&] { return wrapper.disableMainWindowToHide(); }, "DisableMainWindowToHide"},
      {[&] { return wrapper.showPII(); }, "showPII"},
      {[&] { return wrapper.showAlertWithList({}); }, "ShowAlertWithList"},
      {[&] { return wrapper.showContainerWindow(); }, "ShowContainerWindow"},
      {[&] { return wrapper.removeHostFileIssueUIBar(); }, "RemoveBottomBarWithClose"},
  };
  for (const auto& [operation, message] : cases) {
    SCOPED_TRACE(message);
    manager.isClosing = false;
    host.answer(message, "PII_ShowingNow");  // which each operation turns into 0
    EXPECT_EQ(operation(), 0);
    ASSERT_THAT(host.messageNames(), Not(IsEmpty()));
    EXPECT_EQ(host.messageNames().back(), message);

    manager.isClosing = true;
    const std::size_t count = host.messages().size();
    EXPECT_EQ(operation(), 1);
    EXPECT_EQ(host.messages().size(), count);
  }
}

TEST_F(ContainerClientWrapperTest, NobodySignsOutDuringASession) {
  manager.isNonErrorSessionOpen = true;
  EXPECT_TRUE(wrapper.enableSignOut());
  EXPECT_THAT(host.messageNames(), IsEmpty());
  wrapper.disableSignOut();
  manager.isNonErrorSessionOpen = false;
  wrapper.enableSignOut();
  EXPECT_THAT(host.messageNames(), ElementsAre("DisableSignOut", "EnableSignOut"));
}

TEST_F(ContainerClientWrapperTest, APanelWithoutAViewReportsTheProxyAsItsError) {
  for (const char* mode : {"", "nxgUpdater", "WamProductInstall"}) {
    manager.commandLine["mode"] = mode;
    wrapper.ShowProxyDialog();
    EXPECT_EQ(manager.proxyErrors, 0) << mode;
  }
  manager.commandLine["mode"] = "wamProductInstall";
  wrapper.ShowProxyDialog();
  EXPECT_EQ(manager.proxyErrors, 1);
  EXPECT_THAT(host.messageNames(), SizeIs(4));
  manager.isClosing = true;
  wrapper.ShowProxyDialog();
  EXPECT_EQ(manager.proxyErrors, 1);
}

TEST_F(ContainerClientWrapperTest, TheLastErrorMarkIsTakenFromViewAndIcon) {
  wrapper.pinErrorCount = 2;
  wrapper.resetPINNavigationAndNotitificationError(false);
  EXPECT_THAT(manager.messagesToUI, IsEmpty());
  wrapper.resetPINNavigationAndNotitificationError(false);
  wrapper.resetPINNavigationAndNotitificationError(false);
  wrapper.pinErrorCount = 2;
  wrapper.resetPINNavigationAndNotitificationError(true);
  EXPECT_THAT(manager.messagesToUI, SizeIs(3));
  EXPECT_THAT(manager.messagesToUI,
              Each(Pair("SetPinStatus", "<data><showError>FALSE</showError></data>")));
  EXPECT_THAT(host.messageNames(), ElementsAre("ChangeNotificationIcon", "ChangeNotificationIcon",
                                               "ChangeNotificationIcon"));
  EXPECT_EQ(host.messages()[0].xmlData, NotificationIconData().toXmlString());
}

}  // namespace
}  // namespace velto::ProductsPanel
