#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/Clock.h"
#include "yelmutils/ProcessUtils.h"

namespace velto::ProductsPanel {

class ProcessMessageManager;

// The way to the host's elevation manager, which does what needs administrator rights or power over
// other processes. Each call waits for the answer, which can take as long as the user thinks about
// an administrator prompt.
class ElevationManagerClient {
 public:
  // The manager isn't owned.
  explicit ElevationManagerClient(ProcessMessageManager* manager) : messageManager(manager) {}

  // The reply, to be read with readElevationReply() or by "/output/result" and "/output/errorType".
  [[nodiscard]] std::string CreateElevatedProcess(const std::string& execPath,
                                                  const std::vector<std::string>& cmdArgs,
                                                  bool waitForFinish);
  // Asks the user for administrator rights.
  [[nodiscard]] std::string launchLumoraHelper();
  std::string isLumoraHelperRunning();

  // Every instance of the process; an empty path is any path. Always true.
  bool quitSignalToProcess(const std::string& name, const std::string& path);
  bool forceKillSignalToProcess(const std::string& name, const std::string& path);
  // 0 also when it can't be told.
  int getProcessInstancesCount(const std::string& name, const std::string& path);

  enum ProcessesResult { LISTED = 0, OTHER_ERROR = 1, NO_ADMIN_RIGHTS = 2, CORRUPT = 4 };
  // Appends the processes.
  ProcessesResult getRunningProcesses(std::vector<YELMUtils::ProcessUtils::ProcessInfo>& processes,
                                      std::string& reply);

 private:
  std::string send(const std::string& message, const std::string& data);

  ProcessMessageManager* const messageManager;
};

// Lives while the system may ask the user for a password. It tells nobody when it does, but whoever
// types one needs a while.
class PasswordPrompt {
 public:
  PasswordPrompt() = default;
  ~PasswordPrompt();
  PasswordPrompt(const PasswordPrompt&) = delete;
  PasswordPrompt& operator=(const PasswordPrompt&) = delete;

  // How many there have been.
  static int count() { return prompts; }

 private:
  inline static int prompts = 0;
  const std::int64_t startMs = platform::steadyNow();
};

// What became of the request for administrator rights.
enum class Elevation {
  GRANTED,
  REFUSED,  // by the user, who thereby cancels the operation
  FAILED,
};
Elevation readElevationReply(const std::string& reply);
// What to tell the error handlers when it failed.
std::string elevationError(const std::string& reply, const std::string& sessionKey);

}  // namespace velto::ProductsPanel
