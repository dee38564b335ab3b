/*
 * Builds the plain world with which a story begins and answers questions about what the catalogue
 * offers in it. The versions are fixed data, each with the edition that brings it; raising the
 * world's edition lets rows return more of them, while allRows and find ignore the edition. What
 * is offered also depends on the signed-in user, who may lag some editions behind. The client's
 * copy of the catalogue is a plain text, and signing in another user renews it if there is one.
 */
#include "tests/lives/World.h"

#include <algorithm>

namespace test {
namespace {

using enum Installer;

// Shared by the versions that need the component and the components themselves, so that their
// codes agree.
constexpr char kCore[] = "CORE";
constexpr char kLastResort[] = "en_US";  // the language when no other fits

std::vector<Version> plainVersions() {
  // The order here is that of rows and allRows. A pair of code and number may occur only once,
  // since find stops at the first match. Where base isn't given it equals the number, so it stands
  // only at patches, such as FILM 1.1 and 1.2 for 1.0.
  return {
      {.code = "DRAW", .number = "1.0"},
      {.code = "FILM", .number = "1.0", .installer = SETUP, .hasOlderBuild = true},
      {.code = "NOTE", .number = "1.0", .installer = APPLICATION, .hasNotice = true},
      {.code = "GRID", .number = "1.0", .installer = SYSTEM_PACKAGE},
      {.code = "PLAY", .number = "1.0"},
      {.edition = 1, .code = "DRAW", .number = "2.0", .updated = "1.0-"},
      {.edition = 1, .code = "FILM", .number = "1.1", .installer = SETUP, .base = "1.0"},
      {.edition = 2,
       .code = "FILM",
       .number = "2.0",
       .installer = SETUP,
       .updated = "1.0-",
       .needed = kCore,
       .hasOlderBuild = true},
      {.edition = 2,
       .code = "NOTE",
       .number = "2.0",
       .installer = APPLICATION,
       .updated = "1.0",
       .replaced = {"1.0"}},
      {.edition = 3,
       .code = "GRID",
       .number = "2.0",
       .installer = SETUP,
       .updated = "1.0",
       .needed = kCore},
      {.edition = 4, .code = "FILM", .number = "1.2", .installer = SETUP, .base = "1.0"},
      {.edition = 4,
       .code = "GRID",
       .number = "2.1",
       .installer = SETUP,
       .base = "2.0",
       .updated = "1.0",
       .needed = kCore},
      {.edition = 4,
       .code = "PLAY",
       .number = "2.0",
       .references = {{"PRE", "FILM", "1.0"}, {"POST", "DRAW", "2.0"}}},
      {.edition = 5,
       .code = "DRAW",
       .number = "10.0",
       .updated = "1.0-",
       .dialog = {.isBoxChecked = false}},
      {.edition = 5,
       .code = "FILM",
       .number = "10.0",
       .installer = SETUP,
       .updated = "1.0-",
       .needed = kCore},
      {.edition = 5,
       .code = "GRID",
       .number = "3.0",
       .installer = SETUP,
       .updated = "1.0-",
       .replaced = {"2.0"},
       .asksAboutReplaced = true},
      {.edition = 5,
       .code = "NOTE",
       .number = "3.0",
       .installer = APPLICATION,
       .updated = "1.0-",
       .replaced = {"2.0"}},
      // 4.0 is only for users who have 3.0, which replaces 2.0.
      {.edition = 6,
       .code = "GRID",
       .number = "4.0",
       .installer = SETUP,
       .updated = "3.0",
       .replaced = {"3.0"},
       .asksAboutReplaced = true,
       .dialog = {.isShown = false}},
      {.edition = 6, .code = "PLAY", .number = "3.0", .updated = "1.0-", .upgraded = "2.0"},
  };
}

// After the error of "setup-refuses", a retry installs the older build. GRID has none.
std::map<std::string, host::Feature> plainFeatures() {
  return {
      {"dxv.v1.apps.QZ2015UpdateWorkflow", {}},
      {"dxv.v1.zvApps.GRID", {}},
      {"dxv.v1.apps.zvErrorCodes",
       {.data = "<error-codes><error-code>105</error-code></error-codes>"}},
  };
}

}  // namespace

// Updates name their channels with a hyphen, as Version::channel does, and not with the underscore
// of a row. An empty list of sizes differs from leaving it out, which gives one file of 1000. The
// default user "Ann" has to be among the users, because the lookups use at, which throws for an
// unknown name.
World::World()
    : versions(plainVersions()),
      components{
          {.edition = 2, .code = kCore, .number = "1.0", .installer = SETUP},
          {.edition = 3, .code = kCore, .number = "1.1", .installer = SETUP, .base = "1.0"},
      },
      updates{
          {1, "1.0.1", {"DRAW-1.0"}, true},
          {.edition = 2, .name = "1.0.2", .channels = {"DRAW-1.0"}, .sizes = {}},
          {2, "2.0.1", {"DRAW-2.0"}},
          {.edition = 2,
           .name = "Fonts",
           .channels = {"DRAW-1.0", "DRAW-2.0", "PLAY-1.0"},
           .sizes = {400, 1000}},
      },
      programs{{"Painter"}, {"DRAW", "DRAW"}, {"FILM", "FILM"}, {"Agent", "FILM", true}},
      users{{"Ann", {plainFeatures()}}, {"Ben", {plainFeatures()}}} {}

std::vector<std::string> Version::platforms() const {
  if (formerPlatform.empty()) return {platform};
  // The present platform comes first.
  return {platform, formerPlatform};
}

std::string Version::languageFor(const std::string& wanted) const {
  const auto isThere = [this](const std::string& name) {
    return std::ranges::find(languages, name) != languages.end();
  };
  // The order of these tests decides. With "en_US" and "de_DE" on offer, a wish for "de_AT" gets
  // "de_DE" by its first two letters, and "fr_FR" falls back to "en_US". With "de_DE" alone,
  // "fr_FR" gets the empty text.
  if (isThere(kAllLanguages)) return kAllLanguages;
  if (isThere(wanted)) return wanted;
  const auto related = std::ranges::find_if(
      languages, [&](const std::string& name) { return name.substr(0, 2) == wanted.substr(0, 2); });
  if (related != languages.end()) return *related;
  return isThere(kLastResort) ? kLastResort : "";
}

int World::editionFor(const std::string& user) const {
  // Never below 0: at edition 1, a user who is 3 behind would get -2, and so still has the
  // versions of edition 0.
  return std::max(edition - users.at(user).editionsBehind, 0);
}

std::vector<std::string> World::rows() const {
  const int edition = editionFor(user);
  std::vector<std::string> rows;
  for (const Version& version : versions) {
    // An edition brings its versions for good: at edition 2 those of 0 and 1 are offered too,
    // unless they are withdrawn or the catalogue is empty.
    const bool isOffered = !isEmpty && !version.isWithdrawn && version.edition <= edition;
    if (isOffered && !version.needsNewSystem) rows.push_back(version.row());
  }
  return rows;
}

bool World::isOffered(const std::string& row) const {
  // Computed anew for each call, so the answer follows the user, the edition and withdrawals.
  const std::vector<std::string> offered = rows();
  return std::ranges::find(offered, row) != offered.end();
}

std::vector<std::string> World::allRows() const {
  std::vector<std::string> rows;
  // Withdrawn versions and those for a newer system are included.
  for (const Version& version : versions) rows.push_back(version.row());
  return rows;
}

const Version* World::find(const std::string& row) const {
  // Compares with the row that each version computes. Components and tools aren't searched. The
  // pointer leads into versions and is valid only until that vector is reallocated or replaced.
  const auto found = std::ranges::find(versions, row, &Version::row);
  return found == versions.end() ? nullptr : &*found;
}

bool World::isSwitchedOff(const std::string& feature) const {
  const auto& features = users.at(user).features;
  const auto found = features.find(feature);
  // A feature that the account doesn't have isn't switched off.
  return found != features.end() && !found->second.isOn;
}

// The client's copy is for one user.
void World::signIn(const std::string& name) {
  // The same user again leaves even an outdated copy as it is.
  if (name.empty() || name == user) return;
  // Has to come before the renewal, since the catalogue is made for the user who is signed in.
  user = name;
  renewCopy();
}

bool World::isCopyOld() const {
  // A client without a copy has nothing that could be old.
  return !copy.empty() && copy != catalogue();
}

void World::renewCopy() {
  // An empty copy stays empty; this never gives the client its first one.
  if (!copy.empty()) copy = catalogue();
}

void World::withdraw(const std::string& row) {
  // The row must exist, as the result is dereferenced unchecked. The version stays in the list, so
  // find still knows it for those who have it installed, while rows leaves it out.
  std::ranges::find(versions, row, &Version::row)->isWithdrawn = true;
}

}  // namespace test
