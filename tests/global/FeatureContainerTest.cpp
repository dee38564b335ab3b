/*
 * Checks how a feature response turns into feature states and into the settings that the panel
 * derives from them, such as banners and timeouts. Each test feeds entries through the data proxy,
 * which owns the container, and then asks the container or reads the proxy's own fields. Many
 * tables run against one proxy without a reset between rows, so the order of their rows is part of
 * what they check.
 */
#include "global/FeatureContainer.h"

#include <gtest/gtest.h>

#include "platform/Folders.h"
#include "tests/support/Features.h"
#include "tests/support/PanelState.h"
#include "tests/support/TemporaryFolder.h"

namespace velto::ProductsPanel {
namespace {

class FeatureContainerTest : public testing::Test {
 protected:
  // Goes through the proxy and not straight to the container, because the banner flags and the
  // timeouts are fields of the proxy.
  void parse(const std::vector<test::Feature>& features) { test::setFeatures(data, features); }

  // Has to stand before the reference below, which is bound to a member of it.
  test::Registered<GlobalDataProxy> data;
  FeatureContainer& features = data.featureContainer;
};

TEST_F(FeatureContainerTest, OnlyTheSelfUpdateIsOnByItself) {
  // The second round repeats the questions after ResetFeatureList, which shows that a reset brings
  // back the built-in state and forgets the parsed one.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(features.GetFeatureState(FeatureContainer::SELF_UPDATE), FeatureContainer::ENABLED);
    EXPECT_EQ(features.GetFeatureState(FeatureContainer::UNINSTALL), FeatureContainer::ABSENT);
    // The default belongs to the key alone. Asked by its full name, the same feature is absent
    // until a response lists it.
    EXPECT_EQ(features.GetFeatureState("com.velto.yelm.zarvik.v1.selfupdate"),
              FeatureContainer::ABSENT);
    parse({{"zarvik.v1.selfupdate", "no"}, {"dxv.v1.uninstall", "ON"}});
    EXPECT_EQ(features.GetFeatureState(FeatureContainer::SELF_UPDATE), FeatureContainer::DISABLED);
    features.ResetFeatureList();
  }
}

// The numbers are written out and cast, so renumbering the enumerators breaks this test even if
// their names stay the same.
TEST_F(FeatureContainerTest, AFeatureIsKnownByKeyAndByName) {
  const struct {
    int key;
    const char* name;
  } cases[] = {
      {0, "zarvik.v1.selfupdate"},
      {2, "dxv.v1.launchApp"},
      {3, "dxv.v1.uninstall"},
      {5, "dxv.v1.appsLocalRefresh"},
      {6, "dxv.v1.apps.zvErrorCodes"},
      {7, "dxv.v1.apps.showNewAppsAvailableBanner"},
      {8, "dxv.v1.apps.showAppsBanner_2015_1"},
      {9, "dxv.v1.apps.showNewAppsUnapplicableBanner"},
      {10, "dxv.v1.apps.showUpdateAllBanner"},
      {11, "dxv.v1.apps.QZ2015UpdateWorkflow"},
      {13, "dxv.v1.conflictingProcess.quitTimeOutSec"},
      {14, "dxv.v1.conflictingProcess.killTimeOutSec"},
  };
  for (const auto& [number, name] : cases) {
    const auto key = static_cast<FeatureContainer::FeatureKey>(number);
    const std::string fullName = std::string("com.velto.yelm.") + name;
    // The name is listed twice on purpose. The later entry wins in both lookups, and its data is
    // what GetFeatureData returns, as the whole entry with the prefixed name.
    parse({{name, "no"}, {name, "true", "some"}});
    EXPECT_EQ(features.GetFeatureState(key), FeatureContainer::ENABLED) << name;
    EXPECT_EQ(features.GetFeatureState(fullName), FeatureContainer::ENABLED) << name;
    EXPECT_EQ(features.GetFeatureData(key), "<feature-entry id=\"" + fullName +
                                                "\" state=\"true\"><data>some</data>"
                                                "</feature-entry>");
  }
}

TEST_F(FeatureContainerTest, FourWordsSwitchAFeatureOn) {
  const std::pair<const char*, bool> cases[] = {
      {"ENABLED", true},  {"yes", true}, {"ON", true},    {"true", true},
      {"Enabled", false}, {"On", false}, {"True", false}, {"", false}};
  // The comparison is exact, including case: "ON" switches on, "On" does not. A listed feature
  // with any other word, even an empty one, is DISABLED and not ABSENT.
  for (const auto& [state, isEnabled] : cases) {
    parse({{"any", state}});
    EXPECT_EQ(features.GetFeatureState("com.velto.yelm.any"),
              isEnabled ? FeatureContainer::ENABLED : FeatureContainer::DISABLED)
        << state;
  }
  // An entry with no state attribute at all counts as not listed, unlike the empty state in the
  // table.
  data.parseFeatureXml("<feature-response><feature-entry id=\"a\"/></feature-response>");
  EXPECT_EQ(features.GetFeatureState("a"), FeatureContainer::ABSENT);
}

TEST_F(FeatureContainerTest, OnlyAListedNameCanBeOverridden) {
  parse({{"dxv.v1.uninstall", "ON"}});
  // The override reaches only the lookup by name. The state under the key UNINSTALL stays ENABLED,
  // so code that asks by key does not notice it.
  features.OverrideFeatureState("com.velto.yelm.dxv.v1.uninstall", FeatureContainer::DISABLED);
  // This name was not in the response, so the override is dropped and does not create an entry.
  features.OverrideFeatureState("com.velto.yelm.dxv.v1.launchApp", FeatureContainer::ENABLED);
  EXPECT_EQ(features.GetFeatureState("com.velto.yelm.dxv.v1.uninstall"),
            FeatureContainer::DISABLED);
  EXPECT_EQ(features.GetFeatureState(FeatureContainer::UNINSTALL), FeatureContainer::ENABLED);
  EXPECT_EQ(features.GetFeatureState("com.velto.yelm.dxv.v1.launchApp"), FeatureContainer::ABSENT);
}

TEST_F(FeatureContainerTest, AMarkerFileSwitchesTheNewerInstallerTechnologyOff) {
  const test::TemporaryFolder folder;
  const auto temporary = platform::temporaryFolder.replaceWith([&] { return folder.path; });
  // Parses the same response before each question, so the only thing that differs between the
  // first two answers is the marker file.
  const auto state = [&](const std::string& name) {
    parse({{"dxv.v1.zvApps.AAAA", "ENABLED"}, {"dxv.v1.uninstall", "ENABLED"}});
    return features.GetFeatureState("com.velto.yelm.dxv.v1." + name);
  };
  EXPECT_EQ(state("zvApps.AAAA"), FeatureContainer::ENABLED);
  // The file is empty, so its presence alone decides. It turns off the zvApps entry although the
  // response enables it, and leaves other features as they are.
  folder.write("disableZVApps", "");
  EXPECT_EQ(state("zvApps.AAAA"), FeatureContainer::DISABLED);
  EXPECT_EQ(state("uninstall"), FeatureContainer::ENABLED);
}

TEST_F(FeatureContainerTest, ShowsTheBannersOfTheLastResponse) {
  const struct {
    std::vector<test::Feature> features;
    bool fotara;
    bool apps2016;
    bool apps2015;
  } cases[] = {
      {{{"dxv.v1.fotaraPanelVisible", "ON"}, {"dxv.v1.apps.showFotaraBanner", "ON"}},
       true,
       false,
       false},
      {{{"dxv.v1.fotaraPanelVisible", "ON"}}, false, false, false},
      {{{"dxv.v1.apps.showFotaraBanner", "ON"}, {"dxv.v1.apps.showAppsBanner_2016", "ON"}},
       false,
       true,
       false},
      {{{"dxv.v1.apps.showAppsBanner_2015_1", "ON"}}, false, false, true},
      {{}, false, false, false},
  };
  // The Fotara banner needs both of its features, so the second and third rows, with one each, do
  // not show it. As the proxy is the same throughout, each row must also take back the flags that
  // the row before it had set.
  for (const auto& [features, fotara, apps2016, apps2015] : cases) {
    parse(features);
    // An unreadable response has to leave the flags of the last readable one untouched.
    data.parseFeatureXml("no markup");
    EXPECT_EQ(data.showFotaraBanner, fotara);
    EXPECT_EQ(data.showAppsBanner2016, apps2016);
    EXPECT_EQ(data.showAppsBanner2015_1, apps2015);
  }
}

TEST_F(FeatureContainerTest, TellsUsersOfAnOldSystemThatNewProductsDoNotRun) {
  // Escaped once, because it travels as text inside the feature entry and is markup of its own
  // only after it has been read out.
  const std::string data1010 = "&lt;data&gt;&lt;mac&gt;10.10&lt;/mac&gt;&lt;/data&gt;";
  const struct {
    const char* system;
    const char* state;
    std::string data;
    bool isShown;
  } cases[] = {
      {"10.9.5", "ON", data1010, true}, {"10.10", "ON", data1010, false},
      {"10.11", "ON", data1010, false}, {"10.9.5", "OFF", data1010, false},
      {"10.9.5", "ON", "", false},      {"10.9.5", "ON", "&lt;data/&gt;", false},
      {"", "ON", data1010, true},
  };
  // The banner appears if the system is older than the version under mac. The parts are compared
  // as numbers: 10.9.5 is older than 10.10, although it sorts after it as text. An unknown, empty
  // system counts as older, and with no version in the data nothing is shown.
  for (const auto& [system, state, featureData, isShown] : cases) {
    data.systemInfo.osVersionString = system;
    parse({{"dxv.v1.apps.showNewAppsUnapplicableBanner", state, featureData}});
    EXPECT_EQ(data.showUnapplicableBanner, isShown) << system << " " << state << featureData;
  }
}

TEST_F(FeatureContainerTest, SetsHowLongConflictingProcessesMayTake) {
  const struct {
    const char* state;
    const char* quit;
    const char* kill;
    int quitSeconds;
    int killSeconds;
  } cases[] = {
      {"OFF", "20", "30", 5, 5},  {"ON", "0", "-1", 5, 5}, {"ON", "20", "30", 20, 30},
      {"ON", "", "soon", 20, 30}, {"ON", "7", "", 7, 30},
  };
  // Values carry over from row to row. Zero, negative numbers, empty text and words are not taken,
  // so after 20 and 30 the row with "" and "soon" still has 20 and 30, and the last row changes
  // only the quit time, to 7. With the feature off, both stay at 5.
  for (const auto& [state, quit, kill, quitSeconds, killSeconds] : cases) {
    parse({{"dxv.v1.conflictingProcess.quitTimeOutSec", state, quit},
           {"dxv.v1.conflictingProcess.killTimeOutSec", state, kill}});
    EXPECT_EQ(data.quitTimeoutSeconds, quitSeconds) << quit;
    EXPECT_EQ(data.killTimeoutSeconds, killSeconds) << kill;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
