/*
 * Follows popups from the request through the queue to the view and back to whoever asked. A popup
 * is shown when no other is open and gets a context, and the view's answer quotes that context to
 * find it again. The answer sends the notification of the clicked button, ends the popup in most
 * cases and gives the next one its turn. Sessions may end or be cancelled at any point of this, so
 * many tests check what happens to popups whose owner is gone. The fixture joins the popup manager
 * and the session job queue through the facade and records what reaches the view and the
 * receivers.
 */
#include "ui/PopupManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "catalog/ConflictingProcessVO.h"
#include "clients/Analytics.h"
#include "core/base/NotificationDataVO.h"
#include "core/host/ProcessMessageManager.h"
#include "core/workflow/SessionJobQueueCmds.h"
#include "operations/PrivacyNotice.h"
#include "platform/Launch.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "tests/support/Sessions.h"
#include "ui/BaseErrorVo.h"
#include "ui/PopupBuilder.h"
#include "updates/UpdateAllSessionData.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

// For tests where the style doesn't matter. Privacy notices, conflict dialogs and dialogs with
// options are treated specially when they wait or are answered, so none of them would do here.
constexpr auto kAnyStyle = PopupVo::PREV_VERSION_CONFIRMATION;

using Answer = Signal<const void>;

class PopupManagerTest : public testing::Test {
 protected:
  PopupManagerTest() {
    // Has to be set before the first popup is shown, since the dialogs reach the container through
    // the manager.
    panel.manager.containerBL = &container;
    registerFor(popups, {"showPopupDialogSignal", "hidePopupDialogSignal", "sendPopupToUISignal",
                         "receivePopupEventFromUISignal", "flushPopupQueueSignal"});
    registerFor(queues, {"addJobInSessionQueueSignal", "removeJobFromSessionQueueSignal",
                         "sessionQueueJobCompleteSignal"});
    registerFor(receiver, {"yes", "no", "other", "link", "refused"});
  }

  static void registerFor(PanelMVC::Interfaces::ICommand& command,
                          std::initializer_list<const char*> names) {
    for (const char* name : names) FacadeWrapper::getInstance()->registerCommand(name, &command);
  }

  // The title tells them apart.
  static std::unique_ptr<PopupVo> makePopup(const std::string& title,
                                            PopupVo::Style style = kAnyStyle,
                                            const void* body = nullptr) {
    // The three buttons send different names, so sent shows which one was taken. The link button
    // is left for the test to fill.
    auto popup = makeDialog(style, title, "");
    popup->primaryButton = {"", {Answer{"yes"}, body}};
    popup->secondaryButton = {"", {Answer{"no"}, body}};
    popup->tertiaryButton = {"", {Answer{"other"}, body}};
    return popup;
  }
  static void show(std::unique_ptr<PopupVo> popup, SessionNumber owner = SessionNumber::NONE) {
    // The owner ties the popup to a session, and NONE means that no session can take it away.
    // "refused" is what the asker hears if the popup can't be answered any more.
    showPopup(std::move(popup), owner, {Answer{"refused"}, nullptr});
  }
  static void ask(const std::string& title, SessionNumber owner = SessionNumber::NONE,
                  PopupVo::Style style = kAnyStyle) {
    show(makePopup(title, style), owner);
  }

  // What the view got so far.
  std::vector<std::string> shown(const std::string& query = "/data/title") const {
    // Collects from all messages since the test began, oldest first. Expected lists therefore
    // grow, and a title that is missing at the end was never shown.
    std::vector<std::string> values;
    for (const auto& [name, document] : panel.manager.messagesToUI) {
      YELMUtils::XMLParser parser;
      EXPECT_EQ(name, "ShowPopup");
      EXPECT_TRUE(parser.initWithXMLString(document));
      parser.stringValueListForXQuery(query, values, nullptr);
    }
    return values;
  }
  // Belongs to the popup shown last, which after an answer is already the next one. A test that
  // needs the old context has to keep it before answering.
  std::string lastContext() const { return shown("/data/popupContext").back(); }

  static void answer(const std::string& context, const std::string& button,
                     const std::string& options = "") {
    // The parts are pasted in as they are, so options can carry whole elements.
    const NotificationDataVO message{
        "", "<propertyChange><data><applet><CommandLineArguments><context>" + context +
                "</context><buttonClicked>" + button + "</buttonClicked>" + options +
                "</CommandLineArguments></applet></data></propertyChange>"};
    notify(notifications::PopupManager::RECEIVE_POPUP_EVENT_FROM_UI, &message);
  }

  test::Panel panel;
  ContainerClientWrapper container{{}, GetMessageManager()->getExternalGateway()};
  // A reference, so it follows the manager's current value. It must stay below panel, which it is
  // bound to.
  const bool& isQuitEnabled = panel.manager.isQuitEnabled;
  PopupManager popups;
  SessionJobQueueCmds queues;
  std::vector<std::pair<std::string, const void*>> sent;
  std::function<void()> whileAnswering = [] {};
  // Records before it calls whileAnswering, so the callback already finds its own answer in sent.
  test::Command receiver{[this](const auto& notification) {
    sent.emplace_back(notification.getName(), notification.getBody());
    whileAnswering();
  }};
};

TEST_F(PopupManagerTest, DescribesADialogOfEachStyle) {
  const std::string kNoButtons =
      "<primaryButton type=\"text\"/><secondaryButton type=\"text\"/>"
      "<tertiaryButton type=\"text\"/>";
  const std::string kBody = "<bodyText type=\"text\">Body</bodyText>";
  const struct {
    PopupVo::Style style;
    std::function<void(PopupVo&)> fill;
    std::string name;
    std::string content;
  } cases[] = {
      {PopupVo::FULL_APP_UPDATE_CONFIRMATION,
       [](PopupVo& popup) {
         // Only the text and the kind of target go to the view. The address stays behind and is
         // used when the link is clicked.
         popup.hyperlinks = {{"Log", "/tmp/log", linkParameter::FILE_PATH},
                             {"More", "https://a", linkParameter::URL}};
       },
       "FullAppUpdateConfirmation",
       kBody + kNoButtons +
           "<hyperlinks><hyperlink type=\"text\" targetType=\"file\">Log</hyperlink>"
           "<hyperlink type=\"text\" targetType=\"URL\">More</hyperlink></hyperlinks>"},
      {PopupVo::CONFLICTING_PROCESS, [](PopupVo& popup) { popup.bodyText = "- A &amp; B<br>"; },
       "ConflictingProcess",
       "<bodyText type=\"text\">- A &amp;amp; B&lt;br&gt;</bodyText>" + kNoButtons +
           "<hyperlinks/>"},
      {PopupVo::PRIVACY_NOTICE, [](PopupVo&) {}, "PII", kBody + kNoButtons + "<hyperlinks/>"},
      {PopupVo::PREV_VERSION_CONFIRMATION,
       [](PopupVo& popup) {
         // The body becomes the leading text of the array element, and the lines follow it with an
         // index from 0.
         popup.bodyTextArr = {"One", "Two", "Three"};
       },
       "PrevVersionConfirmation",
       "<bodyTextArr>Body<bodyText index=\"0\">One</bodyText><bodyText index=\"1\">Two</bodyText>"
       "<bodyText index=\"2\">Three</bodyText></bodyTextArr>" +
           kNoButtons + "<hyperlinks/>"},
      {PopupVo::UNINSTALL_PREFERENCES,
       [](PopupVo& popup) {
         popup.primaryButton.text = "Keep";
         popup.secondaryButton.text = "Remove";
         popup.tertiaryButton.text = "Cancel";
       },
       "UninstallPreferences",
       kBody + "<primaryButton type=\"text\">Keep</primaryButton>"
               "<secondaryButton type=\"text\">Remove</secondaryButton>"
               "<tertiaryButton type=\"text\">Cancel</tertiaryButton><hyperlinks/>"},
      {PopupVo::FULL_APP_UPDATE_CONFIRMATION_WITH_ADVANCED_OPTIONS,
       [](PopupVo& popup) {
         // The view gets checked as 1 or 0 but show and isEditable as true or false, so the
         // formats can't be made alike without changing the view too. A hidden option is sent as
         // well, with its show value false.
         popup.optionsArr = {
             {.checked = true, .show = false, .isEditable = false, .text = "Import"},
             {.checked = false, .show = true, .isEditable = false, .text = "Old"}};
       },
       "FullAppUpdateConfirmationWithAdvancedOptions",
       kBody + kNoButtons +
           "<optionsArr>Body"
           "<option index=\"0\" checked=\"1\" show=\"false\" isEditable=\"false\">Import</option>"
           "<option index=\"1\" checked=\"0\" show=\"true\" isEditable=\"false\">Old</option>"
           "</optionsArr><hyperlinks/>"},
  };
  for (const auto& [style, fill, name, content] : cases) {
    SCOPED_TRACE(name);
    auto popup = makeDialog(style, "Title", "Body");
    fill(*popup);
    show(std::move(popup));
    // An open dialog forbids quitting until it is answered.
    EXPECT_FALSE(isQuitEnabled);
    EXPECT_EQ(panel.host.messageNames().back(), "ShowContainerWindow");
    const std::string context = lastContext();
    EXPECT_EQ(test::markup(panel.manager.messagesToUI.back().second),
              "<data><popupContext>" + context +
                  "</popupContext><isModal>true</isModal><showIcon>false</showIcon><style>" + name +
                  "</style><title type=\"text\">Title</title>" + content + "</data>");
    // Closes the dialog. Without this the next style would only wait in the queue, and
    // lastContext() would return the old context.
    answer(context, "primary");
    EXPECT_TRUE(isQuitEnabled);
  }
}

// A popup built around an error takes another way: it reaches the view as a property change and
// not as a ShowPopup message.
TEST_F(PopupManagerTest, AnErrorPopupShowsItsError) {
  auto error = std::make_unique<BaseErrorVo>();
  error->errTitle = "InstallErrors/conflictingProcessErrTitle";
  auto popup = std::make_unique<PopupVo>(std::move(error));
  popup->showIcon = true;
  popup->alertIconType = PopupVo::ALERTICONTYPE_WARN;
  popup->primaryButton.text = "Continue";
  show(std::move(popup));
  ASSERT_EQ(panel.manager.propertyChanges.size(), 1u);
  const auto& [property, document] = panel.manager.propertyChanges[0];
  EXPECT_EQ(property, "productsAppPopup");
  // shown() can't find this context, as it reads only ShowPopup messages. There is just one popup,
  // so the first entry of the map is the right one.
  const std::string context = panel.session.globalSessionData.popupsByContext.begin()->first;
  EXPECT_THAT(test::markup(document),
              testing::StartsWith("<object><context>" + context +
                                  "</context><isModal>true</isModal><showIcon>true</showIcon>"
                                  "<alertIconType>warning</alertIconType>"
                                  "<primaryButtonZstrID>Continue</primaryButtonZstrID>"
                                  "<secondaryButtonZstrID/><tertiaryButtonZstrID/><errorData/>"));
  // The test gave the error a title but no link, and the document must carry one all the same.
  EXPECT_THAT(document, testing::HasSubstr("$$$/VORQ/AppsPanel/ConflictProcURL</errorLink>"));
  // Unlike the dialogs, an error popup doesn't keep the user from quitting.
  EXPECT_TRUE(isQuitEnabled);
}

TEST_F(PopupManagerTest, EachAnswerSendsWhatItsButtonNames) {
  constexpr auto kOptions = PopupVo::FULL_APP_UPDATE_CONFIRMATION_WITH_ADVANCED_OPTIONS;
  // Two answers leave a popup open: the link, and the third button of the dialog with options. An
  // unknown button sends nothing but still closes.
  const struct {
    PopupVo::Style style;
    std::string button;
    std::string sends;
    bool staysOpen;
  } cases[] = {{kAnyStyle, "primary", "yes", false},    {kAnyStyle, "secondary", "no", false},
               {kAnyStyle, "tertiary", "other", false}, {kOptions, "tertiary", "other", true},
               {kAnyStyle, "link", "link", true},       {kAnyStyle, "unknown", "", false}};
  for (const auto& [style, button, sends, staysOpen] : cases) {
    SCOPED_TRACE(button);
    sent.clear();
    auto popup = makePopup("", style, &panel);
    popup->linkButton = {"", {Answer{"link"}, &panel}};
    show(std::move(popup));
    const std::string context = lastContext();
    answer(context, button);
    // The third button of the dialog with options already permits quitting, although the popup can
    // still be answered. Only the link keeps quitting forbidden.
    EXPECT_EQ(isQuitEnabled, button != "link");
    if (sends.empty()) {
      EXPECT_THAT(sent, IsEmpty());
    } else {
      EXPECT_THAT(sent, ElementsAre(Pair(sends, &panel)));
    }
    sent.clear();
    // Asks the same context again. A popup that stayed open sends its "yes" now, and a closed one
    // is no longer found.
    answer(context, "primary");
    EXPECT_EQ(sent.size(), staysOpen ? 1u : 0u);
    // sent isn't cleared in between, so a count that is still 1 proves that this last answer did
    // nothing.
    answer(context, "primary");
    EXPECT_EQ(sent.size(), staysOpen ? 1u : 0u) << "answered twice";
  }
}

TEST_F(PopupManagerTest, TheReceiverOfAnAnswerReadsTheOptions) {
  auto popup = makePopup("");
  // Taken before the popup is moved away. It is followed only while the answer is being delivered,
  // when the popup still exists.
  const PopupVo* dialog = popup.get();
  show(std::move(popup));
  std::map<int, bool> options;
  whileAnswering = [&] { options = readDialogOptions(dialog->optionsAnswer); };
  // An option may come with attributes or with child elements, and both forms must be read. Option
  // 1 comes first here, but the map sorts by index.
  answer(lastContext(), "primary",
         "<optionsArr><data><option index=\"1\" checked=\"0\"/>"
         "<option><index>0</index><checked>1</checked></option></data></optionsArr>");
  EXPECT_THAT(options, ElementsAre(Pair(0, true), Pair(1, false)));
}

TEST_F(PopupManagerTest, ShowsOneAtATime) {
  for (const char* title : {"1", "2"}) ask(title);
  // Hiding neither closes the open popup nor gives the next one a turn: "2" comes only after the
  // answer.
  notify(notifications::PopupManager::HIDE_POPUP_DIALOG);
  EXPECT_THAT(shown(), ElementsAre("1"));
  answer(lastContext(), "primary");
  EXPECT_THAT(shown(), ElementsAre("1", "2"));
}

TEST_F(PopupManagerTest, OneAnswerServesAllPrivacyNoticesThatWait) {
  // Keeps another popup open so that the three notices pile up behind it. The unknown button then
  // closes that one without adding to sent, and the first notice appears.
  const auto askThrice = [this] {
    sent.clear();
    ask("busy");
    const std::string busy = lastContext();
    for (const char* title : {"1", "2", "3"})
      ask(title, SessionNumber::NONE, PopupVo::PRIVACY_NOTICE);
    answer(busy, "unknown");
  };
  askThrice();
  answer(lastContext(), "secondary");
  // One click gives three answers, and only "1" was ever on screen.
  EXPECT_THAT(sent, ElementsAre(Pair("no", nullptr), Pair("no", nullptr), Pair("no", nullptr)));
  EXPECT_THAT(shown(), ElementsAre("busy", "1"));

  askThrice();
  EXPECT_THAT(shown(), ElementsAre("busy", "1", "busy", "1")) << "the notice is shown again";
  // Saves the consent while the first "yes" is being delivered. The other two must still get their
  // "yes" and not be dropped because the matter is settled.
  whileAnswering = [] { savePIIPreference(); };
  answer(lastContext(), "primary");
  EXPECT_THAT(sent, ElementsAre(Pair("yes", nullptr), Pair("yes", nullptr), Pair("yes", nullptr)));
  EXPECT_THAT(shown(), ElementsAre("busy", "1", "busy", "1"));
}

TEST_F(PopupManagerTest, APrivacyNoticeThatComesLaterIsShown) {
  ask("declined", SessionNumber::NONE, PopupVo::PRIVACY_NOTICE);
  ask("busy");
  // Answers "declined" and brings up "busy". The refusal covers only notices that waited at this
  // moment, so the one asked next must get its own turn.
  answer(lastContext(), "secondary");
  ask("later", SessionNumber::NONE, PopupVo::PRIVACY_NOTICE);
  answer(lastContext(), "primary");
  EXPECT_THAT(shown(), ElementsAre("declined", "busy", "later"));
}

// The applications may have gone meanwhile. An installer doesn't look again: it would take the
// question for the user's answer.
TEST_F(PopupManagerTest, OnlyThePanelLooksAgainBeforeALateQuestion) {
  // The receiver stands in for the real check, so the test sees the request without any process
  // being looked up.
  registerFor(receiver, {"CHECK_FOR_CONFLICTING_PROCESS"});
  ConflictingProcessVO check;
  ask("open");
  auto ownQuestion = makePopup("panel", PopupVo::CONFLICTING_PROCESS);
  // This is what sets the panel's question apart: its first button asks for a new check. The
  // installer's question keeps the plain "yes".
  ownQuestion->primaryButton.notification = {
      notifications::ConflictingProcessRelatedCommand::CHECK_FOR_CONFLICTING_PROCESS_COMMAND,
      &check};
  show(std::move(ownQuestion));
  ask("installer", SessionNumber::NONE, PopupVo::CONFLICTING_PROCESS);
  // One answer sets off three things. "open" ends with "no", the panel's question is replaced by
  // its check without being shown, and the installer's question appears.
  answer(lastContext(), "secondary");
  EXPECT_THAT(sent,
              ElementsAre(Pair("no", nullptr), Pair("CHECK_FOR_CONFLICTING_PROCESS", &check)));
  EXPECT_THAT(shown(), ElementsAre("open", "installer"));
}

// The row was cancelled and closed while its dialogs were open or waited.
TEST_F(PopupManagerTest, AnEndedSessionTakesItsPopupsWithIt) {
  SingleProductSession* session = test::openSession(panel, "1");
  // The first opens and the other two wait, so both cases are covered at once.
  for (int i = 0; i < 3; ++i) ask("dead", session->number);
  ask("alive");
  const std::string context = lastContext();
  // Closes the open popup, drops the two that wait and moves on to "alive", all without an answer
  // from the user.
  retireSession(session);
  EXPECT_THAT(shown(), ElementsAre("dead", "alive"));
  // The view may still send a click for the popup that is gone. Its context is unknown by now, so
  // nobody is told and "alive" stays open.
  for (const char* button : {"primary", "link"}) answer(context, button);
  EXPECT_THAT(sent, IsEmpty());
  EXPECT_FALSE(isQuitEnabled) << "the other dialog is open";
  answer(lastContext(), "primary");
  EXPECT_TRUE(isQuitEnabled);
}

TEST_F(PopupManagerTest, APopupThatWaitedLeavesTheOpenOneAlone) {
  SingleProductSession* session = test::openSession(panel, "1");
  ask("open");
  ask("dead", session->number);
  // Only a waiting popup goes here. The permission to quit belongs to the open one and must not be
  // given back early.
  retireSession(session);
  EXPECT_FALSE(isQuitEnabled);
  answer(lastContext(), "primary");
  EXPECT_THAT(shown(), ElementsAre("open"));
}

TEST_F(PopupManagerTest, AnAnswerAllowsNothingThatAnotherSessionForbids) {
  SingleProductSession* removal = test::openSession(panel, "1");
  // Quitting is allowed only when nobody forbids it. The answer takes back the popup's own
  // objection, and the session's remains until allowQuit().
  removal->forbidQuit();
  ask("");
  answer(lastContext(), "primary");
  EXPECT_FALSE(isQuitEnabled);
  removal->allowQuit();
  EXPECT_TRUE(isQuitEnabled);
}

// The receiver of an answer closes the session, and with it the other popups.
TEST_F(PopupManagerTest, AnAnswerMayEndTheSession) {
  SingleProductSession* session = test::openSession(panel, "1");
  // These are privacy notices because one answer serves all that wait, so the session ends while
  // the answers are still being handed out.
  for (int i = 0; i < 3; ++i) ask("dead", session->number, PopupVo::PRIVACY_NOTICE);
  ask("alive");
  whileAnswering = [&] { retireSession(session); };
  answer(lastContext(), "secondary");
  // The first receiver ended the session, so the two notices behind it get nothing and "alive" is
  // next.
  EXPECT_THAT(sent, ElementsAre(Pair("no", nullptr)));
  EXPECT_THAT(shown(), ElementsAre("dead", "alive"));
}

TEST_F(PopupManagerTest, ACancelledSessionAsksNoMore) {
  SingleProductSession* session = test::openSession(panel, "1");
  SingleUpdateSession* update = test::openUpdateSession(panel, "2");
  ask("1");
  ask("dead", session->number);
  ask("dead", update->number);
  ask("2");
  // Cancelled after asking, so the popups are already in the queue. Both kinds of session are
  // covered, and one answer must skip both and reach "2".
  session->userAction = update->userAction = SessionUserAction::CANCEL;
  answer(lastContext(), "primary");
  EXPECT_THAT(shown(), ElementsAre("1", "2"));
}

TEST_F(PopupManagerTest, ALateAnswerToACancelledSessionDoesNothing) {
  SingleProductSession* session = test::openSession(panel, "1");
  SingleUpdateSession* update = test::openUpdateSession(panel, "2");
  constexpr auto kOptions = PopupVo::FULL_APP_UPDATE_CONFIRMATION_WITH_ADVANCED_OPTIONS;
  for (const char* button : {"primary", "tertiary"}) {
    // The first round left both cancelled, so they have to run again before they ask.
    session->userAction = update->userAction = SessionUserAction::RUN;
    for (const SessionNumber owner : {session->number, update->number}) {
      ask(button, owner, kOptions);
    }
    session->userAction = update->userAction = SessionUserAction::CANCEL;
    // The popup was opened while its session ran, but the session is looked at again when the
    // answer comes. Neither button may send anything then, and the waiting popup is passed over.
    answer(lastContext(), button);
    EXPECT_TRUE(isQuitEnabled) << "the second isn't shown any more";
    EXPECT_THAT(sent, IsEmpty());
  }
}

// Whoever still waits when the view goes is told that nobody will answer.
TEST_F(PopupManagerTest, ARefusalEndsWhatNobodyCanAnswer) {
  SingleProductSession* session = test::openSession(panel, "1");
  SingleProductSession* cancelled = test::openSession(panel, "2");
  cancelled->userAction = SessionUserAction::CANCEL;
  // A run that updates everything isn't a session of either kind but has a number of its own, and
  // its popups must be refused too.
  const SessionNumber run =
      panel.allSessions.updateAllRuns.emplace_back(std::make_unique<UpdateAllSessionData>())
          ->number;
  ask("1", session->number);
  for (const SessionNumber owner : {cancelled->number, run}) ask("2", owner);
  const std::string context = lastContext();
  notify(notifications::PopupManager::FLUSH_POPUP_QUEUE);
  // Three popups, two refusals: the open one and the one of the run. The cancelled session isn't
  // told, as it no longer expects an answer.
  EXPECT_THAT(sent, ElementsAre(Pair("refused", nullptr), Pair("refused", nullptr)));
  EXPECT_THAT(shown(), ElementsAre("1"));
  EXPECT_TRUE(isQuitEnabled);

  // Shown at once, so the flush has left the queue free. "4" has to wait behind it.
  ask("3");
  ask("4");
  sent.clear();
  // Uses the context of a popup that was refused. If it were taken for an answer to "3", then "4"
  // would appear.
  answer(context, "primary");
  EXPECT_THAT(sent, IsEmpty());
  EXPECT_THAT(shown(), ElementsAre("1", "3")) << "the late answer gives nobody a turn";
}

TEST_F(PopupManagerTest, AResetForgetsAllPopups) {
  ask("1");
  ask("2");
  const std::string context = lastContext();
  // Unlike a flush, this tells nobody: sent stays empty, without a refusal.
  forgetPopups();
  EXPECT_TRUE(isQuitEnabled);
  answer(context, "primary");
  EXPECT_THAT(sent, IsEmpty());
  // Appears at once, and "2" isn't shown before it, so both the open and the waiting popup are
  // gone.
  ask("3");
  EXPECT_THAT(shown(), ElementsAre("1", "3"));
}

// Its address comes from the catalogue. The container isn't asked to sign the user in.
TEST_F(PopupManagerTest, TheLinkOfAnUpdatePromptOpensAWebPageInTheBrowser) {
  panel.host.answer("OpenQWSJumpURL", "0");
  std::vector<std::string> opened;
  // Records the address instead of starting a browser.
  const auto browser = platform::openDefault.replaceWith([&](const std::string& address) {
    opened.push_back(address);
    return true;
  });
  // The scheme is compared without regard to case and as a whole. A mere test for a leading "http"
  // would let the third address through, and a file must not be opened from here either.
  for (const char* address : {"HTTPS://more.test/draw", "file:///etc/hosts", "httpx://more.test"}) {
    auto popup = makePopup("", PopupVo::FULL_APP_UPDATE_CONFIRMATION);
    addDialogLink(*popup, "More", address);
    show(std::move(popup));
    answer(lastContext(), "link");
    // The link leaves the popup open, so it has to be closed before the next address gets its
    // turn.
    answer(lastContext(), "primary");
  }
  EXPECT_THAT(opened, ElementsAre("HTTPS://more.test/draw"));
}

TEST_F(PopupManagerTest, ALinkOpensThePageOfItsStyle) {
  panel.host.answer("OpenQWSJumpURL", "3");  // the container can't
  std::vector<std::string> opened;
  const auto browser = platform::openDefault.replaceWith([&](const std::string& address) {
    opened.push_back(address);
    return true;
  });
  std::vector<ETSInfoVO> events;
  // Copies the event, because the body belongs to the sender and may be gone after the call.
  test::Command analytics(
      [&](const auto& notification) { events.push_back(*test::bodyAs<ETSInfoVO>(notification)); });
  registerFor(analytics, {"SEND_ANALYTICS_COMMAND"});
  SingleProductSession* session =
      test::openSession(panel, "1", DeploymentType::ZORB, ZV_UNINSTALL_WORKFLOW);
  // The session provides the details of the event: this list becomes an attribute, and the
  // uninstall workflow becomes the sub code.
  session->conflictingProcessList = "Ink,Pen";

  for (const auto style :
       {PopupVo::FULL_APP_UPDATE_CONFIRMATION, PopupVo::CONFLICTING_PROCESS,
        PopupVo::PRIVACY_NOTICE, PopupVo::PREV_VERSION_CONFIRMATION, PopupVo::UNINSTALL_PREFERENCES,
        PopupVo::FULL_APP_UPDATE_CONFIRMATION_WITH_ADVANCED_OPTIONS}) {
    opened.clear();
    auto popup = makePopup("", style);
    // Both links are set to different addresses, so the one that opens shows where the style takes
    // it from.
    popup->errorVo->errorLink.target = "https://error";
    addDialogLink(*popup, "More", "https://link");
    show(std::move(popup), session->number);
    answer(lastContext(), "link");
    // These two styles use the link of the error. The other four use the one added to the dialog.
    const bool isErrorLink =
        style == PopupVo::PREV_VERSION_CONFIRMATION || style == PopupVo::UNINSTALL_PREFERENCES;
    EXPECT_THAT(opened, ElementsAre(isErrorLink ? "https://error" : "https://link")) << style;
    answer(lastContext(), "primary");
  }
  EXPECT_TRUE(session->appUpdateLearnMoreClicked);
  EXPECT_TRUE(session->privacyNoticeLearnMoreClicked);
  // Six links are clicked but only two events are sent. The conflict dialog comes second in the
  // loop and yet its event is first, so the plain update dialog reports nothing, and the update
  // event comes from the dialog with options.
  ASSERT_EQ(events.size(), 2u);
  EXPECT_EQ(events[0].eventName, "VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG");
  EXPECT_EQ(events[0].conflictDialogAction, "LearnMore");
  EXPECT_EQ(events[0].eventSubCode, "Uninstall");
  EXPECT_THAT(
      events[0].extraAttributes,
      ElementsAre(Pair("VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG_PROCESSNAME_PVALUE", "Ink,Pen")));
  EXPECT_EQ(events[1].eventName, "VORQ_APPS_PANEL_AppUpDateToLatest_Dialog");
  EXPECT_EQ(events[1].productSession, session);
  EXPECT_THAT(
      events[1].extraAttributes,
      ElementsAre(Pair("VORQ_APPS_PANEL_APPUPDATETOLATEST_DIALOG_ACTION_PVALUE", "LearnMore"),
                  Pair("VORQ_APPS_PANEL_APPUPDATETOLATEST_DIALOG_SOURCE_PVALUE", "UpdateButton")));
}

TEST_F(PopupManagerTest, IgnoresWhatNamesNoPopup) {
  const test::LogCapture log;
  for (const char* name :
       {"showPopupDialogSignal", "sendPopupToUISignal", "receivePopupEventFromUISignal"}) {
    // Sent without a body. Each of the three handlers has to notice that, log it and return before
    // it reads anything.
    test::send(name);
  }
  // This one has a body, but no popup has its context, so it ends with another log entry.
  answer("unknown", "primary");
  EXPECT_EQ(std::ranges::count(log.texts(), "Notification Data is NULL!"), 3);
  EXPECT_TRUE(log.has(40, "Could not find context for popup button click event received from UI!"));
}

}  // namespace
}  // namespace velto::ProductsPanel
