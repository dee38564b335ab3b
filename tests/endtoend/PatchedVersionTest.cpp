/*
 * The tests here drive a panel in which a patched DRAW is already installed, once for a patch
 * delivered as ZORB and once for one delivered as zvPackage. The fixture builds a catalogue from
 * the test parameter, answers that the patch is applied, and installs the patched row before a
 * test body runs. With zvPackage the patch has its own row DRAW_1.1, with ZORB it shares the row
 * DRAW_1.0, and kPatchVersion and kPatched carry that difference through the tests. The bodies
 * then click rows, send requests in the name of another program, answer dialogs, and compare the
 * rows, the log, the recorded changes and the uploaded product list.
 */
#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/TroubledPanel.h"
#include "yelmutils/XmlBuilder.h"

// DRAW 1.0 is installed with a patch, which the panel's menu of previous versions can undo.
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr char kDownloadManager[] = "ZORB";
constexpr char kSetup[] = "zvPackage";
constexpr char kBase[] = "DRAW_1.0";
constexpr auto FAILED = velto::ProductsPanel::ZVProgressType::FAILED;

class PatchedVersion : public test::TroubledPanel, public testing::WithParamInterface<const char*> {
 protected:
  PatchedVersion() {
    desktop.state.catalogue = catalogue("");
    desktop.replaceAnswer("isKPSServiceEnabled", [](const host::Message&) { return "true"; });
    desktop.replaceAnswer("isPatchApplied", [](const host::Message&) {
      return "<result><patchApplied>true</patchApplied></result>";
    });
  }
  void SetUp() override {
    TroubledPanel::SetUp();
    tell("UserContextData",
         "<feature-response><feature-entry state='ON' "
         "id='com.velto.yelm.dxv.v1.apps.QZ2015UpdateWorkflow'/></feature-response>");
    install(kPatched);
  }

  // The number serves as product version and the base as the version it belongs to. For example,
  // "DRAW", "1.1" and "1.0" give the product code {DRAW-1.1} with baseVersion 1.0 and
  // productVersion 1.1.1, which ties the patch to DRAW 1.0.
  static std::string version(const std::string& code, const std::string& number,
                             const std::string& base, const YELMUtils::XmlFields& entries = {}) {
    const std::string id = code + "-" + number;
    const std::string build = std::string("packageType='") + GetParam() + "' productCode='{" + id +
                              "}' packageCode='" + id + "' baseVersion='" + base +
                              "' productVersion='" + number + ".1'";
    const std::string urls = "<urls><manifestURL>/" + id + "/manifest.xml</manifestURL></urls>";
    return test::product(code, number, entries,
                         test::platform("OSX10-64", test::languageSet(build, "en_US", urls)),
                         "<groups>2015</groups>");
  }
  // Returns the catalogue. The patch is a version of its own only for "Setup".
  static std::string catalogue(const std::string& newVersion) {
    // With zvPackage the list holds DRAW 1.0, DRAW 1.1, the optional new version and NOTE 1.0.
    // With ZORB the entry for DRAW 1.1 is left out. An empty `newVersion` adds nothing.
    return "<channels><channel name='qzm'><latestVersionGroup>2015</latestVersionGroup><products>" +
           version("DRAW", "1.0", "1.0") + (isOfSetup() ? version("DRAW", "1.1", "1.0") : "") +
           newVersion + version("NOTE", "1.0", "1.0") + "</products></channel></channels>";
  }
  // One side must be a std::string, since comparing two char pointers would compare addresses and
  // not text.
  static bool isOfSetup() { return GetParam() == std::string(kSetup); }

  // Another program asks for this version, or for any if `number` is empty, and for the actions of
  // a list.
  void request(const std::string& number, const std::string& actionList) {
    // Only the list "open" has an action, and only in the phase PostInstall. The lists "" and
    // "show" get an empty reply, so a request that names them has nothing to launch.
    desktop.replaceAnswer("GetActionsForId", [](const host::Message& message) {
      return host::textAt(message.data, "//phase") == "PostInstall" &&
                     host::textAt(message.data, "//actionListID") == "open"
                 ? "<actions><action sequence='1' name='Launch'>true</action></actions>"
                 : "";
    });
    // The command line carries just the path of this file, so the file must be written before the
    // panel is told.
    const std::string file = machine.write(
        "request.xml", YELMUtils::buildXml("productInfo", {{"SAPCode", "DRAW"},
                                                           {"productVersion", number},
                                                           {"actionList", actionList}}));
    tell("ProcessCommandLine",
         "<args relaunch=\"true\"><inputXmlPath>" + file + "</inputXmlPath></args>");
  }

  // The confirmation is left open, and the caller decides how to answer it. A failed assertion
  // here ends this helper but not the test that called it.
  void chooseInMenu() {
    click(kBase, "download");
    ASSERT_EQ(waitForDialog(), "PrevVersionConfirmation") << story();
  }
  // Returns what the maker's service was told last to be installed, such as "DRAW 1.0".
  std::vector<std::string> uploaded() const {
    std::vector<std::string> products;
    for (const host::Message& message : sentTo("K7Container_BL")) {
      if (message.name != "UploadDataToKPS") continue;
      // Each upload replaces the result of the one before, so the last message wins. The result is
      // empty if nothing was uploaded.
      products = host::textsAt(message.data, "//sapcode");
      const std::vector<std::string> versions = host::textsAt(message.data, "//version");
      // Codes and versions are paired by position, so a message needs at least as many versions as
      // codes.
      for (std::size_t i = 0; i < products.size(); ++i) products[i] += " " + versions[i];
    }
    return products;
  }

  const std::string kPatchVersion = isOfSetup() ? "1.1" : "1.0";
  // This is built from kPatchVersion and must stay declared after it, because members are
  // initialised in the order of declaration.
  const std::string kPatched = "DRAW_" + kPatchVersion;
};

constexpr auto kNameOfInstaller = [](const auto& info) { return std::string(info.param); };

TEST_P(PatchedVersion, IsOpenedForAProgramThatWantsTheVersion) {
  // The snapshot is compared at the end, to prove that opening the product installs and removes
  // nothing.
  const std::vector<std::string> before = changes();
  request("1.0", "open");
  // A dialog ends the wait too, so an unwanted question shows up in the next check and not as a
  // timeout.
  ASSERT_TRUE(waitUntil([this] {
    return !logged("Launched product - ").empty() || !desktop.state.dialog.get().empty();
  })) << story();
  EXPECT_EQ(desktop.state.dialog.get(), "");
  // The program asked for 1.0, yet with zvPackage the patch 1.1 is launched, because it counts as
  // its base version.
  EXPECT_THAT(logged("Launched product - "), ElementsAre("DRAW " + kPatchVersion)) << story();
  EXPECT_EQ(changes(), before);
}

TEST_P(PatchedVersion, IsOpenedForAProgramAsSoonAsItsRemovalHasFailed) {
  const test::Fault failure{"", kPatched, test::failure("zvpimUnInstallProduct", FAILED, 104)};
  // The removal has to fail in the way that fits the package: through a reported failure of
  // zvpimUnInstallProduct for zvPackage, and through an installer error for ZORB.
  cause(isOfSetup() ? failure : test::Fault{.name = "", .row = kPatched, .installerError = 30});
  click(kPatched, "Uninstall");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
  // This request arrives while the question about the removal is open, so it has to wait until the
  // outcome is known.
  request("1.0", "open");
  EXPECT_THAT(logged("Launched product - "), IsEmpty()) << "it may soon be gone";
  host::answerDialog(desktop, "primary");
  // The removal fails after this answer, so the product is still there and the waiting request can
  // be served.
  EXPECT_TRUE(waitUntil([this] { return logged("Launched product - ").size() == 1; })) << story();
  EXPECT_TRUE(waitForMode(kPatched, "error")) << story();
  // A second request finds the row already in error. It is served as well, and serving it must not
  // clear the error.
  request("1.0", "open");
  EXPECT_TRUE(waitUntil([this] { return logged("Launched product - ").size() == 2; })) << story();
  EXPECT_EQ(shown(kPatched, "mode"), "error") << "the user hasn't seen it yet";
}

TEST_P(PatchedVersion, GoesForTheVersionThatAProgramNamesIfTheUserAgrees) {
  const std::vector<std::string> before = changes();
  // With neither a version nor a list of actions, the installed patch satisfies the request, so no
  // question may appear.
  request("", "");
  ASSERT_TRUE(waitForRest());
  EXPECT_EQ(desktop.state.dialog.get(), "") << "any version will do";
  // Neither list holds an action to launch, so both requests lead to the question. Declining it
  // must leave the products as they were.
  for (const char* actionList : {"", "show"}) {
    request("1.0", actionList);
    ASSERT_EQ(waitForDialog(), "PrevVersionConfirmation") << story();
    host::answerDialog(desktop, "tertiary");
    ASSERT_TRUE(waitForRest());
    EXPECT_EQ(changes(), before);
  }
  request("1.0", "");
  ASSERT_EQ(waitForDialog(), "PrevVersionConfirmation") << story();
  host::answerDialog(desktop, "primary");
  // The growth of the changes shows that the work has begun. Waiting for rest alone could succeed
  // before it starts.
  EXPECT_TRUE(waitUntil([&] { return changes().size() > before.size(); })) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_THAT(uploaded(), ElementsAre("DRAW 1.0"));
}

TEST_P(PatchedVersion, CountsAsInstalledUntilItIsReplaced) {
  const std::string patched = "DRAW " + kPatchVersion;
  // The confirmation stays open while NOTE is installed. NOTE's install causes an upload, which
  // shows what the panel reports for DRAW in the meantime.
  chooseInMenu();
  click("NOTE_1.0", "download");
  ASSERT_TRUE(waitForMode("NOTE_1.0", "uptodate")) << story();
  // The upload may come after the row has changed, so the test waits until two products are named.
  EXPECT_TRUE(waitUntil([this] { return uploaded().size() > 1; }));
  EXPECT_THAT(uploaded(), ElementsAre(patched, "NOTE 1.0")) << "the user is asked";
  host::answerDialog(desktop, "tertiary");
  ASSERT_TRUE(waitForRest());
  // Removing NOTE makes the panel report its products again, this time after the user has declined
  // the replacement.
  click("NOTE_1.0", "Uninstall");
  ASSERT_EQ(waitForDialog(), "UninstallPreferences") << story();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode("NOTE_1.0", "install")) << story();
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(uploaded(), ElementsAre(patched)) << "he keeps it";
}

TEST_P(PatchedVersion, GoesForANewOneAfterItCouldNotBeReplaced) {
  desktop.state.catalogue = catalogue(version("DRAW", "2.0", "2.0", {{"updateVersion", "1.0-"}}));
  // The count is taken before the refresh is asked for, so that the wait can't be satisfied by an
  // earlier run.
  const std::size_t runs = logged("Apps Loaded.").size();
  desktop.deliver("DoFullRefresh", "Manual");
  ASSERT_TRUE(waitForRuns(runs + 1)) << story();

  const test::Fault fullDisk{.name = "",
                             .row = kBase,
                             .request = "startDownload",
                             .result = "DownloadError",
                             .details = {{"errorType", "DiskFullError"}}};
  const test::Fault failure{"", kBase, test::failure("zvpimInstallProduct", FAILED, 105)};
  // The same fault is passed to `cause` and later to `repair`, so that exactly the obstacle that
  // was set up is taken away.
  const test::Fault& fault = isOfSetup() ? failure : fullDisk;
  cause(fault);
  chooseInMenu();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode(kBase, "error")) << story();
  repair(fault);
  click("DRAW_2.0", "update");
  ASSERT_EQ(waitForDialog(), "FullAppUpdateConfirmationWithAdvancedOptions") << story();
  host::answerDialog(desktop, "primary");
  ASSERT_TRUE(waitForMode("DRAW_2.0", "uptodate")) << story();
  ASSERT_TRUE(waitForRest());
  // The replacement by 1.0 has failed, so the patch is what the update to 2.0 has to remove:
  // "Uninstall 1.1" with zvPackage and "Uninstall 1.0" with ZORB.
  EXPECT_THAT(changes(), Contains("Uninstall " + kPatchVersion));
}

INSTANTIATE_TEST_SUITE_P(, PatchedVersion, testing::Values(kDownloadManager, kSetup),
                         kNameOfInstaller);

// Only there the patch has a version of its own, which a program can ask for.
using PatchBySetup = PatchedVersion;
// The alias gives this test a suite name of its own, so that it can be instantiated with zvPackage
// alone.
TEST_P(PatchBySetup, ComesAgainForAProgramThatWantsItWhileItIsReplaced) {
  const std::string latest;
  // The empty number asks for any version. The second round can start like the first, because the
  // first ends with the patch installed again.
  for (const std::string& number : {kPatchVersion, latest}) {
    SCOPED_TRACE(number);
    chooseInMenu();
    host::answerDialog(desktop, "primary");
    // The request must come while the replacement is running, so the test waits for progress
    // before it asks.
    ASSERT_TRUE(waitForMode(kBase, "progress")) << story();
    request(number, "");
    EXPECT_TRUE(waitForMode(kPatched, "uptodate")) << story();
    EXPECT_TRUE(waitForRest());
    EXPECT_THAT(uploaded(), ElementsAre("DRAW 1.1"));
  }
}
INSTANTIATE_TEST_SUITE_P(, PatchBySetup, testing::Values(kSetup), kNameOfInstaller);

}  // namespace
