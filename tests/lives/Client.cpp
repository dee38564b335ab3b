/*
 * Plays the desktop's side for the plug-in by replacing platform calls and the desktop's answers
 * with functions that work on this object's members. Launching a program starts a thread that
 * holds the conversation of "Setup", and its handle is kept so that endSetups can end it. A quit
 * or kill signal only notes a time in quitting; the program leaves running when the process table
 * is next read after that time.
 */
#include "tests/lives/Client.h"

#include <unistd.h>

#include <random>
#include <utility>

#include "core/host/HostRecords.h"
#include "host/Documents.h"
#include "host/setup/Conversation.h"
#include "tests/lives/World.h"

namespace test {
namespace {

constexpr int kQuitMs = 700;  // how long a program needs to quit

// A thread gets a single pointer, so all that it needs travels in one object on the heap.
struct Setup {
  std::string program;
  std::string pipeName;
  host::setup::Conversation::Listener listener;
};

void* runSetup(void* argument) {
  // Takes over the object that run has released, and frees it when the conversation returns.
  const std::unique_ptr<Setup> setup(static_cast<Setup*>(argument));
  host::setup::converse(setup->program, setup->pipeName, setup->listener);
  return nullptr;
}

}  // namespace

Client::Client(std::int64_t startMs)
    : turns(startMs),
      programs(platform::run.replaceWith(
          [this](const std::string& program, const std::vector<std::string>& arguments,
                 const platform::RunOptions&) { return run(program, arguments); })),
      applications(platform::openApplication.replaceWith(
          [this](const std::string& path, const auto&, const auto&) {
            opened = path;
            openedSince += path + "\n";
            return platform::RunResult();
          })),
      processes(platform::processTable.replaceWith([this] {
        // Programs whose time is up must be gone before the list is copied for the caller.
        finishQuits();
        return running;
      })),
      volumes(platform::volumeOf.replaceWith([](const std::string&) {
        return platform::Volume{"/", "/"};
      })),
      uuids(platform::newUuid.replaceWith([random = std::mt19937()]() mutable {
        // These ids are the same in each life, since some maps are sorted by them. The process's id
        // tells them from those of other lives, which are played at the same time.
        return std::to_string(random()) + "-" + std::to_string(::getpid());
      })) {
  desktop.plugin.initialize = ::initialize;
  desktop.plugin.processMessage = ::processMessage;
  desktop.plugin.finalize = ::finalize;
  desktop.replaceAnswer("INIT", [this](const host::Message&) {
    headerBar.clear();  // a new window has a new header bar
    return "";
  });
  desktop.replaceAnswer("isKPSServiceEnabled", [](const auto&) { return "true"; });
  for (const char* signal : {kQuitSignal, kKillSignal}) {
    desktop.replaceAnswer(signal, [this](const host::Message& message) {
      const std::string program = host::textAt(message.data, "/message/procesInfo/name");
      if (!ignored[program].contains(message.name)) {
        // An entry that exists is kept, so a second signal doesn't put off the end: told at 1000
        // and again at 1300, the program still ends from 1700 on.
        quitting.emplace(program, platform::now() + kQuitMs);
      }
      return "";
    });
  }
  desktop.replaceAnswer("GetActionsForId", [](const host::Message& message) {
    const bool isMeant = host::textAt(message.data, "/data/actionListID") == kOpening &&
                         host::textAt(message.data, "/data/phase") == "PostInstall";
    return isMeant ? "<actions><action name='Launch' sequence='1'>true</action></actions>" : "";
  });
  desktop.replaceAnswer("UpdateHeaderBar", [this](const host::Message& message) {
    headerBar = host::textAt(message.data, "//headerText");
    headerBarTexts += headerBar;
    return "";
  });
}

void Client::start(const Program& program) {
  // No process of this machine has such a number.
  const pid_t id = (1 << 30) + static_cast<pid_t>(running.size());
  running.push_back({id, ::geteuid(), "/Programs/" + program.name, program.name});
  ignored[program.name] = program.ignored;
}

void Client::finishQuits() {
  std::erase_if(quitting, [this](const auto& quit) {
    if (platform::now() < quit.second) return false;
    close(quit.first);
    return true;
  });
}

bool Client::close(const std::string& program) {
  return std::erase_if(running, [&](const platform::Process& process) {
           return process.shortName == program;
         }) > 0;
}

platform::RunResult Client::run(const std::string& program,
                                const std::vector<std::string>& arguments) {
  const std::string option = arguments.empty() ? "" : arguments.front();
  // The pipe's name follows the first "=". Without one, find returns npos, and npos + 1 wraps to
  // 0, so the whole option is taken.
  auto setup = std::make_unique<Setup>(
      Setup{program, option.substr(option.find('=') + 1), desktop.listener});
  pthread_t thread;
  if (const int error = platform::startThread(&thread, runSetup, setup.get())) {
    // Here setup still owns the object and frees it, since no thread has taken it.
    return {.error = error};
  }
  // The thread may have freed the object by now, but release only gives up the pointer and doesn't
  // touch what it points to.
  setup.release();  // to the thread
  setups.push_back(thread);
  return {};
}

bool Client::endSetups() {
  bool isAnyEnded = false;
  // The exchange empties setups first, so that no thread is ended twice, and |= goes on after the
  // first success, where || would skip the other calls.
  for (const pthread_t setup : std::exchange(setups, {})) isAnyEnded |= turns.end(setup);
  return isAnyEnded;
}

}  // namespace test
