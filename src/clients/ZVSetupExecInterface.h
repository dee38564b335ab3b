#pragma once

#include <atomic>
#include <string>

#include "core/base/SessionNumber.h"
#include "yelmutils/CommBridgeImpl.h"

namespace velto::ProductsPanel {

// Drives the elevated installer process "Setup" for one product session, which holds this object.
// What "Setup" says arrives as host messages named "ZVSetupMessage" that carry the context and the
// process. The end of the channel is one of them, and leaves the driver idle; it can be initialized
// again.
class ZVSetupExecInterface {
 public:
  enum Result {
    SUCCESS = 0,
    LAUNCH_FAILED = 301,
    ADMIN_RIGHTS_REFUSED = 302,
    CHANNEL_FAILED = 303,
    SETUP_CORRUPT = 304,
    CHANNEL_TERMINATED = 305,
  };

  ZVSetupExecInterface() = default;
  ~ZVSetupExecInterface();
  ZVSetupExecInterface(const ZVSetupExecInterface&) = delete;
  ZVSetupExecInterface& operator=(const ZVSetupExecInterface&) = delete;

  // Launches the program and connects to it, which can hold the caller for 100 seconds. The session
  // is the context.
  [[nodiscard]] Result initialize(const std::string& setupPath, SessionNumber session);
  bool isOperating() const { return state == OPERATING; }
  // Counts the launches. What an earlier process said may still be on its way.
  int currentProcess() const { return process; }
  // Drops the message, and succeeds, while there is no channel.
  [[nodiscard]] Result sendMessageToSetup(const std::string& message);
  // Has "Setup" quit, and closes the channel.
  void finalize();

 private:
  enum State { IDLE = 0, LAUNCHING = 1, CONNECTING = 2, OPERATING = 3, CLOSING = 4 };

  Result launchSetup(const std::string& setupPath);
  Result connectIPC();
  Result giveUp(const char* text, Result reason);
  // True for the one caller who is to report that the channel is lost.
  bool stopOperating();

  // The bridge calls back on its own thread, or on that of a failing write.
  static void IPCMessageHandler(void* driver);
  void readIPCMessage();
  void forwardPackets();
  bool forwardPacket(const std::string& text);

  std::atomic<State> state{IDLE};
  std::atomic<int> pendingReads{0};
  // These three change only while the bridge is closed.
  SessionNumber context = SessionNumber::NONE;
  int process = 0;
  std::string pipeName;
  CommBridgeImpl bridge;
};

}  // namespace velto::ProductsPanel
