#include "tests/lives/Offer.h"

#include <utility>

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

struct Version {
  int edition;  // that brings it
  const char* code;
  const char* number;
  const char* build;
  YELMUtils::XmlFields entries = {};
  const char* base = number;  // the version that it patches
};

const Version kVersions[] = {
    {0, "DRAW", "1.0", kDownloadManager},
    {0, "FILM", "1.0", kSetup},
    {0, "NOTE", "1.0", kApplication, {{"showNotice", "true"}}},
    {0, "GRID", "1.0", kPackage},
    {1, "DRAW", "2.0", kDownloadManager, {{"updateVersion", "1.0-"}}},
    {1, "FILM", "1.1", kSetup, {}, "1.0"},
    {2, "FILM", "2.0", kSetup, {{"updateVersion", "1.0-"}}},
    {2, "NOTE", "2.0", kApplication, {{"updateVersion", "1.0"}, {"uninstallVersions", "1.0,true"}}},
    {3, "GRID", "2.0", kSetup, {{"updateVersion", "1.0"}}},
};

struct Update {
  int edition;
  const char* version;
  const char* number;
};
constexpr Update kUpdates[] = {
    {1, "DRAW-1.0", "1.0.1"},
    {2, "DRAW-1.0", "1.0.2"},
    {2, "DRAW-2.0", "2.0.1"},
};

std::string buildOf(const Version& version, int edition) {
  std::string build = version.build;
  const std::string id = std::string(version.code) + "-" + version.number;
  const std::pair<const char*, std::string> parts[] = {
      {"ID", id},
      {"BASE", version.base},
      {"VERSION", version.number},
      {"BUILD", std::to_string(edition)},
  };
  for (const auto& [name, text] : parts) {
    build = StringUtils::StringFindAndReplace(build, name, text);
  }
  return languageSet(build, "en_US",
                     "<urls><manifestURL>/" + id + "/manifest.xml</manifestURL></urls>");
}

}  // namespace

std::string Offer::catalogue() const {
  std::string products;
  for (const Version& version : kVersions) {
    if (version.edition > edition) continue;
    products += product(version.code, version.number, version.entries,
                        platform("OSX10-64", buildOf(version, edition)), "<groups>2015</groups>");
  }
  return "<channels><channel name='qzm'><latestVersionGroup>2015</latestVersionGroup><products>" +
         products + "</products></channel></channels>";
}

std::string Offer::updates() const {
  std::string updates;
  for (const Update& update : kUpdates) {
    if (update.edition > edition) continue;
    const std::string version = update.version;
    updates += "<UpdateRef RefID='" + version + "/" + update.number +
               "'><DisplayName default='en_US'><en_US>" + update.number +
               "</en_US></DisplayName><Description default='en_US'><en_US>Fixes</en_US>"
               "</Description><InstallFiles><File><Size>1000</Size></File></InstallFiles>"
               "<RecommendationList><Recommendation><ChannelID>" +
               version + "</ChannelID></Recommendation></RecommendationList></UpdateRef>";
  }
  return "<Updates>" + updates + "</Updates>";
}

std::vector<std::string> allRows() {
  std::vector<std::string> rows;
  for (const Version& version : kVersions) {
    rows.push_back(std::string(version.code) + "_" + version.number);
  }
  return rows;
}

}  // namespace test
