#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "host/Applications.h"
#include "host/Desktop.h"
#include "tests/support/Machine.h"

namespace test {

// Installs an application with this name, as another program would do it. The interface layer knows
// it by the code.
inline void addInstalled(host::Desktop& desktop, const std::string& code, const std::string& name) {
  const std::string application = host::applicationIn(host::productFolder("", name), name);
  ASSERT_TRUE(host::writeApplication(application));
  ASSERT_TRUE(desktop.state.installed.set(code, application));
}

// The plug-in as its host loads it, with a machine of its own. The test fails if the client has
// complaints at the end.
class LoadedPlugin : public testing::Test {
 protected:
  void SetUp() override { ASSERT_EQ(desktop.start(), ""); }
  void TearDown() override {
    desktop.quit();
    EXPECT_THAT(desktop.complaints(), testing::IsEmpty());
  }

  static std::vector<std::string> namesOf(const std::vector<host::Message>& messages) {
    std::vector<std::string> names;
    for (const host::Message& message : messages) names.push_back(message.name);
    return names;
  }

  // Returns the messages that the plug-in has sent to this companion.
  std::vector<host::Message> sentTo(const std::string& receiver) const {
    std::vector<host::Message> messages;
    for (const host::Message& message : desktop.received()) {
      if (message.receiver == receiver) messages.push_back(message);
    }
    return messages;
  }

  const Machine machine;
  host::Desktop desktop;
};

}  // namespace test
