#include "panelmvc/Thread.h"

#include <pthread.h>

#include <cerrno>
#include <chrono>
#include <exception>
#include <functional>
#include <mutex>
#include <sstream>
#include <stdexcept>
#include <system_error>
#include <utility>

#include "panelmvc/ThrowException.h"
#include "platform/Clock.h"

namespace PanelMVC {
namespace {

template <typename T>
std::unique_ptr<T> notNull(std::unique_ptr<T> pointer, const char* message) {
  if (pointer == nullptr) throw std::runtime_error(message);
  return pointer;
}

void executeAndReport(Interfaces::ICommand& command,
                      const Interfaces::INotification& notification) {
  try {
    command.execute(notification);
  } catch (const std::exception* error) {
    const std::unique_ptr<const std::exception> thrown(error);
    report(thrown->what());
  } catch (const std::exception& error) {
    report(error.what());
  } catch (...) {
    report("Cannot handle exception from thread.");
  }
}

}  // namespace

Thread::Thread(Interfaces::ICommand& command) : command(command) {}

Thread::Thread(std::unique_ptr<Interfaces::ICommand> command)
    : ownedCommand(notNull(std::move(command), "Command parameter is null.")),
      command(*ownedCommand) {}

Thread::~Thread() {
  try {
    join();
  } catch (const std::exception&) {
  }
}

void Thread::start(const Interfaces::INotification& notification) {
  start(notification, nullptr);
}

void Thread::start(std::unique_ptr<const Interfaces::INotification> notification) {
  notification = notNull(std::move(notification), "Notification parameter is null.");
  const Interfaces::INotification& borrowed = *notification;
  start(borrowed, std::move(notification));
}

void Thread::start(const Interfaces::INotification& notification, OwnedNotification owned) {
  const std::lock_guard lock(stateLock);
  if (running) throw std::runtime_error("Thread is started!");
  if (handle.joinable()) handle.join();  // the last command's thread, which has finished
  try {
    handle = std::thread(&Thread::run, this, std::cref(notification), std::move(owned));
  } catch (const std::system_error& error) {
    throwSystemError(error.code().value(), "Cannot start thread!");
  }
  running = true;
}

void Thread::run(const Interfaces::INotification& notification, OwnedNotification owned) {
  ::pthread_setcancelstate(PTHREAD_CANCEL_DISABLE, nullptr);
  executeAndReport(command, notification);
  owned.reset();
  const std::lock_guard lock(stateLock);
  running = false;
  finished.notify_all();
}

bool Thread::isRunning() const {
  const std::lock_guard lock(stateLock);
  return running;
}

void Thread::join() {
  std::unique_lock lock(stateLock);
  if (handle.get_id() == std::this_thread::get_id()) {
    throwSystemError(EDEADLK, "Cannot join thread!");
  }
  finished.wait(lock, [this] { return !running; });
  if (handle.joinable()) handle.join();
}

void Thread::join(long milliseconds) {
  if (!tryJoin(milliseconds)) throw std::runtime_error("Join thread timeout!");
}

bool Thread::tryJoin(long milliseconds) {
  std::unique_lock lock(stateLock);
  return finished.wait_for(lock, std::chrono::milliseconds(milliseconds),
                           [this] { return !running; });
}

void Thread::sleep(long milliseconds) {
  platform::sleepMs(static_cast<double>(milliseconds));
}

std::string Thread::getCurrentThreadId() {
  std::ostringstream text;
  text << reinterpret_cast<const void*>(::pthread_self());
  return text.str();
}

}  // namespace PanelMVC
