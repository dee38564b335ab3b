#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/Clock.h"
#include "yelmutils/ProcessUtils.h"

namespace velto::ProductsPanel {

class ProcessMessageManager;

// Talks to the host's elevation manager, which does what needs administrator rights, and controls
// other processes. Each call waits for the answer. That can take long, since the user may be asked
// for his password.
class ElevationManagerClient {
 public:
  // Sends all messages through the manager, which isn't owned.
  explicit ElevationManagerClient(ProcessMessageManager* manager) : messageManager(manager) {}

  // Starts the program at the path with administrator rights. With `waitForFinish`, waits for its
  // end. Returns the elevation manager's reply as XML: readElevationReply() reads it, and
  // "/output/errorType" says why the start has failed.
  [[nodiscard]] std::string CreateElevatedProcess(const std::string& execPath,
                                                  const std::vector<std::string>& cmdArgs,
                                                  bool waitForFinish);
  // Gets administrator rights for the installs, updates and removals to come. The user may be asked
  // for his password. Returns the elevation manager's reply as XML, which readElevationReply()
  // reads.
  [[nodiscard]] std::string launchLumoraHelper();
  // Asks the elevation manager whether its helper with administrator rights is running. Returns the
  // reply as it comes. The panel doesn't call this.
  std::string isLumoraHelperRunning();

  // Asks all processes with this name and path to quit. An empty path means any path. Always
  // returns true: getProcessInstancesCount() tells how many are left.
  bool quitSignalToProcess(const std::string& name, const std::string& path);
  // Kills all processes with this name and path. An empty path means any path. Always returns true:
  // getProcessInstancesCount() tells how many are left.
  bool forceKillSignalToProcess(const std::string& name, const std::string& path);
  // Returns how many processes with this name and path are running. An empty path means any path. 0
  // also when the elevation manager doesn't know.
  int getProcessInstancesCount(const std::string& name, const std::string& path);

  // Whether getRunningProcesses() has succeeded, or why it hasn't. The numbers aren't flags.
  // NO_ADMIN_RIGHTS means that the user has refused administrator rights, and CORRUPT that the
  // desktop client is damaged and has to be installed again.
  enum ProcessesResult { LISTED = 0, OTHER_ERROR = 1, NO_ADMIN_RIGHTS = 2, CORRUPT = 4 };
  // Adds the running processes to `processes`, and returns LISTED. Otherwise returns the reason for
  // the failure. In both cases `reply` gets the elevation manager's reply as XML.
  ProcessesResult getRunningProcesses(std::vector<YELMUtils::ProcessUtils::ProcessInfo>& processes,
                                      std::string& reply);

 private:
  std::string send(const std::string& message, const std::string& data);

  ProcessMessageManager* const messageManager;
};

// Finds out whether a call has asked the user for his password. Create an object before the call,
// and destroy it afterwards: if he was asked, count() then returns 1 more than before. The system
// doesn't say whether it has asked, so a call of 3 seconds or more counts as a question.
class PasswordPrompt {
 public:
  PasswordPrompt() = default;
  ~PasswordPrompt();
  PasswordPrompt(const PasswordPrompt&) = delete;
  PasswordPrompt& operator=(const PasswordPrompt&) = delete;

  // Returns how often the user was asked for his password until now.
  static int count() { return prompts; }

 private:
  inline static int prompts = 0;
  const std::int64_t startMs = platform::steadyNow();
};

// The outcome of a request for administrator rights.
enum class Elevation {
  GRANTED,
  REFUSED,  // the user has refused, and so cancelled the operation
  FAILED,
};
// Returns how a request for administrator rights has ended. `reply` is the elevation manager's
// reply to it, as XML.
Elevation readElevationReply(const std::string& reply);
// Returns the XML error document for a request for administrator rights that has failed. `reply` is
// the elevation manager's reply to it, and `sessionKey` the native session's key, by which the
// error handlers find the session.
std::string elevationError(const std::string& reply, const std::string& sessionKey);

}  // namespace velto::ProductsPanel
