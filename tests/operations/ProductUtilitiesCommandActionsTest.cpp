/*
 * Checks what the panel does with the container's reply to GetActionsForId. In the phase before an
 * install its SetCategory actions become filter changes, and in the phase after it a Launch action
 * becomes LAUNCH_APP_COMMAND. The tests script the reply, notify with the row, and look at the
 * filter changes, the recorded launch and the request.
 */
#include <gmock/gmock.h>

#include "tests/operations/ProductUtilities.h"
#include "tests/support/Markup.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class InstallActionsTest : public test::ProductUtilitiesTest {
 protected:
  InstallActionsTest() {
    answer({"PERFORM_PRE_INSTALL_ACTIONS", "PERFORM_POST_INSTALL_ACTIONS"});
    listen({"LAUNCH_APP_COMMAND"});
    // The ampersand lets the first test see that the request escapes this text.
    row->requestSource = "QZ&UI";
  }
};

TEST_F(InstallActionsTest, TheContainerChoosesTheCategoriesInTheOrderOfItsTexts) {
  // Sequences compare as texts: the missing one comes before "10", and "10" before "9". Of the two
  // actions with sequence 9 the later one, Video, stays. Launch has no effect in this phase.
  panel.host.answer("GetActionsForId",
                    "<actions><!-- Texts -->"
                    "<action name=\"SetCategory\" sequence=\"9\">Dropped</action>"
                    "<action name=\"SetCategory\" sequence=\"9\">Video</action>"
                    "<action name=\"SetCategory\" sequence=\"10\">Photo</action>"
                    "<action name=\"SetCategory\">All</action>"
                    "<action name=\"Launch\" sequence=\"1\">true</action></actions>");
  notify(notifications::ProductUtilitiesCommand::PERFORM_PRE_INSTALL_ACTIONS_COMMAND, row);
  EXPECT_THAT(panel.manager.filterChanges, ElementsAre("All", "Photo", "Video"));
  EXPECT_THAT(sent, IsEmpty()) << "nothing is installed yet";
  const MessageObject request = panel.host.messages().back();
  EXPECT_EQ(request.targetID, "K7Container_BL");
  EXPECT_EQ(test::markup(request.xmlData),
            "<data><actionListID>QZ&amp;UI</actionListID><phase>PreInstall</phase></data>");
}

TEST_F(InstallActionsTest, TheInstalledProductIsLaunchedOnRequest) {
  // The value is compared with its case, so True doesn't launch.
  const std::pair<const char*, int> cases[] = {
      {"<a><action name=\"Launch\">true</action></a>", 1},
      {"<a><action name=\"Launch\">True</action></a>", 0},
      {"<a><action name=\"SetCategory\">true</action></a>", 0},
      {"<a/>", 0},
      {"no document", 0},
      {"", 0},
  };
  for (const auto& [reply, launches] : cases) {
    sent.clear();
    panel.host.answer("GetActionsForId", reply);
    notify(notifications::ProductUtilitiesCommand::PERFORM_POST_INSTALL_ACTIONS_COMMAND, row);
    EXPECT_EQ(sent.size(), launches) << reply;
  }
  EXPECT_THAT(panel.manager.filterChanges, IsEmpty());
  EXPECT_THAT(panel.host.lastDocument(), testing::HasSubstr("<phase>PostInstall</phase>"));
}

}  // namespace
}  // namespace velto::ProductsPanel
