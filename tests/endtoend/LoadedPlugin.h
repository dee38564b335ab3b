#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "host/Applications.h"
#include "host/Desktop.h"
#include "tests/support/Machine.h"

namespace test {

// An installer has been here: the application of this name goes by the code.
inline void addInstalled(host::Desktop& desktop, const std::string& code, const std::string& name) {
  const std::string application = host::applicationIn(host::productFolder("", name), name);
  ASSERT_TRUE(host::writeApplication(application));
  ASSERT_TRUE(desktop.state.installed.set(code, application));
}

// The plug-in as its host loads it, on a machine of its own.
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

  // What one of the plug-in's companions got.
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
