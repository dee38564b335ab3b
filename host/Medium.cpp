/*
 * Makes the files of a build on request, and turns a fetched archive into an install medium. One
 * XML description carries the facts: `mediumFile` serves it as the archive, `Medium` reads it
 * back, and `unpackMedium` writes it into a folder, beside a small database with the same codes.
 * So what `description` writes and what the constructor of `Medium` reads must stay in step.
 */
#include "host/Medium.h"

#include <algorithm>
#include <filesystem>
#include <span>
#include <utility>

#include "dbcore/Connection.h"
#include "dbcore/Statement.h"
#include "host/Applications.h"
#include "host/Documents.h"
#include "platform/FileContent.h"
#include "platform/FileRights.h"
#include "platform/Folders.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace host {

using YELMUtils::XmlBuilder;

namespace {

constexpr char kManifest[] = "manifest.xml";
constexpr char kArchive[] = "medium.7z";
constexpr char kDiskImage[] = "medium.dmg";
constexpr char kValidation[] = "medium.val";
constexpr char kDescription[] = "proxy.xml";

constexpr int kSize = 1000;

// These statements write the database that an installer reads. Their values are the code and the
// name of the product, the code of a payload, and the description.
constexpr const char* kSuite[] = {
    "CREATE TABLE Suites(ProductID TEXT, group_name TEXT, group_family TEXT, display_name TEXT)",
    "CREATE TABLE Payloads(PayloadID TEXT, payload_family TEXT, payload_name TEXT, "
    "payload_version TEXT, payload_type TEXT)",
    "CREATE TABLE SuitePayloads(ProductID TEXT, PayloadID TEXT)",
    "CREATE TABLE PayloadData(PayloadID TEXT, domain TEXT, key TEXT, value TEXT)",
    "CREATE TABLE DependencyData(PayloadID TEXT, PayloadIDb TEXT, type TEXT, product_family TEXT, "
    "product_name TEXT, version TEXT)",
    "INSERT INTO Suites VALUES(?1, ?2, ?2, ?2)",
};
constexpr const char* kPayload[] = {
    "INSERT INTO Payloads VALUES(?3, ?2, ?2, '1.0', 'normal')",
    "INSERT INTO SuitePayloads VALUES(?1, ?3)",
    "INSERT INTO PayloadData VALUES(?3, '0', 'PayloadInfo', ?4)",
};
constexpr const char* kConflict[] = {
    "INSERT INTO DependencyData VALUES(?1, ?3, 'conflict', '', '', '')",
};

// The other files are addressed beside the manifest: "/a/b/manifest.xml" gives the folder "/a/b/".
std::string manifest(const Build& build) {
  const std::string folder = std::filesystem::path(build.manifest).parent_path().string() + "/";
  YELMUtils::XmlFields asset{{"asset_size", std::to_string(kSize)}};
  // A disk image has checksums of its own.
  if (build.isDiskImage) {
    asset.insert(asset.end(), {{"asset_type", "dmg"}, {"asset_path", folder + kDiskImage}});
  } else {
    asset.insert(asset.end(), {{"asset_type", "7z"},
                               {"asset_path", folder + kArchive},
                               {"validation_data", folder + kValidation}});
  }
  // The plug-in needs the description to remove a product without an installer code.
  if (build.installerCode.empty()) asset.emplace_back("proxy_data", folder + kDescription);
  return "<manifest><asset_list>" + YELMUtils::buildXml("asset", asset) +
         "</asset_list></manifest>";
}

// The archive has nothing but this text: `unpackMedium` makes the rest of the medium from it.
std::string description(const Build& build, const std::vector<std::string>& languages) {
  XmlBuilder text("<PayloadInfo/>");
  // `Medium` finds no Language element in this case, and takes that as all languages.
  if (languages.empty()) {
    text.root().add("Languages", "", {{"languageIndependent", "1"}});
  } else {
    text.addList("Languages", "Language", languages);
  }
  text.addDocument("<BuildInfo><Property name=\"ProcessorFamily\">x64</Property></BuildInfo>");
  text.root().add("AppLaunch", "",
                  {{"path", "[INSTALLDIR]" + executableOf(applicationIn("", build.name))}});
  text.add("Product", build.name + " " + build.version).add("Application", build.name);
  // The order matters, since `writeDatabase` takes the first code as the product's. Without an
  // installer code that is the package code, or the bundle ID if that is empty, too.
  for (const std::string& code : {build.installerCode, build.packageCode, build.bundleId}) {
    if (!code.empty()) text.add("Code", code);
  }
  if (!build.installerCode.empty()) text.add("Extras", extrasOf(build.installerCode));
  for (const std::string& code : build.excludedCodes) text.add("Excluded", code);
  return text.text();
}

// Drops values from the end until the last one has a placeholder. For "VALUES(?1, ?3)" with four
// values, the fourth goes and the third stays, and so does the second, though unused. A CREATE
// TABLE statement ends up with none. The result of `finalize` decides on success.
bool run(dbcore::Connection& database, const std::string& sql, std::vector<std::string> values) {
  // The SQL engine refuses a value for which the statement has no placeholder.
  while (!values.empty() && sql.find("?" + std::to_string(values.size())) == std::string::npos) {
    values.pop_back();
  }
  dbcore::Statement statement(database, sql, values);
  while (statement.step()) continue;
  return statement.finalize() == 0;
}

// Needs at least one code, which `unpackMedium` checks before. `kSuite` comes first because it
// creates the tables that the others fill, and the first statement that fails ends the work. The
// payload, `?3`, is the product itself, then its extras if it has them, then each excluded code as
// the other side of a conflict.
bool writeDatabase(const std::string& path, const Medium& medium, const std::string& info) {
  dbcore::Connection database;
  if (database.open(path, dbcore::kOpenOrCreate, 0) != 0) return false;
  const std::string& product = medium.codes.front();
  const auto runAll = [&](std::span<const char* const> statements, const std::string& payload) {
    return std::ranges::all_of(statements, [&](const char* sql) {
      return run(database, sql, {product, medium.name, payload, info});
    });
  };
  return runAll(kSuite, "") && runAll(kPayload, product) &&
         (medium.extras.empty() || runAll(kPayload, medium.extras)) &&
         std::ranges::all_of(medium.excludedCodes,
                             [&](const std::string& code) { return runAll(kConflict, code); });
}

}  // namespace

std::string mediumFile(const Build& build, const std::vector<std::string>& languages,
                       const std::string& name) {
  if (name == kManifest) return manifest(build);
  // The three names give the same text, so an archive and a disk image don't differ in content.
  if (name == kArchive || name == kDiskImage || name == kDescription) {
    return description(build, languages);
  }
  return name == kValidation ? "valid" : "";
}

std::string extrasOf(const std::string& installerCode) {
  // For example, "{A1}" becomes "{A1-Extras}".
  return StringUtils::StringFindAndReplace(installerCode, "}", "-Extras}");
}

// Takes either an unpacked folder, where it reads the description, or the archive itself, since
// both hold the same text. A text that is no such document leaves `codes` empty, and by that
// `unpackMedium` recognises it.
Medium::Medium(const std::string& path) {
  std::string text;
  platform::readFile(std::filesystem::is_directory(path) ? path + "/" + kDescription : path, text);
  product = textAt(text, "/PayloadInfo/Product");
  name = textAt(text, "/PayloadInfo/Application");
  codes = textsAt(text, "/PayloadInfo/Code");
  extras = textAt(text, "/PayloadInfo/Extras");
  isForAllLanguages = textsAt(text, "/PayloadInfo/Languages/Language").empty();
  excludedCodes = textsAt(text, "/PayloadInfo/Excluded");
}

bool unpackMedium(const std::string& archive, const std::string& folder) {
  const Medium medium(archive);
  std::string info;
  if (medium.codes.empty() || platform::readFile(archive, info) != 0) return false;
  const std::string payloads = folder + "/payloads";
  const platform::FileRights rights(payloads);
  std::error_code error;
  // A database left behind would make CREATE TABLE fail, since its tables exist already.
  std::filesystem::remove_all(payloads, error);  // left by an install that is tried again
  // Each step runs only if the one before succeeded, and the folder must exist before files are
  // written into it.
  return platform::createFolder(payloads) == 0 &&
         platform::replaceFile(folder + "/" + kDescription, info) == 0 &&
         platform::replaceFile(payloads + "/Setup.xml", "<Setup/>") == 0 &&
         writeDatabase(payloads + "/Media_db.db", medium, info);
}

}  // namespace host
