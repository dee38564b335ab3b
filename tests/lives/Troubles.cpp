/*
 * Gives the companions around the panel faults by name, and takes the faults away again. The table
 * kTroubles pairs each Fault with the function that begins it: some replace the desktop's answer
 * to a request, others write a script for "Setup" or change the desktop's state. Where a fault
 * matters to later steps, the function also notes that in the Scene or tells its Laws. breakPeer()
 * begins one fault, and further ones may follow before repairAll() ends them together and has the
 * work answered that was ignored meanwhile.
 */
#include "tests/lives/Troubles.h"

#include <filesystem>
#include <iterator>

#include "host/companions/SessionWork.h"
#include "platform/FileContent.h"
#include "tests/endtoend/TroubledPanel.h"
#include "tests/lives/Steps.h"

namespace test {
namespace {

using enum velto::ProductsPanel::ZVProgressType;

// scriptSetup() writes this file and repairAll() removes it, so both have to take the path from
// here.
std::string setupScript(const Scene& scene) {
  return scene.desktop.state.folder + "/ZVCore/Setup.script";
}

// Functions that give a companion a fault.

void answerOtherwise(Scene& scene, const Fault& trouble) {
  // The answer is used long after this function has returned, and holds references. So the fault
  // has to be one from kTroubles, not a temporary, and the scene has to last as long as its
  // answers are in use.
  scene.desktop.replaceAnswer(trouble.request, [&](const host::Message& message) {
    // A fault without a result only replies: "self-update-refused" returns "false" and reports
    // nothing. "disk-full" has one, so the session hears of a DownloadError before the reply is
    // returned.
    if (*trouble.result != '\0') trouble.report(scene.desktop, host::sessionOf(message));
    return trouble.reply;
  });
}

// The panel learns only with its next refresh that there are updates again.
void hideUpdates(Scene& scene, const Fault& trouble) {
  scene.desktop.replaceAnswer(trouble.request, [&](const host::Message& message) {
    // This is set when the request comes, not when the fault begins. If the panel never asks while
    // the fault lasts, its list isn't counted as old.
    scene.isListOld = true;
    trouble.report(scene.desktop, host::sessionOf(message));
    return trouble.reply;
  });
}

// The panel can't learn that the client's copy of the catalogue is old, and may read it later.
void hideCopy(Scene& scene, const Fault& trouble) {
  scene.desktop.replaceAnswer(trouble.request, [&](const host::Message&) {
    // The world is asked at each request, and the result assigned rather than added. A request
    // that comes when the copy is up to date therefore clears the mark again.
    scene.isCopyOld = scene.world.isCopyOld();
    return trouble.reply;
  });
}

// The system asks for an administrator's password.
void declineRights(Scene& scene, const Fault& trouble) {
  scene.desktop.replaceAnswer(trouble.request, [&](const host::Message&) {
    // The laws hear of this with each request that is refused, and not at all if none comes.
    scene.laws.hear({Deed::KEEP_CREDENTIALS});
    return trouble.reply;
  });
}

// Has two effects for one request: the laws learn that there was no session, and the list counts
// as old from then on.
void refuseSession(Scene& scene, const Fault& trouble) {
  scene.desktop.replaceAnswer(trouble.request, [&](const host::Message&) {
    scene.laws.hear({Deed::REFUSE_SESSION});
    scene.isListOld = true;  // a search for updates needs one, too
    return trouble.reply;
  });
}

// The companion has the work, but does it only when it is repaired.
void fallSilent(Scene& scene, const Fault& trouble) {
  // While this is set, timed() finds no step too long. It is added to what is there, so that a
  // silent download after a silent close doesn't clear it.
  scene.quitsSlowly |=
      trouble.request == "installUpdates" || trouble.request == "closeSessionAsync";
  scene.desktop.replaceAnswer(trouble.request, [&](const host::Message& message) {
    // The job is kept with its session although nobody works on it. That is how repairAll() finds
    // it later and has it answered.
    scene.desktop.state.sessions.beginWork(host::sessionOf(message), message);
    return "";
  });
}

// Here the fault's request is the whole text of the script, not the name of a request. There is
// one script file, so of two such faults the later one counts.
void scriptSetup(Scene& scene, const Fault& trouble) {
  const int error = platform::replaceFile(setupScript(scene), trouble.request);
  // The fault can't be played without its script, so this is left in the scene as the reason why
  // the step failed.
  if (error != 0) scene.failure = "can't script \"Setup\"";
}

// Each installer reports its progress once more after the failure: the report was on its way.
void loseNetwork(Scene& scene, const Fault& trouble) {
  answerOtherwise(scene, trouble);
  const std::string install = "zvpimInstallProduct";
  // The table's fault names the request for the desktop's answer, so the script for "Setup" needs
  // a Fault of its own. This one is a temporary, which will do because scriptSetup() has read it
  // by the time it returns; answerOtherwise() couldn't take it.
  scriptSetup(scene, {.name = trouble.name,
                      .row = "",
                      .request = failure(install, FAILED_RETRYABLE, 118) + lateProgress(install)});
}

// For scripts after which "Setup" leaves the panel waiting, such as one that only accepts an
// installation. The script itself doesn't tell the scene so, hence the mark.
void silenceSetup(Scene& scene, const Fault& trouble) {
  scene.isSetupSilent = true;
  scriptSetup(scene, trouble);
}

// The laws hear of this at once, before any removal is tried, because the script gives no chance
// to tell them when one fails.
void failRemovals(Scene& scene, const Fault& trouble) {
  scene.laws.hear({Deed::FAIL_REMOVALS});
  scriptSetup(scene, trouble);
}

void hideProfile(Scene& scene, const Fault& trouble) {
  scene.laws.hear({Deed::HIDE_CONFLICTS});
  answerOtherwise(scene, trouble);
}

// Replaces no answer: the desktop has a flag for this page, which repairAll() takes back.
void showSignInPage(Scene& scene, const Fault&) {
  scene.laws.hear({Deed::HIDE_CONFLICTS});
  scene.desktop.state.isSignInPageShown = true;
}

void refusePreferences(Scene& scene, const Fault& trouble) {
  // Set from the start, even if no choice is refused later. repairAll() leaves it set, as a choice
  // that wasn't stored is still missing when the store works again.
  scene.isStoreBehind = true;
  answerOtherwise(scene, trouble);
}

// What the panel hasn't read yet it can't read any more.
void losePreferences(Scene& scene) {
  // If the preferences are enabled already, the laws aren't told, since the fault then takes
  // nothing from the panel.
  if (!scene.desktop.state.arePreferencesEnabled) scene.laws.hear({Deed::LOSE_PREFERENCES});
}

void silenceStore(Scene& scene, const Fault& trouble) {
  // The first mark ends with repairAll(); the second outlasts it.
  scene.isStoreSilent = scene.isStoreBehind = true;
  answerOtherwise(scene, trouble);
  losePreferences(scene);
}

// The stored preferences are cut off, and only the panel can repair them.
void cutPreferences(Scene& scene, const Fault&) {
  host::TextStore& store = scene.desktop.state.user().preferences;
  const std::string whole = store.get(kPreferences);
  // Without stored preferences there is nothing to cut, and the store must not be marked as
  // damaged.
  if (whole.empty()) return;
  scene.world.users.at(scene.world.user).isStoreDamaged = true;
  // Of 101 characters the first 50 stay, so the text ends in the middle.
  if (!store.set(kPreferences, whole.substr(0, whole.size() / 2))) {
    scene.failure = "can't cut the preferences";
  }
  losePreferences(scene);
}

// The fault has the exit code instead of a request.
void failInstaller(Scene& scene, const Fault& trouble) {
  scene.laws.hear({Deed::FAIL_REMOVALS});
  // The text has to be a number, or std::stoi throws: "30" makes the installer end with 30.
  // repairAll() sets this back to 0.
  scene.desktop.state.installerError = std::stoi(trouble.request);
}

void loseHelper(Scene& scene, const Fault&) {
  scene.laws.hear({Deed::FAIL_REMOVALS});
  scene.desktop.state.isHelperLost = true;
}

// The two functions below build on this one, so all three kinds of blocking end when repairAll()
// empties the list of processes.
void blockInstaller(Scene& scene, const Fault&) {
  scene.desktop.state.blockingProcesses.set("block:Painter");
}

// The installer doesn't look again when it is told to go on.
void blockInstallerOnce(Scene& scene, const Fault& trouble) {
  blockInstaller(scene, trouble);
  scene.desktop.state.isAskingOnce = true;
}

// The installer has given up by the time when the user wants it to go on.
void blockInstallerForGood(Scene& scene, const Fault& trouble) {
  blockInstaller(scene, trouble);
  scene.desktop.replaceAnswer(trouble.request, [&](const host::Message& message) {
    // This happens only when the panel asks to go on. Until then the session keeps its work, as
    // with the other ways of blocking; then the work ends first, and the reply tells of the
    // failure.
    scene.desktop.state.sessions.endWork(host::sessionOf(message));
    return trouble.reply;
  });
}

// A plain function pointer can be compared, and repairAll() relies on that: it knows the faults
// that ignore work by their having fallSilent here. A new function that wraps fallSilent would be
// missed there, and its work would stay unanswered.
struct Trouble {
  void (*begin)(Scene& scene, const Fault& fault);
  Fault fault;
};
// What the request of a fault means depends on the function beside it: the name of a request, a
// script for "Setup", an exit code, or nothing. Names have to be unique, since breakPeer() takes
// the first that matches. Several faults share a request, such as "startDownload"; as an answer is
// replaced by request, the fault begun last decides the reply.
const Trouble kTroubles[] = {
    {refuseSession,
     {"session-refused", "", "createSession",
      "<output><result>failed</result><errorType>pathUnavailable</errorType></output>"}},
    {declineRights,
     {"rights-refused", "", "LaunchLumoraHelper",
      "<output><result>failed</result><errorType>AdminPrivilegeFailed</errorType></output>"}},
    {answerOtherwise, {"self-update-refused", "", "DoSelfUpdate", "false"}},
    {hideProfile, {"profile-missing", "", "GetUserProfileXml"}},
    {answerOtherwise,
     {"helper-corrupt", "", "LaunchLumoraHelper",
      "<output><result>failed</result><errorType>RUVCorrupt</errorType></output>"}},
    {declineRights,
     {"processes-hidden", "", "GetRunningProcessesRequest",
      "<output><result>failed</result><errorType>AdminPrivilegeFailed</errorType></output>"}},
    {answerOtherwise,
     {"statistics-refused", "", "getSystemStatistics",
      "<output><result>failed</result><errorType>failed</errorType></output>"}},
    {refusePreferences, {"preferences-refused", "", "SetValue", "Failure"}},
    {silenceStore, {"preferences-silent", "", "GetValue"}},
    {cutPreferences, {"preferences-cut-off", ""}},
    {showSignInPage, {"sign-in-page", ""}},
    {hideCopy,
     {"catalogue-copy-fails", "", "getDataforService", "<output><result>failed</result></output>"}},
    {answerOtherwise,
     {"catalogue-fails",
      "",
      "downloadCompleteFile",
      "",
      "DownloadError",
      {{"errorType", "ServerUnresponsive"}}}},
    {answerOtherwise,
     {"catalogue-unreachable",
      "",
      "downloadCompleteFile",
      "",
      "DownloadError",
      {{"errorType", "networkDisconnect"}}}},
    {answerOtherwise,
     {"catalogue-behind-proxy",
      "",
      "downloadCompleteFile",
      "",
      "DownloadError",
      {{"errorType", "ProxyAuthenticationFailure"}}}},
    {answerOtherwise,
     {"server-unresponsive",
      "",
      "prepareNewDownload",
      "",
      "DownloadError",
      {{"errorType", "ServerUnresponsive"}},
      true}},
    {answerOtherwise,
     {"network-lost",
      "",
      "startDownload",
      "",
      "DownloadError",
      {{"errorType", "networkDisconnect"}},
      true}},
    {answerOtherwise,
     {"proxy-wants-password",
      "",
      "startDownload",
      "",
      "DownloadError",
      {{"errorType", "ProxyAuthenticationFailure"}}}},
    {answerOtherwise,
     {"disk-full", "", "startDownload", "", "DownloadError", {{"errorType", "DiskFullError"}}}},
    {answerOtherwise,
     {"extraction-fails",
      "",
      "performPostDownloadAction",
      "",
      "ExtractionError",
      {{"errorType", "GenericExtractionError"}}}},
    {answerOtherwise,
     {"medium-corrupt", "", "fetchMediaInformation",
      "<output><result>failed</result><errorType>mediaCorrupt</errorType></output>"}},
    {failInstaller, {"installer-fails", "", "30"}},
    {failInstaller, {"installer-lacks-rights", "", "14"}},
    {failInstaller, {"installer-lacks-components", "", "6"}},
    {loseHelper, {"helper-lost", ""}},
    {blockInstaller, {.name = "installer-blocked", .row = "", .request = "", .keepsTurn = true}},
    {blockInstallerOnce,
     {.name = "installer-blocked-once", .row = "", .request = "", .keepsTurn = true}},
    {blockInstallerForGood,
     {.name = "installer-stays-blocked",
      .row = "",
      .request = "resumeCurrentInstallation",
      .reply = "<output><result>failed</result><errorType>DECode</errorType></output>",
      .keepsTurn = true}},
    {hideUpdates,
     {"updates-suppressed",
      "",
      "getPreferences",
      "",
      "onGetPreferencesComplete",
      {{"errorCode", "23"}}}},
    {hideUpdates, {"update-check-fails", "", "checkForUpdates", "", "UpdaterCFUError"}},
    {answerOtherwise,
     {"update-behind-proxy",
      "",
      "downloadUpdates",
      "",
      "UpdateDownloadError",
      {{"errorType", "ProxyAuthenticationFailure"}}}},
    {answerOtherwise,
     {"update-download-fails",
      "",
      "downloadUpdates",
      "",
      "UpdateDownloadError",
      {{"errorType", "DiskFullError"}}}},
    {answerOtherwise,
     {"update-install-fails",
      "",
      "installUpdates",
      "",
      "UpdaterInstallError",
      {{"errorType", "UpdateInstallFailed"}, {"errorCode", "30"}}}},
    {answerOtherwise,
     {"update-finds-disk-full",
      "",
      "installUpdates",
      "",
      "UpdaterInstallError",
      {{"errorType", "DiskFullError"}}}},
    {fallSilent, {"download-silent", "", "startDownload"}},
    {fallSilent, {"lock-silent", "", "acquireDeployementLock"}},
    {fallSilent, {"installer-silent", "", "startInstallation"}},
    {fallSilent, {"update-download-silent", "", "downloadUpdates"}},
    {fallSilent, {"update-install-silent", "", "installUpdates"}},
    {fallSilent, {"close-silent", "", "closeSessionAsync"}},
    {declineRights,
     {"setup-forbidden", "", "ElevatedTaskRequest",
      "<output><result>failed</result><errorType>AdminPrivilegeFailed</errorType></output>"}},
    {answerOtherwise,
     {"setup-corrupt", "", "ElevatedTaskRequest",
      "<output><result>failed</result><errorType>RUVCorrupt</errorType></output>"}},
    {scriptSetup, {"setup-refuses-session", "", refusal("zvpimCreateSession")}},
    {scriptSetup, {"setup-refuses", "", refusal("zvpimInstallProduct")}},
    {silenceSetup, {"setup-silent", "", acceptance("zvpimInstallProduct")}},
    {scriptSetup, {"setup-dies", "", "zvpimInstallProduct exit"}},
    {scriptSetup,
     {"setup-dies-early", "", acceptance("zvpimCreateSession") + "zvpimCreateSession exit"}},
    {scriptSetup, {"setup-fails", "", failure("zvpimInstallProduct", FAILED, 118)}},
    {scriptSetup,
     {.name = "setup-stumbles",
      .row = "",
      .request = failure("zvpimInstallProduct", FAILED_RETRYABLE, 118),
      .keepsTurn = true}},
    {scriptSetup, {"setup-finds-disk-full", "", failure("zvpimInstallProduct", FAILED, 133)}},
    {scriptSetup, {"setup-wants-space", "", failure("zvpimInstallProduct", FAILED_RETRYABLE, 133)}},
    // It refuses a retry, too, and then does nothing more. The panel goes on waiting for it.
    {silenceSetup, {"setup-cannot-cancel", "", refusal("zvpimControlProgress")}},
    {failRemovals, {"setup-cannot-remove", "", failure("zvpimUnInstallProduct", FAILED, 104)}},
    {scriptSetup, {"setup-blocked", "", failure("zvpimInstallProduct", FAILED_RETRYABLE, 131)}},
    {failRemovals,
     {"setup-blocked-removing", "", failure("zvpimUnInstallProduct", FAILED_RETRYABLE, 131)}},
    {scriptSetup,
     {"setup-wants-password", "", failure("zvpimInstallProduct", FAILED_RETRYABLE, 124)}},
    {scriptSetup, {"setup-repeats", "", "repeat"}},
    {loseNetwork,
     {.name = "progress-late",
      .row = "",
      .request = "startDownload",
      .result = "DownloadError",
      .details = {{"errorType", "networkDisconnect"}},
      .keepsTurn = true,
      .isProgressLate = true}},
};

}  // namespace

// Returns the names in the order of the table. These are the names that breakPeer() takes.
std::vector<std::string> troubles() {
  std::vector<std::string> names;
  for (const Trouble& trouble : kTroubles) names.push_back(trouble.fault.name);
  return names;
}

bool breakPeer(Scene& scene, const std::string& name) {
  const auto nameOf = [](const Trouble& trouble) { return trouble.fault.name; };
  // The name has to be one of those from troubles(), because the result of the search is used
  // without a check.
  const Trouble& trouble = *std::ranges::find(kTroubles, name, nameOf);
  trouble.begin(scene, trouble.fault);
  // Added to what earlier faults have left, and not cleared by repairAll(): what has failed can
  // hold back the others even when its cause is gone.
  scene.keepsTurn |= trouble.fault.keepsTurn;
  // Sets the mark without which repairAll() does nothing, and returns true, as a fault can be
  // begun at any time.
  return scene.isPeerBroken = true;
}

bool repairAll(Scene& scene) {
  // Reads and clears the mark in one go. A second repair in a row finds it cleared, changes
  // nothing and returns false.
  if (!std::exchange(scene.isPeerBroken, false)) return false;
  // Most faults write no script; remove() then finds no file, which is no error.
  std::filesystem::remove(setupScript(scene));
  scene.desktop.state.installerError = 0;
  scene.desktop.state.isHelperLost = false;
  // The panel may have got the page instead of the icons, and asks again only when it refreshes.
  scene.isListOld |= scene.desktop.state.isSignInPageShown.exchange(false);
  scene.desktop.state.blockingProcesses.set("");
  scene.desktop.state.isAskingOnce = false;
  scene.client.running.clear();
  scene.quitsSlowly = scene.isStoreSilent = false;
  // Nobody has noted which faults were begun, so the answers of the whole table are taken back.
  for (const Trouble& trouble : kTroubles) scene.desktop.replaceAnswer(trouble.fault.request, {});
  // Has to follow the loop above, which would otherwise take these answers away again, and to
  // precede the one below, where the ignored jobs need the ordinary answers.
  scene.world.showTo(scene.desktop);  // some of these answers are the world's own
  for (const auto& [key, session] : scene.desktop.state.sessions.all()) {
    // Work with some progress wasn't ignored and goes on by itself. A job at 0 percent may be one
    // that fell silent.
    if (session.work == nullptr || session.work->percent > 0) continue;
    const host::Message& job = session.work->job;
    // Compares the job's name with the requests that fallSilent is used for. A "startDownload" at
    // 0 percent matches "download-silent"; a job whose name appears only with other functions
    // doesn't.
    const bool wasIgnored = std::ranges::any_of(kTroubles, [&](const Trouble& trouble) {
      return trouble.begin == fallSilent && trouble.fault.request == job.name;
    });
    // The desktop gets the kept request as if it came now. Without this the session would wait on,
    // since the panel has sent it already.
    if (wasIgnored) scene.desktop.answer(job);
  }
  return true;
}

}  // namespace test
