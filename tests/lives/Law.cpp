/*
 * Keeps a view of what is installed, and compares rows such as "DRAW_1.0" by product, version and
 * place for the laws. Evidence::refresh renews the view; isKnown, isMeant and lostApplication read
 * it as the last refresh left it. The functions build on each other: isOlder needs productOf,
 * holdPlace needs sharePlace, and isKnown and isMeant need both kinds of comparison.
 */
#include "tests/lives/Law.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <utility>

#include "catalog/Versions.h"
#include "host/Documents.h"
#include "pimdb/PIMDBCommunicator.h"
#include "tests/lives/Client.h"
#include "tests/lives/World.h"
#include "tests/support/TemporaryFolder.h"
#include "yelmutils/StringUtils.h"

namespace test {
namespace {

// Stores the new value in any case. After the swap `now` holds the old one, so the comparison
// tells whether something has changed since the last call.
template <typename Value>
bool isStill(Value& known, Value now) {
  std::swap(known, now);
  return known == now;
}

// Without an underscore, npos + 1 wraps to 0, and the whole row is returned.
std::string versionOf(const std::string& row) {
  return row.substr(row.find('_') + 1);
}

}  // namespace

Evidence::Evidence(Client& client, const World& world) : client(client), world(world) {
  refresh();
}

void Evidence::refresh() {
  // The user may have moved the application to the trash.
  const auto isGone = [](const std::string& path) { return !std::filesystem::exists(path); };
  Texts present = client.desktop.state.installed.all();
  std::erase_if(present, [&](const auto& product) { return isGone(product.second); });
  // As long as a path in the map has nothing at it, this stays true, and the applications are read
  // again at each refresh.
  const bool isAnyGone = std::ranges::any_of(
      applications, [&](const auto& entry) { return isGone(entry.second.path); });
  // Opening the database takes longer than all that the laws do. So it is opened only after a
  // change.
  const bool isSame[] = {
      isStill(database, contentOf(PIMWrapper::PIMDBCommunicator::databasePath())),
      isStill(installed, std::move(present)),
      isStill(languages, client.desktop.state.languages.all()),
      isStill(descriptions, packageDescriptions()),
      isStill(preferences, client.desktop.state.user().preferences.all())};
  // All five comparisons have run by now, since the array needs each value. In a chain of && the
  // first difference would leave the later copies old.
  if (std::ranges::all_of(isSame, std::identity()) && !isAnyGone) return;
  const auto before = std::exchange(applications, installedApplications(world, client.desktop));
  for (const auto& [row, application] : applications) {
    const auto old = before.find(row);
    const bool wasThereTwice = old != before.end() && old->second.isThereTwice;
    // A row that is gone altogether isn't halved: the loop goes over the new map, so the version
    // must still be installed.
    if (wasThereTwice && !application.isThereTwice) halved.insert(row);
  }
  there.clear();
  for (const auto& [row, application] : applications) there.insert(row);
}

bool Evidence::isDisputed(const std::string& row) const {
  return disputed.contains(productOf(row));
}

void Evidence::complain(const std::string& what, const std::string& row) {
  if (complaint.empty()) complaint = row.empty() ? what : what + " \"" + row + "\"";
}

std::string productOf(const std::string& row) {
  return row.substr(0, row.find('_'));
}

bool hasProduct(const Evidence::Rows& rows, const std::string& product) {
  return std::ranges::any_of(rows,
                             [&](const std::string& row) { return productOf(row) == product; });
}

bool isOlder(const std::string& row, const std::string& other) {
  return productOf(row) == productOf(other) &&
         velto::ProductsPanel::compareVersions(versionOf(row), versionOf(other)) < 0;
}

bool isLatest(const host::ProductList& products, const std::string& row) {
  std::vector<host::ProductList::Row> rows = products.rows();
  return std::ranges::none_of(
      rows, [&](host::ProductList::Row& other) { return isOlder(row, other["context"]); });
}

bool sharePlace(const World& world, const std::string& row, const std::string& other) {
  const Version* version = world.find(row);
  const Version* otherVersion = world.find(other);
  // The list may have rows that are no versions.
  if (version == nullptr || otherVersion == nullptr) return row == other;
  return version->code == otherVersion->code && version->base == otherVersion->base &&
         version->installer == otherVersion->installer;
}

bool holdPlace(const World& world, const Evidence::Rows& rows, const std::string& row) {
  return std::ranges::any_of(
      rows, [&](const std::string& other) { return sharePlace(world, row, other); });
}

bool isKnown(const Evidence& evidence, const std::string& installed) {
  const std::vector<std::string> offered = evidence.world.rows();
  const auto application = evidence.applications.find(installed);
  if (application == evidence.applications.end()) {
    // No setup language is known here, so any offer in the same place will do.
    return holdPlace(evidence.world, {offered.begin(), offered.end()}, installed);
  }
  const std::string& language = application->second.setupLanguage;
  return std::ranges::any_of(offered, [&](const std::string& row) {
    if (row == installed) return true;
    if (language.empty() || !sharePlace(evidence.world, row, installed)) return false;
    if (isOlder(row, installed)) return true;
    // The result of find can't be null here: sharePlace is true for two different rows only when
    // both have a version.
    const std::string offer = evidence.world.find(row)->languageFor(language);
    return !evidence.world.areUpdatesForbidden && (offer == language || offer == kAllLanguages);
  });
}

bool isMeant(const Evidence& evidence, const std::string& row, const std::string& removal) {
  const auto application = evidence.applications.find(removal);
  // A foreign application counts as absent. When the removal is for "DRAW_2.0" and that isn't
  // there, an installed "DRAW_1.0" is meant, as it is older. With an own "DRAW_2.0" there, only
  // that row is meant.
  const bool isThere = application != evidence.applications.end() && !application->second.isForeign;
  return row == removal ||
         (!isThere && (isOlder(row, removal) || sharePlace(evidence.world, row, removal)));
}

std::string lostApplication(const Evidence& evidence, const std::string& row) {
  std::string lost;
  for (const auto& [installed, application] : evidence.applications) {
    // The map is sorted by text and not by version, so the latest lost one has to be found by
    // comparing.
    const bool isLater = lost.empty() || isOlder(lost, installed);
    const bool isLost = !std::filesystem::exists(application.path);
    if (isLost && isLater && isMeant(evidence, installed, row)) lost = installed;
  }
  return lost.empty() ? "" : evidence.applications.at(lost).path;
}

bool makesWay(const Evidence& evidence, const std::string& row) {
  std::vector<host::ProductList::Row> rows = evidence.client.toldToAll.rows();
  // A message reaches the laws before toldToAll takes it in. So while a law hears one, this still
  // goes by the rows from before it.
  return std::ranges::any_of(rows, [&](host::ProductList::Row& other) {
    const Version* newcomer = evidence.world.find(other["context"]);
    return newcomer != nullptr && other["mode"] == "progress" &&
           (isOlder(row, newcomer->row()) ||
            std::ranges::find(newcomer->excluded, row) != newcomer->excluded.end());
  });
}

Evidence::Rows rowsIn(const host::Message& message, const std::string& mode) {
  if (message.name != "PropertyChange") return {};
  if (message.data.find(">" + mode + "<") == std::string::npos) return {};  // for speed
  const std::vector<std::string> rows =
      host::textsAt(message.data, "//object[mode='" + mode + "']/context");
  return {rows.begin(), rows.end()};
}

Evidence::Rows failedRows(const host::Message& message) {
  return rowsIn(message, "error");
}

bool isNamed(const std::string& row, const std::string& text) {
  const std::string name = StringUtils::StringFindAndReplace(row, "_", " ");
  // In "DRAW 1.0.1" the name "DRAW 1.0" starts at 0 and is 8 long. The first digit or point from 8
  // on is at 8 itself, so the name is refused. At the end of the text the search finds nothing,
  // and the name counts.
  const std::size_t start = text.find(name);
  // "DRAW 1.0" isn't in "DRAW 1.0.1".
  return start != std::string::npos &&
         text.find_first_of("0123456789.", start + name.size()) != start + name.size();
}

bool isTitleFor(const World& world, const std::string& title, const std::string& row) {
  if (isNamed(row, title)) return true;
  const std::vector<std::string> all = world.allRows();  // the list may be old
  // While the copy is up to date and the row is on offer, a title that names another version is
  // refused, even if the two share a place.
  return (world.isCopyOld() || !world.isOffered(row)) &&
         std::ranges::any_of(all, [&](const std::string& other) {
           return isNamed(other, title) && sharePlace(world, row, other);
         });
}

}  // namespace test
