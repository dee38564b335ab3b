#include <algorithm>
#include <map>
#include <utility>

#include "host/Desktop.h"
#include "tests/lives/Client.h"
#include "tests/lives/Dialog.h"
#include "tests/lives/Laws.h"
#include "tests/lives/World.h"

namespace test {
namespace {

using Rows = Evidence::Rows;

// Whether the maker has the newer version replace the one in the row, and the user isn't asked
// about that.
bool replacesUnasked(const Version& newer, const std::string& row) {
  const auto isTheOther = [&](const std::string& number) {
    return row == newer.code + "_" + number;
  };
  const bool isExcluded = std::ranges::find(newer.excluded, row) != newer.excluded.end();
  if (isTheOther(newer.upgraded) || (newer.removesExcluded && isExcluded)) return true;
  // A box that the user can't change may be missing, when it wouldn't be right for all older
  // versions.
  const bool isAsked =
      newer.dialog.isShown && newer.dialog.isBoxShown && newer.dialog.isBoxEditable;
  if (!isAsked && newer.dialog.isBoxChecked) return isOlder(row, newer.row());
  return !newer.asksAboutReplaced && std::ranges::any_of(newer.replaced, isTheOther);
}

// What is installed was asked for, or replaces another version. What is removed was named by a
// removal, or by a dialog that the user has accepted as it was shown. Otherwise the maker has it
// replaced by a version that was asked for.
class Agreement : public Law {
 public:
  using Law::hear;
  using Law::Law;

  void hear(const Deed& deed) override {
    switch (deed.kind) {
      case Deed::REMOVAL:
        removals.insert(deed.row);
        look();
        break;
      case Deed::UPDATE_ALL:
        isAllWanted = true;
        break;
      case Deed::INSTALL:
      case Deed::UPDATE:
        wanted.insert(deed.row);
        break;
      case Deed::ANSWER:
        hearAnswer(acceptedDialog(evidence.client, deed));
        break;
      case Deed::SIGNED_OUT:
        if (deed.isReturning) break;
        for (const std::string& row : wanted) waiting.emplace(row, evidence.world.user);
        for (const std::string& row : removals) waitingRemovals.emplace(row, evidence.world.user);
        endWishes();
        wanted.insert(evidence.world.launchTask());
        break;
      default:
        break;
    }
  }

  void look() override {
    const Rows before = std::exchange(there, evidence.there);
    for (const std::string& row : before) {
      updatable.insert(productOf(row));
      if (there.contains(row) || evidence.isDisputed(row)) continue;
      if (!holdPlace(evidence.world, agreed, row) && !hasSuccessor(row) && !isRemovalDue(row)) {
        evidence.complain("removed, and nobody was asked:", row);
      }
    }
    for (const std::string& row : there) {
      if (before.contains(row) || evidence.isDisputed(row)) continue;
      if (!isUpdate(row, before) && !isWanted(productOf(row))) {
        evidence.complain("installed, and nobody wanted it:", row);
      }
    }
    // The panel may do the removal later.
    for (const std::string& removal : removals) {
      for (const std::string& row : there) {
        if (isMeant(evidence, row, removal)) agreed.insert(row);
      }
    }
  }

  void judgeRest() override {
    endWishes();
    waiting.clear();
    waitingRemovals.clear();
    updatable.clear();
  }

 private:
  void endWishes() {
    removals.clear();
    agreed.clear();
    wanted.clear();
    isAllWanted = false;
  }

  void hearAnswer(const Dialog& dialog) {
    for (const std::string& newer : evidence.world.allRows()) {
      if (!dialog.isAboutUpdateTo(newer, evidence.world)) continue;
      if (isNamed(newer, dialog.title)) wanted.insert(newer);
      if (!dialog.hasCheckedBox) continue;
      for (const std::string& row : there) {
        if (isOlder(row, newer)) agreed.insert(row);
      }
    }
  }

  // Whether an installed product is updated by the row's version. The older version may be removed
  // first.
  bool isUpdate(const std::string& row, const Rows& before) const {
    const std::string product = productOf(row);
    return (updatable.contains(product) && !isToGo(product)) || hasProduct(before, product);
  }

  bool isToGo(const std::string& product) const { return hasProduct(removals, product); }

  // Whether somebody wants the product, or another one that brings it along.
  bool isWanted(const std::string& product) const {
    Rows products = isAllWanted ? updatable : Rows();
    std::erase_if(products, [this](const std::string& updated) { return isToGo(updated); });
    for (const std::string& row : wanted) products.insert(productOf(row));
    for (const auto& [row, user] : waiting) {
      if (user == evidence.world.user) products.insert(productOf(row));
    }
    for (std::size_t known = 0; known != products.size();) {
      known = products.size();
      for (const Version& version : evidence.world.versions) {
        if (!products.contains(version.code)) continue;
        for (const Reference& reference : version.references) products.insert(reference.code);
      }
    }
    return products.contains(product);
  }

  // Whether the user wanted the version removed before he signed out. The removal may go on when he
  // is back, if another user was there only for a moment.
  bool isRemovalDue(const std::string& row) const {
    return std::ranges::any_of(waitingRemovals, [&](const auto& removal) {
      return removal.second == evidence.world.user && isMeant(evidence, row, removal.first);
    });
  }

  bool hasSuccessor(const std::string& row) const {
    return std::ranges::any_of(evidence.world.versions, [&](const Version& version) {
      const bool isWanted = isAllWanted || wanted.contains(version.row());
      const bool isThere = there.contains(version.row());
      if (isThere && sharePlace(evidence.world, row, version.row())) {
        return isWanted || isOlder(row, version.row());
      }
      // The dialog before an "update all" is about each of them. Without that dialog, the maker
      // decides.
      const UpdateDialog& all = evidence.world.updateAllDialog;
      const bool isForAll = isAllWanted && !all.isShown && all.isBoxChecked;
      return (isWanted || isThere) &&
             (replacesUnasked(version, row) || (isForAll && isOlder(row, version.row())));
    });
  }

  Rows there = evidence.there;
  Rows removals;  // what somebody wants removed, even if it isn't installed yet
  Rows agreed;
  Rows wanted;
  std::multimap<std::string, std::string> waiting;  // rows that users want who have signed out
  std::multimap<std::string, std::string> waitingRemovals;  // the same for removals
  Rows updatable;  // products that were installed at any time since all was at rest
  bool isAllWanted = false;
};

}  // namespace

std::unique_ptr<Law> agreementLaw(Evidence& evidence) {
  return std::make_unique<Agreement>(evidence);
}

}  // namespace test
