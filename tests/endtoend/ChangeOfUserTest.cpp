#include <future>

#include "host/companions/SessionWork.h"
#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/UsedPanel.h"

namespace {

using testing::AllOf;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// Ann uses the panel, and then Ben.
class ChangeOfUser : public test::UsedPanel {
 protected:
  ChangeOfUser() {
    ann.proxyUser.set("Ann");
    ann.proxyPassword.set("secret of Ann");
    ann.features["dxv.v1.launchApp"].isOn = false;
  }

  void change(const std::string& user, bool isExplicit = true) {
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.signOut(isExplicit);
    sentBefore = desktop.received().size();
    desktop.openView();
    desktop.signIn(user);
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  }
  void announceVersion() {
    tell("vorq.apps.BL.checkAndTriggerAppsNotification",
         "<notifications><notification><sub-type>action.new.product.version</sub-type><payload>"
         "{\"filter-info\":{\"additional-info\":{\"start-timestamp\":\"9000000000000\"}}}"
         "</payload></notification></notifications>");
  }
  // Returns all that the panel has sent since the last user signed out.
  std::vector<std::string> sent() const {
    std::vector<std::string> texts;
    for (const host::Message& message : desktop.received()) texts.push_back(message.data);
    texts.erase(texts.begin(), texts.begin() + static_cast<std::ptrdiff_t>(sentBefore));
    return texts;
  }

  static std::string storedFor(const host::Account& user) {
    return user.preferences.get("com.velto.vorq.apps/Apps_Panel_Pref");
  }

  host::Account& ann = desktop.state.user();
  host::Account& ben = desktop.state.accountOf("Ben");

 private:
  std::size_t sentBefore = 0;
};

TEST_F(ChangeOfUser, ShowsWhatTheMakerOffersHim) {
  ben.catalogue = "<channels>" + test::channel("qzm", test::product("FILM", "1.0")) + "</channels>";
  change("Ben");
  EXPECT_THAT(rows(), ElementsAre("FILM_1.0 install"));
}

TEST_F(ChangeOfUser, BringsHisFeaturesAndHersAgain) {
  install("AAAA_1.0");
  EXPECT_EQ(shown("AAAA_1.0", "isLaunchable"), "");
  change("Ben");
  EXPECT_EQ(shown("AAAA_1.0", "isLaunchable"), "True");
  change("Ann");
  EXPECT_EQ(shown("AAAA_1.0", "isLaunchable"), "");
}

TEST_F(ChangeOfUser, TellsNobodyOfTheOneBefore) {
  EXPECT_THAT(sent(), Contains(HasSubstr(ann.token)));
  EXPECT_THAT(sent(), Contains(HasSubstr("secret of Ann")));
  change("Ben");
  EXPECT_THAT(sent(), Contains(HasSubstr(ben.token)));
  EXPECT_THAT(sent(), Each(Not(HasSubstr("Ann"))));
}

// Ann's refresh waits for an answer, which is a failure and comes after she has signed out.
TEST_F(ChangeOfUser, ShowsHimNoErrorOfHerRun) {
  std::promise<std::string> asker;
  desktop.replaceAnswer("getPreferences", [&](const host::Message& job) {
    asker.set_value(host::sessionOf(job));
    return "";
  });
  desktop.deliver("DoFullRefresh", "Manual");
  const std::string session = asker.get_future().get();
  desktop.ask("SigningOut", "<xmlData><explicit>1</explicit></xmlData>");
  desktop.openView();
  host::report(desktop, session, "GenericFatalError");
  tell("SignedOut", "<data/>");
  EXPECT_EQ(desktop.state.globalError.get(), "");
}

// The client renews Ann's sign-in while she signs out. The maker announces a new version before Ben
// signs in.
TEST_F(ChangeOfUser, BringsHimHisListThoughHerSignInWasRenewedTooLate) {
  ben.catalogue = "<channels>" + test::channel("qzm", test::product("FILM", "1.0")) + "</channels>";
  host::chooseCategory(desktop, "Photo");
  ASSERT_TRUE(waitUntil([this] { return storedFor(ann).find("Photo") != std::string::npos; }));
  desktop.ask("SigningOut", "<xmlData><explicit>1</explicit></xmlData>");
  desktop.ask("SignInComplete", "<data/>");
  tell("SignedOut", "<data/>");
  announceVersion();
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(logged("Apps Loaded.").size(), 1u) << "for nobody";

  desktop.openView();
  desktop.signIn("Ben");
  ASSERT_TRUE(waitForRuns(2)) << story();
  EXPECT_THAT(rows(), ElementsAre("FILM_1.0 install"));
  EXPECT_THAT(storedFor(ben), Not(HasSubstr("Photo")));
}

constexpr char kAskForFolder[] =
    "<data><UserAction>ChangeInstallLocation</UserAction><Value/></data>";

// The folder dialog that Ann has asked for is still open when she signs out.
TEST_F(ChangeOfUser, TakesAFolderOnlyFromHimWhoAskedForTheDialog) {
  tell("HandlePrefMessagesFromUI", kAskForFolder);
  change("Ben");
  EXPECT_EQ(desktop.ask("ShowFileOpenDialog_Response", machine.path), "Success");
  EXPECT_THAT(storedFor(ben), Not(HasSubstr(machine.path)));
  tell("HandlePrefMessagesFromUI", kAskForFolder);
  EXPECT_EQ(desktop.ask("ShowFileOpenDialog_Response", machine.path), "Success");
  EXPECT_THAT(storedFor(ben), HasSubstr(machine.path));
}

// The client may tell a folder for which nobody has asked in the panel.
TEST_F(ChangeOfUser, TakesAFolderThatTheClientTellsByItself) {
  change("Ben");
  EXPECT_EQ(desktop.ask("ShowFileOpenDialog_Response", "/His"), "Success");
  EXPECT_THAT(storedFor(ben), HasSubstr("/His"));

  // The client doesn't say when a folder dialog is closed without a choice. So Ben's last dialog
  // may still be open when Ann has signed in. Its folder isn't hers.
  for (int i = 0; i < 2; ++i) tell("HandlePrefMessagesFromUI", kAskForFolder);
  change("Ann");
  desktop.ask("ShowFileOpenDialog_Response", "/His");
  EXPECT_THAT(storedFor(ann), Not(HasSubstr("/His")));
  desktop.ask("ShowFileOpenDialog_Response", "/Hers");
  EXPECT_THAT(storedFor(ann), HasSubstr("/Hers"));
}

TEST_F(ChangeOfUser, ShowsHimNoErrorAboutHerFolder) {
  tell("HandlePrefMessagesFromUI", kAskForFolder);
  desktop.replaceAnswer("checkErrorInInstallLoc", [&](const host::Message&) {
    change("Ben");
    return "<result><browseErrorCode>6</browseErrorCode></result>";
  });
  EXPECT_EQ(desktop.ask("ShowFileOpenDialog_Response", machine.path), "Success");
  EXPECT_THAT(sent(), Each(Not(HasSubstr("AlertWithList"))));
}

// The client has the catalogue already, so the panel needs no profile for its list.
TEST_F(ChangeOfUser, TakesNoFolderThatSheAskedForBeforeHerProfileCame) {
  desktop.state.catalogueCopy.set(desktop.state.offer().text());
  desktop.replaceAnswer("GetUserProfileXml", [](const host::Message&) { return ""; });
  change("Ann");
  tell("HandlePrefMessagesFromUI", kAskForFolder);
  desktop.replaceAnswer("GetUserProfileXml", {});
  change("Ben");
  EXPECT_EQ(desktop.ask("ShowFileOpenDialog_Response", machine.path), "Success");
  EXPECT_THAT(storedFor(ben), Not(HasSubstr(machine.path)));
}

TEST_F(ChangeOfUser, BringsHimNothingThatWasChosenWhileNobodyWasThere) {
  const auto waitForPanel = [this] {
    tell("TabSwitchNotification", "<data><isvisible>0</isvisible></data>");
  };
  desktop.signOut(true);
  desktop.openView();
  waitForPanel();
  host::setPreference(desktop, "selectedLanguage", "de_DE");
  host::chooseCategory(desktop, "Photo");
  waitForPanel();
  desktop.signIn("Ben");
  ASSERT_TRUE(waitForRuns(2)) << story();
  EXPECT_THAT(storedFor(ben),
              AllOf(HasSubstr("en_US"), Not(HasSubstr("de_DE")), Not(HasSubstr("Photo"))));
}

// Another program asks for an install while the panel can't begin one.
TEST_F(ChangeOfUser, LetsARequestWaitForHimWhoHasGone) {
  const struct {
    bool isExplicit;
    const char* next;
    const char* product;
    const char* mode;
  } cases[] = {{true, "Ben", "AAAA", "install"},
               {true, "Ben", "AAAA", "uptodate"},
               {false, "Ann", "BBBB", "install"},
               {false, "Ann", "BBBB", "uptodate"}};
  for (const auto& [isExplicit, next, product, mode] : cases) {
    const std::string row = std::string(product) + "_1.0";
    desktop.deliver("freezePanel", "");
    desktop.deliver("ProcessCommandLine",
                    "<args relaunch=\"true\"><appMode>Install</appMode><sapCode>" +
                        std::string(product) +
                        "</sapCode><productVersion>1.0</productVersion></args>");
    change(next, isExplicit);
    desktop.deliver("unFreezePanel", "");
    EXPECT_TRUE(waitForMode(row, mode)) << story();
    ASSERT_TRUE(waitForRest());
    EXPECT_EQ(shown(row, "mode"), mode) << next;
  }
}

// The client tells Ann's whole id when she signs out, and may tell only the first part of it when
// she signs in.
TEST_F(ChangeOfUser, KnowsHerAgainByEitherFormOfHerId) {
  for (const auto& [id, product] : {std::pair{"Ann@user", "AAAA"}, {"Ann", "BBBB"}}) {
    desktop.replaceAnswer("GetUserProfileXml", [id, this](const host::Message&) {
      return YELMUtils::buildXml("profileData", {{"UserID", id}, {"AccessToken", ann.token}});
    });
    tell("freezePanel", "");
    tell("ProcessCommandLine", YELMUtils::buildXml("args", {{"relaunch", "true"},
                                                            {"appMode", "Install"},
                                                            {"sapCode", product},
                                                            {"productVersion", "1.0"}}));
    desktop.ask("SigningOut", "<xmlData><guid>Ann@user</guid></xmlData>");
    tell("SignedOut", "<data/>");
    desktop.openView();
    desktop.signIn();
    tell("unFreezePanel", "");
    EXPECT_TRUE(waitForMode(std::string(product) + "_1.0", "uptodate")) << id;
    EXPECT_TRUE(waitForRest());
  }
}

// The client signs Ann in from its cache while the panel starts. It finds out that her sign-in has
// expired during the request that the parameter names.
class ExpiredAtTheStart : public ChangeOfUser, public testing::WithParamInterface<const char*> {
 protected:
  void SetUp() override {
    during("getSystemStatistics", [this] {
      desktop.ask("SignInComplete", "<data/>");
      during(GetParam(), [this] { desktop.ask("SigningOut", "<xmlData/>"); });
    });
    RunningPanel::SetUp();
  }

 private:
  void during(const std::string& request, const std::function<void()>& event) {
    desktop.replaceAnswer(request, [=, this](const host::Message& message) {
      desktop.replaceAnswer(request, {});
      event();
      return desktop.answer(message);
    });
  }
};

// The maker announces a new version before Ben signs in.
TEST_P(ExpiredAtTheStart, LeavesTheNextUserAListOfHisOwn) {
  ben.catalogue = "<channels>" + test::channel("qzm", test::product("FILM", "1.0")) + "</channels>";
  tell("SignedOut", "<data/>");
  announceVersion();
  EXPECT_TRUE(waitForRest());
  desktop.openView();
  desktop.signIn("Ben");
  ASSERT_TRUE(waitForRuns(1)) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_THAT(rows(), ElementsAre("FILM_1.0 install"));
}

INSTANTIATE_TEST_SUITE_P(, ExpiredAtTheStart,
                         testing::Values("getSystemStatistics", "GetUserProfileXml"),
                         [](const auto& info) { return std::string(info.param); });

}  // namespace
