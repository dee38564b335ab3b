#include <algorithm>
#include <functional>
#include <ostream>

#include "host/Applications.h"
#include "host/companions/SessionWork.h"
#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/UsedPanel.h"

namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;
using testing::Values;
using testing::ValuesIn;

constexpr char kDraw[] = "DRAW_1.0";
constexpr char kFilm[] = "FILM_1.0";
constexpr char kNote[] = "NOTE_1.0";
constexpr const char* kRows[] = {kDraw, kFilm, kNote};

// The current products are those of 2015.
std::string catalogue(const std::string& group = "2015") {
  std::string products;
  for (const std::string code : {"DRAW", "FILM", "NOTE"}) {
    const std::string urls = "<urls><manifestURL>/" + code + "/manifest.xml</manifestURL></urls>";
    const std::string build = "packageType='ZORB' productCode='{" + code + "}'";
    products += test::product(code, "1.0", {},
                              test::platform("OSX10-64", test::languageSet(build, "en_US", urls)),
                              "<groups>" + group + "</groups>");
  }
  return "<channels><channel name='qzm'><latestVersionGroup>2015</latestVersionGroup><products>" +
         products + "</products></channel></channels>";
}

// An update's id is such as "DRAW/1.2".
std::string updates(const std::vector<std::string>& ids) {
  std::string markup;
  for (const std::string& id : ids) {
    markup += "<UpdateRef RefID='" + id + "'><DisplayName default='en_US'><en_US>" + id +
              "</en_US></DisplayName><Description default='en_US'><en_US>Fixes</en_US>"
              "</Description><InstallFiles><File><Size>1000</Size></File></InstallFiles>"
              "<RecommendationList><Recommendation><ChannelID>" +
              id.substr(0, id.find('/')) +
              "</ChannelID></Recommendation></RecommendationList></UpdateRef>";
  }
  return "<Updates>" + markup + "</Updates>";
}

class Update : public test::UsedPanel {
 protected:
  Update() {
    desktop.state.catalogue = catalogue();
    desktop.state.updates = updates({"DRAW/1.10", "DRAW/1.9", "FILM/1.1", "NOTE/1.1"});
  }

  void putOnMachine(const std::string& code) {
    const std::string application = host::applicationIn(host::productFolder("", code), code);
    ASSERT_TRUE(host::writeApplication(application));
    desktop.state.installed.set("{" + code + "}", application);
  }

  // Does something when the panel asks for this the next time, before it is answered.
  void whenAsked(const std::string& message, const std::function<void()>& act) {
    desktop.replaceAnswer(message, [=, this](const host::Message& request) {
      desktop.replaceAnswer(message, {});
      act();
      return desktop.answer(request);
    });
  }

  // What updates take, in order: "installUpdates DRAW/1.9".
  std::vector<std::string> jobs() const {
    constexpr const char* kJobs[] = {"LaunchLumoraHelper",     "downloadUpdates",
                                     "acquireDeployementLock", "installUpdates",
                                     "closeUpdaterCore",       "releaseCurrentDeploymentLock",
                                     "closeSessionAsync"};
    std::vector<std::string> jobs;
    const std::vector<host::Message> messages = desktop.received();
    for (std::size_t i = sentBefore; i < messages.size(); ++i) {
      if (!std::ranges::count(kJobs, messages[i].name)) continue;
      const std::string update = host::textAt(messages[i].data, "//refid");
      jobs.push_back(messages[i].name + (update.empty() ? "" : " " + update));
    }
    return jobs;
  }
  // So many messages of this name since the start.
  int count(const std::string& name) const {
    const std::vector<host::Message> messages = desktop.received();
    return static_cast<int>(
        std::count_if(messages.begin() + static_cast<std::ptrdiff_t>(sentBefore), messages.end(),
                      [&](const host::Message& message) { return message.name == name; }));
  }

  std::size_t sentBefore = 0;
};

// --- Products that are installed ---

class InstalledUpdate : public Update {
 protected:
  void SetUp() override {
    for (const char* code : {"DRAW", "FILM", "NOTE"}) putOnMachine(code);
    UsedPanel::SetUp();
    for (const char* row : kRows) ASSERT_EQ(shown(row, "mode"), "update") << story();
    sentBefore = desktop.received().size();
  }
};

TEST_F(InstalledUpdate, GoesStepByStepFromTheOldestOn) {
  click(kDraw, "update");
  ASSERT_TRUE(waitForMode(kDraw, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());

  EXPECT_THAT(
      jobs(),
      ElementsAre("LaunchLumoraHelper", "downloadUpdates DRAW/1.9", "downloadUpdates DRAW/1.10",
                  "acquireDeployementLock", "installUpdates DRAW/1.9", "installUpdates DRAW/1.10",
                  "closeUpdaterCore", "releaseCurrentDeploymentLock", "closeSessionAsync"));
  const std::vector<int> percent = percentages(kDraw);
  EXPECT_TRUE(std::ranges::is_sorted(percent)) << testing::PrintToString(percent);
  EXPECT_THAT(percent, testing::IsSupersetOf({12, 37, 50, 62, 87}));
  EXPECT_THAT(announcements(), ElementsAre("Update DRAW"));
  EXPECT_EQ(shown(kDraw, "isLaunchable"), "True");
  EXPECT_EQ(shown(kFilm, "mode"), "update");
}

// --- All at once ---

class UpdateAll : public InstalledUpdate, public testing::WithParamInterface<const char*> {
 protected:
  void SetUp() override {
    const bool isCurrent = std::string(GetParam()) != "updateAllPreviousVersionClicked";
    desktop.state.catalogue = catalogue(isCurrent ? "2015" : "2014");
    InstalledUpdate::SetUp();
  }
};

TEST_P(UpdateAll, GivesEachProductOneSession) {
  click("", GetParam());
  click("", GetParam());
  click(kFilm, "update");
  for (const char* row : kRows) EXPECT_TRUE(waitForMode(row, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(count("createSession"), 3);
  EXPECT_THAT(announcements(),
              testing::UnorderedElementsAre("Update DRAW", "Update FILM", "Update NOTE"));
}

INSTANTIATE_TEST_SUITE_P(, UpdateAll,
                         Values("updateAll", "updateAllCurrentVersionClicked",
                                "updateAllPreviousVersionClicked"),
                         [](const auto& info) { return std::string(info.param); });

// --- Cancelling ---

// The user cancels while this is asked for.
class CancelledUpdate : public InstalledUpdate, public testing::WithParamInterface<const char*> {};

TEST_P(CancelledUpdate, MakesRoomForTheNext) {
  whenAsked("LaunchLumoraHelper", [this] { click(kFilm, "update"); });
  whenAsked(GetParam(), [this] { click(kDraw, "cancel"); });
  click(kDraw, "update");
  EXPECT_TRUE(waitForMode(kFilm, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(shown(kDraw, "mode"), "update");
  EXPECT_EQ(count("closeSessionAsync"), 2);

  click(kDraw, "update");
  EXPECT_TRUE(waitForMode(kDraw, "uptodate")) << story();
}

INSTANTIATE_TEST_SUITE_P(, CancelledUpdate,
                         Values("downloadUpdates", "acquireDeployementLock", "installUpdates"),
                         [](const auto& info) { return std::string(info.param); });

TEST_F(InstalledUpdate, LeavesTheQueueWhenItIsCancelled) {
  desktop.replaceAnswer("acquireDeployementLock", [](const host::Message&) { return ""; });
  click(kDraw, "update");
  ASSERT_TRUE(waitUntil([this] { return count("acquireDeployementLock") > 0; }));
  click(kFilm, "update");
  ASSERT_TRUE(waitForMode(kFilm, "progress"));
  click(kNote, "update");
  ASSERT_TRUE(waitForMode(kNote, "progress"));
  click(kFilm, "cancel");
  ASSERT_TRUE(waitForMode(kFilm, "update"));

  desktop.replaceAnswer("acquireDeployementLock", {});
  click(kDraw, "cancel");
  EXPECT_TRUE(waitForMode(kNote, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(shown(kDraw, "mode"), "update");
  EXPECT_EQ(shown(kFilm, "mode"), "update");
}

// --- Failures ---

struct Failure {
  const char* name;
  std::string request;
  std::string reply;
  const char* result = nullptr;  // the message that tells of the failure, if the reply doesn't
  YELMUtils::XmlFields details = {};

  friend void PrintTo(const Failure& failure, std::ostream* output) { *output << failure.name; }
};

const Failure kFailures[] = {
    {"NoRights", "LaunchLumoraHelper",
     "<output><result>failed</result><errorType>RUVCorrupt</errorType></output>"},
    {"NoHelper", "LaunchLumoraHelper", ""},
    {"FullDisk", "downloadUpdates", "", "UpdateDownloadError", {{"errorType", "DiskFullError"}}},
    {"FailedDownload", "downloadUpdates", "", "UpdateDownloadProgress", {{"result", "failed"}}},
    {"FailedInstall",
     "installUpdates",
     "",
     "UpdaterInstallError",
     {{"errorType", "InstallError"}, {"errorCode", "12"}}},
    {"BrokenInstall", "installUpdates", "", "UpdateInstallProgress", {{"result", "failed"}}},
};

class QueuedUpdateAfterFailure : public InstalledUpdate,
                                 public testing::WithParamInterface<Failure> {
 protected:
  // The error stays while the next product is updated.
  void SetUp() override {
    InstalledUpdate::SetUp();
    desktop.replaceAnswer(GetParam().request, [this](const host::Message& message) {
      desktop.replaceAnswer(GetParam().request, {});
      click(kFilm, "update");
      if (GetParam().result != nullptr) {
        host::report(desktop, host::sessionOf(message), GetParam().result, GetParam().details);
      }
      return GetParam().reply;
    });
    click(kDraw, "update");
    ASSERT_TRUE(waitForMode(kFilm, "uptodate")) << story();
    ASSERT_EQ(shown(kDraw, "mode"), "error") << story();
  }
};

TEST_P(QueuedUpdateAfterFailure, IsTriedAgain) {
  click(kDraw, "retry");
  EXPECT_TRUE(waitForMode(kDraw, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
}
TEST_P(QueuedUpdateAfterFailure, IsGivenUp) {
  click(kDraw, "cancel");
  EXPECT_TRUE(waitForMode(kDraw, "update")) << story();
  EXPECT_TRUE(waitForRest());
}
TEST_P(QueuedUpdateAfterFailure, LetsTheClientQuit) {}

INSTANTIATE_TEST_SUITE_P(, QueuedUpdateAfterFailure, ValuesIn(kFailures),
                         [](const auto& info) { return std::string(info.param.name); });

}  // namespace
