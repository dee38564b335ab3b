#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace YELMUtils {

class YELMLogger;

// Starts, finds and ends processes.
class ProcessUtils {
 public:
  // A running process: its id, its names and the path of its program.
  struct ProcessInfo {
    std::uint32_t processID = 0;
    std::string executableName;
    std::string friendlyName;  // the application's name, or `executableName` if it has none
    std::string processPath;
  };

  // --- Launching (ProcessUtilsLaunch.cpp) ---

  // Starts the program at the path. Returns false when that fails. The arguments go to the log:
  // pass no secret.
  //
  // With `waitForExit`, waits until the program has ended, and sets `exitStatus` to its exit
  // status. `bringToFront` brings nothing to the front: it allows the path of an application
  // bundle, and turns off the wait. `errorCode` and the argument without a name have no effect.
  static bool LaunchProcess(const std::string& path, const std::vector<std::string>& args,
                            unsigned long& errorCode, bool waitForExit, unsigned long& exitStatus,
                            bool bringToFront, const int& = 0, YELMLogger* logger = nullptr);
  // Starts a program as this process's real user (getuid), even when this process has root's
  // rights. But if this process was started with sudo, its real user is root, and so the program
  // has root's rights, too. `LaunchProcess` explains the arguments and the result; `errorCode` is
  // never written. The panel doesn't call this.
  static bool LaunchProcessDeElevated(const std::string& path, const std::vector<std::string>& args,
                                      unsigned long& errorCode, bool waitForExit,
                                      unsigned long& exitStatus, bool bringToFront,
                                      YELMLogger* logger = nullptr);
  // Starts an application, by the path of its bundle or of a program, and doesn't wait for its end.
  // The arguments go to the log: pass no secret. Always returns true.
  static bool LaunchAppViaOpen(const std::string& application, const std::vector<std::string>& args,
                               YELMLogger* logger = nullptr);
  // Opens a web address, a "file:" address or the absolute path of a folder with the user's default
  // application for it. Does nothing for any other text. Always returns true, even when that fails.
  static bool OpenURL(const std::string& url);

  // --- Running processes (ProcessUtilsTable.cpp) ---

  // Sets `processes` to all running processes if this process has root's rights, and otherwise to
  // those of its own user. Always returns true. The panel doesn't call this.
  static bool GetRunningProcesses(std::vector<ProcessInfo>& processes);

  // Appends the paths of the programs that have the file at `path` open. If that is a folder, any
  // file below it counts. A program may be named several times. Returns false when there are no
  // such programs. The panel doesn't call this.
  static bool GetPathsOfProcessesUsingFileAtPath(const std::string& path,
                                                 std::vector<std::string>& processPaths);
  // Finds out which programs have the file at `path` open or, if that is a folder, any file below
  // it. Adds the path of each open file to `uses`, with the path of the program. With
  // `stopAtFirst`, takes only the first file. Returns false when there are none. The panel doesn't
  // call this.
  static bool GetPathOfProcessesUsingFilesAtPath(const std::string& path,
                                                 std::multimap<std::string, std::string>& uses,
                                                 bool stopAtFirst);
  // Does nothing. Always returns true. The panel doesn't call this.
  static bool GetListOfProcessesUsingFilesAtPath(const std::string& path,
                                                 std::multimap<std::string, std::string>& uses);

  // Counts the running processes with this name, whether in upper or lower case. With `isPattern`,
  // the name is a regular expression. A name such as "Foo.app" counts all processes that run inside
  // this application. An empty user name stands for all users, but only root sees other users'
  // processes. The panel doesn't call this.
  static int GetProcessInstancesCount(const std::string& name, bool isPattern,
                                      const std::string& userName, YELMLogger* logger = nullptr);
  // Counts the running processes with this name whose program's path begins with the prefix. Only
  // root sees other users' processes. `GetProcessInstancesCount` explains the other arguments. The
  // panel doesn't call this.
  static int GetProcessInstancesCountForGivenPath(const std::string& name,
                                                  const std::string& pathPrefix, bool isPattern,
                                                  const std::string& userName,
                                                  YELMLogger* logger = nullptr);
  // Counts the running processes with this name that belong to this process's real user (getuid).
  // `GetProcessInstancesCount` explains the arguments. The panel doesn't call this.
  static int GetUserProcessInstancesCount(const std::string& name, bool isPattern,
                                          YELMLogger* logger = nullptr);

  // Kills the processes with exactly this name whose program's path begins with `pathPrefix`. With
  // `byPath`, the name doesn't count, and an empty prefix stands for no process. An empty user name
  // stands for all users, but only root sees other users' processes.
  //
  // Returns how many it has killed, or -1 when one of them couldn't be killed. Then `failedName`
  // receives its name, and the others are killed all the same. The panel doesn't call this.
  static int KillAllProcessInstancesEx(const std::string& name, std::string& failedName,
                                       const std::string& pathPrefix, bool byPath,
                                       const std::string& userName, YELMLogger* logger = nullptr);
  // Kills the processes with exactly this name whose program's path begins with `pathPrefix`. With
  // `byPath`, the name doesn't count, and an empty prefix stands for no process. An empty user name
  // stands for all users. The panel doesn't call this.
  static void KillAllProcessInstances(const std::string& name, const std::string& pathPrefix,
                                      bool byPath, const std::string& userName,
                                      YELMLogger* logger = nullptr);
  // Kills the processes of this process's real user (getuid) that have exactly this name and whose
  // program's path begins with `pathPrefix`. An empty prefix allows every path. With `byPath`, the
  // name doesn't count, and an empty prefix kills nothing. The panel doesn't call this.
  static void KillAllUserProcessInstances(const std::string& name, const std::string& pathPrefix,
                                          bool byPath, YELMLogger* logger = nullptr);
  // Asks the processes with exactly this name to end, and doesn't wait for it. Only those count
  // whose program's path begins with `pathPrefix`. With `byPath`, the name doesn't count, and an
  // empty prefix stands for no process. An empty user name stands for all users. The panel doesn't
  // call this.
  static void QuitAllProcessInstances(const std::string& name, const std::string& pathPrefix,
                                      bool byPath, const std::string& userName,
                                      YELMLogger* logger = nullptr);

  // Sets `userName` to the name of this process's real user (getuid). In a process that was started
  // with sudo, that is root. Always returns 0. The panel doesn't call this.
  static int GetProcessUserName(std::string& userName);
};

}  // namespace YELMUtils
