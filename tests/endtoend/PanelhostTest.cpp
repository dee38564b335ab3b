#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <vector>

#include "platform/Launch.h"
#include "tests/support/Machine.h"

namespace {

TEST(Panelhost, TellWrongUsageFromFailure) {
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
  const std::string program =
      std::filesystem::read_symlink("/proc/self/exe").parent_path() / "panelhost";
  for (const auto& [arguments, exitStatus] : kCases) {
    std::string output;
    const platform::RunResult result = platform::run(program, arguments, {.output = &output});
    EXPECT_EQ(result.exitStatus, exitStatus) << arguments.front();
    EXPECT_EQ(output, "") << arguments.front();
  }
}

}  // namespace
