#pragma once

#include <atomic>
#include <functional>
#include <string>

#include "core/base/SessionNumber.h"
#include "yelmutils/CommBridgeImpl.h"

namespace velto::ProductsPanel {

// Starts the installer "Setup" with administrator rights, and talks to it on behalf of one product
// session, which holds this object.
//
// This object puts what "Setup" says into the worker's queue, as messages named "ZVSetupMessage"
// with the session's number and the number of the process. The host has no part in that. When the
// connection breaks, a last message says so ("zvSetupTerminated"), unless `sendMessageToSetup` has
// noticed it first and returned CHANNEL_FAILED. Then "Setup" can be started again.
class ZVSetupExecInterface {
 public:
  // How a start of "Setup", or a message to it, has ended.
  enum Result {
    SUCCESS = 0,
    LAUNCH_FAILED = 301,         // a technical failure: "Setup" couldn't be started
    ADMIN_RIGHTS_REFUSED = 302,  // the user has refused administrator rights
    CHANNEL_FAILED = 303,        // "Setup" didn't connect, or a message to it has failed
    SETUP_CORRUPT = 304,         // the host reports a damaged client instead of starting "Setup"
    CHANNEL_TERMINATED = 305,    // "Setup" has ended too early; no function here returns this
  };

  ZVSetupExecInterface() = default;
  ~ZVSetupExecInterface();
  ZVSetupExecInterface(const ZVSetupExecInterface&) = delete;
  ZVSetupExecInterface& operator=(const ZVSetupExecInterface&) = delete;

  // Starts the program "Setup" at this path, and then waits up to 100 seconds for its connection.
  // The user may be asked for his password, even during these seconds. Stops waiting as soon as
  // `isGivenUp`, if there is one, returns true. Returns SUCCESS, or why that has failed. The
  // messages of "Setup" will carry the session's number.
  [[nodiscard]] Result initialize(const std::string& setupPath, SessionNumber session,
                                  const std::function<bool()>& isGivenUp = {});
  // Whether there is a connection to "Setup".
  bool isOperating() const { return state == OPERATING; }

  // Returns the number of the "Setup" process that was started last. Each session counts its own
  // from 1, so this isn't the system's process id. A message of the session with another number
  // comes from an earlier process.
  int currentProcess() const { return process; }

  // Sends a message, an XML text, to "Setup", and returns SUCCESS. When that fails, gives up the
  // connection and returns CHANNEL_FAILED. Without a connection, drops the message and returns
  // SUCCESS, too.
  [[nodiscard]] Result sendMessageToSetup(const std::string& message);
  // Tells "Setup" to quit, and closes the connection. Doesn't wait until "Setup" has ended.
  void finalize();

 private:
  enum State { IDLE = 0, LAUNCHING = 1, CONNECTING = 2, OPERATING = 3, CLOSING = 4 };

  Result launchSetup(const std::string& setupPath);
  Result connectIPC(const std::function<bool()>& isGivenUp);
  // Removes the pipes after a failed start, logs the text, and returns `reason`.
  Result giveUp(const char* text, Result reason);
  // Ends the use of a connection that is lost, and removes its pipes. Returns true for the first
  // caller, who has to report the loss, and false for all later ones.
  bool stopOperating();

  // The connection calls this when there is something to read: a message of "Setup", or the news
  // that the connection is lost. `driver` is the `ZVSetupExecInterface`. The call comes on the
  // connection's own thread or, when a write has failed, on the thread that has written, which is
  // usually the worker.
  static void IPCMessageHandler(void* driver);
  void readIPCMessage();
  void forwardPackets();
  bool forwardPacket(const std::string& text);

  std::atomic<State> state{IDLE};
  std::atomic<int> pendingReads{0};

  // The three members below change only while the connection is closed.

  SessionNumber context = SessionNumber::NONE;  // the session that holds this object
  // The number of the "Setup" process that was started last. Each session counts its own from 1, so
  // this isn't the system's process id. A message of the session with another number comes from an
  // earlier process.
  int process = 0;
  std::string pipeName;
  CommBridgeImpl bridge;
};

}  // namespace velto::ProductsPanel
