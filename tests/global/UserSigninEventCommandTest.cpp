/*
 * Drives the sign-in and sign-out commands and the token fetch against a host with scripted
 * replies. A fetch asks the host for the profile, repeats the question while the reply is empty,
 * and keeps what it gets in the current user, from where a sign-out removes it. Some tests replace
 * the sleep function, to count the waits or to avoid spending them. The last test lets two threads
 * fetch at once and checks that a snapshot of the profile comes from a single reply.
 */
#include "global/UserSigninEventCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "core/base/NotificationDataVO.h"
#include "global/UserSignoutEventCommand.h"
#include "platform/Clock.h"
#include "tests/support/Features.h"
#include "tests/support/Panel.h"
#include "tests/support/Profile.h"

namespace velto::ProductsPanel {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::Field;
using testing::HasSubstr;
using testing::Not;
using testing::SizeIs;

class UserSigninEventCommandTest : public testing::Test {
 protected:
  UserSigninEventCommandTest() { command.registerCommands(FacadeWrapper::getInstance()); }

  test::Panel panel;
  GlobalDataProxy& data = panel.data;
  UserSigninEventCommand command;
};

TEST_F(UserSigninEventCommandTest, AsksTheContainerForAFreshToken) {
  panel.host.answer("GetUserProfileXml", test::profile("1@user", "token"));
  EXPECT_EQ(data.currentUser.fetchAccessToken(), "token");
  ASSERT_THAT(panel.host.messages(), SizeIs(1));
  const MessageObject message = panel.host.messages()[0];
  EXPECT_EQ(message.targetType, "Container");
  EXPECT_EQ(message.targetID, "");
  EXPECT_EQ(message.xmlData, "");
  EXPECT_FALSE(message.isAsync);

  panel.manager.commandLine["anonymousMode"] = "true";
  EXPECT_EQ(data.currentUser.fetchAccessToken(), "token");
  EXPECT_THAT(panel.host.messages(), SizeIs(1)) << "without a user there is nothing to ask for";
}

TEST_F(UserSigninEventCommandTest, AsksAgainWhileThereIsNoProfile) {
  // Each empty reply costs one wait, and the fiftieth ends the attempt: after 49 the next request
  // still gets the token, after 50 the result is empty, even though earlier rows have left a
  // profile.
  const struct {
    std::size_t emptyReplies;
    int waits;
    const char* token;
  } cases[] = {{0, 0, "token"}, {2, 2, "token"}, {49, 49, "token"}, {50, 50, ""}};
  for (const auto& [emptyReplies, waits, token] : cases) {
    int waited = 0;
    // Counts just the waits of 500 ms, and makes them take no time.
    const auto clock = platform::sleepMs.replaceWith([&](double ms) { waited += ms == 500; });
    // The host's messages pile up over the rows, so each row counts from here. With two empty
    // replies, the requests give 1, 2 and 3, and the third is the first above 2.
    const std::size_t before = panel.host.messages().size();
    panel.host.answer("GetUserProfileXml", [&](const MessageObject&) {
      const bool isThere = panel.host.messages().size() - before > emptyReplies;
      return isThere ? test::profile("1@user", "token") : "";
    });
    EXPECT_EQ(data.currentUser.fetchAccessToken(), token) << emptyReplies;
    EXPECT_EQ(waited, waits);
  }
}

TEST_F(UserSigninEventCommandTest, StopsAskingWhenThePanelCloses) {
  for (std::atomic<bool>* isClosing : {&data.isAppClosing, &data.isFinalizing}) {
    int waits = 0;
    // The flag turns true during the third wait, and no fourth may follow.
    const auto clock = platform::sleepMs.replaceWith([&](double) { *isClosing = ++waits == 3; });
    EXPECT_EQ(data.currentUser.fetchAccessToken(), "");
    EXPECT_EQ(waits, 3);
    *isClosing = false;
  }
}

TEST_F(UserSigninEventCommandTest, ASignInKeepsTheProfileWithoutAnotherOne) {
  panel.host.answer("GetUserProfileXml", test::profile("1@user", "token"));
  notify(notifications::UserSigninEventCommand::USER_SIGNIN_COMMAND);
  panel.host.answer("GetUserProfileXml", "");
  notify(notifications::UserSigninEventCommand::USER_SIGNIN_COMMAND);
  EXPECT_EQ(data.currentUser.getProfile().accessToken, "token");
}

TEST_F(UserSigninEventCommandTest, LogsNeitherTokensNorThePassword) {
  const test::LogCapture log;
  const auto clock = platform::sleepMs.replaceWith([](double) {});
  const NotificationDataVO signIn{
      "SignInComplete",
      "<data><proxy-preferences><proxy-user>someone</proxy-user><proxy-password>s3cret"
      "</proxy-password></proxy-preferences></data>"};
  // The second reply is unfinished markup, so a reply that can't be read is covered too.
  for (const std::string& reply :
       {test::profile("1@user", "s3cret"), std::string("<AccessToken>s3cret")}) {
    panel.host.answer("GetUserProfileXml", reply);
    notify(notifications::UserSigninEventCommand::USER_SIGNIN_COMMAND, &signIn);
    data.currentUser.fetchAccessToken();
  }
  // Together with the next check, shows that the password was taken over and the reply was logged;
  // otherwise the absence of the secret would prove nothing.
  EXPECT_EQ(panel.session.globalPreference.proxyPassword.get(), "s3cret");
  EXPECT_TRUE(log.has(10, "response => received"));
  EXPECT_THAT(log.texts(), Each(Not(HasSubstr("s3cret"))));
}

TEST_F(UserSigninEventCommandTest, ASignOutForgetsTheUser) {
  UserSignoutEventCommand signOut;
  FacadeWrapper::getInstance()->registerCommand("USER_SIGNOUT_COMMAND", &signOut);
  data.isSignedIn = true;
  data.currentUser.setProfileData(test::profile("1@user", "token"));
  test::setFeatures(data, {{"any", "ON"}});
  notify(notifications::UserSignoutEventCommand::USER_SIGNOUT_COMMAND);
  EXPECT_FALSE(data.isSignedIn);
  EXPECT_EQ(data.featureContainer.GetFeatureState("com.velto.yelm.any"), FeatureContainer::ABSENT);
  EXPECT_EQ(data.currentUser.getProfile().accessToken, "");
}

// Of what others have asked for.
TEST_F(UserSigninEventCommandTest, ASignOutKeepsOnlyWhatBelongsToSomebody) {
  UserSignoutEventCommand signOut;
  FacadeWrapper::getInstance()->registerCommand("USER_SIGNOUT_COMMAND", &signOut);
  auto& requests = panel.session.globalSessionData.inputDownloadRequests;
  data.isExplicitSignOut = true;
  // The first request gets the owner 1, from the id 1@user. The second is added for a user without
  // an id, and the list must still hold just one.
  for (const char* id : {"1@user", ""}) {
    data.currentUser.setProfileData(test::profile(id, "token"));
    requests.emplace_back();
    notify(notifications::UserSignoutEventCommand::USER_SIGNOUT_COMMAND);
    EXPECT_THAT(requests, ElementsAre(Field(&QZMInputParams::owner, "1"))) << id;
  }
}

// The host's "UpdateAccessToken" arrives while the worker downloads.
using UserSigninEventCommandThreads = UserSigninEventCommandTest;

TEST_F(UserSigninEventCommandThreads, NeverSeeHalfAProfile) {
  std::atomic<int> replies = 0;
  panel.host.answer("GetUserProfileXml", [&](const MessageObject&) {
    // Taken once for each reply, so that id, guid and token carry the same number.
    const std::string number = std::to_string(++replies);
    return test::profile(number + "@user", number);
  });
  // Declared after the counter, so it's joined before that goes away, even when an ASSERT leaves
  // the test early.
  std::jthread hostThread([&] {
    for (int i = 0; i < 500; ++i) data.currentUser.fetchAccessToken();
  });
  for (int i = 0; i < 500; ++i) {
    EXPECT_NE(data.currentUser.fetchAccessToken(), "");
    // One copy for both checks: a second call could return a later profile.
    const UserInfo::Profile seen = data.currentUser.getProfile();
    ASSERT_EQ(seen.userId, seen.accessToken + "@user");
    ASSERT_EQ(seen.userGuid, seen.accessToken);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
