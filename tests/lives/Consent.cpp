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

// Other programs of the maker write the same file.
bool isNoticeKnown() {
  std::string path;
  YELMUtils::FileUtils::GetDirectoryPath(YELMUtils::FileUtils::UserApplicationSupport, path);
  return !contentOf(path + "/Velto/PII/com.velto.pii.prefs").empty();
}

// An installer begins only when the user has agreed to all that he has to be asked: about privacy,
// about the version that goes for another one, and about the settings of what is removed.
class Consent : public Law {
 public:
  using Law::Law;

  void hear(const Deed& deed) override {
    switch (deed.kind) {
      case Deed::INSTALL:
        if (!deed.isOfAnotherProgram && undoesPatch(deed.row)) toConfirm.insert(deed.row);
        break;
      case Deed::UPDATE:
        if (isAskedAbout(deed.row)) toConfirm.insert(deed.row);
        updated.insert(deed.row);
        break;
      case Deed::UPDATE_ALL:
        updated.insert(evidence.there.begin(), evidence.there.end());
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
    const std::optional<Order> order = orderIn(message, evidence.world);
    if (!order) return;
    const Version* version = evidence.world.find(order->row);
    if (version == nullptr) return;
    if (order->isRemoval) {
      judgeRemoval(*version);
    } else if (!order->isRepeated) {
      judgeInstall(*version);
    }
  }

  void judgeRest() override {
    toConfirm.clear();
    updated.clear();
    agreed.clear();
  }

 private:
  void hearAnswer(const Deed& deed) {
    const Dialog dialog(evidence.client.desktop.state.dialog.get());
    const bool isYes =
        deed.button == "primary" || (dialog.isAboutRemoval() && deed.button == "secondary");
    if (!isYes) return;
    isNoticeAccepted |= dialog.isAboutPrivacy();
    agreed.push_back(dialog);
  }

  // The dialog for all stands for those of the products.
  void hearUpdateOfAll() {
    if (!evidence.world.updateAllDialog.isShown || !hasUpdateDialogs()) return;
    for (Row& row : evidence.client.toldToAll.rows()) {
      const bool isMeant = row["mode"] == "update" && row["section"] != "previous-version";
      if (isMeant && isAskedAbout(row["context"])) toConfirm.insert(row["context"]);
    }
  }

  void judgeInstall(const Version& version) {
    const std::string row = version.row();
    if (version.hasNotice && !isNoticeAccepted) {
      evidence.complain("installed without its notice about privacy:", row);
    }
    const bool isConfirmed = hasAgreed([&](const Dialog& dialog) {
      return dialog.isAboutUpdateTo(row, evidence.world) ||
             (dialog.isAboutReturn() && isNamed(row, dialog.title));
    });
    if (toConfirm.contains(row) && !isConfirmed) {
      evidence.complain("it takes the place of another version, and nobody was asked:", row);
    }
  }

  void judgeRemoval(const Version& version) {
    const std::string row = version.row();
    const bool isConfirmed = hasAgreed([&](const Dialog& dialog) {
      return dialog.isAboutRemoval() && isNamed(row, dialog.title);
    });
    if (!version.isPackage() && !isConfirmed && !makesWay(row)) {
      evidence.complain("removed, and nobody was asked about its settings:", row);
    }
  }

  template <typename Test>
  bool hasAgreed(const Test& isMeant) const {
    return std::ranges::any_of(agreed, isMeant);
  }

  bool isKnown(const std::string& row) const {  // to the panel
    const std::vector<std::string> offered = evidence.world.rows();
    const auto application = evidence.applications.find(row);
    return std::ranges::find(offered, row) != offered.end() &&
           application != evidence.applications.end() && !application->second.isForeign &&
           !evidence.isDisputed(row);
  }

  bool hasUpdateDialogs() const {
    const auto& features = evidence.world.users.at(evidence.world.user).features;
    const auto found = features.find("dxv.v1.apps.QZ2015UpdateWorkflow");
    return found != features.end() && found->second.isOn;
  }

  // Before it takes the place of an older version.
  bool isAskedAbout(const std::string& row) const {
    const Version* version = evidence.world.find(row);
    if (version == nullptr || holdPlace(evidence.world, evidence.there, row)) return false;
    const bool isReplacement = std::ranges::any_of(
        version->replaced,
        [&](const std::string& number) { return isKnown(version->code + "_" + number); });
    if (isReplacement && !version->asksAboutReplaced) return true;
    const bool isNew = std::ranges::any_of(evidence.there, [&](const std::string& older) {
      return isOlder(older, row) && isKnown(older);
    });
    return version->dialog.isShown &&
           (isReplacement || (isNew && hasUpdateDialogs() && version->group == "2015"));
  }

  // A newer version has the same place, or others have patched this one. While that gets an update
  // it may be too early to ask.
  bool undoesPatch(const std::string& row) const {
    const Version* version = evidence.world.find(row);
    if (version == nullptr) return false;
    const std::vector<std::string> codes = version->codes();
    const bool isPatched = std::ranges::any_of(codes, [&](const std::string& code) {
      return !evidence.client.desktop.state.patched.get(code).empty();
    });
    return (isPatched && isKnown(row)) ||
           std::ranges::any_of(evidence.there, [&](const std::string& patch) {
             return isKnown(patch) && !updated.contains(patch) && isOlder(row, patch) &&
                    sharePlace(evidence.world, row, patch);
           });
  }

  // For a version that is being installed. Its settings stay.
  bool makesWay(const std::string& name) const {
    std::vector<Row> rows = evidence.client.toldToAll.rows();
    return std::ranges::any_of(rows, [&](Row& row) {
      const Version* other = evidence.world.find(row["context"]);
      if (other == nullptr || row["mode"] != "progress") return false;
      return isOlder(name, other->row()) ||
             std::ranges::find(other->excluded, name) != other->excluded.end();
    });
  }

  bool isNoticeAccepted = isNoticeKnown();
  // Since all was at rest.
  Rows toConfirm;
  Rows updated;
  std::vector<Dialog> agreed;
};

}  // namespace

std::unique_ptr<Law> consentLaw(Evidence& evidence) {
  return std::make_unique<Consent>(evidence);
}

}  // namespace test
