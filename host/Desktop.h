#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "host/Answers.h"
#include "host/Delivery.h"
#include "host/Plugin.h"
#include "host/State.h"

namespace host {

// The desktop client around the plug-in: it loads the plug-in and answers as every component that
// the plug-in talks to.
//
// One lives at a time, and starts the plug-in once: the plug-in's callback doesn't say whom it
// calls. It comes on any thread, also while a call into the plug-in still runs. So no lock is held
// during a call in either direction.
class Desktop {
 public:
  using Script = std::function<std::string(const Message& message)>;

  Desktop();
  // Quits when the plug-in still runs.
  ~Desktop();

  // Starts the plug-in. Empty, or why it didn't.
  std::string start();
  // Shows the panel, which gets its texts and all that holds. An open one loads anew.
  void openView();
  void closeView();
  // The process that draws the panel dies.
  void killView();
  // The user who was here last, or another one.
  void signIn();
  void signIn(const std::string& name);
  // The maker has switched features for the user. A sign-in tells them, too.
  void tellFeatures();
  // Closes the view. The user wants to go, or his session has expired.
  void signOut(bool isExplicit = true);
  // Ends the plug-in as a client does that quits.
  void quit();

  // Asks the plug-in, on the caller's thread. Throws when this is a broadcast for which the plug-in
  // hasn't registered: no client would hand it on.
  std::string ask(const std::string& name, const std::string& data = "");
  // Hands the plug-in a message or a result later, behind those that wait already. Throws as `ask`.
  void deliver(const std::string& name, const std::string& data);
  // Runs the task there, in the same order.
  void runLater(std::function<void()> task) { delivery.add(std::move(task)); }

  // What the components reply.
  std::string answer(const Message& message);
  // From now on the script replies to messages of this name; without one, the component again.
  void replaceAnswer(const std::string& message, Script script);

  // What the plug-in sent.
  std::vector<Message> received() const;
  // What shouldn't happen between it and the client, a sentence for each: nobody knows a message or
  // a text, or waits for a broadcast.
  std::vector<std::string> complaints() const;
  void complain(const std::string& complaint);

  // Gets a line for each message, without its data, and for each log line of the plug-in, on any
  // thread. To be set before the start.
  std::function<void(const std::string& line)> trace;
  // Hears each message of the plug-in before it is answered, likewise.
  std::function<void(const Message& message)> listener;
  // Loaded by the start. A program that is linked with the plug-in sets its functions before.
  Plugin plugin;
  State state;

 private:
  static const char* receive(const MessageStruct* record, ReleaseFn* release);
  static void log(int level, const char* module, const char* component, const char*, const char*,
                  const char* format, ...);
  std::string send(const Message& message);
  void loseView();
  void record(const Message& message);
  bool isRegistered(const std::string& type) const;
  void requireRegistration(const std::string& name, const std::string& data);
  void write(const std::string& line) const;

  bool isRunning = false;
  std::atomic<bool> isSigningIn = false;  // nobody can go before the plug-in knows him
  mutable std::mutex mutex;
  std::map<std::string, Script> scripts;
  std::vector<Message> journal;
  std::vector<std::string> allComplaints;
  Delivery delivery;  // the last member: its thread uses the others
};

}  // namespace host
