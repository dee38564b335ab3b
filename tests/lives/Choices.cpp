#include <algorithm>
#include <map>
#include <utility>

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
using Row = host::ProductList::Row;

constexpr char kLanguage[] = "selectedLanguage";
constexpr char kFolder[] = "currentInstallPath";

// An installer is told which version it removes, and what the user has chosen last: the language,
// the folder, and what becomes of the settings.
class Choices : public Law {
 public:
  using Law::hear;
  using Law::Law;

  void hear(const Deed& deed) override {
    switch (deed.kind) {
      case Deed::PREFER:
        hearPreference(deed);
        break;
      case Deed::LOSE_PREFERENCES:
        meetUser();
        hearPreference({.kind = Deed::PREFER, .preference = kLanguage, .value = "en_US"});
        hearPreference({.kind = Deed::PREFER, .preference = kFolder});
        break;
      case Deed::INSTALL:
      case Deed::UPDATE:
      case Deed::RETRY:
        imports.erase(deed.row);
        clicked.insert(deed.row);
        noteWish(deed.row);
        break;
      case Deed::UPDATE_ALL:
        // What was answered for an install that has succeeded counts no more.
        for (const std::string& row : evidence.there) imports.erase(row);
        clicked.clear();
        if (deed.value == "updateAll") noteBegun();
        for (const Version& version : evidence.world.versions) noteWish(version.row());
        break;
      case Deed::CANCEL:
        imports.erase(deed.row);
        clicked.erase(deed.row);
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
    const std::optional<Order> order = orderIn(message, evidence.world);
    if (order && order->isForSetup && order->row.ends_with("_")) {
      evidence.complain("\"Setup\" isn't told which version it is about:", order->row);
    }
    // The product may be gone already, and then nobody knows its row.
    if (!order || evidence.world.find(order->row) == nullptr) return;
    if (order->isRemoval) {
      evidence.refresh();
      const bool isThere = evidence.there.contains(order->row);
      if (isThere && !evidence.isDisputed(order->row)) judgeRemoval(*order);
    } else {
      judgeInstall(*order);
    }
  }

  void look() override {
    meetUser();
    noteWish(evidence.world.launchTask());  // no deed tells of this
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
    clicked.clear();
  }

  // Reads the preferences of a user who has just signed in.
  void meetUser() {
    const bool isOther = reader != evidence.client.desktop.state.user().name;
    if (isOther || preferences.empty()) readPreferences();
    // What was asked for while nobody was signed in is for the user who comes.
    for (auto& [row, known] : wanted) {
      if (isOther) known = preferences;
    }
  }

  void readPreferences() {
    reader = evidence.client.desktop.state.user().name;
    const std::string stored = evidence.client.desktop.state.user().preferences.get(kPreferences);
    const std::string language = host::textAt(stored, "//installLanguage");
    preferences[kLanguage] = {language.empty() ? "en_US" : language};
    preferences[kFolder] = {host::textAt(stored, "//installLocation")};
  }

  void hearPreference(const Deed& deed) {
    // An install that was asked for before the last sign-in may be going on.
    for (Row& row : evidence.client.toldToAll.rows()) {
      if (row["mode"] == "progress") noteChoices(row["context"]);
    }
    Rows& values = preferences[deed.preference];
    // Otherwise the panel is still loading the preferences, or hears of the choice later.
    const host::State& state = evidence.client.desktop.state;
    if (state.arePreferencesEnabled && state.latencyMs == 0) values.clear();
    values.insert(deed.value);
    for (auto& [row, known] : wanted) known[deed.preference].insert(deed.value);
    // Another language ends an install that has failed, and the answers that were given for it.
    for (Row& row : evidence.client.toldToAll.rows()) {
      if (deed.preference == kLanguage && row["mode"] == "error") imports.erase(row["context"]);
    }
  }

  // The install, and those that come along with it, may use what is chosen later, too.
  void noteWish(const std::string& row) {
    std::vector<std::string> rows = {row};
    for (std::size_t next = 0; next < rows.size(); ++next) {
      const Version* version = evidence.world.find(rows[next]);
      if (version == nullptr) continue;
      noteChoices(version->row());
      for (const Reference& reference : version->references) {
        const std::string other = reference.code + "_" + reference.number;
        if (std::ranges::find(rows, other) == rows.end()) rows.push_back(other);
      }
    }
  }

  void noteChoices(const std::string& row) {
    for (const auto& [name, values] : preferences) {
      wanted[row][name].insert(values.begin(), values.end());
    }
  }

  // The plainest "update all" asks nothing before it begins. Another one's dialog, if that is still
  // open, is no longer about these updates.
  void noteBegun() {
    for (Row& row : evidence.client.toldToAll.rows()) {
      if (row["mode"] == "update") clicked.insert(row["context"]);
    }
  }

  void hearAnswer(const Deed& deed) {
    const Dialog dialog(evidence.client.desktop.state.dialog.get());
    const Dialog accepted = acceptedDialog(evidence.client, deed);
    // A user who cancels an update in this dialog is asked again before the next one.
    if (dialog.style == "ConflictingProcess" && deed.button == "secondary") {
      std::erase_if(imports, [&](const auto& entry) { return isNamed(entry.first, dialog.title); });
    }
    const bool isRemoval = dialog.isAboutRemoval() && deed.button != "tertiary";
    for (const std::string& row : evidence.world.allRows()) {
      if (isAskedAboutSettings(row, accepted)) imports[row] = accepted.importsSettings;
      if (isRemoval && isTitleFor(evidence.world, dialog.title, row))
        deletions[row] = deed.button == "secondary";
    }
  }

  // Whether the dialog asks about the settings for this version. The one before an "update all"
  // does so for each update of a current version that is still on offer. One that the user has
  // begun in another way meanwhile isn't, even if the list doesn't show that yet.
  bool isAskedAboutSettings(const std::string& name, const Dialog& dialog) const {
    if (!dialog.style.ends_with("WithAdvancedOptions")) return false;
    if (dialog.namesVersion(evidence.world)) return isNamed(name, dialog.title);
    std::vector<Row> rows = evidence.client.toldToAll.rows();
    return dialog.isAboutUpdate() && !clicked.contains(name) &&
           !holdPlace(evidence.world, evidence.there, name) &&
           std::ranges::any_of(rows,
                               [&](Row& row) {
                                 return row["context"] == name && row["mode"] == "update" &&
                                        row["section"] != "previous-version";
                               }) &&
           std::ranges::none_of(rows, [&](Row& row) { return bringsAlong(row, name); });
  }

  // Whether the row's install brings this version along. The version is then treated like the
  // row's, and its install may begin before the panel hears the answer for all.
  bool bringsAlong(Row& row, const std::string& name) const {
    const Version* version = evidence.world.find(row["context"]);
    return version != nullptr && row["mode"] == "progress" &&
           std::ranges::any_of(version->references, [&](const Reference& reference) {
             return reference.code + "_" + reference.number == name;
           });
  }

  void judgeRemoval(const Order& order) const {
    const auto deletion = deletions.find(order.row);
    const bool isWanted = deletion != deletions.end() && deletion->second;
    if (order.deletesSettings && !isWanted) {
      evidence.complain("its settings go, and nobody wants that:", order.row);
    }
    // A package has no settings, and a version that is removed for another one leaves its settings
    // to that.
    const bool hasSettings = !evidence.world.find(order.row)->isPackage();
    if (isWanted && !order.deletesSettings && hasSettings && !makesWay(evidence, order.row)) {
      evidence.complain("the user wants its settings to go, and they stay:", order.row);
    }
  }

  void judgeInstall(const Order& order) {
    const Version* version = evidence.world.find(order.row);
    const auto answer = imports.find(order.row);
    if (answer != imports.end() && answer->second != order.importsSettings) {
      evidence.complain("the user's choice about older settings is forgotten:", order.row);
    }
    // An update keeps the version's folder and language.
    const auto wish = wanted.find(order.row);
    const bool isUpdate = holdPlace(evidence.world, evidence.there, order.row);
    if (wish == wanted.end() || isUpdate || evidence.isDisputed(order.row)) return;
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
  std::string reader;  // the user whose preferences these are
  // Since all was at rest.
  std::map<std::string, Preferences> wanted;  // by the row
  std::map<std::string, bool> imports;        // by the row
  std::map<std::string, bool> deletions;      // by the row
  Rows clicked;                               // since the last "update all"
};

}  // namespace

std::unique_ptr<Law> choicesLaw(Evidence& evidence) {
  return std::make_unique<Choices>(evidence);
}

}  // namespace test
