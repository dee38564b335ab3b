/*
 * Plants secrets in the user's profile and in the proxy settings, lets the plug-in run until it
 * quits, and searches the log for them. They share the beginning "secret-", so one search covers
 * them all.
 */
#include "tests/endtoend/RunningPanel.h"

namespace {

using testing::Contains;
using testing::Each;
using testing::HasSubstr;
using testing::Not;

// People send the client's trace and the plug-in's log to others when they ask for help.
class Secrets : public test::RunningPanel {
 protected:
  void SetUp() override {
    desktop.replaceAnswer("GetUserProfileXml", [](const host::Message&) {
      return "<profileData><UserID>0001@user</UserID><AccessToken>secret-a</AccessToken>"
             "<RefreshToken>secret-r</RefreshToken></profileData>";
    });
    RunningPanel::SetUp();
  }
};

TEST_F(Secrets, StayOutOfTraceAndLog) {
  desktop.openView();
  desktop.deliver("SignInComplete",
                  "<data><proxy-preferences><proxy-user>u</proxy-user>"
                  "<proxy-password>secret-p</proxy-password></proxy-preferences></data>");
  ASSERT_TRUE(waitForRuns(1));
  desktop.quit();
  const std::vector<host::Message> messages = sentTo("AppsPanel_IL");
  // Shows that these secrets did travel in messages. Otherwise a log without them would prove
  // nothing.
  for (const char* secret : {"secret-a", "secret-p"}) {
    EXPECT_THAT(messages, Contains(testing::Field(&host::Message::data, HasSubstr(secret))));
  }
  EXPECT_THAT(log(), Each(Not(HasSubstr("secret-"))));
}

}  // namespace
