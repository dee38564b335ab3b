#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/Clock.h"
#include "yelmutils/ProcessUtils.h"

namespace velto::ProductsPanel {

class ProcessMessageManager;

// Talks to the host's elevation manager, which does what needs administrator rights, and controls
// other processes. Each call waits for the answer. That can take as long as the user thinks about a
// password prompt.
class ElevationManagerClient {
 public:
  // Sends all messages through the manager, which isn't owned.
  explicit ElevationManagerClient(ProcessMessageManager* manager) : messageManager(manager) {}

  // Starts a program with administrator rights. Returns the reply, which readElevationReply()
  // reads. When it failed, "/output/errorType" says why.
  [[nodiscard]] std::string CreateElevatedProcess(const std::string& execPath,
                                                  const std::vector<std::string>& cmdArgs,
                                                  bool waitForFinish);
  // Asks the user for administrator rights. Returns the reply, which readElevationReply() reads.
  [[nodiscard]] std::string launchLumoraHelper();
  std::string isLumoraHelperRunning();

  // Asks all processes with this name and path to quit. An empty path means any path. Always true.
  bool quitSignalToProcess(const std::string& name, const std::string& path);
  // Kills all processes with this name and path. An empty path means any path. Always true.
  bool forceKillSignalToProcess(const std::string& name, const std::string& path);
  // Returns how many processes with this name and path are running. 0 also when that can't be told.
  int getProcessInstancesCount(const std::string& name, const std::string& path);

  // What getRunningProcesses() returns.
  enum ProcessesResult { LISTED = 0, OTHER_ERROR = 1, NO_ADMIN_RIGHTS = 2, CORRUPT = 4 };
  // Adds the running processes to `processes`. `reply` becomes the elevation manager's reply.
  ProcessesResult getRunningProcesses(std::vector<YELMUtils::ProcessUtils::ProcessInfo>& processes,
                                      std::string& reply);

 private:
  std::string send(const std::string& message, const std::string& data);

  ProcessMessageManager* const messageManager;
};

// Exists while the system may ask the user for a password. The system doesn't say whether it does,
// so what takes 3 seconds or more counts as a question.
class PasswordPrompt {
 public:
  PasswordPrompt() = default;
  ~PasswordPrompt();
  PasswordPrompt(const PasswordPrompt&) = delete;
  PasswordPrompt& operator=(const PasswordPrompt&) = delete;

  // Returns how often the user was asked for a password until now.
  static int count() { return prompts; }

 private:
  inline static int prompts = 0;
  const std::int64_t startMs = platform::steadyNow();
};

// What became of the request for administrator rights.
enum class Elevation {
  GRANTED,
  REFUSED,  // the user has refused, and so cancelled the operation
  FAILED,
};
// Reads from the elevation manager's reply what became of the request for administrator rights.
Elevation readElevationReply(const std::string& reply);
// Makes an error document of the elevation manager's reply, for the error handlers of this session.
std::string elevationError(const std::string& reply, const std::string& sessionKey);

}  // namespace velto::ProductsPanel
