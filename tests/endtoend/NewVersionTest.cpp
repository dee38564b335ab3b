#include <filesystem>
#include <ostream>
#include <set>

#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/TroubledPanel.h"
#include "yelmutils/StringUtils.h"

namespace {

// How a new version replaces installed ones. These are 1.0 and 2.0, and each comes from another
// installer.
struct Replacement {
  const char* name;
  const char* packageType;
  const char* group;  // the new version's group; 2015 is that of the current versions
  const char* dialog;
  std::set<std::string> remaining;
  YELMUtils::XmlFields entries;  // of the catalogue, about the older versions
  test::Fault fault = {};        // begins when the older versions are installed
  const char* action = "update";
  const char* channelDialog = "";  // the catalogue's settings for the dialogs of all products
  bool isFeatureOn = true;         // with the feature, the user is asked about all older versions

  friend void PrintTo(const Replacement& replacement, std::ostream* output) {
    *output << replacement.name;
  }
};

constexpr char kUpdateAll[] = "updateAllCurrentVersionClicked";
constexpr char kNoDialog[] = "<dialog><showDialog>false</showDialog></dialog>";
constexpr char kNoDialogToKeep[] =
    "<dialog><showDialog>false</showDialog><options><option><name>removeOld</name>"
    "<defaultValue>false</defaultValue></option></options></dialog>";
constexpr char kRemovalListed[] =
    "<dialog><options><option><name>removeOld</name></option></options></dialog>";
constexpr char kAskedAbout[] =
    "<FullAppUpdateDialogData><useCurrentVersionUpdateDialogData>true"
    "</useCurrentVersionUpdateDialogData></FullAppUpdateDialogData>";
const YELMUtils::XmlFields kAskedReplacement{{"updateVersion", "1.0-"},
                                             {"uninstallVersions", "2.0,true"},
                                             {"FullAppUpdateDialogData", kAskedAbout}};

YELMUtils::XmlFields askedReplacement(const char* dialog) {
  YELMUtils::XmlFields entries = kAskedReplacement;
  entries.emplace_back("CurrentVersionUpdateDialogData", dialog);
  return entries;
}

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
    // Where the user isn't asked, the catalogue decides.
    {"AllUnaskedWhenTheProductHasNoDialog",
     "ZORB",
     "2015",
     "",
     {"3.0"},
     askedReplacement(kNoDialog)},
    {"NoneUnaskedWhenTheCatalogueKeepsThem",
     "ZORB",
     "2015",
     "",
     {"1.0", "2.0", "3.0"},
     askedReplacement(kNoDialogToKeep)},
    {.name = "AllWithAllUpdatesWithoutTheFeature",
     .packageType = "ZORB",
     .group = "2015",
     .dialog = "",
     .remaining = {"3.0"},
     .entries = kAskedReplacement,
     .action = kUpdateAll,
     .isFeatureOn = false},
    {.name = "AllWithAllUpdatesWithoutADialog",
     .packageType = "zvPackage",
     .group = "2015",
     .dialog = "",
     .remaining = {"3.0"},
     .entries = askedReplacement(kRemovalListed),
     .action = kUpdateAll,
     .channelDialog = kNoDialog},
    {.name = "NoneWithAllUpdatesWhenTheChannelKeepsThem",
     .packageType = "zvPackage",
     .group = "2015",
     .dialog = "",
     .remaining = {"1.0", "2.0", "3.0"},
     .entries = kAskedReplacement,
     .action = kUpdateAll,
     .channelDialog = kNoDialogToKeep},
    {.name = "NoneWithAllUpdatesWhenTheCatalogueKeepsThem",
     .packageType = "zvPackage",
     .group = "2015",
     .dialog = "",
     .remaining = {"1.0", "2.0", "3.0"},
     .entries = askedReplacement(kNoDialogToKeep),
     .action = kUpdateAll,
     .isFeatureOn = false},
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

std::string catalogue(const std::string& newVersion, const std::string& channelDialog = "") {
  return "<channels><channel name='qzm'><latestVersionGroup>2015</latestVersionGroup>" +
         test::customData({{"CurrentVersionUpdateDialogData", channelDialog}}) + "<products>" +
         version("1.0", "ZORB", {}, "2015") + version("2.0", "zvPackage", {}, "2015") + newVersion +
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
  std::string offer =
      catalogue(version("3.0", replacement.packageType, replacement.entries, replacement.group),
                replacement.channelDialog);
  const bool isForAll = replacement.action == std::string(kUpdateAll);
  if (isForAll) offer = StringUtils::StringFindAndReplace(offer, "'2.0.1'", "'2.0.2'");
  desktop.state.catalogue = offer;
  if (replacement.isFeatureOn) {
    desktop.state.user().features["dxv.v1.apps.QZ2015UpdateWorkflow"] = {};
    desktop.tellFeatures();
  }
  const std::size_t runs = logged("Apps Loaded.").size();
  desktop.deliver("DoFullRefresh", "Manual");
  ASSERT_TRUE(waitForRuns(runs + 1)) << story();

  cause(replacement.fault);
  click("DRAW_3.0", replacement.action);
  if (*replacement.dialog) {
    ASSERT_EQ(waitForDialog(), replacement.dialog) << story();
    host::answerDialog(desktop, "primary");
  }
  ASSERT_TRUE(waitForMode("DRAW_3.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_EQ(installedVersions(), replacement.remaining);
  EXPECT_EQ(listedVersions(), replacement.remaining) << story();
  // A version isn't updated before it is removed.
  const bool isUpdated = isForAll && replacement.remaining.contains("2.0");
  EXPECT_EQ(std::ranges::count(announcements(), "Update DRAW"), isUpdated ? 1 : 0);
}

INSTANTIATE_TEST_SUITE_P(, NewVersion, testing::ValuesIn(kReplacements),
                         [](const auto& test) { return test.param.name; });

}  // namespace
