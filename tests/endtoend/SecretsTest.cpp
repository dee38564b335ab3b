#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <mutex>
#include <string>
#include <thread>

#include "host/Desktop.h"
#include "tests/support/Machine.h"

namespace {

using testing::HasSubstr;
using testing::Not;

// The client's trace and the plug-in's log are what people send along with a question.
TEST(Secrets, StayOutOfTraceAndLog) {
  const test::Machine machine;
  host::Desktop desktop;
  std::mutex mutex;
  std::string log;
  desktop.trace = [&](const std::string& line) {
    const std::lock_guard lock(mutex);
    log += line + "\n";
  };
  desktop.replaceAnswer("GetUserProfileXml", [](const host::Message&) {
    return "<profileData><UserID>0001@user</UserID><AccessToken>secret-a</AccessToken>"
           "<RefreshToken>secret-r</RefreshToken></profileData>";
  });
  std::atomic<bool> isSignedIn = false;
  desktop.replaceAnswer("setProxyCredentials", [&](const host::Message& message) {
    EXPECT_THAT(message.data, HasSubstr("secret-p"));
    isSignedIn = true;
    return "<output><result>success</result></output>";
  });
  ASSERT_EQ(desktop.start(), "");
  desktop.deliver("SignInComplete",
                  "<data><proxy-preferences><proxy-user>u</proxy-user>"
                  "<proxy-password>secret-p</proxy-password></proxy-preferences></data>");
  while (!isSignedIn) std::this_thread::yield();
  desktop.quit();
  EXPECT_THAT(log, HasSubstr("USER_SIGNIN_COMMAND"));
  EXPECT_THAT(log, Not(HasSubstr("secret")));
}

}  // namespace
