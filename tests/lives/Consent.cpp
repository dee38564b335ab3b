#include <algorithm>

#include "host/Desktop.h"
#include "tests/lives/Client.h"
#include "tests/lives/Dialog.h"
#include "tests/lives/Laws.h"
#include "tests/lives/Order.h"
#include "tests/lives/World.h"
#include "tests/support/TemporaryFolder.h"
#include "yelmutils/FileUtils.h"

namespace test {
namespace {

using Rows = Evidence::Rows;
using Row = host::ProductList::Row;

// Whether the user has accepted the notice about privacy before. Other programs of the maker write
// the same file.
bool isNoticeKnown() {
  std::string path;
  YELMUtils::FileUtils::GetDirectoryPath(YELMUtils::FileUtils::UserApplicationSupport, path);
  return !contentOf(path + "/Velto/PII/com.velto.pii.prefs").empty();
}

// An installer begins only when the user has agreed to all that he has to be asked: about privacy,
// about the version that is removed for another one, and about the settings of what is removed. He
// is asked only once. No version makes way for an older one without his word, whoever wants that.
class Consent : public Law {
 public:
  using Law::Law;

  void hear(const Deed& deed) override {
    if (deed.kind != Deed::ANSWER) settled.clear();
    if (!deed.row.empty()) deeds.insert(productOf(deed.row));
    noteLook(deed);
    switch (deed.kind) {
      case Deed::INSTALL:
        if (!deed.isToOpen && undoesPatch(deed.row)) returns.insert(deed.row);
        // The user may have refused the update, and now installs the version in another language.
        // That replaces nothing.
        if (!isAskedAbout(deed.row)) toConfirm.erase(deed.row);
        busy.insert(deed.row);
        break;
      case Deed::UPDATE:
        if (isAskedAbout(deed.row)) toConfirm.insert(deed.row);
        busy.insert(deed.row);
        break;
      case Deed::REMOVAL:
        leaving.insert(productOf(deed.row));
        break;
      case Deed::UPDATE_ALL:
        for (const std::string& row : evidence.world.allRows()) busy.insert(row);
        toConfirm.clear();
        if (deed.value == "updateAllCurrentVersionClicked") hearUpdateOfAll();
        break;
      case Deed::ANSWER:
        hearAnswer(deed);
        break;
      default:
        break;
    }
  }

  void hear(const host::Message& message) override {
    if (message.name == "ShowPopup") hearQuestion(Dialog(message.data));
    // An install that has failed may begin again, and a window that is loaded again shows the
    // dialog that it had.
    if (message.name == "INIT" || !failedRows(message).empty()) settled.clear();
    const std::optional<Order> order = orderIn(message, evidence.world);
    if (!order) return;
    const Version* version = evidence.world.find(order->row);
    if (version == nullptr) return;
    evidence.refresh();
    if (order->isRemoval) {
      judgeRemoval(*version);
    } else {
      judgeReplacement(order->row);
      if (!order->isUpdate) judgeInstall(*version);
    }
  }

  void judgeRest() override {
    toConfirm.clear();
    returns.clear();
    leaving.clear();
    busy.clear();
    agreed.clear();
    deeds.clear();
    changed.clear();
  }

 private:
  // The panel looks at the machine when somebody wants something installed, and may not notice what
  // other programs do after that.
  void noteLook(const Deed& deed) {
    if (deed.kind == Deed::OTHERS_CHANGED) changed.insert(productOf(deed.row));
    if (deed.kind == Deed::UPDATE_ALL) changed.clear();
    if (deed.kind != Deed::INSTALL && deed.kind != Deed::UPDATE) return;
    changed.erase(productOf(deed.row));
    const Version* version = evidence.world.find(deed.row);
    if (version == nullptr) return;
    for (const Reference& reference : version->references) changed.erase(reference.code);
  }

  void hearAnswer(const Deed& deed) {
    const Dialog dialog(evidence.client.desktop.state.dialog.get());
    const bool isYes =
        deed.button == "primary" || (dialog.isAboutRemoval() && deed.button == "secondary");
    if (!isYes) {
      settled.clear();  // he may go back to an earlier dialog
      return;
    }
    isNoticeAccepted |= dialog.isAboutPrivacy();
    agreed.push_back(dialog);
    settled.insert(dialog.title);
  }

  void hearQuestion(const Dialog& dialog) {
    // Each click on a product may bring the question once.
    const bool isOneClick = std::ranges::none_of(deeds, [&](const std::string& product) {
      return deeds.count(product) > 1 && dialog.title.find(product) != std::string::npos;
    });
    const bool isAboutOne = dialog.isAboutReturn() || dialog.isAboutRemoval() ||
                            dialog.isAboutPrivacy() ||
                            (dialog.isAboutUpdate() && dialog.namesVersion(evidence.world));
    if (isAboutOne && isOneClick && settled.contains(dialog.title)) {
      evidence.complain("the user has agreed, and is asked again:", dialog.title);
    }
  }

  // The dialog before an "update all" replaces those of the products. Only the latest versions
  // belong to an "update all".
  void hearUpdateOfAll() {
    if (!evidence.world.updateAllDialog.isShown || !hasUpdateDialogs()) return;
    for (Row& row : evidence.client.toldToAll.rows()) {
      const bool isMeant = row["mode"] == "update" && row["section"] != "previous-version" &&
                           isLatest(evidence.client.toldToAll, row["context"]);
      if (isMeant && isAskedAbout(row["context"])) toConfirm.insert(row["context"]);
    }
  }

  void judgeInstall(const Version& version) {
    const std::string row = version.row();
    if (version.hasNotice && !isNoticeAccepted) {
      evidence.complain("installed without its notice about privacy:", row);
    }
    const bool isConfirmed = isReturnConfirmed(row) || hasAgreed([&](const Dialog& dialog) {
                               return dialog.isAboutUpdateTo(row, evidence.world);
                             });
    const bool isReturn = returns.contains(row) && undoesPatch(row);
    const bool isUpdate = toConfirm.contains(row) && isAskedAbout(row) && !isBroughtAlong(version);
    if ((isUpdate || isReturn) && !isConfirmed) {
      evidence.complain("it takes the place of another version, and nobody was asked:", row);
    }
  }

  void judgeReplacement(const std::string& row) {
    if (replacesNewer(row) && !isReturnConfirmed(row)) {
      evidence.complain("it replaces a newer version, and nobody was asked:", row);
    }
  }

  bool isReturnConfirmed(const std::string& row) const {
    return hasAgreed(
        [&](const Dialog& dialog) { return dialog.isAboutReturn() && isNamed(row, dialog.title); });
  }

  void judgeRemoval(const Version& version) {
    const std::string row = version.row();
    const bool isConfirmed = hasAgreed([&](const Dialog& dialog) {
      return dialog.isAboutRemoval() && isTitleFor(evidence.world, dialog.title, row);
    });
    const bool isExcused =
        version.isPackage() || makesWay(evidence, row) || evidence.isDisputed(row);
    if (!isExcused && !isConfirmed) {
      evidence.complain("removed, and nobody was asked about its settings:", row);
    }
  }

  template <typename Test>
  bool hasAgreed(const Test& isMeant) const {
    return std::ranges::any_of(agreed, isMeant);
  }

  bool isThereForPanel(const std::string& row) const {
    const auto application = evidence.applications.find(row);
    return isKnown(evidence, row) && application != evidence.applications.end() &&
           !application->second.isForeign && !evidence.isDisputed(row);
  }

  bool hasUpdateDialogs() const {
    const auto& features = evidence.world.users.at(evidence.world.user).features;
    const auto found = features.find("dxv.v1.apps.QZ2015UpdateWorkflow");
    return found != features.end() && found->second.isOn;
  }

  // Whether the user is asked before the row's version replaces an older one.
  bool isAskedAbout(const std::string& row) const {
    const Version* version = evidence.world.find(row);
    if (version == nullptr || leaving.contains(version->code) ||
        holdPlace(evidence.world, evidence.there, row)) {
      return false;
    }
    const bool isReplacement = std::ranges::any_of(
        version->replaced,
        [&](const std::string& number) { return isThereForPanel(version->code + "_" + number); });
    // If the maker has a later version, this one is only offered beside the installed one.
    if (isReplacement && isLastOffered(row) && !version->asksAboutReplaced) return true;
    const bool isNew = std::ranges::any_of(evidence.there, [&](const std::string& older) {
      return isOlder(older, row) && isThereForPanel(older);
    });
    return version->dialog.isShown &&
           (isReplacement || (isNew && hasUpdateDialogs() && version->group == "2015"));
  }

  // Whether an install of the row's version replaces a newer one. When both were wanted at the same
  // time, neither was there to be asked about.
  bool replacesNewer(const std::string& row) const {
    return !changed.contains(productOf(row)) &&
           std::ranges::any_of(evidence.there, [&](const std::string& newer) {
             return isOlder(row, newer) && sharePlace(evidence.world, row, newer) &&
                    !isAtWork(newer);
           });
  }

  // Whether an install of the row's version undoes a patch that another program has applied to it.
  bool undoesPatch(const std::string& row) const {
    const Version* version = evidence.world.find(row);
    if (version == nullptr) return false;
    const std::vector<std::string> codes = version->codes();
    const bool isPatched = std::ranges::any_of(codes, [&](const std::string& code) {
      return !evidence.client.desktop.state.patched.get(code).empty();
    });
    return isPatched && isThereForPanel(row) && !isAtEndOfLife(*version);
  }

  // Whether the maker still offers the product, but no longer among the new ones. Then the panel
  // installs the last version without asking about a patch.
  bool isAtEndOfLife(const Version& version) const {
    return !version.isAmongNew && isLastOffered(version.row());
  }

  // Whether the maker offers no later version, in whatever language.
  bool isLastOffered(const std::string& row) const {
    const std::vector<std::string> offered = evidence.world.rows();
    return std::ranges::none_of(offered,
                                [&](const std::string& other) { return isOlder(row, other); });
  }

  // Whether the row's version may still be being installed, or removed for a newer one.
  bool isAtWork(const std::string& row) const {
    return std::ranges::any_of(
        busy, [&](const std::string& wanted) { return wanted == row || isOlder(row, wanted); });
  }

  // Whether another product brings the version along. Then the user is asked only about that
  // product.
  bool isBroughtAlong(const Version& version) const {
    return std::ranges::any_of(busy, [&](const std::string& row) {
      const Version* other = evidence.world.find(row);
      return other != nullptr &&
             std::ranges::any_of(other->references, [&](const Reference& reference) {
               return reference.code == version.code && reference.number == version.number;
             });
    });
  }

  bool isNoticeAccepted = isNoticeKnown();
  Rows settled;  // titles of the dialogs that he has accepted, when nothing has happened since
  // Since all was at rest.
  Rows toConfirm;
  Rows returns;  // to a version without its patch
  Rows leaving;  // products
  Rows busy;     // wanted, and maybe not done yet
  std::vector<Dialog> agreed;
  std::multiset<std::string> deeds;  // products
  Rows changed;  // products that other programs have changed after the panel has looked
};

}  // namespace

std::unique_ptr<Law> consentLaw(Evidence& evidence) {
  return std::make_unique<Consent>(evidence);
}

}  // namespace test
