/*
 * Compares what the panel announces to other programs, and what the user answers, with what is
 * installed. The constructor registers answers with the desktop, so events and uploaded lists
 * arrive through those, while the hear methods record what somebody wants. Apart from hearInstall,
 * these methods call look, which reads the installed rows anew and complains when a known row has
 * gone without a reason. At rest, judge compares the announced rows with the installed ones and
 * clears the recorded wishes, so judgeSuccess does its own check before it calls judge. Rows have
 * the form "FILM_1.0", and much of the logic rests on cutting them at the underscore or the first
 * dot.
 */
#include "tests/lives/Witness.h"

#include <algorithm>
#include <iterator>

#include "catalog/Versions.h"
#include "host/Desktop.h"
#include "host/Documents.h"
#include "tests/lives/OtherPrograms.h"
#include "tests/lives/World.h"
#include "yelmutils/StringUtils.h"

namespace test {
namespace {

using Rows = std::set<std::string>;

std::string productOf(const std::string& row) {
  return row.substr(0, row.find('_'));
}

// A patch has the same first number as the version whose place it takes.
bool isSameVersion(const std::string& row, const std::string& other) {
  // The product is part of what is compared: "FILM_1.0" and "FILM_1.2" both give "FILM_1", while
  // "DRAW_1.0" and "DRAW_10.0" give "DRAW_1" and "DRAW_10" and so differ.
  return row.substr(0, row.find('.')) == other.substr(0, other.find('.'));
}

std::string versionOf(const std::string& row) {
  // Without an underscore, npos + 1 wraps to 0 and the whole text is returned.
  return row.substr(row.find('_') + 1);
}

bool isOlder(const std::string& row, const std::string& other) {
  return productOf(row) == productOf(other) &&
         velto::ProductsPanel::compareVersions(versionOf(row), versionOf(other)) < 0;
}

Rows rowsThere(const World& world, const host::Desktop& desktop) {
  Rows rows;
  for (const auto& [row, application] : installedApplications(world, desktop)) rows.insert(row);
  return rows;
}

bool isAboutUpdate(const std::string& dialog) {
  return host::textAt(dialog, "//style").starts_with("FullAppUpdateConfirmation");
}

// The last box is about older versions.
bool isRemovalChecked(const std::string& dialog) {
  // The position is tested before the visibility, so a hidden last box counts as unchecked, and no
  // earlier box is taken in its stead.
  return host::textAt(dialog, "//option[last()][@show='true']/@checked") == "1";
}

bool isRemovalEditable(const std::string& dialog) {
  return host::textAt(dialog, "//option[last()]/@isEditable") == "true";
}

// In a text that the user reads.
bool isNamed(const std::string& row, const std::string& text) {
  return text.find(StringUtils::StringFindAndReplace(row, "_", " ")) != std::string::npos;
}

// Whether the newer version's medium removes the other one, before anything is installed.
bool upgrades(const World& world, const std::string& newer, const std::string& row) {
  const Version* version = world.find(newer);  // null for a row of the list that is no version
  // PLAY 3.0 has "2.0" as its upgraded version, so it matches "PLAY_2.0" and no other row.
  return version != nullptr && row == version->code + "_" + version->upgraded;
}

// Whether the catalogue has it take the other one's place, whatever the user says.
bool replacesUnasked(const World& world, const std::string& newer, const std::string& row) {
  const Version& version = *world.find(newer);
  // Without a dialog nobody can object, so all other rows of the product count as replaced: GRID
  // 4.0 takes the place of any other GRID. With a dialog, only the listed versions count: NOTE 3.0
  // replaces "NOTE_2.0", but not "NOTE_1.0". The row must belong to a version, since the result of
  // find is dereferenced.
  if (!version.dialog.isShown) return productOf(row) == version.code && row != newer;
  return !version.asksAboutReplaced && productOf(row) == version.code &&
         std::ranges::find(version.replaced, versionOf(row)) != version.replaced.end();
}

}  // namespace

Witness::Witness(host::Desktop& desktop, const World& world)
    : desktop(desktop), world(world), there(rowsThere(world, desktop)), told(there) {
  // This answer and the one for uploads capture this object, so it has to outlive their use. What
  // was installed beforehand already counts as told, because told starts as a copy of there.
  desktop.replaceAnswer("any.vorq.app.ProductDeploymentEvent", [this](const host::Message& event) {
    hearEvent(host::textAt(event.data, "//eventType"),
              host::textAt(event.data, "//productCode") + "_" +
                  host::textAt(event.data, "//productVersion"),
              host::textAt(event.data, "//productLanguage"));
    return "";
  });
  desktop.replaceAnswer("isKPSServiceEnabled", [](const auto&) { return "true"; });
  desktop.replaceAnswer("UploadDataToKPS", [this](const host::Message& list) {
    const std::vector<std::string> codes = host::textsAt(list.data, "//sapcode");
    const std::vector<std::string> versions = host::textsAt(list.data, "//version");
    uploaded.clear();
    // Codes and versions belong together by their position in the two lists.
    for (std::size_t i = 0; i < codes.size(); ++i) uploaded.insert(codes[i] + "_" + versions[i]);
    hasUpload = true;
    return "";
  });
}

void Witness::complain(const std::string& what, const std::string& row) {
  // The first complaint stays, and nothing here clears it, so later calls of judge return it
  // again.
  if (complaint.empty()) complaint = what + " \"" + row + "\"";
}

// --- What the user wants ---

void Witness::hearInstall(const std::string& row) {
  // The empty row is stored too; mayBeGone takes it as a request for the whole catalogue.
  requested.insert(row);
  answered.clear();
  if (!row.empty()) return;
  updated.clear();
  wasted.clear();
}

void Witness::hearUpdate(const std::string& row) {
  // Reads the present state first, because a version that is already there replaces nothing now.
  look();
  if (there.contains(row)) return;
  std::ranges::copy_if(
      there, std::inserter(unwanted, unwanted.end()),
      [&](const std::string& older) { return replacesUnasked(world, row, older); });
}

void Witness::hearRemoval(const std::string& row) {
  removals.insert(row);
  look();
}

// An update may stand for the version that is there, and a patch may have taken its place.
Rows Witness::meantBy(const std::string& removal) const {
  Rows meant;
  std::ranges::copy_if(there, std::inserter(meant, meant.end()), [&](const std::string& row) {
    // If the row itself is there, it alone is meant. Otherwise, with just "FILM_1.1" installed, a
    // wish to remove "FILM_1.0" means that patch.
    return row == removal ||
           (!there.contains(removal) && (isOlder(row, removal) || isSameVersion(row, removal)));
  });
  return meant;
}

void Witness::hearConsent(const std::vector<bool>& boxes) {
  look();
  const std::string dialog = desktop.state.dialog.get();
  if (!isAboutUpdate(dialog)) return;
  const std::string title = host::textAt(dialog, "//title");
  // The passed boxes count only where the user can change the last one; otherwise the dialog's own
  // state is his answer.
  const bool isWanted =
      boxes.empty() || !isRemovalEditable(dialog) ? isRemovalChecked(dialog) : boxes.back();
  // For one version, or for all that are offered as updates and are the latest.
  const bool isForAll = std::ranges::none_of(
      world.allRows(), [&](const std::string& row) { return isNamed(row, title); });
  // Remembered by title, so that look can notice when the same question comes back with another
  // state of its box.
  if (!isForAll) answered[title] = isWanted;
  if (!isWanted) return;
  const std::map<std::string, Application> applications = installedApplications(world, desktop);
  // In another language it may be installed again.
  const auto isThere = [&](const std::string& row) {
    const auto application = applications.find(row);
    return application != applications.end() && !isForeign(desktop, application->second);
  };
  std::vector<host::ProductList::Row> rows = desktop.state.products.rows();
  const auto isLatest = [&](const std::string& version) {
    return std::ranges::none_of(
        rows, [&](host::ProductList::Row& row) { return isOlder(version, row["context"]); });
  };
  for (host::ProductList::Row& row : rows) {
    const std::string& newer = row["context"];
    // For all updates, a row counts if it is the newest of its product in the list: with GRID 2.0
    // and 3.0 both listed, only 3.0 does.
    const bool isMeant = isForAll ? row["mode"] == "update" && !isThere(newer) && isLatest(newer)
                                  : isNamed(newer, title);
    if (!isMeant) continue;
    std::ranges::copy_if(there, std::inserter(unwanted, unwanted.end()),
                         [&](const std::string& older) {
                           // A patch doesn't make its base unwanted: consent to FILM 2.0 gives up
                           // "FILM_1.0", but consent to "FILM_1.1" doesn't.
                           return isOlder(older, newer) && !isSameVersion(older, newer);
                         });
  }
}

// --- What happens ---

// With its patches.
bool Witness::isUnwanted(const std::string& row) const {
  return std::ranges::any_of(unwanted,
                             [&](const std::string& other) { return isSameVersion(row, other); });
}

bool Witness::mayBeGone(const std::string& row) const {
  const std::vector<std::string> all = world.allRows();
  // Requested versions count here even before they are installed, because their medium removes the
  // old one first.
  const Rows newer = requested.contains("") ? Rows(all.begin(), all.end()) : requested;
  return isUnwanted(row) || isDisputed(row) ||
         std::ranges::any_of(newer,
                             [&](const auto& other) { return upgrades(world, other, row); }) ||
         std::ranges::any_of(there, [&](const std::string& other) {
           // Works in both directions: "FILM_1.0" may go when "FILM_1.1" is there, and "FILM_1.1"
           // may go when "FILM_1.0" was requested and is there.
           const bool isPatched =
               isSameVersion(row, other) && (isOlder(row, other) || requested.contains(other));
           return isPatched ||
                  (productOf(row) == productOf(other) && replacesUnasked(world, other, row));
         });
}

void Witness::look() {
  // From here on there holds the new state, which mayBeGone needs to find what has taken a row's
  // place.
  const Rows before = std::exchange(there, rowsThere(world, desktop));
  for (const std::string& row : before) {
    if (known.contains(row) && !there.contains(row) && !mayBeGone(row)) {
      complain("removed, and nobody was asked:", row);
    }
  }
  // The panel may get to it later.
  for (const std::string& row : removals) unwanted.merge(meantBy(row));
  const std::string dialog = desktop.state.dialog.get();
  const std::string title = host::textAt(dialog, "//title");
  // Every look asks this anew, since a removal can be wanted before its row is installed.
  const bool isRemovalWanted = std::ranges::any_of(removals, [this](const std::string& row) {
    return isDisputed(row) || !meantBy(row).empty();
  });
  if (!isRemovalWanted && host::textAt(dialog, "//style") == "UninstallPreferences") {
    complain("the user is asked, and nobody wanted it:", title);
  }
  const auto answer = answered.find(title);
  if (answer != answered.end() && answer->second != isRemovalChecked(dialog)) {
    complain("the user's choice is forgotten:", title);
  }
}

void Witness::acceptChange(const std::string& row) {
  // Has to come before look, which would otherwise complain about a row that the others have
  // removed.
  disputed.insert(productOf(row));
  look();
}

bool Witness::isDisputed(const std::string& row) const {
  return disputed.contains(productOf(row));
}

void Witness::hearEvent(const std::string& event, const std::string& row,
                        const std::string& language) {
  if (desktop.trace) desktop.trace("told of: " + event + " " + row);
  look();
  const bool isThere = there.contains(row);
  const bool wasTold = told.contains(row);
  const bool isRemoval = event == "Uninstall";
  if (!isDisputed(row)) {
    // Wrong in two cases: a removal is told while the row is still there, or anything else while
    // it is missing.
    if (isThere == isRemoval) complain("others are told what isn't so:", event + " " + row);
    // A row from before the start has no stored language yet, so its first "Install" passes as
    // news if the event names a language.
    const bool isAnother = !wasTold || requested.contains(row) || languages[row] != language;
    const bool isNews = isRemoval ? wasTold : event != "Install" || isAnother;
    if (!isNews) complain("others are told what they knew:", event + " " + row);
  }
  // A patch takes the place of a version that the same installer has installed.
  std::erase_if(told, [&](const std::string& other) {
    // For a removal this also takes out the row itself, provided that it is really gone.
    return isSameVersion(row, other) && !there.contains(other);
  });
  if (isRemoval && updated.contains(row)) wasted = row;
  if (isRemoval) return;
  if (event == "Update") updated.insert(row);
  if (event == "Install") fresh.insert(row);
  told.insert(row);
  languages[row] = language;
  known.insert(row);
}

Rows Witness::knownRows() const {
  Rows rows;
  std::ranges::copy_if(known, std::inserter(rows, rows.end()), [&](const std::string& row) {
    return there.contains(row) && !isDisputed(row);
  });
  return rows;
}

// Has to run before judge, which empties both unwanted and fresh.
std::string Witness::judgeSuccess() {
  look();
  for (const auto& [row, application] : installedApplications(world, desktop)) {
    // What comes while the user is asked isn't what he is asked about.
    if (isUnwanted(row) && !fresh.contains(row) && !world.find(row)->isPackage() &&
        !isForeign(desktop, application)) {
      complain("the user wanted it gone:", row);
    }
  }
  return judge();
}

std::string Witness::judge() {
  look();
  // Goes through both sets, to find rows that were told but are gone as well as rows that are
  // there but were never told.
  for (const Rows& rows : {told, there}) {
    for (const std::string& row : rows) {
      if (told.contains(row) != there.contains(row) && !isDisputed(row)) {
        complain(there.contains(row) ? "nobody is told of" : "nobody is told of the end of", row);
      }
    }
  }
  const std::map<std::string, Application> applications = installedApplications(world, desktop);
  // Starts again from what the catalogue offers now; events add further rows until the next rest.
  known.clear();
  for (const std::string& row : world.rows()) {
    if (there.contains(row)) known.insert(row);
    const auto application = applications.find(row);
    const bool isThere = application != applications.end();
    // Nothing is compared before the first upload. A version in a foreign language may be missing
    // from the list, but one that isn't installed mustn't be in it.
    if (!hasUpload || uploaded.contains(row) == isThere) continue;
    if (!isThere) complain("the uploaded list has", row);
    if (isThere && !isForeign(desktop, application->second))
      complain("the uploaded list lacks", row);
  }
  // The next stretch starts from the present state, so a difference reported now isn't found a
  // second time. The languages, the updated rows and the last upload are kept.
  told = there;
  disputed.clear();
  unwanted.clear();
  fresh.clear();
  requested.clear();
  answered.clear();
  removals.clear();
  return complaint;
}

}  // namespace test
