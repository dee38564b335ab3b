#include <algorithm>

#include "tests/lives/Client.h"
#include "tests/lives/Dialog.h"
#include "tests/lives/Laws.h"
#include "tests/lives/World.h"

namespace test {
namespace {

using Rows = Evidence::Rows;

// An update that the user has confirmed is refused when an installed build is too old for it, and
// only then.
class Refusals : public Law {
 public:
  using Law::Law;

  void hear(const Deed& deed) override {
    // Another install may bring the version along, and asks nothing.
    if (deed.kind == Deed::INSTALL || deed.kind == Deed::UPDATE) awaited.clear();
    const Dialog dialog = acceptedDialog(evidence.client, deed);
    // Where a version only replaces another one, the panel doesn't look for old builds.
    if (dialog.isAboutUpdate() && dialog.style.ends_with("WithAdvancedOptions")) {
      awaited = namedWith(dialog, knownRows());
    }
  }

  void hear(const host::Message& message) override {
    if (message.name != "ShowPopup") return;
    const Dialog dialog(message.data);
    if (!dialog.isRefusal()) return;
    awaited.clear();
    evidence.refresh();
    look();
    if (namedWith(dialog, wereThere).empty()) {
      evidence.complain("nothing that is there is too old:", dialog.title);
    }
  }

  void look() override {
    wereThere.insert(evidence.there.begin(), evidence.there.end());
    for (const std::string& row : awaited) {
      if (evidence.there.contains(row)) evidence.complain("what is there is too old for", row);
    }
  }

  void judgeRest() override {
    awaited.clear();
    wereThere = evidence.there;
  }

 private:
  // Returns the versions that the dialog names, and for which one of the others is too old.
  Rows namedWith(const Dialog& dialog, const Rows& others) const {
    Rows named;
    for (const Version& version : evidence.world.versions) {
      const bool isAnyTooOld = std::ranges::any_of(
          version.incompatible, [&](const std::string& older) { return others.contains(older); });
      if (isAnyTooOld && isNamed(version.row(), dialog.title)) named.insert(version.row());
    }
    return named;
  }

  // Returns the installed versions that the panel knows.
  Rows knownRows() const {
    Rows known;
    for (const auto& [row, application] : evidence.applications) {
      if (evidence.world.isOffered(row) && !application.isForeign && !evidence.isDisputed(row)) {
        known.insert(row);
      }
    }
    return known;
  }

  Rows awaited;    // versions that are to be refused
  Rows wereThere;  // since all was at rest: the dialog may have waited behind another one
};

}  // namespace

std::unique_ptr<Law> refusalsLaw(Evidence& evidence) {
  return std::make_unique<Refusals>(evidence);
}

}  // namespace test
