/*
 * Puts damaged variants of the startup document and of the localized texts through initialization
 * and looks at the texts that come out. Each variant takes the same path, `textsAfter`, so the
 * texts of an undamaged start can serve as the measure.
 */
#include "tests/core/HostedManager.h"
#include "tests/support/Mutations.h"
#include "tests/support/ThreadShortage.h"

namespace velto::ProductsPanel {
namespace {

class StartupMutations : public test::HostedManager {
 protected:
  // Ends before the worker runs, so that there can be another one.
  std::string textsAfter(const std::string& startup) {
    const test::ThreadShortage noThreads;
    EXPECT_EQ(manager.initialize(startup.c_str(), &host.record), 1);
    return manager.getUIStrings().initPayload();
  }
};

TEST_F(StartupMutations, LeadToAPanelWithItsTexts) {
  host.answer("LocalizeData", test::answerInEnglish);
  const std::string texts = textsAfter(kStartup);
  test::forEachMutation(kStartup, 50,
                        [&](const std::string& damaged) { EXPECT_EQ(textsAfter(damaged), texts); });
  test::forEachMutation(
      "<localizedData><data toLocalize=\"$$$/VORQ/AppsPanel/Install=Install\">Installieren</data>"
      "<data toLocalize=\"$$$/VORQ/AppsPanel/Update=Update\"/></localizedData>",
      50, [&](const std::string& damaged) {
        // Damaged texts may come out changed, so the payload only has to remain well-formed XML.
        host.answer("LocalizeData", damaged);
        YELMUtils::XMLParser document;
        EXPECT_TRUE(document.initWithXMLString(textsAfter(kStartup)));
      });
  host.answer("LocalizeData", test::answerInEnglish);
  // Shows that no damaged round left a trace.
  EXPECT_EQ(textsAfter(kStartup), texts);
}

}  // namespace
}  // namespace velto::ProductsPanel
