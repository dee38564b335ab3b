/*
 * Checks which build of a product a retry installs after a lasting error, and what stays behind if
 * that retry is cancelled. Each entry of the table describes the versions on offer, what is
 * installed before, and the expected outcome. The fixture turns it into a catalogue and a set of
 * features, then a test makes the install fail, has all rows resolved again and clicks Retry.
 * Since the row looks alike for both builds, the list of installed products on the simulated
 * machine tells which one was taken.
 */
#include <ostream>

#include "tests/catalog/Catalogue.h"
#include "tests/endtoend/TroubledPanel.h"

// "Setup" fails for good. After some errors, which the maker's server lists, Retry installs the
// product's ZORB build instead, if there is one.
namespace {

using test::languageSet;
using testing::ElementsAre;

// catalogue() offers this product in every case, so there is always another install to start.
constexpr char kOther[] = "PLAY_1.0";

// A version of FILM. Those after 1.0 are patches for it.
struct Version {
  const char* number;
  bool hasOlderBuild;
};

// `tried` and `installed` differ where the patch has no older build but its base version has one:
// 1.1 fails, and the retry installs 1.0.
struct Retry {
  const char* name;
  std::vector<Version> versions;
  const char* before;     // the version that is installed already, or empty
  const char* tried;      // the version whose install fails
  const char* installed;  // the version that the retry installs
  bool isOlderBuild;
  bool isListed = true;  // whether the server's features name the product

  // GoogleTest finds this function by the type of its argument, and prints the name of the case
  // instead of its bytes.
  friend void PrintTo(const Retry& retry, std::ostream* output) { *output << retry.name; }
};

// The fourth and fifth entries differ only in the server's list: without FILM on it, the retry
// stays with 1.1. In the last one 1.0 is installed already, so the retry stays with the patch even
// though both versions have an older build. The tests of cancelling pick entries by their index,
// so the order matters.
const Retry kRetries[] = {
    {"WithoutOlderBuild", {{"1.0", false}}, "", "1.0", "1.0", false},
    {"WithOlderBuild", {{"1.0", true}}, "", "1.0", "1.0", true},
    {"OfAPatch", {{"1.0", false}, {"1.1", false}}, "", "1.1", "1.1", false},
    {"OfAPatchOfAnOlderBuild", {{"1.0", true}, {"1.1", false}}, "", "1.1", "1.0", true},
    {"OfAnUnlistedPatch", {{"1.0", true}, {"1.1", false}}, "", "1.1", "1.1", false, false},
    {"OfAPatchUpdate", {{"1.0", false}, {"1.1", false}}, "1.0", "1.1", "1.1", false},
    {"OfAPatchUpdateWithOlderBuild", {{"1.0", true}, {"1.1", true}}, "1.0", "1.1", "1.1", false},
};

// The folder gives each build a manifest of its own.
std::string build(const std::string& attributes, const std::string& folder,
                  const std::string& elements = "") {
  return languageSet(
      attributes, "en_US",
      "<urls><manifestURL>/" + folder + "/manifest.xml</manifestURL></urls>" + elements);
}

std::string product(const std::string& code, const Version& version) {
  const std::string number = version.number;
  // The base version is 1.0 for each number, so FILM 1.1 is a patch with the product version
  // 1.1.0.1. Only this build needs CORE; the older one below has no dependencies.
  std::string builds = build("packageType='zvPackage' packageCode='" + code +
                                 "' baseVersion='1.0' productVersion='" + number + ".0.1'",
                             code + number, test::dependencies({{"CORE", "1.0"}}));
  if (version.hasOlderBuild) {
    // For FILM 1.0 the id is "FILM1.0-older". isOlderBuildInstalled() and StandingOlderBuild spell
    // it out again, so all three have to change together.
    const std::string id = code + number + "-older";
    builds += build("packageType='ZORB' productCode='{" + id + "}'", id);
  }
  return test::product(code, number, {}, test::platform("OSX10-64", builds),
                       "<groups>2015</groups>");
}

std::string catalogue(const std::vector<Version>& versions) {
  const std::string core =
      languageSet("packageType='zvPackage' packageCode='CORE' baseVersion='1.0'");
  std::string products = product("PLAY", {"1.0", false});
  for (const Version& version : versions) products += product("FILM", version);
  return "<channels><channel name='qzm'><latestVersionGroup>2015</latestVersionGroup><products>" +
         products + "</products></channel>" +
         test::channel("sti", test::product("CORE", "1.0", {}, test::platform("OSX10-64", core))) +
         "</channels>";
}

class OlderBuild : public test::TroubledPanel, public testing::WithParamInterface<Retry> {
 protected:
  static std::string film(const std::string& version) { return "FILM_" + version; }

  void SetUp() override {
    const Retry& retry = GetParam();
    desktop.state.catalogue = catalogue(retry.versions);
    // Where a version is to be installed first, only the first one is offered at the start.
    // Otherwise the patch would be on offer before its base is there.
    if (*retry.before) desktop.state.catalogue = catalogue({retry.versions.front()});
    // This assignment replaces all features, so the entry for FILM has to be added after it. The
    // error code is the one that fail() causes.
    desktop.state.user().features = {
        {"dxv.v1.apps.zvErrorCodes",
         {.data = "<error-codes><error-code>104</error-code></error-codes>"}}};
    if (retry.isListed) desktop.state.user().features["dxv.v1.zvApps.FILM"] = {};
    TroubledPanel::SetUp();
    if (!*retry.before) return;
    install(film(retry.before));
    // Now that the base is installed, the patch appears in the catalogue, and a refresh makes the
    // client read it.
    desktop.state.catalogue = catalogue(retry.versions);
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.deliver("DoFullRefresh", "Manual");
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  }

  void fail(const std::string& row) {
    // The fault is taken away again at the end, so that the retry can succeed. The row keeps its
    // error until then.
    const test::Fault fault{"", row, test::failure("zvpimInstallProduct", FAILED, 104)};
    cause(fault);
    click(row, *GetParam().before ? "update" : "download");
    ASSERT_TRUE(waitForMode(row, "error")) << story();
    repair(fault);
  }
  // Has all rows resolved again, which happens at the end of another install.
  void resolveAll() {
    click(kOther, "download");
    // The install has to be under way before it is cancelled. Cancelling brings the row back to
    // where it was, so PLAY is never left installed.
    ASSERT_TRUE(waitForMode(kOther, "progress")) << story();
    click(kOther, "cancel");
    ASSERT_TRUE(waitForMode(kOther, "install")) << story();
  }
  bool isOlderBuildInstalled(const std::string& version) const {
    return !desktop.state.installed.get("{FILM" + version + "-older}").empty();
  }

  static constexpr auto FAILED = velto::ProductsPanel::ZVProgressType::FAILED;
};

TEST_P(OlderBuild, IsTakenByARetryIfThereIsOne) {
  const Retry& retry = GetParam();
  fail(film(retry.tried));
  resolveAll();
  // Counted after the other install, so that only what the retry announces is compared.
  const std::size_t before = announcements().size();
  click(film(retry.tried), "retry");
  EXPECT_TRUE(waitForMode(film(retry.installed), "uptodate")) << story();
  EXPECT_TRUE(waitForRest());
  EXPECT_EQ(isOlderBuildInstalled(retry.installed), retry.isOlderBuild);
  const std::vector<std::string> told = announcements();
  // The parentheses are needed: with braces this would be a vector of two iterators. The retry
  // announces itself once, and as the same kind of action as the first attempt.
  EXPECT_THAT(std::vector(told.begin() + before, told.end()),
              ElementsAre(*retry.before ? "Update FILM" : "Install FILM"));
}

INSTANTIATE_TEST_SUITE_P(, OlderBuild, testing::ValuesIn(kRetries),
                         [](const auto& test) { return test.param.name; });

// The row then has the build for "Setup" again, with all the products that this build needs.
using CancelledOlderBuild = OlderBuild;
// The alias gives this test a suite name of its own, so that it runs only with the entries chosen
// for it below.
TEST_P(CancelledOlderBuild, LeavesNothingBehind) {
  const Retry& retry = GetParam();
  fail(film(retry.tried));
  // The fault is for the row that the retry installs, which for a patch is the base: FILM_1.1 is
  // clicked, but FILM_1.0 downloads. It keeps the download open long enough to resolve the rows
  // and cancel.
  const test::Fault silence{"", film(retry.installed), "startDownload"};
  cause(silence);
  click(film(retry.tried), "retry");
  ASSERT_TRUE(waitForState(nameOf(velto::ProductsPanel::FILE_DOWNLOADING_STATE))) << story();
  resolveAll();
  repair(silence);
  click(film(retry.installed), "cancel");
  ASSERT_TRUE(waitForMode(film(retry.installed), "install")) << story();
  ASSERT_TRUE(waitForRest());
  // A complete install shows that the row is usable again after the cancelled one.
  install(film(retry.installed));
}

// These are the two entries in which the retry takes the older build.
INSTANTIATE_TEST_SUITE_P(, CancelledOlderBuild, testing::Values(kRetries[1], kRetries[3]),
                         [](const auto& test) { return test.param.name; });

// The older build was installed when the client ran before. By now nothing is installed through
// "Setup".
class StandingOlderBuild : public test::UsedPanel {
 protected:
  void SetUp() override {
    // The product has to be on the machine before the client starts, so this comes before the
    // base's SetUp().
    ASSERT_NO_FATAL_FAILURE(test::addInstalled(desktop, "{FILM1.0-older}", "FILM"));
    desktop.state.catalogue = catalogue({{"1.0", true}, {"1.1", false}});
    UsedPanel::SetUp();
    tell("UserContextData",
         "<feature-response><feature-entry state='OFF' id='com.velto.yelm.dxv.v1.zvApps.FILM'/>"
         "</feature-response>");
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.deliver("DoFullRefresh", "Manual");
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  }
};

// The program asks for 1.1 while its base is there as the older build. The client has to come to
// rest without announcing any install.
TEST_F(StandingOlderBuild, IsntInstalledAgainForAProgramThatWantsItsPatch) {
  tell("ProcessCommandLine",
       "<args relaunch=\"true\"><appMode>Install</appMode><sapCode>FILM</sapCode>"
       "<productVersion>1.1</productVersion></args>");
  ASSERT_TRUE(waitForRest());
  EXPECT_THAT(announcements(), testing::IsEmpty());
}

}  // namespace
