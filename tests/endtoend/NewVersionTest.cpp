#include <filesystem>
#include <ostream>
#include <set>

#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/TroubledPanel.h"

namespace {

// How a new version takes the place of installed ones. There are 1.0 and 2.0, each from another
// installer.
struct Replacement {
  const char* name;
  const char* packageType;
  const char* group;  // in which the panel lists it; 2015 is the current one
  const char* dialog;
  std::set<std::string> remaining;
  YELMUtils::XmlFields entries;  // of the catalogue: the older versions of the new one
  test::Fault fault = {};        // from when the installed ones are there

  friend void PrintTo(const Replacement& replacement, std::ostream* output) {
    *output << replacement.name;
  }
};

const Replacement kReplacements[] = {
    {"AllThroughTheDownloadManager",
     "ZORB",
     "2015",
     "FullAppUpdateConfirmationWithAdvancedOptions",
     {"3.0"},
     {{"updateVersion", "1.0-"}}},
    {"AllThroughSetup",
     "zvPackage",
     "2015",
     "FullAppUpdateConfirmationWithAdvancedOptions",
     {"3.0"},
     {{"updateVersion", "1.0-"}}},
    {"OnlyTheLatestOutsideTheCurrentGroup",
     "ZORB",
     "2014",
     "FullAppUpdateConfirmation",
     {"1.0", "3.0"},
     {{"updateVersion", "1.0-"}, {"uninstallVersions", "2.0,true"}}},
    {"AllButWhatTheDownloadManagerCantRemove",
     "zvPackage",
     "2015",
     "FullAppUpdateConfirmationWithAdvancedOptions",
     {"1.0", "3.0"},
     {{"updateVersion", "1.0-"}},
     {.name = "", .row = "", .installerError = 30}},
    {"AllButWhatSetupCantRemove",
     "ZORB",
     "2015",
     "FullAppUpdateConfirmationWithAdvancedOptions",
     {"2.0", "3.0"},
     {{"updateVersion", "1.0-"}},
     {"", "", test::refusal("zvpimUnInstallProduct")}},
};

std::string version(const std::string& number, const std::string& packageType,
                    const YELMUtils::XmlFields& entries = {}, const std::string& group = "") {
  const std::string build = "packageType='" + packageType + "' productCode='{DRAW-" + number +
                            "}' packageCode='DRAW-" + number + "' baseVersion='" + number +
                            "' productVersion='" + number + ".1'";
  const std::string urls = "<urls><manifestURL>/" + number + "/manifest.xml</manifestURL></urls>";
  return test::product("DRAW", number, entries,
                       test::platform("OSX10-64", test::languageSet(build, "en_US", urls)),
                       "<groups>" + group + "</groups>");
}

std::string catalogue(const std::string& newVersion) {
  return "<channels><channel name='qzm'><latestVersionGroup>2015</latestVersionGroup><products>" +
         version("1.0", "ZORB") + version("2.0", "zvPackage") + newVersion +
         "</products></channel></channels>";
}

class NewVersion : public test::TroubledPanel, public testing::WithParamInterface<Replacement> {
 protected:
  void SetUp() override {
    desktop.state.catalogue = catalogue("");
    TroubledPanel::SetUp();
  }

  std::set<std::string> installedVersions() const {
    std::set<std::string> versions;
    for (const auto& folder : std::filesystem::directory_iterator(machine / "Applications")) {
      const std::string name = folder.path().filename();
      versions.insert(name.substr(name.rfind(' ') + 1));
    }
    return versions;
  }
  std::set<std::string> listedVersions() const {
    std::set<std::string> versions;
    for (const std::string version : {"1.0", "2.0", "3.0"}) {
      if (shown("DRAW_" + version, "mode") == "uptodate") versions.insert(version);
    }
    return versions;
  }
};

TEST_P(NewVersion, Removes) {
  install("DRAW_1.0");
  install("DRAW_2.0");
  const Replacement& replacement = GetParam();
  desktop.state.catalogue =
      catalogue(version("3.0", replacement.packageType, replacement.entries, replacement.group));
  desktop.deliver("UserContextData",
                  "<feature-response><feature-entry state=\"ON\" "
                  "id=\"com.velto.yelm.dxv.v1.apps.QZ2015UpdateWorkflow\"/></feature-response>");
  const std::size_t runs = logged("Apps Loaded.").size();
  desktop.deliver("DoFullRefresh", "Manual");
  ASSERT_TRUE(waitForRuns(runs + 1)) << story();

  cause(replacement.fault);
  click("DRAW_3.0", "update");
  ASSERT_EQ(waitForDialog(), replacement.dialog) << story();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode("DRAW_3.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_EQ(installedVersions(), replacement.remaining);
  EXPECT_EQ(listedVersions(), replacement.remaining) << story();
}

INSTANTIATE_TEST_SUITE_P(, NewVersion, testing::ValuesIn(kReplacements),
                         [](const auto& test) { return test.param.name; });

}  // namespace
