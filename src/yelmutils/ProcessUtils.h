#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace YELMUtils {

class YELMLogger;

// Starting, finding and ending processes.
class ProcessUtils {
 public:
  struct ProcessInfo {
    std::uint32_t processID = 0;
    std::string executableName;
    std::string friendlyName;  // the bundle's name, else the executable's
    std::string processPath;
  };

  // --- Launching (ProcessUtilsLaunch.cpp) ---

  // With `bringToFront` the path is opened as an application, and nothing is waited for. The
  // arguments are logged: pass no secret. `errorCode` is never written.
  static bool LaunchProcess(const std::string& path, const std::vector<std::string>& args,
                            unsigned long& errorCode, bool waitForExit, unsigned long& exitStatus,
                            bool bringToFront, const int& = 0, YELMLogger* logger = nullptr);
  // As the user who sits at the machine, with none of this process's rights.
  static bool LaunchProcessDeElevated(const std::string& path, const std::vector<std::string>& args,
                                      unsigned long& errorCode, bool waitForExit,
                                      unsigned long& exitStatus, bool bringToFront,
                                      YELMLogger* logger = nullptr);
  // Doesn't wait, and is always true. The arguments are logged here too.
  static bool LaunchAppViaOpen(const std::string& application, const std::vector<std::string>& args,
                               YELMLogger* logger = nullptr);
  static bool OpenURL(const std::string& url);

  // --- Running processes (ProcessUtilsTable.cpp) ---

  static bool GetRunningProcesses(std::vector<ProcessInfo>& processes);

  // Append who has the file, or any file below the folder, open; true when someone has.
  static bool GetPathsOfProcessesUsingFileAtPath(const std::string& path,
                                                 std::vector<std::string>& processPaths);
  static bool GetPathOfProcessesUsingFilesAtPath(const std::string& path,
                                                 std::multimap<std::string, std::string>& uses,
                                                 bool stopAtFirst);
  // Does nothing.
  static bool GetListOfProcessesUsingFilesAtPath(const std::string& path,
                                                 std::multimap<std::string, std::string>& uses);

  // Count by file name without regard to case, by pattern, or by bundle ("Foo.app" counts all that
  // runs inside it). An empty user name or prefix matches everything.
  static int GetProcessInstancesCount(const std::string& name, bool isPattern,
                                      const std::string& userName, YELMLogger* logger = nullptr);
  static int GetProcessInstancesCountForGivenPath(const std::string& name,
                                                  const std::string& pathPrefix, bool isPattern,
                                                  const std::string& userName,
                                                  YELMLogger* logger = nullptr);
  static int GetUserProcessInstancesCount(const std::string& name, bool isPattern,
                                          YELMLogger* logger = nullptr);

  // Signal by exact file name or, with `byPath`, all whose path begins with the prefix. Killing
  // returns their number, or -1 when one could not be signalled.
  static int KillAllProcessInstancesEx(const std::string& name, std::string& failedName,
                                       const std::string& pathPrefix, bool byPath,
                                       const std::string& userName, YELMLogger* logger = nullptr);
  static void KillAllProcessInstances(const std::string& name, const std::string& pathPrefix,
                                      bool byPath, const std::string& userName,
                                      YELMLogger* logger = nullptr);
  static void KillAllUserProcessInstances(const std::string& name, const std::string& pathPrefix,
                                          bool byPath, YELMLogger* logger = nullptr);
  static void QuitAllProcessInstances(const std::string& name, const std::string& pathPrefix,
                                      bool byPath, const std::string& userName,
                                      YELMLogger* logger = nullptr);

  static int GetProcessUserName(std::string& userName);
};

}  // namespace YELMUtils
