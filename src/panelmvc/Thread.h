#pragma once

#include <condition_variable>
#include <memory>
#include <string>
#include <thread>

#include "panelmvc/Interfaces.h"
#include "panelmvc/Mutex.h"

namespace PanelMVC {

// Runs a command on a thread of its own, once for each start(). When the command throws, the error
// is printed on the standard error stream.
//
// A function that fails throws a std::runtime_error. The destructor waits for the command. The
// panel doesn't use this class.
class Thread {
 public:
  // Prepares a thread for this command. The caller owns the command, and keeps it until this object
  // is destroyed.
  explicit Thread(Interfaces::ICommand& command);
  // Prepares a thread for this command, and owns the command.
  explicit Thread(std::unique_ptr<Interfaces::ICommand> command);
  ~Thread();
  Thread(const Thread&) = delete;
  Thread& operator=(const Thread&) = delete;

  // Starts the command with this notification, which the caller keeps until the command has
  // finished. Throws a std::runtime_error when the command is still running.
  void start(const Interfaces::INotification& notification);
  // Starts the command with this notification, and owns the notification from then on. Throws a
  // std::runtime_error when the command is still running.
  void start(std::unique_ptr<const Interfaces::INotification> notification);
  bool isRunning() const;

  // Waits until the command has finished.
  void join();
  // Waits until the command has finished, but no longer than this. Throws a std::runtime_error when
  // it is still running then.
  void join(long milliseconds);
  // Waits until the command has finished, and returns true. Returns false when it is still running
  // after this time.
  bool tryJoin(long milliseconds);

  static void sleep(long milliseconds);
  // Returns the id of the calling thread as a text.
  static std::string getCurrentThreadId();

 private:
  using OwnedNotification = std::unique_ptr<const Interfaces::INotification>;

  void start(const Interfaces::INotification& notification, OwnedNotification owned);
  void run(const Interfaces::INotification& notification, OwnedNotification owned);

  const std::unique_ptr<Interfaces::ICommand> ownedCommand;  // the command, if this object owns it
  Interfaces::ICommand& command;

  mutable FastMutex stateLock;  // protects the members declared below it
  std::thread handle;           // the last command's thread; joinable even when that has finished
  bool running = false;
  std::condition_variable_any finished;
};

}  // namespace PanelMVC
