#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace YELMUtils {

class YELMLogger;

// Starts, finds and ends processes. Some functions have no caller in the panel.
class ProcessUtils {
 public:
  struct ProcessInfo {
    std::uint32_t processID = 0;
    std::string executableName;
    std::string friendlyName;  // the name of its application, else of its executable
    std::string processPath;
  };

  // --- Launching (ProcessUtilsLaunch.cpp) ---

  // Starts a program. With `waitForExit`, waits for its end, and `exitStatus` receives its exit
  // status. With `bringToFront` the path is opened as an application, and nothing is waited for.
  // The arguments go to the log: pass no secret. `errorCode` is never written.
  static bool LaunchProcess(const std::string& path, const std::vector<std::string>& args,
                            unsigned long& errorCode, bool waitForExit, unsigned long& exitStatus,
                            bool bringToFront, const int& = 0, YELMLogger* logger = nullptr);
  // Starts a program as the user who sits at the machine, and with that user's rights alone. Where
  // this process isn't root's, the program runs as the process's own user. The other arguments are
  // those of `LaunchProcess`.
  static bool LaunchProcessDeElevated(const std::string& path, const std::vector<std::string>& args,
                                      unsigned long& errorCode, bool waitForExit,
                                      unsigned long& exitStatus, bool bringToFront,
                                      YELMLogger* logger = nullptr);
  // Starts an application, and doesn't wait for its end. The arguments go to the log: pass no
  // secret. Always returns true.
  static bool LaunchAppViaOpen(const std::string& application, const std::vector<std::string>& args,
                               YELMLogger* logger = nullptr);
  // Opens the address with the user's default application. Always returns true.
  static bool OpenURL(const std::string& url);

  // --- Running processes (ProcessUtilsTable.cpp) ---

  static bool GetRunningProcesses(std::vector<ProcessInfo>& processes);

  // Appends the programs of the processes that have this file open, or any file below this folder.
  // Returns false when there are none.
  static bool GetPathsOfProcessesUsingFileAtPath(const std::string& path,
                                                 std::vector<std::string>& processPaths);
  // Finds the processes that have this file open, or any file below this folder. Adds the path of
  // each such file with the path of the process's program. With `stopAtFirst`, takes only one file.
  // Returns false when there are none.
  static bool GetPathOfProcessesUsingFilesAtPath(const std::string& path,
                                                 std::multimap<std::string, std::string>& uses,
                                                 bool stopAtFirst);
  // Does nothing. Always returns true.
  static bool GetListOfProcessesUsingFilesAtPath(const std::string& path,
                                                 std::multimap<std::string, std::string>& uses);

  // Counts the running processes of this name, whether in upper or lower case. With `isPattern`,
  // the name is a regular expression. A name such as "Foo.app" counts all processes that run inside
  // this application. An empty user name stands for all users.
  static int GetProcessInstancesCount(const std::string& name, bool isPattern,
                                      const std::string& userName, YELMLogger* logger = nullptr);
  // Counts the running processes of this name whose path begins with the prefix.
  // `GetProcessInstancesCount` explains the other arguments.
  static int GetProcessInstancesCountForGivenPath(const std::string& name,
                                                  const std::string& pathPrefix, bool isPattern,
                                                  const std::string& userName,
                                                  YELMLogger* logger = nullptr);
  // Counts the running processes of this name that belong to the user who has started this process.
  // `GetProcessInstancesCount` explains the arguments.
  static int GetUserProcessInstancesCount(const std::string& name, bool isPattern,
                                          YELMLogger* logger = nullptr);

  // Kills the processes with exactly this name whose path begins with the prefix. With `byPath`,
  // the name doesn't count. An empty user name stands for all users. Returns how many there were,
  // or -1 when one couldn't be killed, whose name `failedName` receives.
  static int KillAllProcessInstancesEx(const std::string& name, std::string& failedName,
                                       const std::string& pathPrefix, bool byPath,
                                       const std::string& userName, YELMLogger* logger = nullptr);
  // Kills the processes with exactly this name whose path begins with the prefix. With `byPath`,
  // the name doesn't count. An empty user name stands for all users.
  static void KillAllProcessInstances(const std::string& name, const std::string& pathPrefix,
                                      bool byPath, const std::string& userName,
                                      YELMLogger* logger = nullptr);
  // Kills the processes with exactly this name whose path begins with the prefix, if they belong to
  // the user who has started this process. With `byPath`, the name doesn't count.
  static void KillAllUserProcessInstances(const std::string& name, const std::string& pathPrefix,
                                          bool byPath, YELMLogger* logger = nullptr);
  // Asks the processes with exactly this name to end, if their path begins with the prefix. With
  // `byPath`, the name doesn't count. An empty user name stands for all users.
  static void QuitAllProcessInstances(const std::string& name, const std::string& pathPrefix,
                                      bool byPath, const std::string& userName,
                                      YELMLogger* logger = nullptr);

  // Tells the name of the user who has started this process. Always returns 0.
  static int GetProcessUserName(std::string& userName);
};

}  // namespace YELMUtils
