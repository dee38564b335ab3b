#include <signal.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

#include "platform/Bundles.h"
#include "platform/Processes.h"
#include "platform/Users.h"
#include "yelmutils/ProcessUtils.h"
#include "yelmutils/StringUtils.h"

namespace YELMUtils {
namespace {

using platform::Process;

// How a call names the processes that it means.
enum class Naming { ExactName, NameOrBundle, Pattern, PathOnly };

struct Wanted {
  Naming naming;
  std::string name;
  std::string pathPrefix;  // empty for any
  std::string userName;    // empty for any
};

std::string fileNameOf(const std::string& path) {
  return path.substr(path.rfind('/') + 1);
}

bool isNamed(const std::string& path, Naming naming, const std::string& name) {
  const std::string fileName = fileNameOf(path);
  switch (naming) {
    case Naming::ExactName:
      return fileName == name;
    case Naming::NameOrBundle:
      return StringUtils::ToLower(fileName) == StringUtils::ToLower(name) ||
             (name.ends_with(".app") && path.find(name) != std::string::npos);
    case Naming::Pattern:
      return StringUtils::MatchRegularExpression(name, fileName, false);
    case Naming::PathOnly:
      return true;
  }
  return false;
}

bool isWanted(const Process& process, const Wanted& wanted) {
  return process.path.starts_with(wanted.pathPrefix) &&
         isNamed(process.path, wanted.naming, wanted.name) &&
         (wanted.userName.empty() || platform::userOf(process.user).name == wanted.userName);
}

// Returns how many processes were meant, or -1 when one could not be signalled.
int signalAll(int signal, const Wanted& wanted, std::string& failedName) {
  if (wanted.naming == Naming::PathOnly && wanted.pathPrefix.empty()) return 0;
  const std::vector<Process> table = platform::processTable();
  bool hasFailed = table.empty();  // at least this process has an entry in a table that can be read
  int count = 0;
  for (const Process& process : table) {
    if (!isWanted(process, wanted)) continue;
    ++count;
    // One that has ended by itself meanwhile is no failure.
    if (::kill(process.id, signal) == 0 || errno == ESRCH) continue;
    failedName = fileNameOf(process.path);
    hasFailed = true;
  }
  return hasFailed ? -1 : count;
}

Naming byNameOrPath(bool byPath) {
  return byPath ? Naming::PathOnly : Naming::ExactName;
}

}  // namespace

bool ProcessUtils::GetRunningProcesses(std::vector<ProcessInfo>& processes) {
  processes.clear();
  for (const Process& process : platform::processTable()) {
    ProcessInfo& info = processes.emplace_back();
    info.processID = static_cast<std::uint32_t>(process.id);
    info.processPath = process.path;
    info.executableName = process.shortName;
    if (process.shortName.size() == platform::kShortNameLimit) {
      info.executableName = fileNameOf(process.path);
    }
    info.friendlyName = info.executableName;

    // Only the program that a bundle starts is an application; the helpers beside it are not.
    const std::string bundle = process.path.substr(0, process.path.rfind("/Contents/MacOS/"));
    if (platform::bundleExecutable(bundle) != process.path) continue;
    info.executableName = fileNameOf(process.path);
    const std::string name = platform::bundleInfo(bundle)["CFBundleName"];
    info.friendlyName = name.empty() ? info.executableName : name;
  }
  return true;
}

bool ProcessUtils::GetPathsOfProcessesUsingFileAtPath(const std::string& path,
                                                      std::vector<std::string>& processPaths) {
  const auto uses = platform::processesUsing(path);
  for (const auto& [file, process] : uses) processPaths.push_back(process.path);
  return !uses.empty();
}

bool ProcessUtils::GetPathOfProcessesUsingFilesAtPath(const std::string& path,
                                                      std::multimap<std::string, std::string>& uses,
                                                      bool stopAtFirst) {
  const auto found = platform::processesUsing(path);
  for (const auto& [file, process] : found) {
    if (stopAtFirst && file != found.begin()->first) break;
    uses.emplace(file, process.path);
  }
  return !found.empty();
}

bool ProcessUtils::GetListOfProcessesUsingFilesAtPath(const std::string&,
                                                      std::multimap<std::string, std::string>&) {
  return true;
}

int ProcessUtils::GetProcessInstancesCount(const std::string& name, bool isPattern,
                                           const std::string& userName, YELMLogger* logger) {
  return GetProcessInstancesCountForGivenPath(name, "", isPattern, userName, logger);
}

int ProcessUtils::GetProcessInstancesCountForGivenPath(const std::string& name,
                                                       const std::string& pathPrefix,
                                                       bool isPattern, const std::string& userName,
                                                       YELMLogger*) {
  const Wanted wanted{isPattern ? Naming::Pattern : Naming::NameOrBundle, name, pathPrefix,
                      userName};
  const std::vector<Process> table = platform::processTable();
  return static_cast<int>(std::count_if(table.begin(), table.end(), [&](const Process& process) {
    return isWanted(process, wanted);
  }));
}

int ProcessUtils::GetUserProcessInstancesCount(const std::string& name, bool isPattern,
                                               YELMLogger* logger) {
  std::string userName;
  GetProcessUserName(userName);
  // An empty name would stand for everybody.
  return userName.empty() ? 0 : GetProcessInstancesCount(name, isPattern, userName, logger);
}

int ProcessUtils::KillAllProcessInstancesEx(const std::string& name, std::string& failedName,
                                            const std::string& pathPrefix, bool byPath,
                                            const std::string& userName, YELMLogger*) {
  return signalAll(SIGKILL, {byNameOrPath(byPath), name, pathPrefix, userName}, failedName);
}

void ProcessUtils::KillAllProcessInstances(const std::string& name, const std::string& pathPrefix,
                                           bool byPath, const std::string& userName,
                                           YELMLogger* logger) {
  std::string failedName;
  KillAllProcessInstancesEx(name, failedName, pathPrefix, byPath, userName, logger);
}

void ProcessUtils::KillAllUserProcessInstances(const std::string& name,
                                               const std::string& pathPrefix, bool byPath,
                                               YELMLogger* logger) {
  std::string userName;
  GetProcessUserName(userName);
  if (!userName.empty()) KillAllProcessInstances(name, pathPrefix, byPath, userName, logger);
}

void ProcessUtils::QuitAllProcessInstances(const std::string& name, const std::string& pathPrefix,
                                           bool byPath, const std::string& userName, YELMLogger*) {
  std::string failedName;
  signalAll(SIGTERM, {byNameOrPath(byPath), name, pathPrefix, userName}, failedName);
}

int ProcessUtils::GetProcessUserName(std::string& userName) {
  userName = platform::userOf(::getuid()).name;
  return 0;
}

}  // namespace YELMUtils
