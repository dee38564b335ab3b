/*
 * Runs the two example hosts as separate programs and compares all that they print, so a changed
 * order of the steps fails as well as a missing one.
 */
#include <gtest/gtest.h>

#include <string>

#include "host/Documents.h"
#include "platform/Launch.h"
#include "tests/support/Machine.h"

namespace {

// Runs the program, and returns what it prints.
std::string run(const char* program, const std::vector<std::string>& arguments) {
  // Declared first, so that it lives until the program has ended.
  const test::Machine machine;
  std::string output;
  // A failure here doesn't stop the test, so the printed text is still compared and shown.
  EXPECT_TRUE(platform::run(program, arguments, {.output = &output}).succeeded());
  return output;
}

TEST(Hosts, DoAllThatAUserWants) {
  EXPECT_EQ(run(EXAMPLE_HOST, {host::builtFile("Setup")}),
            "Beta 1.0: install\n"
            "Beta 1.0: uptodate\n"
            "Beta 1.0: update\n"
            "Beta 1.0: uptodate\n"
            "Uninstall Beta. Keep the preferences of this application? Keep\n"
            "Beta 1.0: install\n"
            "Beta 1.0: install\n");
}

TEST(Hosts, MayBeWrittenInC) {
  EXPECT_EQ(run(C_HOST, {}), "<response><canQuit>1</canQuit></response>\n");
}

}  // namespace
