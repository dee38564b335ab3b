/*
 * Answers the updater's questions about channels and codes at once, and runs searches, downloads
 * and installs as work of a session. Such work begins with beginWork, is driven by goOn and ends
 * in a finish function, which reports the result to the plug-in. Installed updates are kept in the
 * state with the codes they apply to: recordUpdate adds them, findUpdates leaves them out of the
 * offer, and forgetUpdates drops them once none of their products is left.
 */
#include <algorithm>
#include <iterator>

#include "host/Disk.h"
#include "host/companions/Installed.h"
#include "host/companions/SessionWork.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

// The interface layer's updater. It knows an installed product by its installer code, and the
// updates of a version by their channel.
namespace host {

using YELMUtils::XmlNode;

namespace {

constexpr char kReceiver[] = "AppsPanel_IL";

bool isInstalled(const Desktop& desktop, const std::string& code) {
  return !installedApplication(desktop, code).empty();
}

// False for an empty list. recordUpdate then has nothing to record, and forgetUpdates drops the
// update.
bool isAnyInstalled(const Desktop& desktop, const std::vector<std::string>& codes) {
  return std::ranges::any_of(codes,
                             [&](const std::string& code) { return isInstalled(desktop, code); });
}

std::string channelOfCode(Desktop& desktop, const Message& message) {
  const std::string channel =
      desktop.state.offer().channelOf(textAt(message.data, "/dlmargs/veltoCode"));
  return channel.empty() ? "<output/>" : YELMUtils::buildXml("output", {{"ChannelID", channel}});
}

// Returns the codes of the version with this channel, whether it is installed or not.
std::vector<std::string> codesOf(const Desktop& desktop, const std::string& channel) {
  std::vector<std::string> codes;
  for (const Build& build : desktop.state.offer().buildsOf(channel)) {
    // A build may lack an installer code, but its earlier codes still count, so that products
    // installed from a former release are found under the same channel.
    if (!build.installerCode.empty()) codes.push_back(build.installerCode);
    std::ranges::copy(build.earlierCodes, std::back_inserter(codes));
  }
  return codes;
}

std::string codesOfChannel(Desktop& desktop, const Message& message) {
  return YELMUtils::XmlBuilder("<output/>")
      .addList("veltoCodes", "veltoCode",
               codesOf(desktop, textAt(message.data, "/dlmargs/ChannelID")))
      .text();
}

// Names the installed products that the channel's updates are for.
std::string installedProducts(Desktop& desktop, const Message& message) {
  const std::string channel = textAt(message.data, "/dlmargs/recommendingChannel");
  std::string name;
  bool isShared = false;
  for (const Build& build : desktop.state.offer().buildsOf(channel)) {
    name = build.name;
    isShared |= !build.isProduct;
  }
  std::vector<std::string> codes = codesOf(desktop, channel);
  std::erase_if(codes, [&](const std::string& code) { return !isInstalled(desktop, code); });
  // Must follow the filter above: a shared component concerns all installed products, but only if
  // it is installed itself. With codes A and B of which only A is installed, a product's channel
  // gives A, and a shared one gives every installed code.
  if (isShared && !codes.empty()) codes = allInstalledCodes(desktop);
  return YELMUtils::XmlBuilder("<output/>")
      .add("hasLEIDorIcon", codes.empty() ? "false" : "true")
      .addList("topLevelVeltoCodes", "veltoCode", codes)
      .add("payloadDisplayName", name)
      .add("payloadType", isShared ? "STI" : "")
      .text();
}

// --- What is on offer ---

std::string readUpdaterPreferences(Desktop& desktop, const Message& job) {
  report(desktop, sessionOf(job), "onGetPreferencesComplete",
         {{"preferenceData", "<Preferences/>"}});
  return "";
}

// Returns the updates on offer, without those that are installed.
std::string findUpdates(const Desktop& desktop) {
  YELMUtils::XMLParser document;
  document.initWithXMLString(desktop.state.updates);
  std::string updates;
  for (const XmlNode update : XmlNode(document).children("UpdateRef")) {
    // An update counts as installed as soon as its record isn't empty. recordUpdate ensures that,
    // since it writes only when one of the codes is installed, and so never an empty list.
    if (!desktop.state.updated.get(update.attribute("RefID")).empty()) continue;
    std::string text;
    document.getXMLStringOfNode(update.handle(), text);
    updates += text;
  }
  return "<Updates>" + updates + "</Updates>";
}

// When the check is skipped, the answer is what was found last, including updates that were
// installed since.
void reportUpdates(Desktop& desktop, const Message& job) {
  // Skipping takes both the setting and the request's wish. Otherwise a new search replaces the
  // stored result, which the report then reads.
  const bool isSkipped =
      desktop.state.isOldCheckKept && textAt(job.data, "/dlmargs/skipCFU") == "true";
  if (!isSkipped) desktop.state.foundUpdates.set(findUpdates(desktop));
  report(desktop, sessionOf(job), "UpdatesFetchResult",
         {{"xjuTracker", desktop.state.foundUpdates.get()}});
}

// Null from endWork means that the work was already ended, for example by closeUpdater, so nothing
// is reported. The other finish functions keep to this as well.
void finishSearch(Desktop& desktop, const Message& job) {
  if (desktop.state.sessions.endWork(sessionOf(job)) != nullptr) reportUpdates(desktop, job);
}

// --- Sessions ---

void finishDownload(Desktop& desktop, const Message& job) {
  if (desktop.state.sessions.endWork(sessionOf(job)) == nullptr) return;
  report(desktop, sessionOf(job), "UpdateDownloadProgress",
         {{"result", "success"}, {"downloadComplete", "true"}});
}

// Records that the update is installed, if any of its products is. False when that can't be
// written.
bool recordUpdate(Desktop& desktop, const std::string& update) {
  std::vector<std::string> codes;
  for (const std::string& channel :
       textsAt(desktop.state.updates, "//UpdateRef[@RefID='" + update + "']//ChannelID")) {
    std::ranges::copy(codesOf(desktop, channel), std::back_inserter(codes));
  }
  // All codes are stored, not just the installed ones: "A1,B2" keeps the update recorded while
  // either product remains. The comma separates them for forgetUpdates, so a code must not contain
  // one. When no product is installed, there is nothing to write, and that counts as success.
  return !isAnyInstalled(desktop, codes) ||
         desktop.state.updated.set(update, StringUtils::CombineStrings(codes, ","));
}

void finishInstall(Desktop& desktop, const Message& job) {
  const std::string session = sessionOf(job);
  // Obstacles are looked for before the work is ended. The work thus stays in the session, where
  // takeAnswer finds it to go on or cancel.
  const std::string blocking = obstaclesOf(desktop, session);
  if (!blocking.empty()) {
    // The installer waits until the user goes on or cancels.
    report(desktop, session, "UpdaterInstallError",
           {{"errorType", "ConflictingProcessError"}, {"conflicting_process", blocking}});
    return;
  }
  if (desktop.state.sessions.endWork(session) == nullptr) return;
  // The record is written before the installer's own error is looked at, so an update that lacks
  // components still counts as installed and isn't offered again.
  if (!recordUpdate(desktop, textAt(job.data, "/dlmargs/updates/refid"))) {
    const bool hasSpace = fullDisk(desktop.state.folder).empty();
    report(desktop, session, "UpdaterInstallError",
           {{"errorType", hasSpace ? "writePermissionFailure" : "DiskFullError"}});
  } else if (desktop.state.installerError == State::kLacksComponents) {
    report(desktop, session, "UpdaterInstallError",
           {{"errorType", "MoreDetailsInstallCompleteError"}});
  } else {
    report(desktop, session, "UpdateInstallProgress",
           {{"result", "success"}, {"installComplete", "true"}});
  }
}

// The search gives only its finish function, and so names no progress message.
constexpr LongWork kSearching{.finish = finishSearch};
// The third value is the amount for one percent: 10 leads to 1000 bytes at the end, while the 1
// below gives the percentage itself.
constexpr LongWork kDownloading{"UpdateDownloadProgress", "bytesDownloaded", 10, finishDownload};
constexpr LongWork kInstalling{"UpdateInstallProgress", "percentage", 1, finishInstall};

// The kind is a template argument so that each instance is a plain function with the signature
// that the table needs.
template <const LongWork& kind>
std::string start(Desktop& desktop, const Message& job) {
  goOn(desktop, kind, desktop.state.sessions.beginWork(sessionOf(job), job));
  return "";
}

// Without a session the updater can't search, and answers at once.
std::string checkForUpdates(Desktop& desktop, const Message& job) {
  // Held weakly, because the session owns the work and may end it at any time. An expired pointer
  // here means that there is no such session.
  const std::weak_ptr<Work> search = desktop.state.sessions.beginWork(sessionOf(job), job);
  if (search.expired()) reportUpdates(desktop, job);
  goOn(desktop, kSearching, search);
  return "";
}

std::string takeAnswer(Desktop& desktop, const Message& job) {
  const std::string session = sessionOf(job);
  if (textAt(job.data, "/dlmargs/userAction") == "continue") {
    // Goes on with the work that finishInstall left in place, which still holds the original
    // request and its update id. Any answer but "continue" cancels.
    goOn(desktop, kInstalling, desktop.state.sessions.find(session).work);
  } else if (desktop.state.sessions.endWork(session) != nullptr) {
    report(desktop, session, "cancelComplete");
  }
  return "";
}

// Ends all that the updater does, for whichever session. None of them hears of it.
std::string closeUpdater(Desktop& desktop, const Message&) {
  // Sessions also carry product downloads and installs, which must go on, so the work is picked by
  // the message that began it. These names must match those in kAnswers.
  constexpr const char* kUpdaterJobs[] = {"checkForUpdates", "downloadUpdates", "installUpdates"};
  for (const auto& [key, session] : desktop.state.sessions.all()) {
    if (session.work == nullptr) continue;
    if (std::ranges::count(kUpdaterJobs, session.work->job.name) > 0) {
      desktop.state.sessions.endWork(key);
    }
  }
  return "";
}

const Answer kAnswers[] = {
    {kReceiver, "getChannelIDFromVeltoCode", channelOfCode},
    {kReceiver, "getVeltoCodesFromChannelID", codesOfChannel},
    {kReceiver, "getApplicableVeltoCodes", installedProducts},
    {kReceiver, "getPreferences", readUpdaterPreferences},
    {kReceiver, "addQZMUpdatePreferences", "<output><result>success</result></output>"},
    {kReceiver, "checkForUpdates", checkForUpdates},
    {kReceiver, "setConflictingProcessData", ""},
    {kReceiver, "downloadUpdates", start<kDownloading>},
    {kReceiver, "installUpdates", start<kInstalling>},
    {kReceiver, "userAction", takeAnswer},
    {kReceiver, "closeUpdaterCore", closeUpdater},
};

}  // namespace

// With "A1,B2" recorded for one update and "C3" for another, and only B2 installed, just the
// second is forgotten. findUpdates then offers it again, as a fresh install of its product needs.
// The ids are collected first, so that the records don't change while they are walked through.
void forgetUpdates(Desktop& desktop) {
  std::vector<std::string> forgotten;
  for (const auto& [update, text] : desktop.state.updated.all()) {
    std::vector<std::string> codes;
    StringUtils::SplitStrings(codes, text, ",");
    if (!isAnyInstalled(desktop, codes)) forgotten.push_back(update);
  }
  // If they can't be removed from the file now, the next install tries that again.
  if (!forgotten.empty()) static_cast<void>(desktop.state.updated.remove(forgotten));
}

Answers interfaceLayerUpdatesAnswers() {
  return kAnswers;
}

}  // namespace host
