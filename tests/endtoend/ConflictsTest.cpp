/*
 * Plays through updates that replace an installed application while processes run on a simulated
 * desktop, and checks which of them the panel asks the user about. A catalogue with 1.0 is offered
 * first, both products are installed from it, and then newer versions or updates are published and
 * clicked. The answers about processes and conflicts are worked out afresh for each request from
 * state the fixture shares, so it matters whether a test changes that state before a click, during
 * a dialog or inside another answer. Cancelling must leave the old version in place.
 */
#include <algorithm>
#include <filesystem>
#include <ostream>
#include <string>
#include <vector>

#include "platform/Clock.h"
#include "platform/FileContent.h"
#include "tests/endtoend/UpdatablePanel.h"
#include "yelmutils/SharedText.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"
#include "yelmutils/XmlNode.h"

// Applications that run while others are installed and removed.
namespace {

using namespace velto::ProductsPanel;
using YELMUtils::XmlNode;
using enum ZVProgressType;

constexpr char kUpdateAll[] = "updateAllCurrentVersionClicked";

// The new version replaces the older one, and the user isn't asked.
const YELMUtils::XmlFields kReplacement{
    {"updateVersion", "1.0-"},
    {"uninstallVersions", "1.0,true"},
    {"FullAppUpdateDialogData",
     "<FullAppUpdateDialogData><useCurrentVersionUpdateDialogData>true"
     "</useCurrentVersionUpdateDialogData></FullAppUpdateDialogData>"},
    {"CurrentVersionUpdateDialogData", "<dialog><showDialog>false</showDialog></dialog>"}};

// Builds the catalogue entry of one version. "FILM" and "2.0" give the id "FILM-2.0", which serves
// as product code, package code and manifest folder. The base version equals the version itself,
// so 2.0 is a version of its own and not a patch for 1.0.
std::string version(const std::string& code, const std::string& number,
                    const std::string& packageType) {
  const std::string id = code + "-" + number;
  const std::string build = "packageType='" + packageType + "' productCode='{" + id +
                            "}' packageCode='" + id + "' baseVersion='" + number +
                            "' productVersion='" + number + ".1'";
  const std::string urls = "<urls><manifestURL>/" + id + "/manifest.xml</manifestURL></urls>";
  // 1.0 has nothing older to replace. Any other number gets the fields that remove 1.0.
  return test::product(code, number, number == "1.0" ? YELMUtils::XmlFields() : kReplacement,
                       test::platform("OSX10-64", test::languageSet(build, "en_US", urls)),
                       "<groups>2015</groups>");
}

// Derived fixtures offer 1.0 in their constructors, because `installAndOffer` installs it from the
// catalogue that is current at that time.
class Conflicts : public test::TroubledPanel {
 protected:
  Conflicts() {
    // The reply has to be on the disk before this answer returns, as the panel may read the file
    // from then on. Other addresses get the same empty answer, but no file is written for them.
    desktop.replaceAnswer("downloadCompleteFileSync", [this](const host::Message& job) {
      const std::string address = host::textAt(job.data, "/dlmargs/serverFilePath");
      const std::string path = host::textAt(job.data, "/dlmargs/localFilePath") + "/" +
                               host::textAt(job.data, "/dlmargs/localFileName");
      // The question to the service travels in the address itself, so the address is enough to
      // work out the reply.
      if (address.find("/conflicting?") != std::string::npos) {
        EXPECT_EQ(platform::replaceFile(path, conflictsOf(address)), 0);
      }
      return "";
    });
    // The list is made anew for each request. A change to `running` therefore shows at the panel's
    // next look, not before.
    desktop.replaceAnswer("GetRunningProcessesRequest",
                          [this](const host::Message&) { return runningProcesses(); });
  }

  // Replaces the whole catalogue. The versions {"1.0", "2.0"} give DRAW 1.0, FILM 1.0, DRAW 2.0
  // and FILM 2.0, in this order. The panel doesn't learn of it here; that takes a refresh.
  void offer(const std::string& packageType, const std::vector<std::string>& versions) {
    std::string products;
    for (const std::string& number : versions) {
      for (const char* code : {"DRAW", "FILM"}) products += version(code, number, packageType);
    }
    desktop.state.catalogue =
        "<channels><channel name='qzm'><latestVersionGroup>2015</latestVersionGroup><products>" +
        products + "</products></channel></channels>";
    // The flag is read nowhere else, so a test has to set it before it calls `installAndOffer`.
    // The offer made by the fixture's constructor comes too early for that.
    if (!asksFirst) return;
    desktop.state.catalogue = StringUtils::StringFindAndReplace(
        desktop.state.catalogue.text(), "<custom-data>",
        "<custom-data><custom-entry key='showNotice'><value>true</value></custom-entry>");
  }

  // Installs DRAW 1.0 and FILM 1.0. Then the maker offers these versions of both or, if there is
  // only one, updates.
  void installAndOffer(const std::string& packageType, const std::vector<std::string>& versions) {
    install("DRAW_1.0");
    install("FILM_1.0");
    offer(packageType, versions);
    if (versions.size() == 1) desktop.state.updates = test::updates({"DRAW/1.1", "FILM/1.1"});
    // Counted before the refresh is requested. Otherwise a quick run could already be in the
    // count, and the wait would be for one more that never comes.
    const std::size_t runs = logged("Apps Loaded.").size();
    desktop.deliver("DoFullRefresh", "Manual");
    ASSERT_TRUE(waitForRuns(runs + 1)) << story();
  }

  // Looks at the disk and not at what the panel shows. The version is written with a blank here,
  // as in "FILM 1.0", unlike the row "FILM_1.0" and the process "FILM-1.0".
  bool isInstalled(const std::string& version) const {
    return std::ranges::any_of(
        std::filesystem::directory_iterator(machine / "Applications"),
        [&](const auto& folder) { return folder.path().filename().string().starts_with(version); });
  }

  // The names of the running processes, with blanks between them. Each version has an application,
  // such as "DRAW-1.0", and a background process, such as "DRAW-1.0-Agent", which the panel may
  // end. Neither runs unless its version is installed.
  YELMUtils::SharedText running;
  // Whether the maker's service says for which version a process is in the way.
  bool namesVersions = true;
  // Whether each install begins with a notice about privacy.
  bool asksFirst = false;

  // Returns the elevation manager's reply about the running processes.
  std::string runningProcesses() const {
    std::vector<std::string> names;
    StringUtils::SplitStrings(names, running.get(), " ");
    YELMUtils::XmlBuilder reply("<output><result>success</result></output>");
    const YELMUtils::XmlElement list = reply.addGroup("runningProcesses");
    int id = 0;
    for (const std::string& name : names) {
      // Both "DRAW-1.0" and "DRAW-1.0-Agent" lead to the folder "DRAW 1.0". This relies on codes
      // of four characters and numbers of three. A test can thus name "DRAW-2.0" in advance, and
      // the process appears once that version is installed.
      if (!isInstalled(name.substr(0, 4) + " " + name.substr(5, 3))) continue;
      list.addGroup("runningProcess", {{"executableName", name},
                                       {"friendlyName", name},
                                       {"processID", std::to_string(++id)},
                                       {"processPath", "/Maker/" + name}});
    }
    return reply.text();
  }

 private:
  // Returns the reply of the maker's service. It is about exactly the versions in the request.
  std::string conflictsOf(std::string address) const {
    // Decoding changes the text in place, hence the parameter by value. It must come before the
    // search for '<', which is where the XML of the question begins.
    StringUtils::GetURLDecodedString(address);
    YELMUtils::XMLParser question;
    question.initWithXMLString(address.substr(address.find('<')));
    std::string builds;
    for (const XmlNode build : XmlNode(question).children("BuildId")) {
      const std::string code = build.child("SAPCode").text();
      const std::string number = build.child("Version").text();
      // The element stays open here, and both uses below close it. For FILM 1.0 they give
      // ^FILM-1.0$ and ^FILM-1.0-Agent$. The dollar sign keeps the application's expression from
      // matching its agent too.
      const std::string name = "<RegularExpression>^" + code + "-" + number;
      builds += "<Build>";
      // Without the BuildId the panel can't tell from the reply which version a process belongs
      // to.
      if (namesVersions) {
        builds += YELMUtils::buildXml("BuildId", {{"SAPCode", code}, {"Version", number}});
      }
      builds += "<ConflictingProcess>" + name +
                "$</RegularExpression></ConflictingProcess>"
                "<ConflictingProcess headless='true' forceKillAllowed='true' veltoOwned='true'>" +
                name +
                "-Agent$</RegularExpression><RelativePath>/Maker</RelativePath>"
                "</ConflictingProcess></Build>";
    }
    return "<ConflictingProcessResponse>" + builds + "</ConflictingProcessResponse>";
  }
};

// --- A new version is installed, and the one before has to be removed ---

// A running process that isn't in the way of the removal.
struct Bystander {
  const char* name;
  // With "update" just the clicked row is concerned, with `kUpdateAll` DRAW is replaced in the
  // same run as well.
  const char* action;
  // Goes into `Conflicts::running`. The names carry the number 2.0, so these processes are first
  // reported when the new version is there.
  const char* running;
  bool namesVersions = true;

  // GoogleTest finds this through the argument's type and prints the name instead of the bytes of
  // the struct.
  friend void PrintTo(const Bystander& bystander, std::ostream* output) {
    *output << bystander.name;
  }
};

class OlderVersion : public Conflicts, public testing::WithParamInterface<Bystander> {
 protected:
  OlderVersion() {
    namesVersions = GetParam().namesVersions;
    offer("zvPackage", {"1.0"});
  }
};

// FILM 1.0 has to go without a question and without a signal to any process, although one of a new
// version runs by then.
TEST_P(OlderVersion, GoesWhileOthersRun) {
  installAndOffer("zvPackage", {"1.0", "2.0"});
  running.set(GetParam().running);
  click("FILM_2.0", GetParam().action);
  // A dialog ends the wait as well, so a needless question fails at the check below and not after
  // a timeout.
  ASSERT_TRUE(waitUntil([this] {
    return shown("FILM_2.0", "mode") == "uptodate" || !desktop.state.dialog.get().empty();
  })) << story();
  EXPECT_EQ(desktop.state.dialog.get(), "");
  EXPECT_TRUE(waitForRest());
  EXPECT_FALSE(isInstalled("FILM 1.0"));
  EXPECT_EQ(
      std::ranges::count(desktop.received(), "QuitSignalToProcessRequest", &host::Message::name),
      0);
}

INSTANTIATE_TEST_SUITE_P(
    , OlderVersion,
    testing::Values(Bystander{"AnotherProductOfTheRun", kUpdateAll, "DRAW-2.0"},
                    Bystander{"ItsAgent", kUpdateAll, "DRAW-2.0-Agent"},
                    Bystander{"AgentOfTheNewVersion", "update", "FILM-2.0-Agent"},
                    Bystander{"AgentThatNoVersionIsNamedFor", "update", "FILM-2.0-Agent", false}),
    [](const auto& info) { return std::string(info.param.name); });

// --- The user is asked something else first, and starts the application meanwhile ---

class AskedRun : public Conflicts, public testing::WithParamInterface<const char*> {
 protected:
  AskedRun() { offer(GetParam(), {"1.0"}); }
};

// The process starts between the first dialog and its answer. A panel that relied on what it saw
// at the click would remove FILM 1.0 while it is in use.
TEST_P(AskedRun, ReplacesNothingThatIsInUse) {
  asksFirst = true;
  installAndOffer(GetParam(), {"1.0", "2.0"});
  click("FILM_2.0", kUpdateAll);
  ASSERT_EQ(waitForDialog(), "PII") << story();
  running.set("FILM-1.0");
  host::answerDialog(desktop, "primary");
  ASSERT_EQ(waitForDialog(), "ConflictingProcess") << story();
  host::answerDialog(desktop, "secondary");
  EXPECT_TRUE(waitForMode("FILM_2.0", "update")) << story();
  EXPECT_TRUE(isInstalled("FILM 1.0"));
}

// The system asks for a password before it starts the first installer, and tells the panel nothing.
// Meanwhile the user starts the applications.
TEST_P(AskedRun, LooksAgainAfterAPrompt) {
  // Which request starts the first installer depends on the package type, and the prompt has to
  // hold up that one.
  const std::string start =
      std::string(GetParam()) == "ZORB" ? "LaunchLumoraHelper" : "ElevatedTaskRequest";
  installAndOffer(GetParam(), {"1.0", "2.0"});
  // The trap is set in two steps. The first look at the processes finds none and arms the answer
  // to `start`, so requests of that name made earlier, such as those of the installs, aren't held
  // up.
  desktop.replaceAnswer("GetRunningProcessesRequest", [&, this](const host::Message&) {
    desktop.replaceAnswer("GetRunningProcessesRequest",
                          [this](const host::Message&) { return runningProcesses(); });
    desktop.replaceAnswer(start, [&, this](const host::Message& message) {
      // The usual answer has to be back before `desktop.answer` is called, which would otherwise
      // end up here again. It also means that just the first start is delayed.
      desktop.replaceAnswer(start, {});
      running.set("DRAW-1.0 FILM-1.0");
      platform::sleepMs(3000);
      return desktop.answer(message);
    });
    return runningProcesses();
  });
  click("FILM_2.0", kUpdateAll);
  // Each product gets a dialog of its own, DRAW first. Cancelling the one for DRAW must not keep
  // the panel from asking about FILM.
  for (const char* code : {"DRAW", "FILM"}) {
    ASSERT_EQ(waitForDialog(), "ConflictingProcess") << story();
    const std::string list = host::textAt(desktop.state.dialog.get(), "//bodyText");
    EXPECT_NE(list.find(code), std::string::npos) << list;
    host::answerDialog(desktop, "secondary");
  }
  EXPECT_TRUE(waitForMode("DRAW_2.0", "update") && waitForMode("FILM_2.0", "update")) << story();
  EXPECT_FALSE(isInstalled("DRAW 2.0") || isInstalled("FILM 2.0"));
}

INSTANTIATE_TEST_SUITE_P(, AskedRun, testing::Values("ZORB", "zvPackage"),
                         [](const auto& info) { return std::string(info.param); });

// --- In a language that lacks the panel's texts ---

class Untranslated : public Conflicts {
 protected:
  Untranslated() {
    // An empty reply leaves the panel without any translated text.
    desktop.replaceAnswer("LocalizeData", [](const host::Message&) { return ""; });
    offer("ZORB", {"1.0"});
  }
};

TEST_F(Untranslated, ConflictsAreToldInEnglish) {
  installAndOffer("ZORB", {"1.0", "2.0"});
  running.set("FILM-1.0");
  // This action concerns the whole list, so it has to work without a row.
  click("", kUpdateAll);
  ASSERT_EQ(waitForDialog(), "ConflictingProcess") << story();
  const std::string dialog = desktop.state.dialog.get();
  // The first element spells out std::pair, as the type of the list is deduced from it. The others
  // are converted to that type.
  for (const auto& [name, text] :
       {std::pair("title", "Please close the following applications to continue:"),
        {"bodyText", "- FILM-1.0<br>"},
        {"primaryButton", "Continue"},
        {"secondaryButton", "Cancel"},
        {"tertiaryButton", "Learn More"}}) {
    EXPECT_EQ(host::textAt(dialog, std::string("//") + name), text);
  }
  host::answerDialog(desktop, "secondary");
  EXPECT_TRUE(waitForRest());
}

// --- Retries ---

// How an update fails that an "update all" has begun.
struct Failure : test::Fault {
  std::string packageType;
  std::vector<std::string> versions;

  // The fault belongs to the row of the last version, so `versions` mustn't be empty: {"1.0",
  // "2.0"} gives "FILM_2.0", and {"1.0"} gives "FILM_1.0". Inside the initializers the names mean
  // the parameters, which matters for the base, since it is built before the members.
  Failure(const char* name, const std::string& packageType,
          const std::vector<std::string>& versions, const std::string& request,
          const std::string& reply = "", const char* result = "",
          const YELMUtils::XmlFields& details = {})
      : Fault{name, "FILM_" + versions.back(), request, reply, result, details},
        packageType(packageType),
        versions(versions) {}
};

const YELMUtils::XmlFields kDiskFull{{"errorType", "DiskFullError"}};
constexpr char kNoRights[] =
    "<output><result>failed</result><errorType>RUVCorrupt</errorType></output>";

// `kDiskFull` has to stand above this table, which reads it while it is built. The last entry has
// a single version, so there the failing step is the update to 1.1 and not the installation of
// 2.0.
const Failure kFailures[] = {
    {"OfSetup", "zvPackage", {"1.0", "2.0"}, test::failure("zvpimInstallProduct", FAILED, 118)},
    {"BeforeSetupRan", "zvPackage", {"1.0", "2.0"}, "ElevatedTaskRequest", kNoRights},
    {"OfADownload", "ZORB", {"1.0", "2.0"}, "startDownload", "", "DownloadError", kDiskFull},
    {"OfRights", "ZORB", {"1.0", "2.0"}, "LaunchLumoraHelper", kNoRights},
    {"OfRightsToUpdate", "ZORB", {"1.0"}, "LaunchLumoraHelper", kNoRights},
};

class FailedRun : public Conflicts, public testing::WithParamInterface<Failure> {
 protected:
  FailedRun() { offer(GetParam().packageType, {"1.0"}); }
};

// The user has started the applications meanwhile.
TEST_P(FailedRun, AsksOnRetryForWhatIsInTheWayNow) {
  installAndOffer(GetParam().packageType, GetParam().versions);
  // The failure comes after the "update all" has looked for processes.
  desktop.replaceAnswer("GetRunningProcessesRequest", [this](const host::Message&) {
    // `running` is still empty now, so the panel sees nothing in the way and goes on to the step
    // that fails.
    cause(GetParam());
    return runningProcesses();
  });
  click(GetParam().row, kUpdateAll);
  ASSERT_TRUE(waitForMode(GetParam().row, "error")) << story();
  repair(GetParam());
  // Both applications run now, but the retry is for FILM alone. The dialog may therefore name
  // FILM-1.0 and must not mention DRAW.
  running.set("DRAW-1.0 FILM-1.0");
  click(GetParam().row, "retry");
  ASSERT_EQ(waitForDialog(), "ConflictingProcess") << story();
  const std::string list = host::textAt(desktop.state.dialog.get(), "//bodyText");
  EXPECT_NE(list.find("FILM-1.0"), std::string::npos) << list;
  EXPECT_EQ(list.find("DRAW"), std::string::npos) << list;
  host::answerDialog(desktop, "secondary");
  // After the cancel the row offers the update again and no longer shows the error.
  EXPECT_TRUE(waitForMode(GetParam().row, "update"));
  EXPECT_TRUE(isInstalled("FILM 1.0"));
}

INSTANTIATE_TEST_SUITE_P(, FailedRun, testing::ValuesIn(kFailures), test::kNameOfFault);

}  // namespace
