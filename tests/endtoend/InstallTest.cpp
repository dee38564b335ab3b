/*
 * Installs products by clicks on the panel's rows, and compares the recorded session states,
 * percentages, announcements and messages with what is expected. AAAA goes through the download
 * manager and BBBB through "Setup", and each way has its own sequence of states. Tests of a whole
 * installation click, wait for the row's mode, wait for rest, and only then read the records. The
 * last tests ask for a refresh in the middle of an installation and check that it comes after the
 * end.
 */
#include <algorithm>
#include <filesystem>
#include <ostream>

#include "tests/endtoend/UsedPanel.h"

namespace {

using namespace velto::ProductsPanel;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAreArray;
using testing::HasSubstr;

using Install = test::UsedPanel;

// The states that each file passes through. What follows them depends on whether another file is
// to come, so download() appends it.
const std::vector<ProductSessionState> kFile = {INIT_DOWNLOAD_STATE,
                                                PARSE_DOWNLOAD_PREPARED_RESULT_STATE,
                                                START_DOWNLOAD_STATE, FILE_DOWNLOADING_STATE};

// Gives five states for one file: download(PRE_EXTRACT_STATE) is the four of kFile and then
// PRE_EXTRACT_STATE.
std::vector<ProductSessionState> download(ProductSessionState next) {
  std::vector<ProductSessionState> states = kFile;
  states.push_back(next);
  return states;
}

// Expects 35 states: 9 before the first file, 5 for each of three files, and 11 from the
// extraction to the closing of the session.
std::vector<std::string> downloadManagerStates() {
  std::vector<ProductSessionState> states = {SHOW_PII_STATE,
                                             CHECK_FOR_APP_UPDATE_PROMPT,
                                             CHECK_FOR_PREV_VERSION_PROMPT,
                                             SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_STATE,
                                             ACQUIRE_ADMIN_ELEVATION_STATE,
                                             CHECK_FOR_CONFLICTING_PROCESSES,
                                             CHECKING_FOR_CONFLICTING_PROCESSES,
                                             PRE_DOWNLOAD_STATE,
                                             WAIT_DOWNLOAD_STATE};
  // The first two files lead on to the next download, and the third leads to the extraction.
  for (const auto& file : {download(POST_DOWNLOAD_ACTION_STATE),
                           download(POST_DOWNLOAD_ACTION_STATE), download(PRE_EXTRACT_STATE)}) {
    states.insert(states.end(), file.begin(), file.end());
  }
  for (const ProductSessionState state :
       {WAIT_EXTRACT_STATE, DOWNLOAD_EXTRACT_STATE, WAIT_INSTALL_STATE, INIT_INSTALL_STATE,
        START_INSTALL_STATE, PRODUCT_INSTALLING_STATE, PRODUCT_INSTALL_COMPLETE_STATE,
        UNINSTALL_OLD_VERSIONS_STATE, PRODUCT_CHECK_UPDATES_AFTER_INSTALL_STATE,
        PRODUCT_APPLY_UPDATES_AFTER_INSTALL_STATE, CLOSING_QZM_SESSION_STATE}) {
    states.push_back(state);
  }
  return test::namesOf(states);
}

TEST_F(Install, ThroughTheDownloadManager) {
  std::string mayQuit;
  // Asks from inside the plug-in's own request, which puts the question in the middle of the
  // installation. If the request never came, mayQuit would stay empty and the check below would
  // fail.
  desktop.replaceAnswer("DisableSignOut", [&](const host::Message&) {
    mayQuit = host::textAt(desktop.ask("canQuit"), "//canQuit");
    return "true";
  });
  click("AAAA_1.0", "download");
  ASSERT_TRUE(waitForMode("AAAA_1.0", "uptodate")) << story();
  // The row can be up to date before the session is closed, and the expected states include the
  // closing.
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(mayQuit, "0") << "while the product was installed";

  EXPECT_THAT(sessionStates(), ElementsAreArray(downloadManagerStates()));
  EXPECT_EQ(shown("AAAA_1.0", "isLaunchable"), "True");
  EXPECT_EQ(shown("AAAA_1.0", "manageoptions"), "Uninstall{|}1");
  EXPECT_THAT(announcements(), ElementsAreArray({"Install AAAA"}));
  EXPECT_THAT(test::LoadedPlugin::namesOf(desktop.received()),
              Contains("drvl.exchangeplugin.appInstall"));

  const std::vector<int> percent = percentages("AAAA_1.0");
  // Equal neighbours are allowed, since a percentage may be reported twice, but it must not fall.
  EXPECT_TRUE(std::ranges::is_sorted(percent)) << testing::PrintToString(percent);
  EXPECT_THAT(percent, AllOf(Contains(0), Contains(42), Contains(85), Contains(90)));
}

TEST_F(Install, ThroughSetup) {
  click("BBBB_1.0", "download");
  ASSERT_TRUE(waitForMode("BBBB_1.0", "uptodate")) << story();
  EXPECT_TRUE(waitForRest());

  std::vector<std::string> states = sessionStates();
  states.erase(states.begin());  // every session begins like one of the download manager
  EXPECT_THAT(states, ElementsAreArray(test::namesOf(std::vector<ZVProductSessionState>{
                          ZV_CHECK_FOR_REQD_OS_COMPONENTS_STATE,
                          ZV_SHOW_PII_STATE,
                          ZV_SHOWING_PII_STATE,
                          ZV_SHOW_APP_UPDATE_PROMPT_STATE,
                          ZV_SHOWING_APP_UPDATE_PROMPT_STATE,
                          ZV_SHOW_PREV_VERSION_PROMPT_STATE,
                          ZV_SHOWING_PREV_VERSION_PROMPT_STATE,
                          ZV_SHOW_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG_STATE,
                          ZV_SHOWING_CURRENT_VERSION_UPDATE_CONFIRMATION_DIALOG,
                          ZV_INITIALIZE_SETUP,
                          ZV_INITIALIZING_SETUP,
                          ZV_CHECK_FOR_CONFLICTING_PROCESS_STATE,
                          ZV_CHECKING_FOR_CONFLICTING_PROCESS_STATE,
                          ZV_ENQUEUE_FOR_INSTALLATION_STATE,
                          ZV_WAITING_IN_INSTALLATION_QUEUE_STATE,
                          ZV_START_APP_MANIFEST_DOWNLOAD_STATE,
                          ZV_DOWNLOADING_APP_MANIFEST_STATE,
                          ZV_CREATE_PIM_SESSION_STATE,
                          ZV_CREATING_PIM_SESSION_STATE,
                          ZV_START_PRODUCT_OPERATIONS_STATE,
                          ZV_PERFORMING_PRODUCT_OPERATIONS_STATE,
                          ZV_PRODUCT_OPERATIONS_COMPLETE_STATE,
                          ZV_TERMINATE_PIM_SESSION_STATE,
                          ZV_TERMINATING_PIM_SESSION_STATE,
                          ZV_CLOSE_PRODUCT_SESSION_STATE,
                          ZV_CLOSING_PRODUCT_SESSION_STATE})));
  EXPECT_EQ(shown("BBBB_1.0", "isLaunchable"), "True");
  // Other percentages may come between these, and their order isn't checked here.
  EXPECT_THAT(percentages("BBBB_1.0"), testing::IsSupersetOf({10, 50, 90}));
}

// A disk image needs no validation file.
class InstallFromDiskImage : public test::UsedPanel {
 protected:
  InstallFromDiskImage() {
    // Works on the text of the catalogue: packageType='ZORB' becomes assetType='dmg'
    // packageType='ZORB'. It happens in the constructor, so the change is there before the test
    // clicks anything.
    desktop.state.catalogue = StringUtils::StringFindAndReplace(
        desktop.state.catalogue.text(), "packageType", "assetType='dmg' packageType");
  }
};

TEST_F(InstallFromDiskImage, UnmountsIt) {
  for (const char* row : {"AAAA_1.0", "CCCC_1.0"}) install(row);
  // One mount is expected for each of the two products. Without this count, the check for leftover
  // images would also pass if none had ever been mounted.
  EXPECT_EQ(std::ranges::count_if(desktop.received(),
                                  [](const host::Message& job) {
                                    return host::textAt(job.data, "//actionType") == "dmgMount";
                                  }),
            2);
  EXPECT_THAT(desktop.state.diskImages.all(), testing::IsEmpty());
}

TEST_F(Install, TakesItsTurn) {
  const std::vector<std::string> products = {"AAAA", "BBBB", "CCCC"};
  std::vector<std::string> installs;
  for (const std::string& product : products) {
    click(product + "_1.0", "download");
    // Each product has to be in progress before the next is clicked, so that the order of the
    // clicks is the order in which they queue.
    ASSERT_TRUE(waitForMode(product + "_1.0", "progress")) << story();
    installs.push_back("Install " + product);
  }
  for (const std::string& product : products) {
    ASSERT_TRUE(waitForMode(product + "_1.0", "uptodate")) << story();
  }
  ASSERT_TRUE(waitForRest());
  // Compared in order: a product that overtakes another fails the test.
  EXPECT_EQ(announcements(), installs);

  // The native sessions in the order of their work. BBBB isn't among them, since "Setup" installs
  // it.
  std::vector<std::string> sessions;
  for (const host::Message& message : sentTo("AppsPanel_IL")) {
    if (message.name != "startDownload" && message.name != "startInstallation") continue;
    const std::string session = host::textAt(message.data, "/dlmargs/SessionKey");
    // Notes a session only when it differs from the one before. If AAAA and CCCC work one after
    // the other, the keys A, A, C, C become A, C, which makes two. If they were interleaved as A,
    // C, A, there would be three and the check would fail.
    if (sessions.empty() || sessions.back() != session) sessions.push_back(session);
  }
  EXPECT_EQ(sessions.size(), 2U);
}

// --- The panel's products change while one is installed ---

struct Refresh {
  // Ends up in the name of the test, so it may have only letters, digits and underscores, and must
  // be unique.
  const char* name;
  const char* message;
  const char* data;
  const char* state;  // of the run, in which the panel asks for what is new

  // Found by GoogleTest through the argument's type, which makes it print the name instead of the
  // bytes of the struct.
  friend void PrintTo(const Refresh& refresh, std::ostream* output) { *output << refresh.name; }
};

class RefreshDuringInstall : public test::UsedPanel, public testing::WithParamInterface<Refresh> {};

// Asks for the refresh while BBBB is in progress. As soon as the state of the new run appears, the
// installation must already have been announced, which shows that the run has waited.
TEST_P(RefreshDuringInstall, WaitsForItsEnd) {
  click("BBBB_1.0", "download");
  ASSERT_TRUE(waitForMode("BBBB_1.0", "progress")) << story();
  // An earlier run may have left the same state, so only the states after this point count.
  const std::size_t before = states().size();
  desktop.deliver(GetParam().message, GetParam().data);
  ASSERT_TRUE(waitUntil([&] {
    // Kept in a variable, since both iterators must belong to the same vector.
    const std::vector<std::string> all = states();
    return std::count(all.begin() + before, all.end(), GetParam().state) > 0;
  })) << story();

  // By then the product is installed.
  EXPECT_EQ(announcements(), std::vector<std::string>{"Install BBBB"});
  EXPECT_TRUE(waitForMode("BBBB_1.0", "uptodate"));
  EXPECT_TRUE(waitForRest());
}

// The empty first argument leaves the names of the tests without a prefix.
INSTANTIATE_TEST_SUITE_P(, RefreshDuringInstall,
                         testing::Values(Refresh{"OfAll", "DoFullRefresh", "Manual",
                                                 "FETCH_ALL_PRODUCTS_INFORMATION_STATE"},
                                         Refresh{"OfUpdates",
                                                 "vorq.localapps.panel.refresh.updates", "",
                                                 "FETCH_ALL_UPDATES_INFORMATION_STATE"}),
                         [](const auto& test) { return test.param.name; });

}  // namespace
