/*
 * Plays the client around a plug-in: it loads and initialises the plug-in, sends it messages, and
 * replies to those that come back through the static callbacks `receive` and `log`, which find the
 * live desktop through a global pointer. `ask` calls the plug-in on the caller's thread, and
 * `deliver` queues the same call for the delivery thread. Both first check broadcasts against the
 * journal of what the plug-in has sent. The mutex guards journal, scripts and complaints, and is
 * released before a script or a component replies.
 */
#include "host/Desktop.h"

#include <algorithm>
#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <stdexcept>
#include <system_error>
#include <utility>

#include "host/Documents.h"
#include "platform/Clock.h"
#include "platform/Folders.h"
#include "yelmutils/XmlBuilder.h"

namespace host {

namespace {

constexpr char kFolder[] = "/Client";

// The plug-in looks for the installer four levels above its own folder.
constexpr char kPluginFolder[] = "/Panels/Apps/1.0/AppsPanel";
// Four levels up from "/Panels/Apps/1.0/AppsPanel" is the client's folder itself, so this folder
// lies directly in it.
constexpr char kInstallerFolder[] = "/ZVCore";

// The names of all messages from the command centre and the notification engine begin so.
constexpr char kBroadcast[] = "vorq.";

constexpr Answers (*kCompanions[])() = {
    analyticsAnswers,
    commandCentreAnswers,
    containerAnswers,
    coreAnswers,
    elevationManagerAnswers,
    interfaceLayerAnswers,
    interfaceLayerInstalledAnswers,
    interfaceLayerInstallerAnswers,
    interfaceLayerJobsAnswers,
    interfaceLayerUpdatesAnswers,
    localisationAnswers,
    notificationEngineAnswers,
    preferenceStoreAnswers,
    userInterfaceAnswers,
};

const Reply* findReply(const Message& message) {
  for (const auto answersOf : kCompanions) {
    for (const Answer& answer : answersOf()) {
      if (message.receiver == answer.receiver && message.name == answer.message) {
        return &answer.reply;
      }
    }
  }
  return nullptr;
}

// Makes the client's folders. Returns why that failed, or an empty text.
std::string layOut(const std::string& folder) {
  const std::string installer = folder + kInstallerFolder + "/Setup";
  for (const std::string& made : {folder + kPluginFolder, folder + kInstallerFolder}) {
    if (const int error = platform::createFolder(made); error != 0) {
      return folder + ": " + std::generic_category().message(error);
    }
  }
  std::error_code error;
  // A link can't be created where one exists already. A missing file is no error for `remove`, so
  // a first start passes, too.
  std::filesystem::remove(installer, error);  // left by the last start
  if (!error) std::filesystem::create_symlink(builtFile("Setup"), installer, error);
  return error ? folder + ": " + error.message() : "";
}

std::atomic<Desktop*> current;
std::atomic<int> visits;

// A call by the plug-in. The desktop isn't destroyed while the call lasts. When the call comes
// after the desktop's end, `desktop` is null.
struct Visit {
  // Counts itself before it reads the pointer, while the destructor clears the pointer before it
  // reads the count. So a late call either finds null or is waited for.
  Visit() {
    ++visits;
    desktop = current;
  }
  ~Visit() {
    --visits;
    visits.notify_all();
  }
  Desktop* desktop;
};

}  // namespace

Desktop::Desktop() : state(platform::root() + kFolder) {
  current = this;
}

Desktop::~Desktop() {
  quit();
  delivery.stop();
  current = nullptr;
  // `wait` returns once the count differs from the value just read, such as 1 after 2, hence the
  // loop.
  for (int count; (count = visits) > 0;) visits.wait(count);
}

std::string Desktop::start() {
  if (const std::string problem = plugin.load(); !problem.empty()) return problem;
  if (const std::string problem = layOut(state.folder); !problem.empty()) return problem;
  const std::string arguments =
      YELMUtils::buildXml("CommandLineArguments", {{"appletID", "AppdAvuve_DE"},
                                                   {"appletVersion", "1.0"},
                                                   {"appletInstanceID", "1"},
                                                   {"appletDIR", state.folder + kPluginFolder},
                                                   {"isHighDPI", "0"}});
  InitializationStructure functions{};
  functions.sendMessageFn = receive;
  functions.logMessageFn = log;
  isRunning = plugin.initialize(arguments.c_str(), &functions) == 0;
  return isRunning ? "" : "The plug-in could not start its worker.";
}

void Desktop::openView() {
  state.forgetView();
  // The exchange yields the former state: the first opening sends "<data/>", and a second one
  // without a close in between asks for a reload.
  const bool isReloaded = state.isViewOpen.exchange(true);
  ask("Init", isReloaded ? "<data><reloadData>true</reloadData></data>" : "<data/>");
}

void Desktop::closeView() {
  ask("OnUIQuit", Plugin::VIEW);
  loseView();
}

void Desktop::killView() {
  ask("OnRenderProcessTerminated");
  loseView();
}

void Desktop::loseView() {
  state.forgetView();
  state.isViewOpen = false;
  state.isProxyDialogShown = false;
  state.alert.set("");
}

// The flag goes up before anything is queued and comes down in a task queued last. Since the queue
// keeps its order, that is after the task for "SignInComplete", which `signOut` has to wait for.
void Desktop::signIn() {
  isSigningIn = state.isUserThere = true;
  tellFeatures();
  deliver("SignInComplete", "<data>" + state.user().proxyDocument() + "</data>");
  runLater([this] { isSigningIn = false; });
}

void Desktop::signIn(const std::string& name) {
  state.changeUser(name);
  signIn();
}

void Desktop::tellFeatures() {
  const std::string features = state.user().featureDocument();
  if (!features.empty()) deliver("UserContextData", features);
}

void Desktop::announce(const std::string& what) {
  // The panel ignores what isn't newer than its last refresh, to the second.
  const std::string id =
      "action.new.product." + what + " " + std::to_string(platform::now() + 1000);
  deliver("vorq.apps.BL.handleAppsNotification",
          "<data><notification-ids><notification-id>" + id +
              "</notification-id></notification-ids></data>");
}

// Must not run on the delivery thread while a sign-in is pending: the task that ends the wait
// would never get its turn. In an explicit sign-out, the user still counts as there while
// "SigningOut" is handled.
void Desktop::signOut(bool isExplicit) {
  while (isSigningIn) platform::sleepMs(10);
  state.isUserThere = isExplicit;  // an expired sign-in has ended already
  state.dialog.set("");            // nobody answers it any more
  ask("SigningOut", YELMUtils::buildXml("xmlData", {{"guid", state.user().name},
                                                    {"explicit", isExplicit ? "1" : "0"}}));
  state.isUserThere = false;
  loseView();
  deliver("SignedOut", "<data/>");
}

void Desktop::quit() {
  // Clearing the flag first makes a second call, such as the destructor's after an explicit
  // `quit`, do nothing.
  if (!std::exchange(isRunning, false)) return;
  ask("ShuttingDown");
  closeView();
  plugin.finalize("");
  delivery.stop();
}

std::string Desktop::ask(const std::string& name, const std::string& data) {
  requireRegistration(name, data);
  return send({.name = name, .data = data});
}

// The check runs on the caller's thread, so that its exception reaches the caller. The task holds
// copies of the texts, since the references may be gone when it runs. With `copies` at 2, the
// message is handed over twice.
void Desktop::deliver(const std::string& name, const std::string& data) {
  requireRegistration(name, data);
  runLater([this, name, data] {
    if (state.latencyMs > 0) platform::sleepMs(state.latencyMs);
    for (int copy = 0; copy < state.copies; ++copy) ask(name, data);
  });
}

std::string Desktop::send(const Message& message) {
  write("to the plug-in: " + message.name);
  return plugin.send(message);
}

void Desktop::record(const Message& message) {
  // `complain` locks the same mutex, which isn't recursive, so this must come before the lock
  // below.
  if (findReply(message) == nullptr) {
    complain(message.receiver + " doesn't know the message " + message.name);
  }
  const std::lock_guard lock(mutex);
  journal.push_back(message);
}

// Searches all messages so far, so a registration counts as soon as it is in the journal, and
// nothing here revokes it.
bool Desktop::isRegistered(const std::string& type) const {
  const std::lock_guard lock(mutex);
  return std::ranges::any_of(journal, [&](const Message& message) {
    std::vector<std::string> types;
    if (message.name == "VORQ.CmdCntr.registerMsg") {
      types = textsAt(message.data, "/msgTypes/msgType");
    } else if (message.name == "vorq.notifications") {
      types = textsAt(message.data, "/NEMessage/sub-type");
    }
    return std::ranges::find(types, type) != types.end();
  });
}

// A broadcast needs its own name registered, and each sub-type in its data as well. "Init" lacks
// the prefix and passes unchecked; the message from `announce` has no sub-types, so only its name
// counts.
void Desktop::requireRegistration(const std::string& name, const std::string& data) {
  if (!name.starts_with(kBroadcast)) return;
  std::vector<std::string> types = textsAt(data, "/notifications/notification/sub-type");
  types.push_back(name);
  for (const std::string& type : types) {
    if (isRegistered(type)) continue;
    complain("The plug-in has not registered for " + type);
    throw std::logic_error(complaints().back());
  }
}

// A script wins over the component, and is found by the message's name alone, whatever the
// receiver. It is copied under the lock but called without it, so it may call back into the
// desktop.
std::string Desktop::answer(const Message& message) {
  const Reply* const reply = findReply(message);
  Script script;
  {
    const std::lock_guard lock(mutex);
    if (const auto found = scripts.find(message.name); found != scripts.end()) {
      script = found->second;
    }
  }
  if (script) return script(message);
  if (reply == nullptr) return "MethodNotFoundError";
  if (const auto* text = std::get_if<const char*>(reply)) return *text;
  return std::get<1>(*reply)(*this, message);
}

void Desktop::replaceAnswer(const std::string& message, Script script) {
  const std::lock_guard lock(mutex);
  scripts[message] = std::move(script);
}

std::vector<Message> Desktop::received() const {
  const std::lock_guard lock(mutex);
  return journal;
}

std::vector<std::string> Desktop::complaints() const {
  const std::lock_guard lock(mutex);
  return allComplaints;
}

void Desktop::complain(const std::string& complaint) {
  const std::lock_guard lock(mutex);
  allComplaints.push_back(complaint);
}

// The message enters the journal before it is answered, so the answer may already send a broadcast
// for which this very message registers.
const char* Desktop::receive(const MessageStruct* record, ReleaseFn* release) {
  const Visit visit;
  if (visit.desktop == nullptr) return "";
  const Message message = toMessage(*record);
  visit.desktop->write("to " + message.receiver + ": " + message.name);
  visit.desktop->record(message);
  if (visit.desktop->listener) visit.desktop->listener(message);
  const std::string reply = visit.desktop->answer(message);
  // An empty reply is a literal with nothing to release, so `release` stays untouched. Others are
  // copied to the heap, since `reply` ends with this call, and go back through the function set
  // here.
  if (reply.empty()) return "";
  *release = [](const void* text) {
    std::free(const_cast<void*>(text));
    return true;
  };
  return ::strdup(reply.c_str());
}

void Desktop::log(int level, const char* module, const char* component, const char*, const char*,
                  const char* format, ...) {
  const Visit visit;
  if (visit.desktop == nullptr || !visit.desktop->trace) return;
  char* text = nullptr;
  va_list arguments;
  va_start(arguments, format);
  const int length = ::vasprintf(&text, format, arguments);
  va_end(arguments);
  // After a failure `text` is undefined, so it is neither read nor freed.
  if (length < 0) return;
  visit.desktop->write("log " + std::to_string(level) + " " + module + " " + component + ": " +
                       text);
  std::free(text);
}

void Desktop::write(const std::string& line) const {
  if (trace) trace(line);
}

}  // namespace host
