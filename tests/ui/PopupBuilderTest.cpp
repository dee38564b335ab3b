/*
 * Checks how the conflict dialog gets its text from localized strings and process names, and how
 * an installer's list is split into blocking and warning processes.
 */
#include "ui/PopupBuilder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/support/FakeManager.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;

TEST(PopupBuilderTest, TheConflictDialogListsTheProcesses) {
  test::FakeManager manager;  // answers with the keys
  manager.localizedTexts["$$$/VORQ/AppsPanel/InstallErrors/conflictingProcessErr"] = "Close:{0}";
  // One line per process: the hyphen text, a space, the name with its markup escaped, then a real
  // line break tag.
  const std::string list =
      "$$$/VORQ/AppsPanel/Hyphen Ink &lt;3&gt;<br>$$$/VORQ/AppsPanel/Hyphen Pen<br>";
  const auto dialog = makeConflictDialog("Title", {"Ink <3>", "Pen"});
  EXPECT_EQ(dialog->style, PopupVo::CONFLICTING_PROCESS);
  EXPECT_EQ(dialog->title, "Title");
  EXPECT_EQ(dialog->bodyText, "Close:" + list);
  EXPECT_EQ(dialog->alertIconType, "warning");
  ASSERT_EQ(dialog->hyperlinks.size(), 1u);
  EXPECT_EQ(dialog->hyperlinks[0].target, "$$$/VORQ/AppsPanel/ConflictProcURL");

  // With the flag set, the sentence becomes the title with nothing in place of {0}, and the body
  // is the bare list.
  const auto listOnly = makeConflictDialog("", {"Ink <3>", "Pen"}, true);
  EXPECT_EQ(listOnly->title, "Close:");
  EXPECT_EQ(listOnly->bodyText, list);
}

TEST(PopupBuilderTest, SplitsTheInstallersList) {
  std::vector<std::string> block;
  std::vector<std::string> warn;
  fetchProcessNames("block:A{|}warn:B{|}other:D{|}{|}block:C", block, warn);
  // An empty list adds nothing and leaves earlier entries alone, since results are appended.
  fetchProcessNames("", block, warn);
  EXPECT_THAT(block, ElementsAre("A", "C"));
  EXPECT_THAT(warn, ElementsAre("B"));
}

}  // namespace
}  // namespace velto::ProductsPanel
