#include "operations/ConflictingProcessRelatedCommand.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "catalog/ConflictingProcessVO.h"
#include "clients/Analytics.h"
#include "clients/ElevationManagerClient.h"
#include "core/base/ManagerServices.h"
#include "global/GlobalDataProxy.h"
#include "platform/Clock.h"
#include "sessions/ConflictRequest.h"
#include "sessions/SessionRegistries.h"
#include "ui/PopupBuilder.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ConflictingProcessRelatedCommand";
constexpr char kFeature[] = "com.velto.yelm.dxv.v1.apps.serverConflictingProcess";
constexpr double kPollMs = 500;
constexpr int kMaxSeconds = 60;  // the worker does nothing else while it waits
// After this time, the list of running processes no longer contains those that have ended.
constexpr double kListPauseMs = 2000;

using ProcessInfo = YELMUtils::ProcessUtils::ProcessInfo;
using Processes = std::vector<ProcessInfo>;
using Conflict = ConflictingProcessVO::_conflictingProcessData;

// Sends a copy of the notification, since the receiver may delete the check that contains it.
void answer(PendingNotification notification) {
  notify(notification);
}

bool matches(const std::string& pattern, const ProcessInfo& process) {
  return !pattern.empty() &&
         StringUtils::MatchRegularExpression(pattern, process.executableName, false);
}

// Whether the conflict tells where its process lies.
bool hasPath(const Conflict& conflict) {
  return !conflict.relativePath.empty() && conflict.relativePath != "*";
}

bool liesThere(const ProcessInfo& process, const Conflict& conflict) {
  std::string path;
  YELMUtils::FileUtils::getAbsoluteFilePath(process.processPath, path);
  std::string part = conflict.relativePath;
  YELMUtils::FileUtils::ConvertPathToOSPath(part);
  return StringUtils::ToLower(path).find(StringUtils::ToLower(part)) != std::string::npos;
}

std::string namesOf(const Processes& processes) {
  std::vector<std::string> names;
  for (const ProcessInfo& process : processes) names.push_back(process.executableName);
  return StringUtils::CombineStrings(names, ",");
}

// --- Ending processes quietly ---

bool mayEnd(const ProcessInfo& process, const Conflict& conflict) {
  return conflict.forceKillAllowed && conflict.headless && conflict.veltoOwned &&
         matches(conflict.regularExpression, process) && hasPath(conflict) &&
         !process.processPath.empty() && liesThere(process, conflict);
}

Processes processesToEnd(const ConflictingProcessVO& check, const Processes& running) {
  Processes found;
  if (areAllEnding()) return found;
  for (const ProcessInfo& process : running) {
    const bool isFound = std::ranges::any_of(check.conflictsByApp, [&](const auto& entry) {
      return std::ranges::any_of(
          entry.second, [&](const Conflict& conflict) { return mayEnd(process, conflict); });
    });
    if (isFound) found.push_back(process);
  }
  std::ranges::sort(found, {}, &ProcessInfo::processID);
  return found;
}

// Asks each process to quit, or kills it if `isForced`. Returns those that still run when the time
// for that is over, or when all sessions have to end.
Processes end(Processes processes, bool isForced) {
  ElevationManagerClient& manager = *managerServices().getElevationClient();
  for (const ProcessInfo& process : processes) {
    if (isForced) {
      manager.forceKillSignalToProcess(process.executableName, process.processPath);
    } else {
      manager.quitSignalToProcess(process.executableName, process.processPath);
    }
  }
  const auto* data = findProxy<GlobalDataProxy>();
  const int seconds =
      std::min(isForced ? data->killTimeoutSeconds : data->quitTimeoutSeconds, kMaxSeconds);
  for (int poll = 0; poll < 2 * seconds && !areAllEnding(); ++poll) {
    std::erase_if(processes, [&manager](const ProcessInfo& process) {
      return manager.getProcessInstancesCount(process.executableName, process.processPath) <= 0;
    });
    if (processes.empty()) break;
    platform::sleepMs(kPollMs);
  }
  return processes;
}

void endQuietly(const Processes& processes) {
  const std::string quitNames = namesOf(processes);
  PANEL_LOG(Info, kComponent, "The list of processes that are sent the quit signal are: %s",
            quitNames.c_str());
  Processes remaining = end(processes, false);
  if (areAllEnding()) remaining.clear();  // no program may be closed any more
  const std::string killedNames = namesOf(remaining);
  if (!remaining.empty()) {
    PANEL_LOG(Info, kComponent, "The list of processes that are sent the forcekill signal are: %s",
              killedNames.c_str());
    end(remaining, true);
  }
  sendAnalyticsEvent(
      "VORQ_APPS_PANEL_QUIT_CONFLICTINGPROCESS", nullptr,
      {{"VORQ_APPS_PANEL_CONFLICTINGPROCESS_QUIT_SIGNAL_SENT_LIST_PVALUE", quitNames},
       {"VORQ_APPS_PANEL_CONFLICTINGPROCESS_TERMINATE_SIGNAL_SENT_LIST_PVALUE", killedNames}});
  platform::sleepMs(kListPauseMs);
}

// --- What the user has to close ---

class ConflictList {
 public:
  explicit ConflictList(const Processes& running) : running(running) {}

  void add(const ConflictingProcessVO::_singleAppData& app,
           const std::vector<Conflict>& conflicts) {
    std::vector<std::string> names;
    for (const Conflict& conflict : conflicts) {
      for (const ProcessInfo& process : running) {
        if (addIfInTheWay(conflict, process)) names.push_back(process.executableName);
      }
    }
    if (names.empty()) return;
    if (!namesByApp.empty()) namesByApp += ";";
    namesByApp += app.sapCode + "(" + app.version + "):" + StringUtils::CombineStrings(names, ",");
  }

  // The executable of each process in the way, by the name that the user knows.
  std::map<std::string, std::string> executables;
  // "AAA(1.0):one,two;BBB(2.0):three", for analytics.
  std::string namesByApp;

 private:
  bool addIfInTheWay(const Conflict& conflict, const ProcessInfo& process) {
    // A process that is listed under its parent's name isn't listed again under its own.
    const std::string parentKey = conflict.parentRegularExpression + conflict.relativePath;
    if (listedKeys.contains(conflict.regularExpression + conflict.relativePath) &&
        (conflict.parentRegularExpression.empty() || listedKeys.contains(parentKey))) {
      return false;
    }
    if (!matches(conflict.regularExpression, process)) return false;
    if (hasPath(conflict) && !process.processPath.empty() && !liesThere(process, conflict)) {
      PANEL_LOG(Info, kComponent, "Skipping process as base path do not match");
      return false;
    }
    std::string name = conflict.processDisplayName;
    const bool hasParent =
        conflict.headless && std::ranges::any_of(running, [&conflict](const ProcessInfo& other) {
          return matches(conflict.parentRegularExpression, other);
        });
    if (hasParent) {
      name = conflict.parentDisplayName;
      listedKeys.insert(parentKey);
    }
    if (name.empty()) name = process.friendlyName;
    if (name.empty() || executables.contains(name) || listedIDs.contains(process.processID)) {
      return false;
    }
    executables[name] = process.executableName;
    listedIDs.insert(process.processID);
    return true;
  }

  const Processes& running;
  std::set<std::string> listedKeys;
  std::set<std::uint32_t> listedIDs;
};

void describeDialog(ETSInfoVO& event, const ConflictList& list,
                    const std::vector<std::string>& names) {
  std::vector<std::string> executables;
  for (const auto& [name, executable] : list.executables) executables.push_back(executable);
  event.eventName = "VORQ_APPS_PANEL_DOWNLOAD_CONFLICTINGPROCESS_DIALOG";
  event.errorType = "RecoverableErrCategory";
  event.errorInfo = event.conflictingProcesses = StringUtils::CombineStrings(executables, ",");
  event.extraAttributes["VORQ_APPS_PANEL_DOWNLOAD_CONFLICTINGPROCESS_DIALOG_LIST_PVALUE"] =
      list.namesByApp;
  event.extraAttributes["VORQ_APPS_PANEL_DOWNLOAD_CONFLICTINGPROCESS_DIALOG_PROCESSNAME_PVALUE"] =
      StringUtils::CombineStrings(names, ",");
  // The event says this unless the user does something else.
  event.extraAttributes["VORQ_APPS_PANEL_DOWNLOAD_CONFLICTINGPROCESS_DIALOG_ACTION_PVALUE"] =
      "Retry";
}

void showConflictingProcessDialog(ConflictingProcessVO& check, const ConflictList& list) {
  std::vector<std::string> names;
  for (const auto& [name, executable] : list.executables) names.push_back(name);
  if (check.dialogAnalyticsEvent != nullptr) {
    describeDialog(*check.dialogAnalyticsEvent, list, names);
  }
  auto dialog = makeConflictDialog(check.dialogMessage, names, check.listOnlyBody);
  dialog->primaryButton = dialogButton(
      "$$$/VORQ/AppsPanel/Continue",
      {notifications::ConflictingProcessRelatedCommand::CHECK_FOR_CONFLICTING_PROCESS_COMMAND,
       &check});
  dialog->secondaryButton = dialogButton("$$$/VORQ/AppsPanel/Cancel", check.cancelNotification);
  dialog->tertiaryButton =
      dialogButton("$$$/VORQ/AppsPanel/LearnMore", check.linkClickNotification);
  dialog->tertiaryButton.isHelp = true;
  dialog->linkButton = {"", check.linkClickNotification};
  showPopup(std::move(dialog), check.owner, check.cancelNotification);
}

}  // namespace

ConflictingProcessRelatedCommand::ConflictingProcessRelatedCommand() {
  on(notifications::ConflictingProcessRelatedCommand::CHECK_FOR_CONFLICTING_PROCESS_COMMAND,
     &ConflictingProcessRelatedCommand::run);
}

void ConflictingProcessRelatedCommand::run(ConflictingProcessVO* check) {
  if (check == nullptr) return;
  const auto pass = [check] { answer(check->successNotification); };
  if (findProxy<GlobalDataProxy>()->featureContainer.GetFeatureState(kFeature) ==
      FeatureContainer::DISABLED) {
    PANEL_LOG(Warning, kComponent, "Conflicting process feature flag is disabled.");
    return pass();
  }
  if (check->appsToCheck.empty()) {
    PANEL_LOG(Warning, kComponent,
              "No Apps Specified to get conflicting process, skipping process");
    return pass();
  }
  check->isRecheck = !check->conflictsByApp.empty();
  if (!check->isRecheck) {
    if (!fetchConflicts(*check)) return pass();
  } else {
    sendConflictCheckEvent(*check, "Retry");
  }

  ElevationManagerClient& manager = *managerServices().getElevationClient();
  Processes running;
  std::string reply;
  if (const auto result = manager.getRunningProcesses(running, reply);
      result != ElevationManagerClient::LISTED) {
    PANEL_LOG(Error, kComponent,
              "Unable to find running processes, Error Received %s, returning as success",
              reply.c_str());
    if (result != ElevationManagerClient::NO_ADMIN_RIGHTS) return pass();
    return answer(check->cancelNotification);
  }
  if (const Processes toEnd = processesToEnd(*check, running); !toEnd.empty()) {
    endQuietly(toEnd);
    running.clear();
    if (manager.getRunningProcesses(running, reply) != ElevationManagerClient::LISTED) {
      PANEL_LOG(Error, kComponent,
                "Unable to find running processes after killing some conflicting processes, Error "
                "Received %s, returning as success",
                reply.c_str());
      return pass();
    }
  }
  ConflictList list(running);
  for (const auto& [app, conflicts] : check->conflictsByApp) list.add(app, conflicts);
  if (list.executables.empty()) return pass();
  showConflictingProcessDialog(*check, list);
}

}  // namespace velto::ProductsPanel
