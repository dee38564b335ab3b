#include <algorithm>
#include <map>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "tests/lives/Client.h"
#include "tests/lives/Dialog.h"
#include "tests/lives/Laws.h"
#include "tests/lives/Order.h"
#include "tests/lives/World.h"

namespace test {
namespace {

using Rows = Evidence::Rows;

constexpr char kLanguage[] = "selectedLanguage";
constexpr char kFolder[] = "currentInstallPath";

// An installer is told what the user has chosen last: the language, the folder, and what becomes of
// the settings.
class Choices : public Law {
 public:
  using Law::hear;
  using Law::Law;

  void hear(const Deed& deed) override {
    switch (deed.kind) {
      case Deed::PREFER:
        // The panel may still load them.
        if (evidence.client.desktop.state.arePreferencesEnabled)
          preferences[deed.preference].clear();
        preferences[deed.preference].insert(deed.value);
        for (auto& [product, values] : wanted) values[deed.preference].insert(deed.value);
        break;
      case Deed::INSTALL:
      case Deed::UPDATE:
      case Deed::RETRY:
        imports.erase(deed.row);
        noteWish(productOf(deed.row));
        break;
      case Deed::UPDATE_ALL:
        for (const Version& version : evidence.world.versions) noteWish(version.code);
        break;
      case Deed::CANCEL:
        imports.erase(deed.row);
        wanted.erase(productOf(deed.row));
        break;
      case Deed::ANSWER:
        hearAnswer(deed);
        break;
      case Deed::SIGNED_OUT:
        forget();
        break;
      default:
        break;
    }
  }

  void hear(const host::Message& message) override {
    // When they can't be stored, the old ones hold.
    if (message.name == "PropertyChange" &&
        host::textAt(message.data, "//propertyChange/propertyID") == "productsAppErrorGlobal") {
      preferences.clear();
      wanted.clear();
    }
    const std::optional<Order> order = orderIn(message, evidence.world);
    if (!order) return;
    if (order->isRemoval) {
      const auto deletion = deletions.find(order->row);
      const bool isWanted = deletion != deletions.end() && deletion->second;
      if (order->deletesSettings != isWanted) {
        evidence.complain(isWanted ? "the user wants its settings to go, and they stay:"
                                   : "its settings go, and nobody wants that:",
                          order->row);
      }
    } else {
      judgeInstall(*order);
    }
  }

  void look() override {
    if (preferences.empty()) readPreferences();
    std::erase_if(deletions,
                  [&](const auto& entry) { return !evidence.there.contains(entry.first); });
  }

  void judgeRest() override {
    forget();
    readPreferences();
  }

 private:
  using Preferences = std::map<std::string, Rows>;  // the values that may count, by the name

  void forget() {
    preferences.clear();
    wanted.clear();
    imports.clear();
    deletions.clear();
  }

  void readPreferences() {
    const std::string stored = evidence.client.desktop.state.user().preferences.get(kPreferences);
    const std::string language = host::textAt(stored, "//installLanguage");
    preferences[kLanguage] = {language.empty() ? "en_US" : language};
    preferences[kFolder] = {host::textAt(stored, "//installLocation")};
  }

  // It may take over what was chosen after that, too.
  void noteWish(const std::string& product) {
    for (const auto& [name, values] : preferences) {
      wanted[product][name].insert(values.begin(), values.end());
    }
  }

  void hearAnswer(const Deed& deed) {
    const Dialog accepted = acceptedDialog(evidence.client, deed);
    const Dialog dialog(evidence.client.desktop.state.dialog.get());
    for (const std::string& row : evidence.world.allRows()) {
      if (isAskedAboutSettings(row, accepted)) imports[row] = accepted.importsSettings;
      if (!dialog.isAboutRemoval() || !isNamed(row, dialog.title)) continue;
      deletions[row] = deed.button == "secondary";
    }
  }

  // The dialog for all is also shown for the sake of others.
  bool isAskedAboutSettings(const std::string& row, const Dialog& dialog) const {
    return dialog.isAboutUpdateTo(row, evidence.world) &&
           dialog.style.ends_with("WithAdvancedOptions") &&
           std::ranges::any_of(evidence.there,
                               [&](const std::string& older) { return isOlder(older, row); });
  }

  void judgeInstall(const Order& order) {
    const Version* version = evidence.world.find(order.row);
    if (version == nullptr) return;
    const auto answer = imports.find(order.row);
    if (answer != imports.end() && answer->second != order.importsSettings) {
      evidence.complain("the user's choice about older settings is forgotten:", order.row);
    }
    const auto wish = wanted.find(version->code);
    if (wish == wanted.end()) return;
    const Rows& languages = wish->second[kLanguage];
    const bool isLanguageWanted = std::ranges::any_of(languages, [&](const std::string& language) {
      const std::string best = version->languageFor(language);
      return best == order.language || best == kAllLanguages;
    });
    if (!isLanguageWanted) {
      evidence.complain("installed in the language " + order.language + ":", order.row);
    }
    if (!wish->second[kFolder].contains(order.folder)) {
      evidence.complain("installed in the folder " + order.folder + ":", order.row);
    }
  }

  Preferences preferences;
  // Since all was at rest.
  std::map<std::string, Preferences> wanted;  // by the product
  std::map<std::string, bool> imports;        // by the row
  std::map<std::string, bool> deletions;
};

}  // namespace

std::unique_ptr<Law> choicesLaw(Evidence& evidence) {
  return std::make_unique<Choices>(evidence);
}

}  // namespace test
