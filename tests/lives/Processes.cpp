#include <algorithm>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "tests/lives/Client.h"
#include "tests/lives/Laws.h"
#include "tests/lives/Order.h"
#include "tests/lives/World.h"

namespace test {
namespace {

using Row = host::ProductList::Row;

// A program is ended only where the maker allows that for what is being done, or when the user has
// said yes to a dialog that names it, and killed only when it doesn't quit. He is asked to close
// only what runs, and is in the way. An installer begins when that is closed. One that finds more
// in its way goes on only when he says so.
class Processes : public Law {
 public:
  using Law::Law;

  void hear(const Deed& deed) override {
    updatesOfAll += deed.kind == Deed::UPDATE_ALL;
    isCheckExcused |= deed.kind == Deed::HIDE_CONFLICTS;
    noteWish(deed);
    if (deed.kind == Deed::ANSWER) listed.clear();  // the next dialog has waited for this answer
    if (deed.kind != Deed::ANSWER || deed.button != "primary") return;
    const std::string dialog = evidence.client.desktop.state.dialog.get();
    for (const Program& program : evidence.world.programs) {
      if (isNamedIn(program, dialog)) agreed.insert(program.name);
    }
  }

  void hear(const host::Message& message) override {
    if (message.name == "ShowPopup") hearQuestion(message.data);
    if (message.name == "GetRunningProcessesRequest") {
      listed.clear();
      for (const platform::Process& process : evidence.client.running) {
        listed.insert(process.shortName);
      }
    }
    if (const std::optional<Order> order = orderIn(message, evidence.world)) judgeOrder(*order);
    if (isToGoOn(message)) judgeContinuation();
    if (message.name != kQuitSignal && message.name != kKillSignal) return;
    const std::string name = host::textAt(message.data, "/message/procesInfo/name");
    if (message.name == kQuitSignal) {
      toldToQuit.insert(name);
    } else if (!toldToQuit.contains(name)) {
      evidence.complain("killed, and it wasn't told to quit:", name);
    }
    const auto program = std::ranges::find(evidence.world.programs, name, &Program::name);
    const bool isAllowed =
        program != evidence.world.programs.end() && program->isBackground && isInTheWay(*program);
    if (!isAllowed && !agreed.contains(name)) evidence.complain("ended unasked:", name);
  }

  void look() override {
    for (auto& [row, names] : unasked) {
      std::erase_if(names, [this](const std::string& name) { return !isRunning(name); });
    }
    const host::State& state = evidence.client.desktop.state;
    found += state.blockingProcesses.get();
    if (state.isViewOpen) return;
    // The question waits for a window. By then the programs may have ended.
    for (const platform::Process& process : evidence.client.running) found += process.shortName;
  }

  void judgeRest() override {
    isCheckExcused = false;
    unasked.clear();
    found.clear();
    agreed.clear();
    toldToQuit.clear();
    asked.clear();
    updatesOfAll = 0;
  }

 private:
  static bool isNamedIn(const Program& program, const std::string& dialog) {
    return host::textAt(dialog, "//style") == "ConflictingProcess" &&
           host::textAt(dialog, "//bodyText").find("- " + program.name + "<br>") !=
               std::string::npos;
  }

  bool isRunning(const std::string& name) const {
    return std::ranges::find(evidence.client.running, name, &platform::Process::shortName) !=
           evidence.client.running.end();
  }

  // Whether the row's product is being worked on. An "update all" has looked for programs before it
  // began.
  bool isAtWork(const std::string& name) const {
    std::vector<Row> rows = evidence.client.toldToAll.rows();
    return std::ranges::any_of(
        rows, [&](Row& row) { return row["context"] == name && row["mode"] == "progress"; });
  }

  // Notes the programs that run when somebody asks for work. The panel may overlook those that
  // start later.
  void noteWish(const Deed& deed) {
    const bool isWish =
        deed.kind == Deed::INSTALL || deed.kind == Deed::UPDATE || deed.kind == Deed::REMOVAL;
    if (!isWish || unasked.contains(deed.row) || isAtWork(deed.row)) return;
    Evidence::Rows& names = unasked[deed.row];
    for (const Program& program : evidence.world.programs) {
      const bool isMeant = program.code.empty() || program.code == productOf(deed.row);
      if (isMeant && isRunning(program.name)) names.insert(program.name);
    }
  }

  void judgeOrder(const Order& order) {
    if (isCheckExcused) return;
    for (const std::string& name : unasked[order.row]) {
      if (isRunning(name)) evidence.complain(order.row + " is worked on beside", name);
    }
  }

  // Whether the message has an installer go on that waits. Those for "Setup" don't count, since it
  // gets the same message after other errors.
  static bool isToGoOn(const host::Message& message) {
    return message.name == "resumeCurrentInstallation" ||
           (message.name == "userAction" &&
            host::textAt(message.data, "/dlmargs/userAction") == "continue");
  }

  void judgeContinuation() {
    const std::string blocking = evidence.client.desktop.state.blockingProcesses.get();
    for (const Program& program : evidence.world.programs) {
      if (blocking.find(program.name) != std::string::npos && !agreed.contains(program.name)) {
        evidence.complain("an installer goes on, and the user wasn't asked to close", program.name);
      }
    }
  }

  void hearQuestion(const std::string& dialog) {
    if (!asked.insert(dialog).second) return;  // a window that is loaded again shows it again
    look();
    for (const Program& program : evidence.world.programs) {
      if (!isNamedIn(program, dialog) || found.find(program.name) != std::string::npos) continue;
      if (!isRunning(program.name) && !listed.contains(program.name)) {
        evidence.complain("the user is to close what doesn't run:", program.name);
      }
      if (!isInTheWay(program)) {
        evidence.complain("the user is to close what isn't in the way:", program.name);
      }
    }
  }

  // Whether the program is in the way of a product that is being worked on, or comes along with
  // one. An "update all" looks for programs before it begins with any product. The one for the
  // previous versions includes products whose own update has failed. When there are two, the one
  // that is answered later may be about products that are finished by then.
  bool isInTheWay(const Program& program) const {
    std::vector<Row> rows = evidence.client.toldToAll.rows();
    return program.code.empty() || std::ranges::any_of(rows, [&](Row& row) {
             const Version* version = evidence.world.find(row["context"]);
             const bool isNext =
                 updatesOfAll > 1 ||
                 (updatesOfAll > 0 && (row["mode"] == "update" || row["mode"] == "error"));
             return (row["mode"] == "progress" || isNext) && version != nullptr &&
                    (version->code == program.code ||
                     std::ranges::find(version->references, program.code, &Reference::code) !=
                         version->references.end());
           });
  }

  // Programs that ran when the panel looked last. They may end before it asks.
  Evidence::Rows listed;
  // Since all was at rest.
  std::string found;      // programs that have run. The question about them may come late
  Evidence::Rows agreed;  // programs
  Evidence::Rows toldToQuit;
  Evidence::Rows asked;                           // dialogs
  std::map<std::string, Evidence::Rows> unasked;  // programs that ran before the version was wanted
  bool isCheckExcused = false;
  int updatesOfAll = 0;
};

}  // namespace

std::unique_ptr<Law> processesLaw(Evidence& evidence) {
  return std::make_unique<Processes>(evidence);
}

}  // namespace test
