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

// The desktop client around the plug-in: it loads the plug-in, and answers as every component that
// the plug-in talks to.
//
// Only one may exist at a time, since the plug-in's callback doesn't say which client it calls, and
// it can start the plug-in only once. The callback may come on any thread, even while a call into
// the plug-in still runs. So no lock is held during a call in either direction.
class Desktop {
 public:
  // A function that replies to a message instead of the component that it is for.
  using Script = std::function<std::string(const Message& message)>;

  Desktop();
  // Quits the client, if the plug-in still runs.
  ~Desktop();

  // Starts the plug-in. Returns why it didn't start, or an empty text.
  std::string start();
  // Opens the panel's window, and has the plug-in send all that the window shows. A window that is
  // open already is loaded again.
  void openView();
  // Closes the panel's window as a user does.
  void closeView();
  // Closes the panel's window as if the process that draws it had died.
  void killView();
  // Signs in the user who was signed in last.
  void signIn();
  // Signs in the user with this name.
  void signIn(const std::string& name);
  // Tells the plug-in which features are on for the user. A sign-in does that itself: call this
  // when the maker has switched features since.
  void tellFeatures();
  // Has the maker's server announce that a new "version" or a new "update" is on offer.
  void announce(const std::string& what);
  // Signs the user out, and closes the panel's window. `isExplicit` is false when his sign-in has
  // expired, and true when he has asked for it.
  void signOut(bool isExplicit = true);
  // Ends the plug-in as a client does that quits. Does nothing when the plug-in doesn't run.
  void quit();

  // Hands the plug-in a message on the caller's thread, and returns the reply. Throws when the
  // message is a broadcast for which the plug-in hasn't registered: no client would pass it on.
  std::string ask(const std::string& name, const std::string& data = "");
  // Hands the plug-in a message later, after all messages and tasks that wait already. Throws at
  // once when the message is a broadcast for which the plug-in hasn't registered.
  void deliver(const std::string& name, const std::string& data);
  // Runs the task later, on the thread that hands messages to the plug-in, after all messages and
  // tasks that wait already.
  void runLater(std::function<void()> task) { delivery.add(std::move(task)); }

  // Returns the reply to a message of the plug-in: that of a script from `replaceAnswer`, or that
  // of the component that the message is for.
  std::string answer(const Message& message);
  // Has the script reply to all messages with this name from now on. With an empty script, the
  // component replies again.
  void replaceAnswer(const std::string& message, Script script);

  // Returns all messages that the plug-in has sent so far.
  std::vector<Message> received() const;
  // Returns what should never happen between the plug-in and the client, a sentence for each time:
  // a message or a text that no component knows, or a broadcast for which the plug-in hasn't
  // registered.
  std::vector<std::string> complaints() const;
  // Adds a sentence to those that `complaints` returns.
  void complain(const std::string& complaint);

  // Takes a line for each message in either direction, without its data, and for each line of the
  // plug-in's log. Is called on any thread. Set it before `start`.
  std::function<void(const std::string& line)> trace;
  // Takes each message of the plug-in before it is answered. Is called on any thread. Set it before
  // `start`.
  std::function<void(const Message& message)> listener;
  // The plug-in's functions. `start` loads them, unless they are set already: a program that is
  // linked with the plug-in sets them itself.
  Plugin plugin;
  State state;

 private:
  // Answers a message of the plug-in. This is the callback that the plug-in gets when it starts.
  static const char* receive(const MessageStruct* record, ReleaseFn* release);
  // Passes a line of the plug-in's log on to `trace`.
  static void log(int level, const char* module, const char* component, const char*, const char*,
                  const char* format, ...);
  std::string send(const Message& message);
  // Forgets all that belongs to the panel's window, after it has closed.
  void loseView();
  // Adds a message of the plug-in to `journal`. Complains when no component knows it.
  void record(const Message& message);
  // Whether the plug-in has registered for this type of broadcast: with the command centre, or as
  // an observer with the notification engine.
  bool isRegistered(const std::string& type) const;
  // Throws when the message is a broadcast for which the plug-in hasn't registered.
  void requireRegistration(const std::string& name, const std::string& data);
  void write(const std::string& line) const;

  bool isRunning = false;
  // The plug-in hasn't been told yet who has signed in. A sign-out waits for that.
  std::atomic<bool> isSigningIn = false;
  mutable std::mutex mutex;
  std::map<std::string, Script> scripts;
  std::vector<Message> journal;  // all messages of the plug-in
  std::vector<std::string> allComplaints;
  Delivery delivery;  // the last member, since its thread uses the others
};

}  // namespace host
