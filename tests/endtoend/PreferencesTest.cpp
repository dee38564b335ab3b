/*
 * These tests change the language, the install folder and the notification switches at awkward
 * moments, and check what the panel installs, lists, stores and shows in its preferences tab. Most
 * of them replace the host's answer to one message, and use that handler to let something happen
 * exactly while the panel waits for the reply. Such a handler usually removes itself first, so
 * that it acts once and can still pass the request on to the usual answer. The fixtures build on
 * each other: one line covers the offered languages, one the folder, and one the tab, up to tabs
 * that report back whatever the panel tells them. Results are read from the rows, the log, the
 * sent messages and the user's stored preferences.
 */
#include <atomic>
#include <chrono>
#include <filesystem>
#include <functional>
#include <future>

#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/TroubledPanel.h"

// What the user chooses in the preferences counts for whatever starts afterwards.
namespace {

using namespace velto::ProductsPanel;
using test::failure;
using test::Fault;
using test::kAlpha;
using test::kBeta;
using testing::AllOf;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::Values;

// The maker offers some products in English and in German, and others in one of the two.
class ChosenLanguage : public test::TroubledPanel {
 protected:
  // NOTE exists only in English, PLAN and SHOW only in German. A row for PLAN therefore tells the
  // tests that German is in force, and its absence that it isn't. Both package types occur with
  // both languages, since they are installed in different ways.
  ChosenLanguage() {
    desktop.state.catalogue =
        "<channels>" +
        test::channel("qzm", product("DRAW", "ZORB", {"en_US", "de_DE"}) +
                                 product("FILM", "zvPackage", {"en_US", "de_DE"}) +
                                 product("GRID", "zvPackage", {"en_US", "de_DE"}) +
                                 product("NOTE", "ZORB", {"en_US"}) +
                                 product("PLAN", "ZORB", {"de_DE"}) +
                                 product("PLAY", "zvPackage", {"en_US", "de_DE"}) +
                                 product("SHOW", "zvPackage", {"de_DE"})) +
        "</channels>";
  }

  void chooseGerman() {
    host::setPreference(desktop, "selectedLanguage", "de_DE");
    // An entry from an earlier call satisfies this wait as well. Tests that choose German
    // repeatedly therefore wait for a German row afterwards.
    ASSERT_TRUE(waitUntil([this] { return !logged("selected Lang is (de_DE)").empty(); }));
  }
  void refreshUpdates() { desktop.deliver("vorq.localapps.panel.refresh.updates", ""); }
  // This takes a product code such as "{DRAW-de_DE}" and not a row, because the row DRAW_1.0 is
  // the same in both languages.
  bool waitForInstalled(const std::string& code) {
    return waitUntil([&] { return !desktop.state.installed.get(code).empty(); });
  }

 private:
  static std::string product(const std::string& code, const std::string& packageType,
                             const std::vector<std::string>& languages) {
    std::string builds;
    for (const std::string& language : languages) {
      // The language is part of the product code, so the code of an installed product reveals
      // which build was taken.
      const std::string id = code + "-" + language;
      builds += test::languageSet(
          "packageType='" + packageType + "' productCode='{" + id + "}' packageCode='" + id +
              "' baseVersion='1.0'",
          language, "<urls><manifestURL>/" + id + "/manifest.xml</manifestURL></urls>");
    }
    return test::product(code, "1.0", {}, test::platform("OSX10-64", builds));
  }
};

TEST_F(ChosenLanguage, CountsWhileAnotherProductIsInstalled) {
  // The fault keeps NOTE in its download, so that the language changes and two more products are
  // clicked while an install is under way.
  cause({"", "", "startDownload"});
  click("NOTE_1.0", "download");
  ASSERT_TRUE(waitForState(nameOf(FILE_DOWNLOADING_STATE))) << story();
  chooseGerman();
  for (const char* row : {"DRAW_1.0", "FILM_1.0"}) {
    click(row, "download");
    ASSERT_TRUE(waitForMode(row, "progress")) << story();
  }
  // The fault names no row, so it would also hit the products that wait. It must be gone before
  // cancelling NOTE lets them start.
  repair({"", "", "startDownload"});
  click("NOTE_1.0", "cancel");
  EXPECT_TRUE(waitForInstalled("{DRAW-de_DE}")) << story();
  EXPECT_TRUE(waitForMode("FILM_1.0", "uptodate")) << story();
  // FILM is a zvPackage, and its language is checked by what the log says was handed over for the
  // install.
  EXPECT_THAT(logged("<InstallLanguage>de_DE"), Not(IsEmpty()));
  EXPECT_TRUE(waitForMode("PLAN_1.0", "install")) << "the list follows";
  EXPECT_TRUE(waitForRest());
}

// The user chooses the language in the client's own window while the panel is busy, and clicks at
// once.
TEST_F(ChosenLanguage, CountsForTheClickThatFollows) {
  // The language and the click both arrive while the panel waits for the store. The click comes
  // second and must already use the new language.
  desktop.replaceAnswer("GetValue", [this](const host::Message& request) {
    desktop.replaceAnswer("GetValue", {});
    desktop.ask("HandlePrefMessagesFromUI",
                "<data><UserAction>ChangeAppLanguage</UserAction><Value>de_DE</Value></data>");
    click("DRAW_1.0", "download");
    return desktop.answer(request);
  });
  refreshUpdates();
  EXPECT_TRUE(waitForInstalled("{DRAW-de_DE}")) << story();
  EXPECT_TRUE(waitForRest());
}

TEST_F(ChosenLanguage, CountsWhileUpdatesAreLookedFor) {
  // The promise hands the session of the search from the handler to the test. The handler has to
  // remove itself, because setting a promise twice throws.
  std::promise<std::string> search;
  desktop.replaceAnswer("checkForUpdates", [&](const host::Message& job) {
    desktop.replaceAnswer("checkForUpdates", {});
    search.set_value(host::sessionOf(job));
    return "";
  });
  refreshUpdates();
  // This blocks until the search has begun, so the language surely changes during it.
  const std::string session = search.get_future().get();
  chooseGerman();
  click("DRAW_1.0", "download");
  EXPECT_TRUE(waitForInstalled("{DRAW-de_DE}")) << story();
  // The search is ended only now, after the install, and with an error. The row must reach its
  // final mode all the same.
  host::report(desktop, session, "UpdaterCFUError", {{"errorType", "GenericCFUError"}});
  EXPECT_TRUE(waitForMode("DRAW_1.0", "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
}

TEST_F(ChosenLanguage, ChangesTheListAlsoWhenNoUpdatesCanBeFound) {
  cause({"", "", "checkForUpdates", "", "UpdaterCFUError", {{"errorType", "GenericCFUError"}}});
  // The log may already hold such entries from the start, so the test waits for one more than
  // before.
  const std::size_t before = logged(": closeUpdaterCore").size();
  refreshUpdates();
  ASSERT_TRUE(waitUntil([&] { return logged(": closeUpdaterCore").size() > before; })) << story();
  // The list is still the English one, so the row that appears later is due to the choice.
  EXPECT_EQ(shown("PLAN_1.0", "mode"), "no row");
  chooseGerman();
  EXPECT_TRUE(waitForMode("PLAN_1.0", "install")) << story();
  EXPECT_TRUE(waitForRest());
}

TEST_F(ChosenLanguage, CountsForTheRetryOfAnInstallThroughSetup) {
  // The failures cover a Setup that can be retried and one that has given up. The last one also
  // has zvpimInstallProduct report its exit after the failure.
  const Fault faults[] = {
      {"", "FILM_1.0", failure("zvpimInstallProduct", ZVProgressType::FAILED_RETRYABLE, 120)},
      {"", "PLAY_1.0", failure("zvpimInstallProduct", ZVProgressType::FAILED, 133)},
      {"", "GRID_1.0",
       failure("zvpimInstallProduct", ZVProgressType::FAILED_RETRYABLE, 133) +
           "zvpimInstallProduct exit"},
  };
  for (const Fault& fault : faults) {
    // The round before ended in German. Without this step the next install would start in German,
    // and its retry would prove nothing.
    host::setPreference(desktop, "selectedLanguage", "en_US");
    ASSERT_TRUE(waitForRest());
    cause(fault);
    click(fault.row, "download");
    ASSERT_TRUE(waitForMode(fault.row, "error")) << story();
    repair(fault);
    chooseGerman();
    ASSERT_TRUE(waitForMode("PLAN_1.0", "install")) << "which is on offer only in German";
    // The list has been rebuilt for German by now, and the failed row must have survived that, or
    // there would be nothing to retry.
    ASSERT_EQ(shown(fault.row, "mode"), "error") << story();
    click(fault.row, "retry");
    ASSERT_TRUE(waitForRest());
    EXPECT_EQ(shown(fault.row, "mode"), "uptodate") << story();
  }
}

// The maker announces a new version during an install that then fails for a full disk.
TEST_F(ChosenLanguage, ChangesTheListWhileAFullRefreshWaitsForAFailedInstall) {
  desktop.state.installerError = 30;
  // The request for the download is kept unanswered, so that the new version is announced while
  // the install is surely running.
  std::future<host::Message> download = holdBack("startDownload");
  click("DRAW_1.0", "download");
  const host::Message request = download.get();
  desktop.announce("version");
  ASSERT_TRUE(waitUntil([this] { return !logged("marking refresh pending").empty(); })) << story();
  // The answer is given only after the panel has put the refresh off. The install then goes on and
  // fails.
  desktop.answer(request);
  ASSERT_TRUE(waitForMode("DRAW_1.0", "error")) << story();
  chooseGerman();
  EXPECT_TRUE(waitForMode("PLAN_1.0", "install")) << "which is on offer only in German";
  EXPECT_EQ(shown("DRAW_1.0", "mode"), "error") << "the user may choose another folder";
  // One run means that the list followed the language without the full refresh, which still waits.
  EXPECT_EQ(logged("Apps Loaded.").size(), 1u);
  // Cancelling removes the failed install that held the refresh back, so the second run can
  // follow.
  click("DRAW_1.0", "cancel");
  EXPECT_TRUE(waitForRuns(2)) << story();
}

// Other programs and the user are told of the install all the same.
TEST_F(ChosenLanguage, MayBeAnotherBeforeTheInstallHasEnded) {
  for (const std::string code : {"DRAW", "FILM", "PLAN", "SHOW"}) {
    const std::string row = code + "_1.0";
    chooseGerman();
    ASSERT_TRUE(waitForMode(row, "install")) << story();
    click(row, "download");
    // The install must have started before the language changes back, otherwise it might be taken
    // for an English one.
    ASSERT_TRUE(waitUntil([&] { return shown(row, "mode") != "install"; })) << story();
    // With English, PLAN and SHOW are no longer on offer, although their installs may still be
    // running. The announcements below must name them nevertheless.
    host::setPreference(desktop, "selectedLanguage", "en_US");
    ASSERT_TRUE(waitForRest());
  }
  EXPECT_THAT(announcements(),
              ElementsAre("Install DRAW", "Install FILM", "Install PLAN", "Install SHOW"));
  std::vector<std::string> notified;
  for (const host::Message& message : sentTo("WNSClient_CoreExt")) {
    // The payload is a document inside the message's text, so it has to be extracted first and
    // then searched by itself.
    const std::string name = host::textAt(host::textAt(message.data, "//payload"), "//productName");
    if (!name.empty()) notified.push_back(name);
  }
  EXPECT_THAT(notified, ElementsAre("DRAW 1.0", "FILM 1.0", "PLAN 1.0", "SHOW 1.0"));
}

// PLAN is on offer only in German.
TEST_F(ChosenLanguage, StaysWhenTheStoreFallsSilentButNotForTheNextUser) {
  chooseGerman();
  ASSERT_TRUE(waitForMode("PLAN_1.0", "install")) << story();
  // An empty reply stands for a store that says nothing. The panel must then keep the language it
  // knows and not fall back to a default.
  desktop.replaceAnswer("GetValue", [](const host::Message&) { return ""; });
  for (const char* refresh : {"vorq.localapps.panel.refresh.updates", "DoFullRefresh"}) {
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.deliver(refresh, "Manual");
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
    EXPECT_EQ(shown("PLAN_1.0", "mode"), "install") << refresh;
  }
  // Signing in starts a new run, so the count is taken before signing out. The store is still
  // silent, and the language of the previous session must not be carried over.
  const std::size_t runs = logged("Apps Loaded.").size();
  desktop.signOut();
  desktop.openView();
  desktop.signIn();
  ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  EXPECT_EQ(shown("PLAN_1.0", "mode"), "no row");
  EXPECT_TRUE(waitForRest());
}

// PLAN is on offer only in German.
TEST_F(ChosenLanguage, IsThatOfTheUser) {
  chooseGerman();
  ASSERT_TRUE(waitForMode("PLAN_1.0", "install")) << story();
  // Ben comes first and must not inherit German. Ann then signs in again and must get back the
  // choice that was made at the start.
  for (const auto& [user, mode] : {std::pair{"Ben", "no row"}, {"Ann", "install"}}) {
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.signOut();
    desktop.openView();
    desktop.signIn(user);
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
    EXPECT_EQ(shown("PLAN_1.0", "mode"), mode) << user;
  }
}

// PLAN is on offer only in German.
TEST_F(ChosenLanguage, CountsThoughTheStoreRefusesIt) {
  // The store answers each attempt to save with a failure. The choice must still hold for the
  // session, and the user must see an error.
  desktop.replaceAnswer("SetValue", [](const host::Message&) { return "Failure"; });
  chooseGerman();
  ASSERT_TRUE(waitForMode("PLAN_1.0", "install")) << story();
  ASSERT_TRUE(waitUntil([this] { return !desktop.state.globalError.get().empty(); })) << story();
  const std::size_t runs = logged("Apps Loaded.").size();
  // The refresh loads the list anew while the store still lacks the choice, so the language has to
  // come from what the panel remembers.
  desktop.deliver("DoFullRefresh", "Manual");
  ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  EXPECT_EQ(shown("PLAN_1.0", "mode"), "install");

  desktop.replaceAnswer("SetValue", {});
  // The category has nothing to do with the language. Saving it must also save the language that
  // was refused before.
  host::chooseCategory(desktop, "Photo");
  EXPECT_TRUE(waitUntil([this] {
    const std::string stored =
        desktop.state.user().preferences.get("com.velto.vorq.apps/Apps_Panel_Pref", "");
    return stored.find("<installLanguage>de_DE<") != std::string::npos;
  })) << story();
}

TEST_F(ChosenLanguage, CanBeSavedAtTheSecondTry) {
  desktop.replaceAnswer("SetValue", [](const host::Message&) { return "Failure"; });
  chooseGerman();
  ASSERT_TRUE(waitUntil([this] { return !desktop.state.globalError.get().empty(); })) << story();
  desktop.replaceAnswer("SetValue", {});
  // The first error is cleared, so that the last check can tell whether the second try has caused
  // another.
  desktop.state.globalError.set("");
  // The value is the same as before. The panel must not skip it as unchanged, since it was never
  // stored.
  chooseGerman();
  ASSERT_TRUE(waitForMode("PLAN_1.0", "install")) << story();
  const std::size_t runs = logged(": closeUpdaterCore").size();
  refreshUpdates();
  ASSERT_TRUE(waitUntil([&] { return logged(": closeUpdaterCore").size() > runs; })) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(desktop.state.globalError.get(), "") << story();
}

// What a new user chooses before the panel has read his preferences. His system is German.
struct FirstChoice {
  const char* name;
  // A plain function pointer is enough, because the choices below are lambdas without captures.
  void (*make)(host::Desktop& desktop);
};
class LanguageOfANewUser : public ChosenLanguage, public testing::WithParamInterface<FirstChoice> {
 protected:
  // The system's list puts German first. The choice is made inside the handler for getPreferences,
  // before that request is answered, so the panel can't know any stored settings yet.
  LanguageOfANewUser() {
    desktop.replaceAnswer("sortLanguageListAccordingToOs", [](const host::Message&) {
      return "<output><result>success</result><languages><language>de_DE</language>"
             "<language>en_US</language></languages></output>";
    });
    desktop.replaceAnswer("getPreferences", [this](const host::Message& job) {
      desktop.replaceAnswer("getPreferences", {});
      GetParam().make(desktop);
      return desktop.answer(job);
    });
  }
};

// Neither choice is about the language. Saving it early must not store another default in place of
// the system's German.
TEST_P(LanguageOfANewUser, IsThatOfTheSystem) {
  EXPECT_EQ(shown("PLAN_1.0", "mode"), "install") << story();
  EXPECT_THAT(desktop.state.user().preferences.get("com.velto.vorq.apps/Apps_Panel_Pref", ""),
              HasSubstr("<installLanguage>de_DE<"));
}

INSTANTIATE_TEST_SUITE_P(, LanguageOfANewUser,
                         Values(FirstChoice{"Switch",
                                            [](host::Desktop& desktop) {
                                              host::setPreference(desktop, "showOSNotification",
                                                                  "0");
                                            }},
                                FirstChoice{"Folder",
                                            [](host::Desktop& desktop) {
                                              desktop.ask("ShowFileOpenDialog_Response",
                                                          desktop.state.folder);
                                            }}),
                         test::kNameOfFault);

class ChosenFolder : public test::TroubledPanel {
 protected:
  // The client's dialog reports the folder with this message, and the reply tells whether the
  // panel has accepted it.
  void choose() { EXPECT_EQ(desktop.ask("ShowFileOpenDialog_Response", folder()), "Success"); }
  // Returns a folder. It is empty until a product is installed there.
  std::string folder() const {
    const std::string path = machine / "Large";
    // An existing folder is no error here, so this method can be called as often as needed.
    std::filesystem::create_directories(path);
    return path;
  }
  void refresh() {
    // The count has to be read before the refresh is requested, or a quick run could be missed.
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.deliver("DoFullRefresh", "Manual");
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  }
};

// The user chooses something while the preference store handles the message that the parameter
// names.
class BusyStore : public ChosenFolder, public testing::WithParamInterface<const char*> {
 protected:
  // The user changes his mind about the first choice.
  static constexpr std::pair<const char*, const char*> kChoices[] = {
      {"selectedLanguage", "de_DE"}, {"selectedLanguage", "fr_FR"}, {"removeOldVersions", "true"},
      {"showOSNotification", "0"},   {"showOnTimeLine", "0"},
  };
};

// The folder is chosen while the store is reading or writing the panel's settings. An older set of
// settings must not overwrite it, neither in the panel nor in the store.
TEST_P(BusyStore, LosesNoFolder) {
  std::future<void> dialog;
  desktop.replaceAnswer(GetParam(), [&](const host::Message& request) {
    desktop.replaceAnswer(GetParam(), {});
    EXPECT_EQ(host::textAt(request.data, "//key"), "Apps_Panel_Pref");
    // For GetValue the reply is fetched before the folder is chosen, so the panel receives
    // settings that are already outdated. For SetValue the order is reversed: the outdated
    // settings are written after the choice has been made.
    const std::string stored = request.name == "GetValue" ? desktop.answer(request) : "";
    // The choice runs on another thread, because it may have to wait for the panel, which in turn
    // waits for this handler.
    dialog = std::async(std::launch::async, [this] { choose(); });
    // The wait is limited, so the handler goes on even if the choice can't finish before the store
    // has answered.
    dialog.wait_for(std::chrono::milliseconds(500));
    return request.name == "GetValue" ? stored : desktop.answer(request);
  });
  host::setPreference(desktop, "removeOldVersions", "true");
  refresh();
  // The future is valid only if the handler has run. Waiting on an invalid one would be undefined.
  ASSERT_TRUE(dialog.valid());
  dialog.wait();
  // The panel knows the chosen folder, and it is stored.
  install(kAlpha);
  // The first install uses the folder the panel has in memory. After this refresh the second
  // depends on the settings having survived a reload.
  refresh();
  install("CCCC_1.0");
  // Both products must lie in the chosen folder, one entry for each.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder()), {}), 2);
}

// Several choices arrive during one request to the store. Each of them has to be kept, and of the
// two languages the later one.
TEST_P(BusyStore, LosesNoOtherChoice) {
  std::atomic<bool> isChosen = false;
  desktop.replaceAnswer(GetParam(), [&](const host::Message& request) {
    desktop.replaceAnswer(GetParam(), {});
    // The reply is fetched before the choices are made, so for GetValue it lacks all of them.
    const std::string reply = desktop.answer(request);
    for (const auto& [name, value] : kChoices) host::setPreference(desktop, name, value);
    isChosen = true;
    return reply;
  });
  // This saves a value opposite to the one chosen in the handler. If it is found at the end, an
  // old set of settings has won.
  host::setPreference(desktop, "removeOldVersions", "false");
  refresh();
  // The panel may be at rest before the handler has run, so rest alone isn't enough.
  ASSERT_TRUE(waitUntil([&] { return isChosen && isAtRest(); }));
  // The second refresh lets the panel read its settings again, so that a loss on reloading shows
  // up as well.
  refresh();
  EXPECT_THAT(desktop.state.user().preferences.get("com.velto.vorq.apps/Apps_Panel_Pref", ""),
              AllOf(HasSubstr("<installLanguage>fr_FR<"), HasSubstr("<removeOldVersions>true<")));
  // The notification switches are stored under keys of their own and not in the panel's settings.
  // Both names start with this text.
  const std::string switches = "com.velto.dxv.notifications/apps.general.show";
  EXPECT_EQ(desktop.state.user().preferences.get(switches + "TrayNotifications", ""), "0");
  EXPECT_EQ(desktop.state.user().preferences.get(switches + "TimelineNotifications", ""), "0");
}

INSTANTIATE_TEST_SUITE_P(, BusyStore, Values("GetValue", "SetValue"),
                         [](const auto& info) { return std::string(info.param); });

// The error tells the user to select another install location, and to try again.
class FullFolder : public ChosenFolder, public testing::WithParamInterface<Fault> {};

TEST_P(FullFolder, IsReplacedByTheOneThatIsChosenBeforeTheRetry) {
  const std::string row = GetParam().row;
  cause(GetParam());
  click(row, "download");
  ASSERT_TRUE(waitForMode(row, "error")) << story();
  repair(GetParam());
  choose();
  // Choosing a folder doesn't start the install by itself. The row stays in error until the user
  // clicks retry.
  ASSERT_EQ(shown(row, "mode"), "error") << story();
  click(row, "retry");
  EXPECT_TRUE(waitForMode(row, "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  // The folder is created empty, so any content shows that the retry has used it.
  EXPECT_FALSE(std::filesystem::is_empty(folder()));
}

// The disk is full in three ways: as an installer error for kAlpha, and for kBeta as a failure of
// Setup that either can be retried or is final.
INSTANTIATE_TEST_SUITE_P(
    , FullFolder,
    Values(Fault{.name = "OfTheInterfaceLayer", .row = kAlpha, .installerError = 30},
           Fault{"OfSetupWhichWaits", kBeta,
                 failure("zvpimInstallProduct", ZVProgressType::FAILED_RETRYABLE, 120)},
           Fault{"OfSetupWhichGivesUp", kBeta,
                 failure("zvpimInstallProduct", ZVProgressType::FAILED, 133)}),
    test::kNameOfFault);

// The last choice before the client quits. The user makes it in the client's own window.
struct LastChoice {
  const char* name;
  const char* message;
  const char* data;
  // This is the text that must occur in the stored settings after the client has quit.
  const char* stored;
};
class BusyPanel : public test::UsedPanel, public testing::WithParamInterface<LastChoice> {};

TEST_P(BusyPanel, StoresTheLastChoiceThoughTheClientQuits) {
  std::promise<void> save;
  // The store holds back its answer to an earlier choice until the panel has given up waiting for
  // its sessions. The last choice thus arrives at a busy panel that is about to quit.
  desktop.replaceAnswer("SetValue", [&](const host::Message& request) {
    desktop.replaceAnswer("SetValue", {});
    save.set_value();
    waitUntil([this] { return !logged("Gave up waiting until the sessions").empty(); });
    platform::sleepMs(500);  // the client has nothing else to wait for
    return desktop.answer(request);
  });
  host::setPreference(desktop, "removeOldVersions", "true");
  // The last choice may be made only once the store is busy, which the handler signals here.
  save.get_future().wait();
  desktop.ask(GetParam().message, GetParam().data);
  expectQuit();
  EXPECT_THAT(desktop.state.user().preferences.get("com.velto.vorq.apps/Apps_Panel_Pref"),
              HasSubstr(GetParam().stored));
}

INSTANTIATE_TEST_SUITE_P(
    , BusyPanel,
    Values(LastChoice{"Language", "HandlePrefMessagesFromUI",
                      "<data><UserAction>ChangeAppLanguage</UserAction><Value>de_DE</Value></data>",
                      "<installLanguage>de_DE<"},
           LastChoice{"Folder", "ShowFileOpenDialog_Response", "/Large",
                      "<installLocation>/Large<"}),
    test::kNameOfFault);

// The panel's tab in the client's preferences.
class PreferencesTab : public test::UsedPanel {
 protected:
  PreferencesTab() {
    // The client's dictionary lacks the names of the languages.
    desktop.replaceAnswer("LocalizeData", [](const host::Message&) { return ""; });
  }

  // Returns what the tab showed each time that the user was allowed to change something, and what
  // it shows now.
  std::vector<std::string> choices() const {
    // The messages to the tab are replayed in order, while the language and the folder keep their
    // last known values.
    std::vector<std::string> languages, choices;
    std::string language, folder;
    for (const host::Message& message : sentTo("AppsPanel_UI")) {
      if (message.name == "CreatePrefView") {
        // The list of languages is read only when the tab is drawn. ShowingPreferences is read
        // against the list of the last drawing.
        languages = host::textsAt(message.data, "//appLanguage/@locleId");
      }
      if (message.name == "CreatePrefView" || message.name == "ShowingPreferences") {
        // The message names the language by its position. With the list en_US, de_DE, position 1
        // gives de_DE, and a position past the end gives "none". A missing number makes std::stoul
        // throw.
        const std::size_t selected = std::stoul(host::textAt(message.data, "//selectedLocale"));
        language = selected < languages.size() ? languages[selected] : "none";
        folder = host::textAt(message.data, "//installLocationValue");
      }
      if (message.name == "ChangeInstallLocationInPrefUI") {
        folder = host::textAt(message.data, "//installLoc");
      }
      // An entry is added when a message enables the tab, since from then on the user acts on what
      // he sees.
      if (host::textAt(message.data, "//prefEnable") == "true") {
        choices.push_back(language + " in " + folder);
      }
    }
    // The present state is added in any case, so the result is never empty and its last entry is
    // what the tab shows now.
    choices.push_back(language + " in " + folder);
    return choices;
  }
};

// The user opens the tab while the panel loads, during the request that the parameter names.
class EarlyTab : public PreferencesTab, public testing::WithParamInterface<const char*> {
 protected:
  EarlyTab() {
    // The settings are stored before the panel loads them, and differ from the defaults in both
    // language and folder. Defaults shown too early would be noticed.
    EXPECT_TRUE(desktop.state.user().preferences.set(
        "com.velto.vorq.apps/Apps_Panel_Pref",
        "<qzmPreferences><prodPref><installLanguage>de_DE</installLanguage>"
        "<installLocation>/Large</installLocation></prodPref></qzmPreferences>"));
    desktop.replaceAnswer(GetParam(), [this](const host::Message& request) {
      // The handler removes itself before it opens the tab, so a repeated request gets the usual
      // answer and the tab is opened once.
      desktop.replaceAnswer(GetParam(), {});
      desktop.ask("CreatePrefsView");
      return desktop.answer(request);
    });
    // The user turns to another tab, and back.
    desktop.replaceAnswer("checkForUpdates", [this](const host::Message& request) {
      desktop.replaceAnswer("checkForUpdates", {});
      desktop.ask("ShowingPreferences");
      return desktop.answer(request);
    });
  }
};

TEST_P(EarlyTab, ShowsWhatIsStoredOnceItCanBeChanged) {
  const std::vector<std::string> shown = choices();
  // One entry is always there, as `choices` adds the present state itself. A second one proves
  // that the tab has been enabled.
  EXPECT_GT(shown.size(), 1U) << "he is never allowed to change anything";
  EXPECT_THAT(shown, Each("de_DE in /Large"));
}

INSTANTIATE_TEST_SUITE_P(, EarlyTab, Values("getSystemStatistics", "getPreferences"),
                         [](const auto& info) { return std::string(info.param); });

// The tab is open while the panel loads its list again.
class OpenTab : public PreferencesTab {
 protected:
  void SetUp() override {
    PreferencesTab::SetUp();
    desktop.ask("CreatePrefsView");
  }

  void choose(const std::string& action, const std::string& value) {
    tell("HandlePrefMessagesFromUI", choice(action, value));
  }
  // This sends the same message as `choose`, but directly through the host. It is used for choices
  // made from within a handler, while the panel is still occupied.
  void chooseAndGoOn(const std::string& action, const std::string& value) {
    desktop.ask("HandlePrefMessagesFromUI", choice(action, value));
  }
  // Returns when the panel has dealt with all that happens while it is busy.
  void whileBusy(const std::function<void()>& happen) {
    // Saving a preference brings the panel to this handler, and `happen` runs while it waits for
    // the reply. The handler is removed first, because what happens may itself save something and
    // must not start all over again.
    desktop.replaceAnswer("SetValue", [&](const host::Message& request) {
      desktop.replaceAnswer("SetValue", {});
      happen();
      return desktop.answer(request);
    });
    host::setPreference(desktop, "removeOldVersions", "true");
    ASSERT_TRUE(waitForRest()) << story();
  }
  // Has the list loaded again, and returns how often the tab has been drawn by then.
  std::size_t drawingsAfterRun(int number) {
    // The number counts all runs so far. The first run belongs to the start, so the first call in
    // a test passes 2.
    desktop.deliver("DoFullRefresh", "Manual");
    EXPECT_TRUE(waitForRuns(number)) << story();
    EXPECT_TRUE(waitForRest());
    // The drawings are counted from the beginning, including the one made when the tab was opened.
    // A result of 1 thus means that it hasn't been drawn again.
    return logged("to AppsPanel_UI: CreatePrefView").size();
  }
  // How often it was told what holds, without being drawn.
  std::size_t tellings() const { return logged("to AppsPanel_UI: ShowingPreferences").size(); }
  std::string savedLanguage() const {
    const auto& preferences = desktop.state.user().preferences;
    // Without stored settings the default "" is searched, so the result is expected to be empty
    // and not an error.
    return host::textAt(preferences.get("com.velto.vorq.apps/Apps_Panel_Pref", ""),
                        "//installLanguage");
  }

  void silenceStore() {
    desktop.replaceAnswer("GetValue", [](const host::Message&) { return ""; });
  }
  // Returns when the panel is at rest with the user's second list.
  void signInAgain() {
    desktop.openView();
    desktop.signIn();
    // This counts runs since the start of the test, so it fits only where the list has been loaded
    // once before.
    ASSERT_TRUE(waitForRuns(2)) << story();
    ASSERT_TRUE(waitForRest());
  }

 private:
  static std::string choice(const std::string& action, const std::string& value) {
    return YELMUtils::buildXml("data", {{"UserAction", action}, {"Value", value}});
  }
};

TEST_F(OpenTab, IsDrawnAgainOnlyForWhatWasChosenElsewhere) {
  choose("ChangeAppLanguage", "de_DE");
  choose("appsShowOSNotifications", "0");
  choose("appsShowTimelineEvents", "on");  // which the panel would show as unchecked
  desktop.ask("ShowFileOpenDialog_Response", machine.path);
  host::setPreference(desktop, "removeOldVersions", "true");  // the tab doesn't show this one
  // The tab already shows what was chosen in it, and the folder has been passed on separately. The
  // run therefore finds no reason to draw it again.
  EXPECT_EQ(drawingsAfterRun(2), 1U);
  host::setPreference(desktop, "selectedLanguage", "en_US");
  choose("appsShowOSNotifications", "1");
  // The language was changed outside the tab, which costs one new drawing. The count goes from 1
  // to 2.
  EXPECT_EQ(drawingsAfterRun(3), 2U);
  // A further run without a choice elsewhere leaves the count at 2, so the difference has been
  // settled.
  EXPECT_EQ(drawingsAfterRun(4), 2U);
  EXPECT_EQ(tellings(), 0U) << "it shows what is chosen in it";
}

TEST_F(OpenTab, IsNotDrawnAgainWhenToldOfAChoiceWhileThatIsHandled) {
  // The folder arrives before the request for the dialog has been answered, so the panel is still
  // handling the choice that opened it.
  desktop.replaceAnswer("ShowFileOpenDialog", [this](const host::Message&) {
    desktop.ask("ShowFileOpenDialog_Response", machine.path);  // the dialog is modal
    return "true";
  });
  choose("ChangeInstallLocation", "");
  // The tab is shown again while the notification switch is being saved, which is the second way
  // to be told of a choice in the midst of handling it.
  desktop.replaceAnswer("SetValue", [this](const host::Message& request) {
    desktop.replaceAnswer("SetValue", {});
    desktop.ask("ShowingPreferences");
    return desktop.answer(request);
  });
  choose("appsShowOSNotifications", "0");
  ASSERT_TRUE(waitForRest());
  EXPECT_EQ(drawingsAfterRun(2), 1U);
}

// The user turns to another tab, and back, between two choices that wait.
TEST_F(OpenTab, IsToldOnceWhatWaitedWhenItWasShown) {
  // All three messages wait behind the save. By the time the panel tells the tab anything, it must
  // take the later language into account as well.
  whileBusy([this] {
    chooseAndGoOn("appsShowOSNotifications", "0");
    desktop.ask("ShowingPreferences");
    chooseAndGoOn("ChangeAppLanguage", "de_DE");
  });
  EXPECT_EQ(choices().back(), "de_DE in Default location...");
  choose("ChangeAppLanguage", "fr_FR");
  // One telling covers both waiting choices. The choice of fr_FR, made in the tab itself, adds
  // none.
  EXPECT_EQ(tellings(), 1U);
}

// The user chooses something at the moment when the tab is shown.
TEST_F(OpenTab, IsToldOnceMoreWhatWasTakenWhileItWasShown) {
  // The choice is made while the tab is receiving the older language. A second telling has to
  // correct that, which makes two in all.
  desktop.replaceAnswer("ShowingPreferences", [this](const host::Message&) {
    // Without this the second telling would enter the handler too and choose the language again.
    desktop.replaceAnswer("ShowingPreferences", {});
    choose("ChangeAppLanguage", "de_DE");
    return "";
  });
  desktop.ask("ShowingPreferences");
  ASSERT_TRUE(waitForRest());
  EXPECT_EQ(choices().back(), "de_DE in Default location...");
  EXPECT_EQ(tellings(), 2U);
}

// The folder overtakes the messages that wait for the busy panel.
TEST_F(OpenTab, HearsOfAFolderOnlyOnce) {
  ASSERT_TRUE(waitForRest());
  // The future lives outside the lambda, because the destructor of a future from std::async waits
  // for its thread. Inside, it would block the handler that the thread may be waiting for.
  std::future<void> dialog;
  whileBusy([&] {
    desktop.ask("ShowingPreferences");
    dialog = std::async(std::launch::async,
                        [this] { desktop.ask("ShowFileOpenDialog_Response", machine.path); });
    // The pause gives the folder time to reach the panel before the store answers.
    platform::sleepMs(200);
  });
  dialog.wait();
  ASSERT_TRUE(waitForRest());
  EXPECT_EQ(choices().back(), "en_US in " + machine.path);
  // The tab was shown before the folder came, but is told only afterwards. That telling already
  // contains the folder, so a second would be superfluous.
  EXPECT_EQ(tellings(), 1U);
}

TEST_F(OpenTab, ShowsTheNextUserHisOwnChoices) {
  desktop.ask("ShowFileOpenDialog_Response", machine.path);
  // Ann's folder must really be shown first, or its absence for Ben would mean nothing.
  ASSERT_EQ(choices().back(), "en_US in " + machine.path);
  desktop.signOut();
  desktop.openView();
  desktop.signIn("Ben");
  ASSERT_TRUE(waitForRuns(2)) << story();
  EXPECT_EQ(choices().back(), "en_US in Default location...");
}

// The next user opens the tab while his list is loaded.
TEST_F(OpenTab, ShowsTheNextUserNoFolderOfAnother) {
  desktop.ask("ShowFileOpenDialog_Response", machine.path);
  desktop.signOut();
  std::string early;
  // The tab is shown after Ben has signed in but before his settings are known. What it displays
  // is noted before the request is answered, since later it would be corrected anyway.
  desktop.replaceAnswer("getPreferences", [&](const host::Message& request) {
    desktop.replaceAnswer("getPreferences", {});
    desktop.ask("ShowingPreferences");
    early = choices().back();
    return desktop.answer(request);
  });
  desktop.openView();
  desktop.signIn("Ben");
  ASSERT_TRUE(waitForRuns(2)) << story();
  EXPECT_EQ(early, "en_US in Default location...");
}

// A folder comes from the client's dialog while the host shows the tab, and the panel asks for the
// names of the languages.
class TabThatIsShown : public OpenTab, public testing::WithParamInterface<const char*> {};

TEST_P(TabThatIsShown, HasAFolderThatComesMeanwhile) {
  ASSERT_TRUE(waitForRest());
  std::future<void> dialog;
  // The folder comes from another thread while the panel is enabling the tab, so the values it is
  // about to show may be outdated by then. In the end the new folder must be visible.
  desktop.replaceAnswer("EnablePreferences", [&](const host::Message&) {
    desktop.replaceAnswer("EnablePreferences", {});
    dialog = std::async(std::launch::async,
                        [this] { desktop.ask("ShowFileOpenDialog_Response", machine.path); });
    platform::sleepMs(200);
    return "";
  });
  desktop.ask(GetParam());
  dialog.wait();
  ASSERT_TRUE(waitForRest());
  EXPECT_EQ(choices().back(), "en_US in " + machine.path);
}

INSTANTIATE_TEST_SUITE_P(, TabThatIsShown, Values("ShowingPreferences", "CreatePrefsView"),
                         [](const auto& info) { return std::string(info.param); });

// The preference store doesn't answer, so the user's settings are never loaded.
class TabWithoutStore : public OpenTab {
 protected:
  // The store is silenced in the constructor, so it already fails to answer when the panel starts.
  TabWithoutStore() { silenceStore(); }

  // Returns what the tab shows after the user has chosen the language elsewhere.
  std::string shownAfterChoice(const std::string& language) {
    EXPECT_TRUE(waitForRest());
    host::setPreference(desktop, "selectedLanguage", language);
    EXPECT_TRUE(waitForRest());
    // Showing the tab makes the panel state what it holds, so the last entry of `choices` is up to
    // date.
    desktop.ask("ShowingPreferences");
    EXPECT_TRUE(waitForRest());
    return choices().back();
  }
};

TEST_F(TabWithoutStore, IsToldWhatWasChosenElsewhere) {
  EXPECT_EQ(shownAfterChoice("de_DE"), "de_DE in Default location...");
}

TEST_F(TabWithoutStore, HasAChoiceSavedAtTheSecondTry) {
  ASSERT_TRUE(waitForRest());
  // This choice can't be combined with the stored settings, as the store doesn't answer. The same
  // choice is repeated once it does, and must then be saved although the value hasn't changed.
  choose("ChangeAppLanguage", "de_DE");
  desktop.replaceAnswer("GetValue", {});
  choose("ChangeAppLanguage", "de_DE");
  ASSERT_TRUE(waitForRest());
  EXPECT_EQ(savedLanguage(), "de_DE");
}

// The user chooses something before the panel has asked for his settings.
class TabOfAnEarlyChoice : public TabWithoutStore {
 protected:
  // German is chosen during getPreferences, before the panel has the user's settings. A later
  // choice must still replace it in the tab.
  TabOfAnEarlyChoice() {
    desktop.replaceAnswer("getPreferences", [this](const host::Message& job) {
      desktop.replaceAnswer("getPreferences", {});
      host::setPreference(desktop, "selectedLanguage", "de_DE");
      return desktop.answer(job);
    });
  }
};

TEST_F(TabOfAnEarlyChoice, IsToldWhatWasChosenElsewhere) {
  EXPECT_EQ(shownAfterChoice("fr_FR"), "fr_FR in Default location...");
}

// Its list of languages reports each change, also one that the panel has caused.
class ReportingTab : public OpenTab {
 protected:
  ReportingTab() {
    // Both messages set the selected language, so both can trigger a report, as in a list that
    // signals changes no matter who made them.
    for (const char* message : {"CreatePrefView", "ShowingPreferences"}) {
      desktop.replaceAnswer(message, [this](const host::Message& telling) {
        if (telling.name == "CreatePrefView") {
          languages = host::textsAt(telling.data, "//appLanguage/@locleId");
        }
        // The position is looked up in the list from the last drawing. `at` throws if the tab is
        // told something before it was drawn.
        select(languages.at(std::stoul(host::textAt(telling.data, "//selectedLocale"))));
        return "";
      });
    }
  }

  void select(const std::string& language) {
    constexpr int kMany = 20;  // more would never end
    // An unchanged language isn't reported, which normally ends the exchange. The limit stops a
    // panel and a tab that keep undoing each other's language.
    if (selected.get() == language || reports == kMany) return;
    // The selection is stored before it is reported, so that a telling caused by the report
    // already finds the new value.
    selected.set(language);
    ++reports;
    chooseAndGoOn("ChangeAppLanguage", language);
  }

  std::vector<std::string> languages;
  // This is empty at first, so the first drawing counts as a change and causes one report.
  YELMUtils::SharedText selected;
  std::atomic<int> reports = 0;
};

TEST_F(ReportingTab, ReportsNothingMoreAfterTwoQuickChoices) {
  whileBusy([this] {
    select("de_DE");
    select("fr_FR");
  });
  // The drawing gives one report and the two choices give two. Had the panel told the tab of de_DE
  // after fr_FR was chosen, the tab would have switched back and reported more.
  EXPECT_EQ(reports, 3) << "two choices, and one report when it was drawn";
  whileBusy([this] {
    select("de_DE");
    desktop.ask("ShowingPreferences");
    select("en_US");
  });
  // From fr_FR the tab goes to de_DE and then to en_US, which adds two to the three reports.
  // Showing it in between must not add another.
  EXPECT_EQ(reports, 5) << "two choices more";
  EXPECT_EQ(selected.get(), "en_US");
  EXPECT_EQ(savedLanguage(), "en_US");
}

TEST_F(ReportingTab, LosesNoChoiceWhenItIsShown) {
  ASSERT_TRUE(waitForRest());
  // The choice still waits when the tab is shown. If the panel told it the old language, the tab
  // would report that as a new choice and German would be lost.
  whileBusy([this] {
    select("de_DE");
    desktop.ask("ShowingPreferences");
  });
  EXPECT_EQ(selected.get(), "de_DE");
  EXPECT_EQ(savedLanguage(), "de_DE");
}

TEST_F(ReportingTab, LosesNoChoiceThatIsMadeWhileItIsTold) {
  ASSERT_TRUE(waitForRest());
  // Here the choice falls into the telling itself, after the panel may have picked the language it
  // sends.
  desktop.replaceAnswer("EnablePreferences", [this](const host::Message&) {
    desktop.replaceAnswer("EnablePreferences", {});
    select("de_DE");
    return "";
  });
  desktop.ask("ShowingPreferences");
  ASSERT_TRUE(waitForRest());
  EXPECT_EQ(selected.get(), "de_DE");
  EXPECT_EQ(savedLanguage(), "de_DE");
}

// The host shows the tab while the panel doesn't know the user's preferences.
TEST_F(ReportingTab, KeepsTheLanguageOfAUserWhoComesBack) {
  ASSERT_TRUE(waitForRest());
  select("de_DE");
  ASSERT_TRUE(waitForRest());
  desktop.signOut();
  // No user is signed in, so whatever language the tab is told now isn't Ann's. If the tab reports
  // it, that report must not end up in her settings.
  desktop.ask("ShowingPreferences");
  // The tab is shown once more after she has signed in, while her settings are still being
  // requested.
  desktop.replaceAnswer("getPreferences", [this](const host::Message& request) {
    desktop.replaceAnswer("getPreferences", {});
    desktop.ask("ShowingPreferences");
    return desktop.answer(request);
  });
  signInAgain();
  EXPECT_EQ(selected.get(), "de_DE");
  EXPECT_EQ(savedLanguage(), "de_DE");
}

// The preference store doesn't answer when the panel asks for the user's preferences, but it does
// when the tab reports the defaults.
TEST_F(ReportingTab, KeepsTheLanguageThatCouldNotBeLoaded) {
  ASSERT_TRUE(waitForRest());
  select("de_DE");
  ASSERT_TRUE(waitForRest());
  desktop.signOut();
  // Only the first request goes unanswered. The tab then reports the default it was shown, at a
  // time when the store works again and could be overwritten.
  desktop.replaceAnswer("GetValue", [this](const host::Message&) {
    desktop.replaceAnswer("GetValue", {});
    return "";
  });
  signInAgain();
  EXPECT_EQ(savedLanguage(), "de_DE");
}

// When a user signs out, the panel drops the choices that still wait.
TEST_F(ReportingTab, ShowsTheNextUserNoChoiceThatWasNeverTaken) {
  ASSERT_TRUE(waitForRest());
  // The sign-out comes while the choice is still waiting, so the panel never handles it.
  whileBusy([this] {
    select("de_DE");
    desktop.signOut();
  });
  // The tab itself still has German selected. The next user's drawing must therefore change it,
  // and not just leave it alone.
  ASSERT_EQ(selected.get(), "de_DE");
  desktop.openView();
  desktop.signIn("Ben");
  ASSERT_TRUE(waitForRuns(2)) << story();
  EXPECT_EQ(selected.get(), "en_US");
}

// The preference store didn't answer when the user's settings were loaded. The panel asks it again
// when he chooses something.
class ReportingTabWithoutStore : public ReportingTab {
 protected:
  ReportingTabWithoutStore() { silenceStore(); }
};

TEST_F(ReportingTabWithoutStore, LosesNoChoiceThatIsBeingHandled) {
  ASSERT_TRUE(waitForRest());
  // The handler is set after the start, so it catches the request that the choice causes. The tab
  // is shown while that choice is only half handled, and must not be told the former language.
  desktop.replaceAnswer("GetValue", [this](const host::Message& request) {
    desktop.replaceAnswer("GetValue", {});
    desktop.ask("ShowingPreferences");
    return desktop.answer(request);
  });
  select("de_DE");
  ASSERT_TRUE(waitForRest());
  EXPECT_EQ(selected.get(), "de_DE");
  EXPECT_EQ(savedLanguage(), "de_DE");
}

// The user has switched notifications off, and signs in again. The tab's box for them reports each
// change, also one that the panel has caused.
class ReportingBox : public OpenTab {
 protected:
  ReportingBox() {
    // The switch is off in the store before the panel starts. A wrong "checked" in the tab would
    // be reported as a choice and turn it on.
    EXPECT_TRUE(desktop.state.user().preferences.set(kStored, "0"));
    for (const char* message : {"CreatePrefView", "ShowingPreferences"}) {
      desktop.replaceAnswer(message, [this](const host::Message& telling) {
        const bool isOn = host::textAt(telling.data, "//OSNotificationsPrefValue") == "checked";
        const std::string before = box.get();
        box.set(isOn ? "1" : "0");
        // The first telling only sets the box, since there is nothing to compare it with. After
        // that a change from "0" to "1" or back is reported.
        if (!before.empty() && before != box.get()) {
          chooseAndGoOn("appsShowOSNotifications", box.get());
        }
        return "";
      });
    }
  }

  // The result is read after signing out and in again, when any false report has had its chance to
  // overwrite the stored switch.
  std::string storedAfterReturn() {
    desktop.signOut();
    signInAgain();
    return desktop.state.user().preferences.get(kStored, "");
  }

 private:
  static constexpr char kStored[] =
      "com.velto.dxv.notifications/apps.general.showTrayNotifications";
  YELMUtils::SharedText box;
};

TEST_F(ReportingBox, StaysUncheckedWhenShownWhileTheSettingsAreLoaded) {
  ASSERT_TRUE(waitForRest());
  desktop.replaceAnswer("GetValue", [this](const host::Message& request) {
    // The panel's own settings are answered as empty, and the handler stays in place until another
    // key is requested. The tab is then shown before that value has been delivered.
    if (host::textAt(request.data, "//key") == "Apps_Panel_Pref") return "<qzmPreferences/>";
    desktop.replaceAnswer("GetValue", {});
    desktop.ask("ShowingPreferences");
    return "0";
  });
  EXPECT_EQ(storedAfterReturn(), "0");
}

TEST_F(ReportingBox, StaysUncheckedWhenShownAfterAnEarlyChoice) {
  ASSERT_TRUE(waitForRest());
  desktop.replaceAnswer("getPreferences", [this](const host::Message& job) {
    desktop.replaceAnswer("getPreferences", {});
    // The early choice makes the panel save something before it has loaded the switch. The handler
    // below shows the tab during that save.
    host::chooseCategory(desktop, "Photo");
    return desktop.answer(job);
  });
  desktop.replaceAnswer("SetValue", [this](const host::Message& request) {
    desktop.replaceAnswer("SetValue", {});
    desktop.ask("ShowingPreferences");
    return desktop.answer(request);
  });
  EXPECT_EQ(storedAfterReturn(), "0");
}

TEST_F(ReportingBox, StaysUncheckedWhenTheStoreIsSilent) {
  ASSERT_TRUE(waitForRest());
  // The panel can't learn that the switch is off. It must not let the tab turn a guessed value
  // into a stored one.
  silenceStore();
  EXPECT_EQ(storedAfterReturn(), "0");
}

}  // namespace
