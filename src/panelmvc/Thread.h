#pragma once

#include <condition_variable>
#include <memory>
#include <string>
#include <thread>

#include "panelmvc/Interfaces.h"
#include "panelmvc/Mutex.h"

namespace PanelMVC {

// Runs a command on a thread of its own, once for each start(). What the command throws is reported
// on the standard error stream.
//
// Failures throw a std::runtime_error, as does a start() while the command still runs. The
// destructor waits for the command.
class Thread {
 public:
  explicit Thread(Interfaces::ICommand& command);
  explicit Thread(std::unique_ptr<Interfaces::ICommand> command);
  ~Thread();
  Thread(const Thread&) = delete;
  Thread& operator=(const Thread&) = delete;

  // The caller keeps the notification until the command has finished, or hands it over.
  void start(const Interfaces::INotification& notification);
  void start(std::unique_ptr<const Interfaces::INotification> notification);
  bool isRunning() const;

  void join();
  // Throws when the command still runs after that time.
  void join(long milliseconds);
  // False when it still runs after that time.
  bool tryJoin(long milliseconds);

  static void sleep(long milliseconds);
  static std::string getCurrentThreadId();

 private:
  using OwnedNotification = std::unique_ptr<const Interfaces::INotification>;

  void start(const Interfaces::INotification& notification, OwnedNotification owned);
  void run(const Interfaces::INotification& notification, OwnedNotification owned);

  const std::unique_ptr<Interfaces::ICommand> ownedCommand;  // null when it's the caller's
  Interfaces::ICommand& command;

  mutable FastMutex stateLock;  // for all that follows
  std::thread handle;           // joinable until it was joined, also when the command has finished
  bool running = false;
  std::condition_variable_any finished;
};

}  // namespace PanelMVC
