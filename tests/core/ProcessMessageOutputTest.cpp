/*
 * Checks that an output hands the host its text together with the right release function: none for
 * a literal or an empty text, and one for the copy made of a string.
 */
#include "core/host/ProcessMessageOutput.h"

#include <gtest/gtest.h>

namespace velto::ProductsPanel {
namespace {

// The address sanitizer watches that the host frees just what it was told to free.
TEST(ProcessMessageOutput, LeavesTheHostOnlyCopiesToRelease) {
  const struct {
    ProcessMessageOutput output;
    const char* text;
    bool isCopy;
  } cases[] = {
      {ProcessMessageOutput("Success"), "Success", false},
      {ProcessMessageOutput(std::string("<menu/>")), "<menu/>", true},
      {ProcessMessageOutput(std::string()), "", false},
      {ProcessMessageOutput(), "", false},
  };
  for (const auto& [output, text, isCopy] : cases) {
    // It starts out set, so a null afterwards proves that GetOutput cleared it and didn't just
    // leave it alone.
    ReleaseFn release = freeMemory;
    const char* reply = output.GetOutput(&release);
    EXPECT_STREQ(reply, text);
    EXPECT_EQ(output.GetOutputStr(), text);
    EXPECT_EQ(output.HasOutputData(), *text != '\0');
    ASSERT_EQ(release != nullptr, isCopy) << text;
    // The release function is called only for a copy, and it must report success.
    EXPECT_TRUE(!isCopy || release(reply));
  }
}

TEST(ProcessMessageOutput, OneOfTheReleaseFunctionsTakesNoText) {
  EXPECT_TRUE(DeallocateMemoryFn(nullptr));
  EXPECT_FALSE(freeMemory(nullptr));
}

}  // namespace
}  // namespace velto::ProductsPanel
