#include "tests/lives/Offer.h"

#include <algorithm>
#include <span>
#include <utility>

#include "host/companions/SessionWork.h"
#include "tests/catalog/Catalogue.h"
#include "yelmutils/StringUtils.h"

namespace test {
namespace {

// How a version is installed, as attributes of its build.
constexpr char kDownloadManager[] = "packageType='ZORB' productCode='{ID}'";
constexpr char kSetup[] =
    "packageType='zvPackage' packageCode='ID' baseVersion='BASE' productVersion='VERSION.0.BUILD'";
constexpr char kPackage[] =
    "packageType='applePackage' packageCode='package.ID' bundleId='test.ID' "
    "bundleVersion='VERSION' "
    "fileType='app'";
constexpr char kApplication[] =
    "packageType='application' packageCode='package.ID' bundleId='test.ID' bundleVersion='VERSION' "
    "fileType='app'";

constexpr char kCore[] = "CORE";

struct Version {
  int edition;  // that brings it
  const char* code;
  const char* number;
  const char* build;
  YELMUtils::XmlFields entries = {};
  const char* base = number;     // the version that it patches
  const char* needed = nullptr;  // another product, in its first version
  bool hasOlderBuild = false;    // for the download manager, which needs nothing
  const char* references = "";   // what is installed along with it
  const char* upgraded = "";     // the version that its own medium removes
};

// The user is asked whether older versions go, also those that the catalogue names.
constexpr char kAskedUpdate[] =
    "<FullAppUpdateDialogData><useCurrentVersionUpdateDialogData>true"
    "</useCurrentVersionUpdateDialogData></FullAppUpdateDialogData>";
// They stay unless the user wants them to go.
constexpr char kKeepingUpdate[] =
    "<dialog><options><option><name>importPreferences</name></option>"
    "<option><name>removeOld</name><defaultValue>false</defaultValue></option></options></dialog>";

// They go without a question.
constexpr char kUnaskedUpdate[] = "<dialog><showDialog>false</showDialog></dialog>";

constexpr char kFilmBeforeAndDrawAfter[] =
    "<referencedProducts>"
    "<referencedProduct sequence='PRE'><sapCode>FILM</sapCode><version>1.0</version>"
    "</referencedProduct><referencedProduct sequence='POST'><sapCode>DRAW</sapCode>"
    "<version>2.0</version></referencedProduct></referencedProducts>";

const Version kVersions[] = {
    {0, "DRAW", "1.0", kDownloadManager},
    {0, "FILM", "1.0", kSetup, {}, "1.0", nullptr, true},
    {0, "NOTE", "1.0", kApplication, {{"showNotice", "true"}}},
    {0, "GRID", "1.0", kPackage},
    {0, "PLAY", "1.0", kDownloadManager},
    {1, "DRAW", "2.0", kDownloadManager, {{"updateVersion", "1.0-"}}},
    {1, "FILM", "1.1", kSetup, {}, "1.0"},
    {2, "FILM", "2.0", kSetup, {{"updateVersion", "1.0-"}}, "2.0", kCore, true},
    {2, "NOTE", "2.0", kApplication, {{"updateVersion", "1.0"}, {"uninstallVersions", "1.0,true"}}},
    {3, "GRID", "2.0", kSetup, {{"updateVersion", "1.0"}}, "2.0", kCore},
    {4, "FILM", "1.2", kSetup, {}, "1.0"},
    {4, "GRID", "2.1", kSetup, {{"updateVersion", "1.0"}}, "2.0", kCore},
    {.edition = 4,
     .code = "PLAY",
     .number = "2.0",
     .build = kDownloadManager,
     .references = kFilmBeforeAndDrawAfter},
    {5,
     "DRAW",
     "10.0",
     kDownloadManager,
     {{"updateVersion", "1.0-"}, {"CurrentVersionUpdateDialogData", kKeepingUpdate}}},
    {5, "FILM", "10.0", kSetup, {{"updateVersion", "1.0-"}}, "10.0", kCore},
    {5,
     "GRID",
     "3.0",
     kSetup,
     {{"updateVersion", "1.0-"},
      {"uninstallVersions", "2.0,true"},
      {"FullAppUpdateDialogData", kAskedUpdate}},
     "3.0"},
    {5,
     "NOTE",
     "3.0",
     kApplication,
     {{"updateVersion", "1.0-"}, {"uninstallVersions", "2.0,true"}}},
    // Only for those that have 3.0, which replaces 2.0.
    {6,
     "GRID",
     "4.0",
     kSetup,
     {{"updateVersion", "3.0"},
      {"uninstallVersions", "3.0,true"},
      {"FullAppUpdateDialogData", kAskedUpdate},
      {"CurrentVersionUpdateDialogData", kUnaskedUpdate}},
     "4.0"},
    {.edition = 6,
     .code = "PLAY",
     .number = "3.0",
     .build = kDownloadManager,
     .entries = {{"updateVersion", "1.0-"}},
     .upgraded = "2.0"},
};

// What others need. It has no row.
const Version kComponents[] = {
    {2, kCore, "1.0", kSetup},
    {3, kCore, "1.1", kSetup, {}, "1.0"},
};

std::string nameOf(const Version& version) {
  return std::string(version.code) + "_" + version.number;
}

struct Update {
  int edition;
  const char* name;
  std::vector<std::string> versions;  // that it is for
  bool needsReboot = false;
};
const Update kUpdates[] = {
    {1, "1.0.1", {"DRAW-1.0"}, true},
    {2, "1.0.2", {"DRAW-1.0"}},
    {2, "2.0.1", {"DRAW-2.0"}},
    {2, "Fonts", {"DRAW-1.0", "DRAW-2.0", "PLAY-1.0"}},
};

struct Change {
  const char* name;
  bool Offer::*setting;
  bool value;
};
constexpr Change kChanges[] = {
    {"no-products", &Offer::isEmpty, true},
    {"products", &Offer::isEmpty, false},
    {"copy", &Offer::hasCopy, true},
    {"no-copy", &Offer::hasCopy, false},
    {"no-updates", &Offer::areUpdatesSuppressed, true},
    {"updates", &Offer::areUpdatesSuppressed, false},
    {"no-channel", &Offer::isChannelOff, true},
    {"channel", &Offer::isChannelOff, false},
};

std::string buildOf(const Version& version, int edition, const std::string& language) {
  const std::string id = std::string(version.code) + "-" + version.number;
  const auto build = [&](std::string attributes, const std::string& name,
                         const std::string& elements) {
    const std::pair<const char*, std::string> parts[] = {
        {"ID", name},
        {"BASE", version.base},
        {"VERSION", version.number},
        {"BUILD", std::to_string(edition)},
    };
    for (const auto& [placeholder, text] : parts) {
      attributes = StringUtils::StringFindAndReplace(attributes, placeholder, text);
    }
    return languageSet(
        attributes, language,
        "<urls><manifestURL>/" + name + "/manifest.xml</manifestURL></urls>" + elements);
  };
  std::string elements = version.needed ? dependencies({{version.needed, "1.0"}}) : "";
  if (*version.upgraded) {
    elements += std::string("<upgradeProductCodes><productCode>{") + version.code + "-" +
                version.upgraded + "}</productCode></upgradeProductCodes>";
  }
  return build(version.build, id, elements) +
         (version.hasOlderBuild ? build(kDownloadManager, id + "-older", "") : "");
}

std::string productsOf(std::span<const Version> versions, int edition) {
  std::string products;
  for (const Version& version : versions) {
    if (version.edition > edition) continue;
    std::string text = product(version.code, version.number, version.entries,
                               platform("OSX10-64", buildOf(version, edition, "en_US") +
                                                        buildOf(version, edition, "de_DE")),
                               std::string("<groups>2015</groups>") + version.references);
    if (*version.upgraded) {
      StringUtils::ReplaceFirst(text, "<product ", "<product upgradesOlderVersion=\"true\" ");
    }
    products += text;
  }
  return "<products>" + products + "</products>";
}

}  // namespace

std::string Offer::catalogue() const {
  const std::string products = isEmpty ? "" : productsOf(kVersions, edition);
  return "<channels><channel name='qzm'><latestVersionGroup>2015</latestVersionGroup>" + products +
         "</channel><channel name='sti'>" + productsOf(kComponents, isEmpty ? kEditions : edition) +
         "</channel></channels>";
}

std::string Offer::updates() const {
  std::string updates;
  for (const Update& update : kUpdates) {
    if (update.edition > edition) continue;
    std::string channels;
    for (const std::string& version : update.versions) {
      channels += "<Recommendation><ChannelID>" + version + "</ChannelID></Recommendation>";
    }
    updates += "<UpdateRef RefID='" + update.versions.front() + "/" + update.name +
               "'><DisplayName default='en_US'><en_US>" + update.name +
               "</en_US></DisplayName><Description default='en_US'><en_US>Fixes</en_US>"
               "</Description><InstallFiles><File><Size>1000</Size></File></InstallFiles>"
               "<NeedsReboot>" +
               (update.needsReboot ? "1" : "0") + "</NeedsReboot><RecommendationList>" + channels +
               "</RecommendationList></UpdateRef>";
  }
  return "<Updates>" + updates + "</Updates>";
}

void Offer::showTo(host::Desktop& desktop) const {
  desktop.state.catalogue = catalogue();
  desktop.state.updates = updates();
  desktop.replaceAnswer("getDataforService",
                        [copy = hasCopy ? catalogue() : ""](const auto&) { return copy; });
  const std::string channel = isChannelOff ? "<Channel ChannelID='DRAW-1.0' enabled='0'/>" : "";
  const YELMUtils::XmlFields preferences{
      {"preferenceData",
       "<Preferences><ChannelsEnabled>" + channel + "</ChannelsEnabled></Preferences>"}};
  const YELMUtils::XmlFields refusal{{"errorCode", "23"}};
  desktop.replaceAnswer(
      "getPreferences",
      [&desktop, answer = areUpdatesSuppressed ? refusal : preferences](const host::Message& job) {
        host::report(desktop, host::sessionOf(job), "onGetPreferencesComplete", answer);
        return "";
      });
}

void Offer::change(const std::string& name) {
  const Change& change = *std::ranges::find(kChanges, name, &Change::name);
  this->*change.setting = change.value;
}

std::vector<std::string> Offer::rows() const {
  std::vector<std::string> rows;
  for (const Version& version : kVersions) {
    if (!isEmpty && version.edition <= edition) rows.push_back(nameOf(version));
  }
  return rows;
}

std::vector<std::string> allRows() {
  return Offer{.edition = Offer::kEditions}.rows();
}

bool upgrades(const std::string& newer, const std::string& row) {
  return std::ranges::any_of(kVersions, [&](const Version& version) {
    return nameOf(version) == newer && row == std::string(version.code) + "_" + version.upgraded;
  });
}

bool replacesUnasked(const std::string& newer, const std::string& row) {
  const YELMUtils::XmlFields& entries = std::ranges::find(kVersions, newer, nameOf)->entries;
  const std::string code = newer.substr(0, newer.find('_') + 1);
  const auto has = [&](const char* dialog) {
    return std::ranges::any_of(entries, [=](const auto& entry) { return entry.second == dialog; });
  };
  if (has(kUnaskedUpdate)) return row.starts_with(code) && row != newer;
  return !has(kAskedUpdate) && std::ranges::any_of(entries, [&](const auto& entry) {
    const std::string older = entry.second.substr(0, entry.second.find(','));
    return entry.first == "uninstallVersions" && row == code + older;
  });
}

}  // namespace test
