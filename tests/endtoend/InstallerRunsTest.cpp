#include "host/companions/Installed.h"
#include "platform/Clock.h"
#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/LoadedPlugin.h"
#include "yelmutils/SharedText.h"

namespace {

// What the interface layer's installer changes on the machine, and tells the plug-in about it.
class InstallerRuns : public testing::Test {
 protected:
  InstallerRuns() {
    desktop.plugin.processMessage = [](const MessageStruct* message, ReleaseFn*) {
      const std::string data = message->xmlData;
      told.set(told.get() + host::textAt(data, "/output/SessionKey") + " " + message->message +
               " " + host::textAt(data, "/output/exitCode | /output/installComplete") + "\n");
      return "";
    };
  }

  std::string openSession() { return desktop.state.sessions.open("InstallSession").key; }
  void order(const std::string& session, const std::string& job, const std::string& data = "") {
    desktop.answer(
        {.name = job,
         .data = "<dlmargs><SessionKey>" + session + "</SessionKey>" + data + "</dlmargs>",
         .receiver = "AppsPanel_IL"});
  }
  static bool isTold(const std::string& session, const std::string& result) {
    return told.get().find(session + " " + result) != std::string::npos;
  }
  // Waits until the plug-in is told this result. False when that takes more than a minute.
  static bool waitFor(const std::string& session, const std::string& result) {
    for (int poll = 0; poll < 6000 && !isTold(session, result); ++poll) platform::sleepMs(10);
    return isTold(session, result);
  }

  const test::Machine machine;
  static inline YELMUtils::SharedText told;
  host::Desktop desktop;
};

TEST_F(InstallerRuns, KeepTheLockUnlessTheInterfaceLayerFreesItAfterAnInstall) {
  const struct {
    const char* mode;
    int installerError;
    const char* blockingProcesses;  // which make the user cancel
    const char* exitCode;
    bool canBeFreed;
  } kCases[] = {
      {"Install", 30, "", "30", true},
      {"Install", 0, "block:Painter", "24", true},
      // There is nothing to remove. A removal may run the installer again.
      {"Uninstall", 0, "", "33", false},
  };
  for (const bool isFreed : {false, true}) {
    desktop.state.isLockFreedAfterInstall = isFreed;
    for (const auto& [mode, installerError, blockingProcesses, exitCode, canBeFreed] : kCases) {
      desktop.state.installerError = installerError;
      desktop.state.blockingProcesses.set(blockingProcesses);
      const std::string session = openSession(), next = openSession();
      order(session, "acquireDeployementLock");
      order(next, "acquireDeployementLock");
      order(session, "startInstallation", std::string("<mode>") + mode + "</mode>");
      if (*blockingProcesses) {
        ASSERT_TRUE(waitFor(session, "InstallProgress 19"));
        order(session, "abortCurrentInstallation");
      }
      EXPECT_TRUE(waitFor(session, std::string("InstallProgress ") + exitCode)) << told.get();
      EXPECT_EQ(isTold(next, "DeploymentLockUpdate"), isFreed && canBeFreed) << exitCode;
      order(session, "closeSessionSync");
      order(next, "closeSessionSync");
    }
  }
}

TEST_F(InstallerRuns, RememberAnUpdateUntilItsVersionIsRemoved) {
  const std::string products = test::product("DRAW", "1.0") + test::product("DRAW", "2.0");
  desktop.state.catalogue = test::channel("qzm", products + test::product("FILM", "1.0"));
  desktop.state.updates =
      "<Updates><UpdateRef RefID='Fixes'><ChannelID>DRAW-1.0</ChannelID></UpdateRef></Updates>";
  for (const char* code : {"{DRAW-1.0}", "{DRAW-2.0}", "{FILM-1.0}"}) {
    test::addInstalled(desktop, code, code);
  }
  const std::string session = openSession();
  order(session, "installUpdates", "<updates><refid>Fixes</refid></updates>");
  ASSERT_TRUE(waitFor(session, "UpdateInstallProgress true")) << told.get();
  ASSERT_EQ(desktop.state.updated.all().size(), 1u);

  // This doesn't depend on what the maker offers by then.
  desktop.state.catalogue = test::channel("qzm", "");
  EXPECT_EQ(host::removeInstalled(desktop, "{FILM-1.0}"), 0);
  EXPECT_EQ(desktop.state.updated.all().size(), 1u);
  EXPECT_EQ(host::removeInstalled(desktop, "{DRAW-1.0}"), 0);
  EXPECT_EQ(desktop.state.updated.all().size(), 0u);
}

}  // namespace
