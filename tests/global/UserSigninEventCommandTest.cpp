#include "global/UserSigninEventCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "core/base/NotificationDataVO.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/UserSignoutEventCommand.h"
#include "platform/Clock.h"
#include "tests/support/FakeManager.h"
#include "tests/support/LogCapture.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using testing::Each;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

std::string profile(const std::string& userId, const std::string& token) {
  return "<reply><profileData><Name>A &amp; B</Name><Email>a@b.test</Email><UserID>" + userId +
         "</UserID><FirstName>A</FirstName><LastName>B</LastName><CountryCode>US</CountryCode>"
         "<AccessToken>" +
         token + "</AccessToken><RefreshToken>refresh-" + token +
         "</RefreshToken><LastAcceptedEULALocale>en_US</LastAcceptedEULALocale>"
         "<LastAcceptedEULAVersion>2</LastAcceptedEULAVersion></profileData></reply>";
}

TEST(UserInfo, TakesTheWholeProfile) {
  UserInfo user;
  EXPECT_TRUE(user.setProfileData(profile("1@2@user", "token")));
  const UserInfo::Profile read = user.getProfile();
  const std::pair<const std::string&, const char*> cases[] = {
      {read.accessToken, "token"},
      {read.name, "A & B"},
      {read.email, "a@b.test"},
      {read.userId, "1@2@user"},
      {read.userGuid, "1@2"},
      {read.firstName, "A"},
      {read.lastName, "B"},
      {read.countryCode, "US"},
      {read.refreshToken, "refresh-token"},
      {read.lastAcceptedEULALocale, "en_US"},
      {read.lastAcceptedEULAVersion, "2"},
  };
  for (const auto& [field, text] : cases) EXPECT_EQ(field, text);
}

TEST(UserInfo, KeepsTheGuidUntilAnotherIsKnown) {
  UserInfo user;
  user.setProfileData(profile("1@user", "token"));
  EXPECT_FALSE(user.setProfileData("no markup"));
  EXPECT_EQ(user.getProfile().accessToken, "token");

  EXPECT_TRUE(user.setProfileData("<profileData><UserID>2</UserID></profileData>"));
  EXPECT_EQ(user.getProfile().userGuid, "1");
  EXPECT_EQ(user.getProfile().accessToken, "");

  user.resetProfileData();
  EXPECT_EQ(user.getProfile().userId, "");
  EXPECT_EQ(user.getProfile().userGuid, "1");
}

class UserSigninEventCommandTest : public testing::Test {
 protected:
  UserSigninEventCommandTest() {
    FacadeWrapper* facade = FacadeWrapper::getInstance();
    facade->registerProxy(&data);
    facade->registerProxy(&session);
    command.registerCommands(facade);
  }

  test::ScriptedHost host;
  test::FakeManager manager;
  GlobalDataProxy data;
  GlobalSessionProxy session;
  UserSigninEventCommand command;
};

TEST_F(UserSigninEventCommandTest, AsksTheContainerForAFreshToken) {
  host.answer("GetUserProfileXml", profile("1@user", "token"));
  EXPECT_EQ(data.currentUser.fetchAccessToken(), "token");
  ASSERT_THAT(host.messages(), SizeIs(1));
  const MessageObject message = host.messages()[0];
  EXPECT_EQ(message.targetType, "Container");
  EXPECT_EQ(message.targetID, "");
  EXPECT_EQ(message.xmlData, "");
  EXPECT_FALSE(message.isAsync);

  manager.commandLine["anonymousMode"] = "true";
  EXPECT_EQ(data.currentUser.fetchAccessToken(), "token");
  EXPECT_THAT(host.messages(), SizeIs(1)) << "without a user there is nothing to ask for";
}

TEST_F(UserSigninEventCommandTest, AsksAgainWhileThereIsNoProfile) {
  const struct {
    std::size_t emptyReplies;
    int waits;
    const char* token;
  } cases[] = {{0, 0, "token"}, {2, 2, "token"}, {49, 49, "token"}, {50, 50, ""}};
  for (const auto& [emptyReplies, waits, token] : cases) {
    int waited = 0;
    const auto clock = platform::sleepMs.replaceWith([&](double ms) { waited += ms == 500; });
    const std::size_t before = host.messages().size();
    host.answer("GetUserProfileXml", [&](const MessageObject&) {
      const bool isThere = host.messages().size() - before > emptyReplies;
      return isThere ? profile("1@user", "token") : "";
    });
    EXPECT_EQ(data.currentUser.fetchAccessToken(), token) << emptyReplies;
    EXPECT_EQ(waited, waits);
  }
}

TEST_F(UserSigninEventCommandTest, StopsAskingWhenThePanelCloses) {
  for (std::atomic<bool>* isClosing : {&data.isAppClosing, &data.isFinalizing}) {
    int waits = 0;
    const auto clock = platform::sleepMs.replaceWith([&](double) { *isClosing = ++waits == 3; });
    EXPECT_EQ(data.currentUser.fetchAccessToken(), "");
    EXPECT_EQ(waits, 3);
    *isClosing = false;
  }
}

TEST_F(UserSigninEventCommandTest, ASignInKeepsTheProfileWithoutAnotherOne) {
  host.answer("GetUserProfileXml", profile("1@user", "token"));
  notify("USER_SIGNIN_COMMAND");
  host.answer("GetUserProfileXml", "");
  notify("USER_SIGNIN_COMMAND");
  EXPECT_EQ(data.currentUser.getProfile().accessToken, "token");
}

TEST_F(UserSigninEventCommandTest, LogsNeitherTokensNorThePassword) {
  const test::LogCapture log;
  const auto clock = platform::sleepMs.replaceWith([](double) {});
  const NotificationDataVO signIn{
      "SignInComplete",
      "<data><proxy-preferences><proxy-user>someone</proxy-user><proxy-password>s3cret"
      "</proxy-password></proxy-preferences></data>"};
  for (const std::string& reply :
       {profile("1@user", "s3cret"), std::string("<AccessToken>s3cret")}) {
    host.answer("GetUserProfileXml", reply);
    notify("USER_SIGNIN_COMMAND", &signIn);
    data.currentUser.fetchAccessToken();
  }
  EXPECT_EQ(session.globalPreference.proxyPassword.get(), "s3cret");
  EXPECT_TRUE(log.has(10, "response => received"));
  EXPECT_THAT(log.texts(), Each(Not(HasSubstr("s3cret"))));
}

TEST_F(UserSigninEventCommandTest, ASignOutForgetsTheFeaturesButNotTheProfile) {
  UserSignoutEventCommand signOut;
  FacadeWrapper::getInstance()->registerCommand("USER_SIGNOUT_COMMAND", &signOut);
  data.isSignedIn = true;
  data.currentUser.setProfileData(profile("1@user", "token"));
  data.parseFeatureXml(
      "<feature-response><feature-entry id=\"a\" state=\"ON\"/></feature-response>");
  notify("USER_SIGNOUT_COMMAND");
  EXPECT_FALSE(data.isSignedIn);
  EXPECT_EQ(data.featureContainer.GetFeatureState("a"), FeatureContainer::ABSENT);
  EXPECT_EQ(data.currentUser.getProfile().accessToken, "token");
}

// The host's "UpdateAccessToken" arrives while the worker downloads.
using UserSigninEventCommandThreads = UserSigninEventCommandTest;

TEST_F(UserSigninEventCommandThreads, NeverSeeHalfAProfile) {
  std::atomic<int> replies = 0;
  host.answer("GetUserProfileXml", [&](const MessageObject&) {
    const std::string number = std::to_string(++replies);
    return profile(number + "@user", number);
  });
  std::jthread hostThread([&] {
    for (int i = 0; i < 500; ++i) data.currentUser.fetchAccessToken();
  });
  for (int i = 0; i < 500; ++i) {
    EXPECT_NE(data.currentUser.fetchAccessToken(), "");
    const UserInfo::Profile seen = data.currentUser.getProfile();
    ASSERT_EQ(seen.userId, seen.accessToken + "@user");
    ASSERT_EQ(seen.userGuid, seen.accessToken);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
