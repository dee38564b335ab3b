#include "tests/lives/OtherPrograms.h"

#include <algorithm>
#include <filesystem>

#include "host/Applications.h"
#include "host/Desktop.h"
#include "host/Documents.h"
#include "host/Medium.h"
#include "host/companions/Installed.h"
#include "host/setup/Product.h"
#include "pimdb/PimDbFunctions.h"
#include "platform/Folders.h"
#include "tests/lives/Law.h"
#include "tests/lives/World.h"
#include "yelmutils/StringUtils.h"

namespace test {

namespace fs = std::filesystem;

namespace {

constexpr char kTrash[] = "/.Trash";
constexpr char kOtherFolder[] = "/Games";  // where the user moves applications

// Returns the platform for which other programs install or remove the version. They take the former
// one, unless the panel has installed the version, or one that shares its place, for the other.
std::string platformFor(const Version& version) {
  if (version.formerPlatform.empty()) return version.platform;
  const char* session = nullptr;
  char* list = nullptr;
  std::vector<std::string> versions;
  if (pimDbCreateSession(&session, DB_READ_ONLY) == PIMDB_SUCCESS) {
    pimDbGetProductInstalledVersions(session, version.code.c_str(), ZV_PROCESSOR_64BIT, nullptr,
                                     &list);
    if (list != nullptr) StringUtils::SplitStrings(versions, list, ",");
    pimDbCloseSession(session);
  }
  const std::string place = version.number.substr(0, version.number.find('.') + 1);
  const bool isThere = std::ranges::any_of(
      versions, [&](const std::string& other) { return other.starts_with(place); });
  return isThere ? version.platform : version.formerPlatform;
}

std::string requestFor(const Version& version) {
  const std::string& language = version.languages.front();
  return "<ZVSetupMsg><MsgData><DeployInfo><DriverInfo><ProductInfo><SAPCode>" + version.code +
         "</SAPCode><CodexVersion>" + version.number + "</CodexVersion><Platform>" +
         platformFor(version) + "</Platform><BuildVersion>" + version.number +
         ".0.0</BuildVersion></ProductInfo><RequestInfo><InstallLanguage>" +
         (language == kAllLanguages ? "en_US" : language) +
         "</InstallLanguage></RequestInfo></DriverInfo></DeployInfo></MsgData></ZVSetupMsg>";
}

std::string wantedLanguage(const host::Desktop& desktop) {
  std::string wanted = "en_US";
  for (const auto& [key, preferences] : desktop.state.user().preferences.all()) {
    const std::string language = host::textAt(preferences, "//installLanguage");
    if (!language.empty()) wanted = language;
  }
  return wanted;
}

bool isRecorded(const char* session, const char* code, const char* version,
                ZVProcessorFamily family) {
  ZVInstallStatus status = ZV_STATUS_NOT_INSTALLED;
  return pimDbGetProductInstallStatus(session, code, version, family, &status) == PIMDB_SUCCESS &&
         status == ZV_STATUS_INSTALLED;
}

// Returns the application as "Setup" has recorded it. Its path is empty when it isn't installed,
// and when it has been patched: then it is that of the patch.
Application applicationOfSetup(const char* session, const Version& installed,
                               const std::string& wantedLanguage) {
  const char* code = installed.code.c_str();
  const char* version = installed.number.c_str();
  const ZVProcessorFamily family =
      installed.platform.ends_with("64") ? ZV_PROCESSOR_64BIT : ZV_PROCESSOR_32BIT;
  if (!isRecorded(session, code, version, family)) return {};
  char* latest = nullptr;
  pimDbGetProductMetaInfo(session, code, version, family,
                          ProductMetaInfoKey::LatestInstalledVersion, &latest);
  if (installed.number != latest && isRecorded(session, code, latest, family)) return {};
  char* folder = nullptr;
  char* language = nullptr;
  const int result = pimDbGetProductInstallDir(session, code, version, family, &folder);
  if (result != PIMDB_SUCCESS || folder == nullptr) return {};
  pimDbGetProductMetaInfo(session, code, version, family, ProductMetaInfoKey::InstallLang,
                          &language);
  const std::string best = installed.languageFor(wantedLanguage);
  return {.path = host::applicationIn(folder, installed.code),
          .isForeign = best != kAllLanguages && language != best,
          .setupLanguage = language};
}

std::string descriptionsFolder() {
  return platform::localFolder(platform::LocalFolder::ApplicationSupport, false) +
         "/Velto/Uninstall";
}

// Whether the panel can remove the version. For that it needs what its own installer has left: the
// description of a package, otherwise the code of the last release.
bool isRemovable(const Version& version, const std::string& code) {
  if (!version.isPackage()) return !version.isReleasedAnew || code != "{" + version.channel() + "}";
  return packageDescriptions().contains(descriptionsFolder() + "/" + version.row() + "/proxy.xml");
}

// Moves the item into the folder. False when it is there already, or doesn't exist.
bool moveInto(const fs::path& folder, const fs::path& item) {
  const fs::path place = folder / item.filename();
  if (place == item || !fs::exists(item)) return false;
  fs::create_directories(folder);
  fs::remove_all(place);
  fs::rename(item, place);
  return true;
}

// Returns the code under which the version is installed. Empty when it isn't installed.
std::string installedCode(const host::Desktop& desktop, const Version& version) {
  const std::vector<std::string> codes = version.codes();
  const auto found = std::ranges::find_if(codes, [&](const std::string& code) {
    return !host::installedApplication(desktop, code).empty();
  });
  return found == codes.end() ? "" : *found;
}

}  // namespace

bool installByOthers(host::Desktop& desktop, const Version& version) {
  // Another build or release may be installed.
  host::removeInstalled(desktop, installedCode(desktop, version));
  if (version.installer == Installer::SETUP) return host::setup::install(requestFor(version)) == 0;
  // The application lies where the panel would install it, too, since only one of two releases can
  // be there.
  const std::string name = version.code + " " + version.number;
  const std::string application =
      host::applicationIn(host::productFolder("", name + " " + version.number), name);
  if (!host::writeApplication(application)) return false;
  const std::string code = version.codesOfFirstRelease().front();
  return desktop.state.installed.set(version.codesOfFirstRelease(), application) &&
         (version.isPackage() || desktop.state.extras.set(host::extrasOf(code), code));
}

bool removeByOthers(host::Desktop& desktop, const Version& version) {
  if (version.installer == Installer::SETUP) {
    return host::setup::uninstall(requestFor(version)) == 0;
  }
  return host::removeInstalled(desktop, installedCode(desktop, version)) == 0;
}

bool patchByOthers(host::Desktop& desktop, const Version& version) {
  const std::string code = installedCode(desktop, version);
  return !code.empty() && desktop.state.patched.set(code, "1");
}

bool throwAway(const std::string& application) {
  return moveInto(platform::root() + kTrash, application);
}

bool throwAwayFolder(const std::string& application) {
  return moveInto(platform::root() + kTrash, fs::path(application).parent_path());
}

bool moveFolder(const std::string& application) {
  return moveInto(platform::root() + kOtherFolder, fs::path(application).parent_path());
}

bool restoreFolder(const std::string& application) {
  const fs::path folder = fs::path(application).parent_path(), copy = folder.native() + " copy";
  // An application that was moved before is found only by its identity, which a copy doesn't have.
  if (folder.parent_path() == platform::root() + kOtherFolder) return false;
  fs::copy(folder, copy, fs::copy_options::recursive);
  fs::remove_all(folder);
  fs::rename(copy, folder);
  return true;
}

std::set<std::string> packageDescriptions() {
  std::set<std::string> paths;
  std::error_code error;  // the folder may not exist
  for (const auto& entry : fs::recursive_directory_iterator(descriptionsFolder(), error)) {
    paths.insert(entry.path());
  }
  return paths;
}

std::map<std::string, Application> installedApplications(const World& world,
                                                         const host::Desktop& desktop) {
  std::map<std::string, Application> applications;
  const std::string language = wantedLanguage(desktop);
  const char* session = nullptr;
  const bool isOpen = pimDbCreateSession(&session, DB_READ_ONLY) == PIMDB_SUCCESS;
  for (const Version& version : world.versions) {
    Application application;
    if (isOpen && version.installer == Installer::SETUP) {
      Version installed = version;
      for (const std::string& platform : version.platforms()) {
        installed.platform = platform;
        if (application.path.empty()) {
          application = applicationOfSetup(session, installed, language);
        }
      }
    }
    const bool isOfSetup = !application.path.empty();
    application.isThereTwice = isOfSetup && !installedCode(desktop, version).empty();
    for (const std::string& code : version.codes()) {
      if (!application.path.empty()) continue;
      application.path = host::installedApplication(desktop, code);
      const std::string best = version.languageFor(language);
      const std::string own = desktop.state.languages.get(code, best);
      application.isForeign =
          best.empty() || (world.heedsLanguages && best != kAllLanguages && own != best);
      if (!application.path.empty()) application.isRemovable = isRemovable(version, code);
    }
    if (!application.path.empty()) applications[version.row()] = application;
  }
  if (isOpen) pimDbCloseSession(session);
  // When an older program and the panel have installed two such versions for different platforms,
  // the row of the newer one stands for both.
  for (auto& [row, application] : applications) {
    application.isForeign |= std::ranges::any_of(applications, [&](const auto& other) {
      return isOlder(row, other.first) && sharePlace(world, row, other.first);
    });
  }
  return applications;
}

}  // namespace test
