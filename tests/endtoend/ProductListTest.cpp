/*
 * Runs the panel end to end against a simulated desktop and checks which states a run passes
 * through, which rows it ends with and how it recovers from failures. A test arranges the
 * desktop's answers, signs a user in and then waits for a log line, a visible error or a number of
 * completed runs, since the panel goes on working while the test does. A replaced answer plays a
 * service that misbehaves, and an empty function in its place brings the usual answer back.
 * Fixtures replace answers before they call the base SetUp, so that the panel's early requests
 * meet them too.
 */
#include <algorithm>
#include <atomic>
#include <cstdint>

#include "host/User.h"
#include "host/companions/SessionWork.h"
#include "tests/endtoend/RunningPanel.h"
#include "yelmutils/StringUtils.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

// How many seconds a quit waits for a silent service, unless the configuration says otherwise. Each
// quit here has to take less, also on a busy machine.
constexpr int kLongestWait = 60;

// The states of a run up to the check for a signed-in user, in the order in which they must
// appear. The tests compare whole lists, so a state that the panel gains, loses or moves has to
// change here too.
const std::vector<std::string> kStatesWithoutUser = {
    "INITIALIZE_BUSINESS_STATE", "INIT_INTERFACE_STATE", "INIT_SESSIONS_STATE",
    "PREPROCESS_APPLET_STATE", "PRE_FETCH_ICONS_STATE"};
// The states that follow once a user is there. A full run therefore has 5 + 11 = 16 states.
const std::vector<std::string> kStatesOfUser = {"READ_GLOBAL_PREF_STATE",
                                                "READ_UPDATES_PREF_STATE",
                                                "LOAD_PREFERENCES",
                                                "FETCH_ALL_PRODUCTS_INFORMATION_STATE",
                                                "FETCH_ALL_UPDATES_INFORMATION_STATE",
                                                "PARSE_ALL_UPDATES_INFORMATION_STATE",
                                                "RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE",
                                                "DOWNLOAD_ZV_UPDATE_DESCRIPTIONS",
                                                "SHOW_ALL_PRODUCTS_INFO_STATE",
                                                "ADD_CHANNELS_IN_UPDATER_PREFS",
                                                "PROCESS_DOWNLOAD_REQUESTS_STATE"};
// A run that only looks for updates has 12 states. It does without INIT_SESSIONS_STATE,
// PRE_FETCH_ICONS_STATE, FETCH_ALL_PRODUCTS_INFORMATION_STATE and DOWNLOAD_ZV_UPDATE_DESCRIPTIONS.
const std::vector<std::string> kStatesOfUpdates = {"INITIALIZE_BUSINESS_STATE",
                                                   "INIT_INTERFACE_STATE",
                                                   "PREPROCESS_APPLET_STATE",
                                                   "READ_GLOBAL_PREF_STATE",
                                                   "READ_UPDATES_PREF_STATE",
                                                   "LOAD_PREFERENCES",
                                                   "FETCH_ALL_UPDATES_INFORMATION_STATE",
                                                   "PARSE_ALL_UPDATES_INFORMATION_STATE",
                                                   "RESOLVE_ALL_PRODUCTS_INSTALL_LANGUAGE_STATE",
                                                   "SHOW_ALL_PRODUCTS_INFO_STATE",
                                                   "ADD_CHANNELS_IN_UPDATER_PREFS",
                                                   "PROCESS_DOWNLOAD_REQUESTS_STATE"};

class ProductList : public test::RunningPanel {
 protected:
  // Here `runs` is the total since the panel started, not the number still to come: a test that
  // signs in a second user passes 2.
  void signInAndWait(std::size_t runs) {
    desktop.openView();
    desktop.signIn();
    // A failed assertion leaves only this helper, and the calling test goes on with its next line.
    ASSERT_TRUE(waitForRuns(runs)) << story();
  }
  // Compares the exact type, so that a different error on the screen doesn't pass for the expected
  // one.
  bool isErrorShown(const std::string& type) const {
    return host::textAt(desktop.state.globalError.get(), "//errType") == type;
  }
  // Returns the states without the first ones, of which there are `count`.
  std::vector<std::string> statesAfter(std::size_t count) const {
    std::vector<std::string> later = states();
    // There must be at least `count` states by now, as the end of the erased range may not lie
    // behind the end of the list.
    later.erase(later.begin(), later.begin() + count);
    return later;
  }
};

TEST_F(ProductList, AppearsOnceAUserIsThere) {
  // The log line shows that the run has got as far as the question whether a user is there. Only
  // then is the list of states complete enough to compare.
  ASSERT_TRUE(waitUntil([this] { return !logged("!globalDataProxy->isSignedIn").empty(); }));
  EXPECT_EQ(states(), kStatesWithoutUser);
  signInAndWait(1);
  EXPECT_EQ(statesAfter(kStatesWithoutUser.size()), kStatesOfUser);
  EXPECT_THAT(rows(), ElementsAre("AAAA_1.0 install", "BBBB_1.0 install", "CCCC_1.0 install",
                                  "DDDD_1.0 install"));
  EXPECT_EQ(desktop.state.products.rows().front()["section"], "newapp");
  EXPECT_TRUE(desktop.state.isQuitEnabled);
  // Signing out may become possible a little after the run has ended, so this waits where the line
  // before it checks at once.
  EXPECT_TRUE(waitUntil([this] { return desktop.state.isSignOutEnabled.load(); }));
}

TEST_F(ProductList, LearnsOfUpdatesWithoutFetchingTheCatalogueAgain) {
  signInAndWait(1);
  // Remembers where the first run ended, so that the comparison below sees the states of the
  // second run alone.
  const std::size_t before = states().size();
  desktop.deliver("vorq.localapps.panel.refresh.updates", "<data/>");
  ASSERT_TRUE(waitForRuns(2));
  EXPECT_EQ(statesAfter(before), kStatesOfUpdates);
  // The request for updates has to carry the skipCFU flag in this kind of run; the states alone
  // wouldn't show that.
  const std::vector<host::Message> messages = sentTo("AppsPanel_IL");
  EXPECT_THAT(messages, Contains(testing::AllOf(
                            testing::Field(&host::Message::name, "checkForUpdates"),
                            testing::Field(&host::Message::data, HasSubstr("<skipCFU>true<")))));
}

TEST_F(ProductList, MayBeEmpty) {
  // Moves the products to another platform, so that none is left for this one. It has to happen
  // before the sign-in, because the run that follows reads the catalogue.
  desktop.state.catalogue =
      StringUtils::StringFindAndReplace(desktop.state.catalogue.text(), "OSX10-64", "Win64");
  signInAndWait(1);
  EXPECT_THAT(rows(), testing::IsEmpty());
  // An empty list is a finished list: a spinner that stayed would tell the user to wait for rows
  // that never come.
  EXPECT_FALSE(desktop.state.products.isSpinnerShown()) << story();
}

TEST_F(ProductList, ComesBackForTheNextUser) {
  signInAndWait(1);
  const std::size_t before = states().size();
  // The desktop asks the panel before the sign-out and expects its consent, while SignedOut below
  // merely tells it what has happened.
  EXPECT_EQ(desktop.ask("SigningOut", "<xmlData><guid>G</guid><explicit>1</explicit></xmlData>"),
            "Success");
  desktop.deliver("SignedOut", "<data/>");
  signInAndWait(2);
  // The next user gets a complete run, again from its first state, so the expected list is both
  // parts joined: 16 states after `before`.
  std::vector<std::string> all = kStatesWithoutUser;
  all.insert(all.end(), kStatesOfUser.begin(), kStatesOfUser.end());
  EXPECT_EQ(statesAfter(before), all);
  EXPECT_EQ(rows().size(), 4u);
}

// A request of the panel that gets a bad answer, or none.
struct Failure {
  // Becomes the last part of the test's name, so it has to be unique within the table and free of
  // spaces and punctuation.
  const char* name;
  const char* request;
  const char* reply;             // the reply to the request
  const char* result = nullptr;  // the name of the message with the result, which comes later
  // Goes into the message behind the session key. It must not be null when `result` is set,
  // because it is appended to a string; an empty text stands for no more fields.
  const char* resultFields = nullptr;
};

class ProductListAfter : public ProductList, public testing::WithParamInterface<Failure> {
 protected:
  void SetUp() override {
    const Failure& failure = GetParam();
    // The lambda keeps a reference to the parameter, which outlives the test.
    desktop.replaceAnswer(failure.request, [this, &failure](const host::Message& job) {
      if (failure.result != nullptr) {
        // The message repeats the SessionKey of the job, which ties it to this request. For
        // "Catalogue" it is a DownloadError that holds the key and then the errorType
        // ServerUnresponsive, while the reply itself stays empty.
        desktop.deliver(failure.result, "<output><SessionKey>" +
                                            host::textAt(job.data, "/dlmargs/SessionKey") +
                                            "</SessionKey>" + failure.resultFields + "</output>");
      }
      return failure.reply;
    });
    ProductList::SetUp();
  }
};

// The user reads about the error, and tries again once the service works.
TEST_P(ProductListAfter, AnErrorAndARetry) {
  desktop.openView();
  desktop.signIn();
  ASSERT_TRUE(waitUntil([this] { return !desktop.state.globalError.get().empty(); })) << story();
  // The service has to work again before the retry, or the retry would run into the same failure.
  desktop.replaceAnswer(GetParam().request, {});
  host::retryPanel(desktop);
  // The run that failed doesn't count as completed, so the successful retry is the first one.
  ASSERT_TRUE(waitForRuns(1)) << story();
  EXPECT_EQ(rows().size(), 4u);
}

constexpr char kFailed[] = "<output><result>failed</result><errorType>other</errorType></output>";
// There are two ways to fail. "Session" and "Preferences" have a bad reply and no message after
// it; the other rows have an empty reply and a message that brings either an error or a result
// without content. checkForUpdates appears twice to cover both of these messages.
const Failure kFailures[] = {
    {"Session", "createSession", kFailed},
    {"UpdaterPreferences", "getPreferences", "", "onGetPreferencesComplete", ""},
    {"Preferences", "SetValue", "Failure"},
    {"Catalogue", "downloadCompleteFile", "", "DownloadError",
     "<errorType>ServerUnresponsive</errorType>"},
    {"Updates", "checkForUpdates", "", "UpdaterCFUError", "<errorType>other</errorType>"},
    {"NoUpdates", "checkForUpdates", "", "UpdatesFetchResult", ""},
};
INSTANTIATE_TEST_SUITE_P(, ProductListAfter, testing::ValuesIn(kFailures),
                         [](const auto& info) { return info.param.name; });

// A network that shows its own page to everybody who hasn't signed in to it.
class GuardedNetwork : public ProductList {
 protected:
  void SetUp() override {
    // Set before the panel starts, so that the icons, which it fetches before a user is there,
    // already meet the network's own page.
    desktop.state.isSignInPageShown = true;
    ProductList::SetUp();
  }
};

TEST_F(GuardedNetwork, LetsARetryFetchTheIconsToo) {
  desktop.openView();
  desktop.signIn();
  ASSERT_TRUE(waitUntil([this] { return !desktop.state.globalError.get().empty(); })) << story();
  desktop.state.isSignInPageShown = false;
  host::retryPanel(desktop);
  ASSERT_TRUE(waitForRuns(1)) << story();
  // The path has to hold PNG data. A retry that began only with the user's states would leave the
  // icons as the guarded network had spoilt them.
  EXPECT_THAT(desktop.state.products.rows().front()["productIconPath"],
              testing::StartsWith("data:image/png"));
}

// The user has the panel try again when the container says that there is no network. That may fail
// before the container has passed on his click.
TEST_F(ProductList, ShowsTheErrorOfARetryThatFailsAtOnce) {
  // The icons are downloaded before this point, so the replacement below meets only the downloads
  // that come after the sign-in.
  ASSERT_TRUE(waitUntil([this] { return !logged("!globalDataProxy->isSignedIn").empty(); }));
  std::string error = "networkDisconnect";
  // Takes `error` by reference: the assignment further down changes what the next download
  // reports, without another replacement.
  desktop.replaceAnswer("downloadCompleteFile", [&](const host::Message& job) {
    host::report(desktop, host::sessionOf(job), "DownloadError", {{"errorType", error}});
    return "";
  });
  desktop.openView();
  desktop.signIn();
  // A lost connection leads to the container's alert, and the retry starts from there.
  ASSERT_TRUE(waitUntil([this] { return !desktop.state.alert.get().empty(); })) << story();

  error = "ServerUnresponsive";
  // Holds up the container's answer to the click until the error of the retry is on the screen.
  // This forces the order in which the failure overtakes the click.
  desktop.replaceAnswer("PropertyChange", [&](const host::Message& message) {
    if (message.receiver != "HEX_UIX") return "";
    // Takes itself away first, so that answer() handles the message in the usual way and doesn't
    // end up here again.
    desktop.replaceAnswer("PropertyChange", {});
    desktop.answer(message);
    EXPECT_TRUE(waitUntil([&] { return isErrorShown(error); })) << story();
    return "";
  });
  host::answerAlert(desktop, true);
  // The error has to be there still when the delayed click is through, so the end of the click
  // must not clear it.
  EXPECT_TRUE(isErrorShown(error));
}

// The container asks the user for the credentials, and the run goes on with them.
TEST_F(ProductList, NeedsTheProxysCredentials) {
  // By now the icons are downloaded.
  ASSERT_TRUE(waitUntil([this] { return !logged("!globalDataProxy->isSignedIn").empty(); }));
  desktop.replaceAnswer("downloadCompleteFile", [this](const host::Message& job) {
    // Only one download fails. The next one, made with the credentials, gets the usual answer and
    // the run can complete.
    desktop.replaceAnswer("downloadCompleteFile", {});
    desktop.deliver("DownloadError", "<output><SessionKey>" +
                                         host::textAt(job.data, "/dlmargs/SessionKey") +
                                         "</SessionKey><errorType>ProxyAuthenticationFailure"
                                         "</errorType></output>");
    return "";
  });
  // The credentials arrive while the dialog's request is still being answered, so the panel has to
  // cope with them before it learns the reply.
  desktop.replaceAnswer("ShowProxyDialog", [this](const host::Message&) {
    desktop.deliver("proxyCredentialsUpdated",
                    "<proxy-preferences><proxy-user>u</proxy-user><proxy-password>p"
                    "</proxy-password></proxy-preferences>");
    return "true";
  });
  signInAndWait(1);
  // The password that came as proxy-password has to go on to the interface layer, under the name
  // that setProxyCredentials uses.
  EXPECT_THAT(sentTo("AppsPanel_IL"),
              Contains(testing::AllOf(
                  testing::Field(&host::Message::name, "setProxyCredentials"),
                  testing::Field(&host::Message::data, HasSubstr("<password>p</password>")))));
}

// At first the interface layer can't tell which system this is, so the panel doesn't know which
// products run on it.
class UnknownSystem : public ProductList {
 protected:
  void SetUp() override {
    desktop.replaceAnswer("getSystemStatistics", [](const host::Message&) {
      return "<output><result>failed</result></output>";
    });
    ProductList::SetUp();
    // One state fewer than kStatesWithoutUser: the run stops early for want of an answer about the
    // system.
    ASSERT_TRUE(waitUntil([this] { return states().size() == 4; }));
  }
  void expectList() {
    EXPECT_TRUE(waitForRuns(1)) << story();
    EXPECT_EQ(rows().size(), 4);
  }
};

TEST_F(UnknownSystem, IsAskedAboutAgainWhenAUserComes) {
  desktop.replaceAnswer("getSystemStatistics", {});
  desktop.openView();
  desktop.signIn();
  expectList();
}

TEST_F(UnknownSystem, IsAskedAboutAgainByARetry) {
  desktop.openView();
  desktop.signIn();
  // More than two of these log lines show that the sign-in has led to further attempts, which
  // failed as well. Only then does the service recover, so that the retry is what brings the list.
  ASSERT_TRUE(waitUntil([this] { return logged(": getSystemStatistics").size() > 2; })) << story();
  desktop.replaceAnswer("getSystemStatistics", {});
  host::retryPanel(desktop);
  expectList();
}

// A service never answers the request that the parameter names.
class ProductListWithout : public ProductList, public testing::WithParamInterface<const char*> {
 protected:
  void SetUp() override {
    // Notes the request and returns an empty reply, with no message after it, so the panel is left
    // waiting.
    desktop.replaceAnswer(GetParam(), [this](const host::Message&) {
      isAsked = true;
      return "";
    });
    // Shortens the wait of a quit to one second. The file and the answer that leads to it must be
    // in place before the panel starts.
    const std::string configuration =
        machine.write("Configuration.xml",
                      "<K7Config><config><namespace name=\"vorq.panel.apps\">"
                      "<property name=\"shutdownWaitSeconds\">1</property>"
                      "<property name=\"ffcXmlUrl\">https://c.test/core/v4/products/all</property>"
                      "</namespace></config></K7Config>");
    desktop.replaceAnswer("GetLocalConfigXmlPath", [configuration](const host::Message&) {
      return "<output>" + configuration + "</output>";
    });
    ProductList::SetUp();
    desktop.openView();
    desktop.signIn();
    // The tests start while the request is open, which is the situation they are about.
    ASSERT_TRUE(waitUntil([this] { return isAsked.load(); }));
  }

  // Atomic, since the handler may set it on another thread than the one that waits for it.
  std::atomic<bool> isAsked = false;
};

TEST_P(ProductListWithout, AnAnswerComesWithTheNextRefresh) {
  desktop.replaceAnswer(GetParam(), {});
  // This notification makes the panel refresh although the earlier run still hangs. The hanging
  // run never completed, so one run is enough below.
  desktop.deliver("vorq.apps.BL.checkAndTriggerAppsNotification",
                  "<notifications><notification><sub-type>action.new.product.version</sub-type>"
                  "<payload>{\"filter-info\":{\"additional-info\":{\"start-timestamp\":"
                  "\"4102444800000\"}}}</payload></notification></notifications>");
  ASSERT_TRUE(waitForRuns(1)) << story();
  EXPECT_EQ(rows().size(), 4u);
}

TEST_P(ProductListWithout, AnAnswerTheClientCanQuit) {
  const std::int64_t start = platform::nowInSeconds();
  desktop.quit();
  // With the configured second there is ample room below the 60. A quit that ignored the setting
  // and waited its full time would miss the limit.
  EXPECT_LT(platform::nowInSeconds() - start, kLongestWait);
}

INSTANTIATE_TEST_SUITE_P(, ProductListWithout,
                         testing::Values("downloadCompleteFile", "getPreferences",
                                         "checkForUpdates"),
                         [](const auto& info) { return std::string(info.param); });

// The client quits as soon as a run has reached the state that the parameter names.
class ProductListQuit : public ProductList, public testing::WithParamInterface<std::string> {};

TEST_P(ProductListQuit, AtAnyMoment) {
  desktop.openView();
  desktop.signIn();
  ASSERT_TRUE(waitUntil([this] {
    const std::vector<std::string> reached = states();
    // Looks for the state anywhere in the list, not just at its end, because the run may have
    // moved on between two looks.
    return std::ranges::count(reached, GetParam()) > 0;
  }));
  const std::int64_t start = platform::nowInSeconds();
  desktop.quit();
  EXPECT_LT(platform::nowInSeconds() - start, kLongestWait);
}

// These states may be reached before the sign-in, so here the quit can fall right behind it.
INSTANTIATE_TEST_SUITE_P(WithoutUser, ProductListQuit, testing::ValuesIn(kStatesWithoutUser),
                         [](const auto& info) { return std::string(info.param); });
INSTANTIATE_TEST_SUITE_P(OfUser, ProductListQuit, testing::ValuesIn(kStatesOfUser),
                         [](const auto& info) { return std::string(info.param); });

}  // namespace
