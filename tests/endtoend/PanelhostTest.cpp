#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <vector>

#include "platform/Launch.h"
#include "tests/support/Machine.h"

namespace {

// What the program prints, and its exit status.
platform::RunResult run(const std::vector<std::string>& arguments, std::string& output) {
  const std::string program =
      std::filesystem::read_symlink("/proc/self/exe").parent_path() / "panelhost";
  return platform::run(program, arguments, {.output = &output});
}

TEST(Panelhost, PrintsTheProducts) {
  const test::Machine machine;
  std::string output;
  EXPECT_EQ(run({"list"}, output).exitStatus, 0);
  EXPECT_EQ(output,
            "SECTION  CODE  VERSION  NAME   STATE\n"
            "new      AAAA  1.0      Alpha  available\n"
            "new      BBBB  1.0      Beta   available\n"
            "new      CCCC  1.0      Gamma  available\n"
            "new      DDDD  1.0      Delta  available\n");
}

TEST(Panelhost, TellsWrongUsageFromFailure) {
  const test::Machine machine;
  const std::string text = machine.write("text", "no XML");
  const struct {
    std::vector<std::string> arguments;
    int exitStatus;
  } kCases[] = {
      {{"nonsense"}, 2},
      {{"--nonsense"}, 2},
      {{"install"}, 2},
      {{"launch", "AAAA", "1.0"}, 2},
      {{"--root", ""}, 2},
      {{"--root", text}, 1},
      {{"--catalogue", machine / "missing"}, 1},
      {{"list", "--updates", text}, 1},
      {{"update", "no such product"}, 1},
  };
  for (const auto& [arguments, exitStatus] : kCases) {
    std::string output;
    EXPECT_EQ(run(arguments, output).exitStatus, exitStatus) << arguments.front();
    EXPECT_EQ(output, "") << arguments.front();
  }
}

}  // namespace
