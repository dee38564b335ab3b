#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <utility>

#include "host/Desktop.h"
#include "tests/lives/Client.h"
#include "tests/lives/Dialog.h"
#include "tests/lives/Laws.h"
#include "tests/lives/Order.h"
#include "tests/lives/World.h"

namespace test {
namespace {

using Rows = Evidence::Rows;
using Row = host::ProductList::Row;

// What the user was told would be removed is gone when all is at rest, unless a row has said why
// not or he has changed his mind.
class Promise : public Law {
 public:
  using Law::hear;
  using Law::Law;

  void hear(const Deed& deed) override {
    switch (deed.kind) {
      case Deed::ANSWER:
        answered = evidence.client.desktop.state.dialog.get();
        if (deed.button == "primary") {
          hearAnswer(acceptedDialog(evidence.client, deed));
        } else {
          excuseNamed(Dialog(evidence.client.desktop.state.dialog.get()).title);
        }
        break;
      case Deed::INSTALL:
      case Deed::UPDATE:
        (deed.isOfAnotherProgram ? requested : clicked).insert(deed.row);
        answers.clear();
        std::erase_if(promised, [&](const std::string& row) {
          return sharePlace(evidence.world, row, deed.row);
        });
        break;
      case Deed::UPDATE_ALL:
        answers.clear();
        break;
      case Deed::CANCEL:
        excused.insert(productOf(deed.row));
        break;
      case Deed::KEEP_CREDENTIALS:  // he has called it off after all
      case Deed::REFUSE_SESSION:    // the version's own row goes on offering its removal
        for (const std::string& row : promised) excused.insert(productOf(row));
        answers.clear();
        break;
      case Deed::FAIL_REMOVALS:
        mayFail = true;
        break;
      case Deed::CLOSED_WINDOW:
      case Deed::SIGNED_OUT:
        promised.clear();
        answers.clear();
        break;
      default:
        break;
    }
  }

  void hear(const host::Message& message) override {
    for (const std::string& row : failedRows(message)) excused.insert(productOf(row));
    for (const std::string& row : rowsIn(message, "progress")) clicked.erase(row);
    const std::optional<Order> order = orderIn(message, evidence.world);
    if (order && order->isRemoval) ordered.insert(productOf(order->row));
    if (message.name != "ShowPopup") return;
    thereWhenAsked = evidence.applications;
    const Dialog dialog(message.data);
    if (dialog.isRefusal()) excuseNamed(dialog.title);
  }

  void look() override {
    for (Row& row : evidence.client.toldToAll.rows()) {
      if (row["mode"] == "progress") noteThoseWith(row["context"]);
    }
    // The version may come back: what other programs ask a frozen panel for is installed
    // afterwards.
    std::erase_if(promised, [this](const std::string& row) {
      return requested.contains(row) && !evidence.there.contains(row);
    });
    const std::string document = evidence.client.desktop.state.dialog.get();
    if (!document.empty()) noteNewcomers();
    thereBefore = evidence.there;
    if (document == answered) return;
    const Dialog dialog(document);
    const auto answer = answers.find(dialog.title);
    // Without an older version there is no box.
    if (answer != answers.end() && dialog.isBoxEditable && answer->second != dialog.hasCheckedBox) {
      evidence.complain("the user's choice is forgotten:", dialog.title);
    }
  }

  void judgeRest() override {
    // An install that has ordered a removal doesn't say that this has failed.
    if (std::exchange(mayFail, false)) excused.merge(ordered);
    for (const std::string& row : promised) {
      // The panel doesn't know what the maker has withdrawn.
      if (!isKnown(evidence, row)) continue;
      const auto application = evidence.applications.find(row);
      if (application == evidence.applications.end() || evidence.isDisputed(row)) continue;
      if (holdPlace(evidence.world, broughtAlong, row) || evidence.halved.contains(row)) continue;
      if (!excused.contains(productOf(row))) {
        evidence.complain("the user was told that it goes, and it is there:", row);
      }
    }
    promised.clear();
    excused.clear();
    ordered.clear();
    broughtAlong.clear();
    requested.clear();
    clicked.clear();
    answers.clear();
  }

 private:
  void hearAnswer(const Dialog& dialog) {
    if (!dialog.isAboutUpdate()) return;
    const bool isForOne = dialog.namesVersion(evidence.world);
    if (isForOne) answers[dialog.title] = dialog.hasCheckedBox;
    const bool isKept = isForOne && dialog.isBoxEditable && !dialog.hasCheckedBox;
    if (!dialog.hasCheckedBox && !isKept) return;
    Rows older;
    for (Row& row : evidence.client.toldToAll.rows()) {
      const std::string& newer = row["context"];
      const Version* version = evidence.world.find(newer);
      if (version == nullptr) continue;
      // When the user can't change the box in the version's own dialog, that box says what happens.
      const UpdateDialog& own = version->dialog;
      const bool isLocked = !(own.isBoxEditable && own.isBoxShown) && !own.isBoxChecked;
      const bool isMeant =
          isForOne ? isNamed(newer, dialog.title) : isLatestUpdate(row) && !isLocked;
      if (isMeant) older.merge(olderThan(newer));
    }
    if (isKept) {  // also when the user has just agreed to remove the older versions of all
                   // products
      for (const std::string& row : older) promised.erase(row);
      return;
    }
    // When the panel can remove some of the older versions, the box is only about those.
    const auto isRemovable = [this](const std::string& row) {
      return thereWhenAsked.at(row).isRemovable;
    };
    if (std::ranges::any_of(older, isRemovable)) std::erase_if(older, std::not_fn(isRemovable));
    // An answer overtakes the clicks that still wait. So for the panel these clicks are what the
    // user wants last.
    std::erase_if(
        older, [this](const std::string& row) { return holdPlace(evidence.world, clicked, row); });
    promised.merge(older);
  }

  // Notes the versions that come along with the newcomer, even if they were removed before. A
  // dialog that had to wait for others may be older than they are.
  void noteThoseWith(const std::string& newcomer) {
    const Version* version = evidence.world.find(newcomer);
    if (version == nullptr) return;
    for (const Reference& reference : version->references) {
      broughtAlong.insert(reference.code + "_" + reference.number);
    }
  }

  // Notes versions that are installed while a dialog is shown. The next dialog may wait already,
  // and was made without them.
  void noteNewcomers() {
    std::ranges::set_difference(evidence.there, thereBefore,
                                std::inserter(broughtAlong, broughtAlong.end()));
  }

  // The user has refused something about the version that the title names, or about all of them.
  void excuseNamed(const std::string& title) {
    const auto isMeant = [&](const std::string& row) {
      return title.find(productOf(row)) != std::string::npos;
    };
    const bool isAboutAll = std::ranges::none_of(evidence.world.allRows(), isMeant);
    for (const std::string& row : promised) {
      if (isAboutAll || isMeant(row)) excused.insert(productOf(row));
    }
  }

  Rows olderThan(const std::string& newer) const {
    Rows older;
    for (const auto& [row, application] : thereWhenAsked) {
      // What the user has in another language isn't installed for the panel that asks him.
      if (application.isForeign) continue;
      if (isOlder(row, newer) && !sharePlace(evidence.world, row, newer)) older.insert(row);
    }
    return older;
  }

  // Whether an "update all" is about this row: it takes the updates of current versions.
  bool isLatestUpdate(Row& row) const {
    const std::string& name = row["context"];
    // A version that is installed in another language may be installed again. A patch replaces only
    // its own version.
    const bool isThere = std::ranges::any_of(evidence.applications, [&](const auto& entry) {
      return sharePlace(evidence.world, name, entry.first) && !entry.second.isForeign;
    });
    return row["mode"] == "update" && row["section"] != "previous-version" && !isThere &&
           isLatest(evidence.client.toldToAll, name);
  }

  Rows thereBefore;  // before the last step
  std::map<std::string, Application> thereWhenAsked;
  Rows promised;
  bool mayFail = false;                 // whether removals may
  Rows ordered;                         // products of which an installer was told to remove one
  Rows excused;                         // products
  Rows broughtAlong;                    // by others, or behind a dialog, since all was at rest
  Rows requested;                       // by other programs, since then
  Rows clicked;                         // rows whose clicks show no effect yet
  std::map<std::string, bool> answers;  // what was checked, by the question's title
  std::string answered;  // the last dialog, which a window that is loaded again may still show
};

}  // namespace

std::unique_ptr<Law> promiseLaw(Evidence& evidence) {
  return std::make_unique<Promise>(evidence);
}

}  // namespace test
