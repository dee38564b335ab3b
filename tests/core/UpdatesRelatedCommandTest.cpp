/*
 * Follows the updates from the request to the updater, through its answer, to the parsed updates
 * and product rows. One command is registered for all three notifications, and each test sends one
 * of them, then looks at the document the host received, the notifications that followed or the
 * session's containers. The tracker text in the updates container links the steps: the answer
 * writes it and the parse reads it.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>

#include "catalog/RecommendingProductsInfo.h"
#include "core/base/NotificationDataVO.h"
#include "core/workflow/UpdatesRelatedCommand.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "tests/support/Updates.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class UpdatesRelatedCommandTest : public testing::Test {
 protected:
  UpdatesRelatedCommandTest() {
    for (const char* name :
         {"FETCH_AVAILABLE_UPDATES", "UPDATES_FETCH_RESULT", "PARSE_AVAILABLE_UPDATES"}) {
      FacadeWrapper::getInstance()->registerCommand(name, &command);
    }
  }

  test::Panel panel;
  UpdatesContainer& updates = *panel.session.updatesContainer;
  UpdatesRelatedCommand command;
};

TEST_F(UpdatesRelatedCommandTest, AsksForANewCheckUnlessTheAnswerIsKnown) {
  using enum GlobalStateMachineVo::WorkflowType;
  // Each kind of run heeds its own switch. A full run skips the check only if `noCFU` is exactly
  // "true", so "True" doesn't count, and it ignores `skipNewCheck`. An updates run goes by
  // `skipNewCheck` and ignores `noCFU`.
  const struct {
    GlobalStateMachineVo::WorkflowType workflowType;
    const char* noCFU;
    bool isKnown;
    const char* skipCFU;
  } cases[] = {
      {FULL_RUN, "", true, "false"},      {FULL_RUN, "true", false, "true"},
      {FULL_RUN, "True", false, "false"}, {UPDATES_RUN, "true", false, "false"},
      {UPDATES_RUN, "", true, "true"},
  };
  panel.host.answer("createSession", "<output><SessionKey>U</SessionKey></output>");
  for (const auto& [workflowType, noCFU, isKnown, skipCFU] : cases) {
    panel.commandLine.parseCommandLine(YELMUtils::buildXml("args", {{"noCFU", noCFU}}), true);
    panel.session.currentRequest.workflowType = workflowType;
    panel.session.currentRequest.skipNewCheck = isKnown;
    notify(notifications::UpdatesRelatedCommand::FETCH_AVAILABLE_UPDATES);
    EXPECT_EQ(panel.host.lastDocument(),
              std::string("<dlmargs><SessionKey>U</SessionKey><operation>checkForUpdates"
                          "</operation><skipCFU>") +
                  skipCFU + "</skipCFU></dlmargs>")
        << workflowType << noCFU << isKnown;
    // The request doesn't wait for the updater, whose result comes back later as
    // UPDATES_FETCH_RESULT.
    EXPECT_TRUE(panel.host.messages().back().isAsync);
  }
}

TEST_F(UpdatesRelatedCommandTest, AsksAlsoWithoutASession) {
  panel.host.answer("createSession", "<output><result>failed</result></output>");
  notify(notifications::UpdatesRelatedCommand::FETCH_AVAILABLE_UPDATES);
  EXPECT_EQ(panel.host.messages().back().message, "PerformSessionJob");
  // A failed session leaves the key empty, but the request goes out all the same.
  EXPECT_EQ(panel.host.lastDocument(),
            "<dlmargs><SessionKey/><operation>checkForUpdates</operation><skipCFU>false</skipCFU>"
            "</dlmargs>");
}

TEST_F(UpdatesRelatedCommandTest, TakesTheUpdatersAnswer) {
  // The tracker element has to be there but may be empty, which clears the old text. If it is
  // missing, or the document is empty or not closed, the old text stays and the error handler is
  // called, even where the tracker element itself is complete.
  const struct {
    std::string answer;
    const char* next;
    const char* tracker;
  } cases[] = {
      {YELMUtils::buildXml("output", {{"xjuTracker", "<Updates/>"}}), "AVAILABLE_UPDATES_FETCHED",
       "<Updates/>"},
      {"<output><xjuTracker/></output>", "AVAILABLE_UPDATES_FETCHED", ""},
      {"<output/>", "GLOBAL_ERROR_HANDLER", "old"},
      {"<output><xjuTracker>new</xjuTracker>", "GLOBAL_ERROR_HANDLER", "old"},
      {"", "GLOBAL_ERROR_HANDLER", "old"},
  };
  for (const auto& [answer, next, tracker] : cases) {
    SCOPED_TRACE(answer);
    updates.getXJUTracker() = "old";
    const NotificationDataVO message{"UpdatesFetchResult", answer};
    // Made anew for each case, so that only what follows this one notification is compared.
    const test::SentNotifications sent;
    notify(notifications::UpdatesRelatedCommand::UPDATES_FETCH_RESULT, &message);
    EXPECT_THAT(sent.followers(), ElementsAre(next));
    EXPECT_EQ(updates.getXJUTracker(), tracker);
  }
  const test::SentNotifications sent;
  test::send("UPDATES_FETCH_RESULT");
  EXPECT_THAT(sent.followers(), ElementsAre("GLOBAL_ERROR_HANDLER"));
  EXPECT_TRUE(sent.log.has(50, "Notification Data is NULL"));
}

// The channels that the old rows name are gone by the time that the new ones are read.
TEST_F(UpdatesRelatedCommandTest, ReplacesTheUpdatesAndTheirRows) {
  panel.host.answer("getApplicableVeltoCodes", test::channelReply("{A}", "STI"));
  updates.getXJUTracker() =
      "<Updates>" + test::update("1", {"Viewer"}) + test::update("2", {"Viewer"}) + "</Updates>";
  // Parses the same text twice. If the second parse added to the first, the IDs would be "1", "2",
  // "1", "2".
  for (int run = 0; run < 2; ++run) {
    notify(notifications::UpdatesRelatedCommand::PARSE_AVAILABLE_UPDATES);
    EXPECT_THAT(updates.getRecommendingProductsMap().at("Viewer")->updateRefIDs,
                ElementsAre("1", "2"));
  }
  const auto rows = panel.session.productsContainer->getAllStandAloneProductsList();
  ASSERT_THAT(rows, SizeIs(2));
  // The first row names no channel rather than one that is gone; the second points to the very
  // object that the map holds now.
  EXPECT_THAT(rows[0]->updateData.includedChannels, IsEmpty());
  EXPECT_THAT(rows[1]->updateData.includedChannels,
              ElementsAre(updates.getRecommendingProductsMap().at("Viewer").get()));

  // A text without updates empties the container instead of keeping the last good state. The third
  // has an entry with ID 1, but under another root element, so it doesn't count.
  for (const char* tracker : {"", "no markup", "<Other><UpdateRef RefID='1'/></Other>"}) {
    updates.getXJUTracker() = tracker;
    notify(notifications::UpdatesRelatedCommand::PARSE_AVAILABLE_UPDATES);
    EXPECT_EQ(updates.getUpdateforRefID("1"), nullptr) << tracker;
    // The rows fetched earlier must lose their channels as well, since those belonged to the
    // updates just replaced.
    EXPECT_THAT(rows[1]->updateData.includedChannels, IsEmpty());
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
