/*
 * Checks the privacy notice that comes before the app update prompt: when it's shown, where its
 * buttons lead and which page its link opens. A product asks for it with showNotice in its
 * customData. Going back leaves the notice due, while Continue records an event and lets later
 * asks pass straight to the next step.
 */
#include <gmock/gmock.h>

#include "global/PrefsManagerWrapper.h"
#include "operations/PrivacyNotice.h"
#include "tests/operations/Prompts.h"
#include "tests/support/LocalConfiguration.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

// Loaded before the panel's host is there.
struct Configuration {
  PrefsManagerWrapper configuration = test::localConfiguration(
      "<config><namespace name=\"vorq.container\"><property name=\"piiLearnMoreURL\">"
      "https://notice.test/?a=1&amp;b=2</property></namespace></config>");
};

// Bases are built in the order of this list, so Configuration has to stand before PromptTest,
// which brings the panel.
class PrivacyNoticePromptTest : protected Configuration, public test::PromptTest {
 protected:
  PrivacyNoticePromptTest() { row->baseProduct->customData["showNotice"] = {"true"}; }
};

TEST_F(PrivacyNoticePromptTest, IsShownUntilTheUserContinues) {
  EXPECT_THAT(ask("SHOW_PII_COMMAND"), IsEmpty());
  ASSERT_NE(dialog(), nullptr);
  EXPECT_EQ(session->dlmState, SHOWING_PII_STATE);
  EXPECT_EQ(dialog()->style, PopupVo::PRIVACY_NOTICE);
  EXPECT_EQ(dialog()->title, "$$$/VORQ/AppsPanel/PIITitle=2014 Release of Lumora");
  EXPECT_EQ(dialog()->bodyText, "$$$/VORQ/AppsPanel/PIIBodyText");
  EXPECT_EQ(dialog()->primaryButton.text, "$$$/VORQ/AppsPanel/Continue");
  EXPECT_EQ(dialog()->secondaryButton.text, "$$$/VORQ/AppsPanel/Back");
  EXPECT_EQ(dialog()->tertiaryButton.text, "");

  EXPECT_THAT(click("secondary"), ElementsAre("PRODUCT_CANCEL_CLICKED"));
  EXPECT_THAT(events, IsEmpty());
  EXPECT_THAT(ask("SHOW_PII_COMMAND", kZV), IsEmpty());
  EXPECT_THAT(click("secondary"), ElementsAre("CANCEL_ZV_PRODUCT_OPERATION"));

  EXPECT_THAT(ask("SHOW_PII_COMMAND", kZV), IsEmpty());
  // Set by hand in place of a click on the link; the event reports it as Yes.
  session->privacyNoticeLearnMoreClicked = true;
  EXPECT_THAT(click("primary"), ElementsAre("ZV_SHOW_APP_UPDATE_PROMPT_STATE"));
  ASSERT_EQ(events.size(), 1u);
  EXPECT_EQ(events[0].eventName, "VORQ_UNAVOIDABLENOTICE_ACTION");
  EXPECT_EQ(events[0].productSession, session);
  EXPECT_THAT(events[0].extraAttributes,
              ElementsAre(Pair("VORQ_UnavoidableNotice_Action", "Continue"),
                          Pair("VORQ_UnavoidableNotice_LearnMore_Clicked", "Yes")));

  // Continue was clicked for kZV, yet the notice is now skipped for both deployment types.
  EXPECT_THAT(ask("SHOW_PII_COMMAND"), ElementsAre("CHECK_FOR_APP_UPDATE_PROMPT"));
  EXPECT_THAT(ask("SHOW_PII_COMMAND", kZV), ElementsAre("ZV_SHOW_APP_UPDATE_PROMPT_STATE"));
  EXPECT_THAT(events, IsEmpty()) << "nobody was asked";
}

TEST_F(PrivacyNoticePromptTest, MostProductsNeedNone) {
  row->baseProduct->customData.clear();
  EXPECT_THAT(ask("SHOW_PII_COMMAND"), ElementsAre("CHECK_FOR_APP_UPDATE_PROMPT"));
  EXPECT_THAT(events, IsEmpty());
  // Going on without a notice doesn't mark it as shown.
  EXPECT_FALSE(isPIIAlreadyShown());
}

TEST_F(PrivacyNoticePromptTest, ItsLinkLeadsToThePageOfTheCountry) {
  const auto link = [&](const char* locale) {
    panel.session.currentOSLocale = locale;
    ask("SHOW_PII_COMMAND");
    // A copy, because the click on the next line closes the dialog that holds the links. That
    // click is Back, so the notice is still due for the next locale.
    const auto links = dialog()->hyperlinks;
    click("secondary");
    return links.size() == 1 ? links[0].text + " " + links[0].target : "";
  };
  const std::string text = "$$$/VORQ/AppsPanel/Learnmore ";
  EXPECT_THAT(link("en_US"), testing::EndsWith(".invalid/go/qz_personalize"));
  // From here on the link comes from piiLearnMoreURL: as it stands for en_US, and with _ca_fr
  // added for fr_CA, the country first and both in lower case.
  panel.data.localConfig = std::make_unique<PrefsManagerWrapper>(configuration);
  EXPECT_EQ(link("en_US"), text + "https://notice.test/?a=1&b=2");
  EXPECT_EQ(link("fr_CA"), text + "https://notice.test/?a=1&b=2_ca_fr");
}

}  // namespace
}  // namespace velto::ProductsPanel
