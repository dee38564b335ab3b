#include <algorithm>
#include <map>
#include <optional>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "tests/lives/Client.h"
#include "tests/lives/Dialog.h"
#include "tests/lives/Laws.h"
#include "tests/lives/World.h"

namespace test {
namespace {

using Rows = Evidence::Rows;

// The machine, what other programs are told of it, and the uploaded list agree on each version.
class Ledger : public Law {
 public:
  using Law::Law;

  void hear(const Deed& deed) override {
    const bool isInstall = deed.kind == Deed::INSTALL || deed.kind == Deed::UPDATE;
    const bool isForAll = deed.kind == Deed::UPDATE_ALL;
    hasOtherWish |= isInstall || deed.kind == Deed::REMOVAL || (isForAll && wanted.contains(""));
    // After an "update all", the user may be asked about one product when others are updated
    // already.
    const Dialog dialog = acceptedDialog(evidence.client, deed);
    hasOtherWish |= dialog.isAboutUpdate() && dialog.namesVersion(evidence.world);
    if (isInstall || isForAll) wanted.insert(deed.row);
    // The version may have another language now, of which nobody was told.
    if (deed.kind == Deed::OTHERS_CHANGED) languages.erase(deed.row);
  }

  void hear(const host::Message& message) override {
    const std::string code = host::textAt(message.data, "//productCode");
    // Updates of components that products share have no product code.
    if (message.name == "any.vorq.app.ProductDeploymentEvent" && !code.empty()) {
      hearEvent(host::textAt(message.data, "//eventType"),
                code + "_" + host::textAt(message.data, "//productVersion"),
                host::textAt(message.data, "//productLanguage"));
    }
    if (message.name != "UploadDataToKPS") return;
    const std::vector<std::string> codes = host::textsAt(message.data, "//sapcode");
    const std::vector<std::string> versions = host::textsAt(message.data, "//version");
    uploaded.emplace();
    for (std::size_t i = 0; i < codes.size(); ++i) {
      const std::string row = codes[i] + "_" + versions[i];
      const bool isNew = uploaded->insert(row).second;
      if (!isNew && !evidence.isDisputed(row)) {
        evidence.complain("the uploaded list has it twice:", row);
      }
    }
  }

  void judgeRest() override {
    for (const Rows& rows : {told, evidence.there}) {
      for (const std::string& row : rows) {
        const bool isThere = evidence.there.contains(row);
        if (told.contains(row) == isThere || evidence.isDisputed(row)) continue;
        // A medium may have removed a version that the maker has withdrawn, and that the panel
        // doesn't know.
        if (!isThere && !isKnown(evidence, row)) continue;
        evidence.complain(isThere ? "nobody is told of" : "nobody is told of the end of", row);
      }
    }
    for (const std::string& row : evidence.world.allRows()) judgeUpload(row);
    told = evidence.there;
    wanted.clear();
    updated.clear();
    hasOtherWish = false;
  }

 private:
  void hearEvent(const std::string& event, const std::string& row, const std::string& language) {
    evidence.refresh();
    const bool isThere = evidence.there.contains(row);
    const bool isRemoval = event == "Uninstall";
    if (!evidence.isDisputed(row)) {
      if (isThere == isRemoval) {
        evidence.complain("others are told what isn't so:", event + " " + row);
      }
      const bool isAnother =
          !told.contains(row) || wanted.contains(row) || languages[row] != language;
      const bool isNews = isRemoval ? told.contains(row) : event != "Install" || isAnother;
      if (!isNews) evidence.complain("others are told what they knew:", event + " " + row);
    }
    // A patch replaces a version that the same installer has installed.
    std::erase_if(told, [&](const std::string& other) {
      return sharePlace(evidence.world, row, other) && !evidence.there.contains(other);
    });
    if (isRemoval) {
      if (updated.contains(row) && !hasOtherWish) {
        evidence.complain("updated only to be removed:", row);
      }
      return;
    }
    if (event == "Update") updated.insert(row);
    told.insert(row);
    languages[row] = language;
  }

  void judgeUpload(const std::string& row) {
    const auto application = evidence.applications.find(row);
    const bool isThere = application != evidence.applications.end();
    if (!uploaded || uploaded->contains(row) == isThere || !isKnown(evidence, row)) return;
    if (!isThere) evidence.complain("the uploaded list has", row);
    if (isThere && !application->second.isForeign) {
      evidence.complain("the uploaded list lacks", row);
    }
  }

  Rows told = evidence.there;                    // what is installed, by all that others have heard
  std::map<std::string, std::string> languages;  // of the versions, as others have heard
  std::optional<Rows> uploaded;
  // Since all was at rest.
  Rows wanted;                // an empty one stands for all that is new
  bool hasOtherWish = false;  // than one for all that is new
  Rows updated;
};

}  // namespace

std::unique_ptr<Law> ledgerLaw(Evidence& evidence) {
  return std::make_unique<Ledger>(evidence);
}

}  // namespace test
