#include "stores/InstalledLocation.h"

#include <algorithm>
#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/FileContent.h"
#include "stores/MdbFunctions.h"
#include "stores/NativeProductProbe.h"
#include "stores/PcdFunctions.h"
#include "stores/PdbFunctions.h"
#include "stores/StoreFiles.h"
#include "stores/StoreSession.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

using namespace velto::ProductsPanel;

namespace {

namespace LocationState {
enum { NOT_INSTALLED = 0, IN_PLACE = 1, MOVED = 2, LOST = 3 };
}

struct Location {
  int state;
  std::string folder;         // empty when there is none to hand out
  std::string configuration;  // where a moved payload has this file now, if that is known
};

constexpr int kInstalled = 2;  // what the payload store says
constexpr int kSecondFolderDomain = 5;
constexpr int kProductDomain = 1;  // of the domain-data store

constexpr char kInstallDir[] = "INSTALLDIR";
constexpr char kInstallDirToken[] = "[INSTALLDIR]";
constexpr char kConfigurationPath[] = "QUBConfigPath";

// --- Other stores ---

using Session = std::unique_ptr<StoreSession, decltype(&closeSession)>;

// Opens another store. Null when it doesn't exist or can't be read.
template <typename Mode>
Session open(int (*openNoCreate)(StoreSession**, Mode), std::type_identity_t<Mode> mode) {
  StoreSession* session = nullptr;
  openNoCreate(&session, mode);
  return {session, &closeSession};
}

std::string mediaData(const char* payloadID, const char* key, int openFlags) {
  const Session media = open(mdbOpenSessionNoCreate, openFlags);
  const char* value = nullptr;
  const int result = mdbGetPayloadData(media.get(), payloadID, 0, key, &value);
  return result == StoreResult::OK ? value : "";
}

std::optional<std::string> productData(const Session& domainData, const char* product,
                                       const char* key) {
  const char* value = nullptr;
  const int result = pcdGetDomainData(domainData.get(), kProductDomain, product, key, &value);
  return result == StoreResult::OK ? std::optional<std::string>(value) : std::nullopt;
}

// --- Where a payload is ---

int readInstallDir(StoreSession* session, const char* payloadID, const char** folder) {
  const int result = pdbGetPayloadData(session, payloadID, 0, kInstallDir, folder);
  if (result != StoreResult::NOT_FOUND) return result;
  return pdbGetPayloadData(session, payloadID, kSecondFolderDomain, kInstallDir, folder);
}

// Reads a text about the payload into `value`, which stays as it is when there is none.
int readData(StoreSession* session, const char* payloadID, const char* key, std::string& value) {
  const char* text = nullptr;
  const int result = pdbGetPayloadData(session, payloadID, 0, key, &text);
  if (result == StoreResult::OK) value = text;
  return result;
}

// Returns the folder for which "[INSTALLDIR]" must stand, if the template is to describe the path.
// Empty when there is none.
std::string installDirOf(std::string pathTemplate, std::string path) {
  EliminateMatchingPathComponentsFromEnd(pathTemplate, path, kInstallDirToken);
  return pathTemplate == kInstallDirToken ? path : std::string();
}

// Finds a payload that has moved its configuration file. Such payloads record the new path in the
// domain-data store. Returns false when that doesn't lead to the install folder.
bool followConfiguration(const char* payloadID, const std::string& recorded, Location& location) {
  const Session domainData = open(pcdOpenSessionNoCreate, false);
  const std::string path = productData(domainData, payloadID, kConfigurationPath).value_or("");
  if (path.empty() || path == recorded || !capsiFileExists(path)) return false;

  location.folder =
      installDirOf(mediaData(payloadID, kConfigurationPath, dbcore::kOpenOrCreate), path);
  if (location.folder.empty()) return false;
  location.state = LocationState::MOVED;
  location.configuration = path;
  return true;
}

// Finds the payload's key folder by its alias record, even if it was moved or renamed. `inside` is
// the configuration file's path below the install folder; that file must have moved along.
int followKeyFolder(StoreSession* session, const char* payloadID, const std::string& recorded,
                    const std::string& inside, Location& location) {
  std::string keyFolder, alias, path, folder, configuration;
  int result = readData(session, payloadID, "KeyFolder", keyFolder);
  if (keyFolder.empty()) return result == StoreResult::NOT_FOUND ? StoreResult::OK : result;

  result = readData(session, payloadID, "KeyFolderAlias", alias);
  if (result == StoreResult::NOT_FOUND) location.state = LocationState::LOST;
  if (result != StoreResult::OK) return result;

  if (pdbiGetAliasDataStringToPath(alias, path) && path.find("/.Trash/") == std::string::npos) {
    folder = installDirOf(keyFolder, path);
  }
  if (!inside.empty()) capsiPathAppend(folder, inside, configuration);
  const bool isLost =
      (folder.empty() && !alias.empty()) || (!inside.empty() && !capsiFileExists(configuration));
  if (isLost) {
    location.state = LocationState::LOST;
  } else if (folder != recorded) {
    location = {LocationState::MOVED, folder, configuration};
  }
  return result;
}

int locate(StoreSession* session, const char* payloadID, const std::string& recorded,
           Location& location) {
  std::string configuration, inside;
  const int result = readData(session, payloadID, kConfigurationPath, configuration);
  if (result != StoreResult::OK && result != StoreResult::NOT_FOUND) return result;

  if (configuration.starts_with(recorded)) inside = configuration.substr(recorded.size());
  if (capsiFileExists(configuration)) {
    if (!inside.empty()) return StoreResult::OK;
  } else if (!configuration.empty()) {
    location.state = LocationState::LOST;
    if (followConfiguration(payloadID, configuration, location)) return StoreResult::OK;
  }
  return followKeyFolder(session, payloadID, recorded, inside, location);
}

int record(StoreSession* session, const char* payloadID, const std::string& recorded,
           const Location& location) {
  return whileLocked(session, [&] {
    // The payload may have been installed again since it was looked for.
    const char* folder = nullptr;
    int result = readInstallDir(session, payloadID, &folder);
    if (result == StoreResult::OK && folder != recorded) result = StoreResult::BUSY;
    if (result != StoreResult::OK) return result;
    result = pdbSetPayloadData(session, payloadID, 0, kInstallDir, location.folder.c_str());
    if (result != StoreResult::OK || location.configuration.empty()) return result;
    return pdbSetPayloadData(session, payloadID, 0, kConfigurationPath,
                             location.configuration.c_str());
  });
}

// --- How a payload is launched ---

// What identifies an application whose launch path isn't recorded.
enum { IDENTIFIER, VERSION, EXTENSION, MSI_CODE };
constexpr const char* kIdentityKeys[] = {"BundleIdentifier", "BundleVersion", "BundleExtension",
                                         "MSIProductCode"};
using Identity = std::array<std::string, std::size(kIdentityKeys)>;

// The text between the first start and the end after it, cut out of a document's source.
std::string ExtractTextBetween(const std::string& source, const std::string& start,
                               const std::string& end) {
  const std::size_t found = source.find(start);
  if (found == std::string::npos) return {};
  const std::size_t begin = found + start.size(), last = source.find(end, begin);
  if (last == std::string::npos) return {};
  return YELMUtils::unescapeXml(source.substr(begin, last - begin));
}

std::string ReplaceAllIgnoreCase(const std::string& text, const std::string& what,
                                 const std::string& with) {
  const std::string lowerText = StringUtils::ToLower(text), wanted = StringUtils::ToLower(what);
  std::string replaced;
  std::size_t begin = 0, found;
  while ((found = lowerText.find(wanted, begin)) != std::string::npos) {
    replaced.append(text, begin, found - begin).append(with);
    begin = found + wanted.size();
  }
  return replaced.append(text, begin);
}

// Returns the launch path that the product's medium has given.
std::string recordedLaunchPath(const char* payloadID) {
  const Session payloads = open(pdbOpenSessionNoCreate, dbcore::kOpenReadOnly);
  int state;
  const char* folder = nullptr;
  pdbGetInstalledPayloadState(payloads.get(), payloadID, &state, &folder);
  if (folder == nullptr) return {};
  const std::string path = ExtractTextBetween(
      mediaData(payloadID, "PayloadInfo", dbcore::kOpenReadOnly), "<AppLaunch path=\"", "\"");
  return ReplaceAllIgnoreCase(path, kInstallDirToken, folder);
}

Identity identityFromDomainData(const char* payloadID) {
  Identity identity;
  const Session domainData = open(pcdOpenSessionNoCreate, true);
  // Some entries stand under the product's code instead.
  const std::optional<std::string> code = productData(domainData, payloadID, "QuenvoCode");
  for (std::size_t i = 0; i < identity.size(); ++i) {
    std::optional<std::string> value = productData(domainData, payloadID, kIdentityKeys[i]);
    if (!value && code) value = productData(domainData, code->c_str(), kIdentityKeys[i]);
    identity[i] = value.value_or("");
  }
  return identity;
}

// Reads the identity from the first product description whose path contains the payload's id.
Identity identityFromDescription(const std::string& payloadID) {
  Identity identity;
  std::string folder, text;
  std::vector<std::string> paths;
  if (capsiDbPath(folder)) capsiFolderGetFiles(folder + "/PCF", paths);
  const auto path = std::find_if(paths.begin(), paths.end(), [&](const std::string& candidate) {
    return candidate.find(payloadID) != std::string::npos;
  });
  if (path != paths.end()) platform::readFile(*path, text);
  for (std::size_t i = 0; i < identity.size(); ++i) {
    identity[i] =
        ExtractTextBetween(text, std::string("<Data key=\"") + kIdentityKeys[i] + "\">", "<");
  }
  return identity;
}

Identity identityOf(const std::string& payloadID) {
  Identity identity = identityFromDomainData(payloadID.c_str());
  if (identity[MSI_CODE].empty() || identity[IDENTIFIER].empty()) {
    identity = identityFromDescription(payloadID);
  }
  if (identity[IDENTIFIER].empty()) {
    std::vector<std::string> parts;
    StringUtils::SplitStrings(parts, payloadID, ",");
    for (std::size_t i = 0; i < parts.size() && i <= EXTENSION; ++i) identity[i] = parts[i];
  }
  return identity;
}

// The program in the bundle, or the bundle when there is none of the expected name.
std::string programOf(const std::string& bundle) {
  std::map<std::string, std::string> info;
  nrGetApplicationInfo(bundle.c_str(), &info);
  std::string name = info["CFBundleExecutable"];
  if (name.empty()) {
    capsiPathBasename(bundle, name);
    name = ReplaceAllIgnoreCase(name, ".app", "");
  }
  const std::string program = bundle + "/Contents/MacOS/" + name;
  return capsiFileExists(program) ? program : bundle;
}

std::string foundLaunchPath(const char* payloadID) {
  const Identity identity = identityOf(payloadID);
  NativeProductInfo product{};
  product.bundleIdentifier = identity[IDENTIFIER].c_str();
  product.version = identity[VERSION].c_str();
  product.documentExtension = identity[EXTENSION].c_str();
  nrGetNative_InstallState(&product);
  return product.isInstalled ? programOf(product.bundlePath) : std::string();
}

}  // namespace

int pdbGetInstalledPayloadState(StoreSession* session, const char* payloadID, int* state,
                                const char** folder) {
  if (isAnyMissing(session, payloadID, state, folder)) return StoreResult::INVALID_ARGUMENT;
  *state = LocationState::NOT_INSTALLED;
  int installState = 0;
  const int result = pdbGetInstallState(session, payloadID, &installState);
  if (result != StoreResult::OK || installState != kInstalled) return result;
  return pdbGetSetInstalledPayloadState(session, payloadID, state, folder, false);
}

int pdbGetSetInstalledPayloadState(StoreSession* session, const char* payloadID, int* state,
                                   const char** folder, bool update) {
  if (isAnyMissing(session, payloadID, state, folder)) return StoreResult::INVALID_ARGUMENT;
  *state = LocationState::NOT_INSTALLED;
  *folder = nullptr;
  return withoutExceptions([&] {
    const char* recorded = nullptr;
    int result = readInstallDir(session, payloadID, &recorded);
    if (result != StoreResult::OK || *recorded == '\0') return result;

    Location location{LocationState::IN_PLACE, recorded, ""};
    result = locate(session, payloadID, recorded, location);
    *state = location.state;
    if (location.folder.empty()) return result;
    if (update && location.state == LocationState::MOVED) {
      result = record(session, payloadID, recorded, location);
    }
    *folder = session->store.copyText(location.folder);
    return result;
  });
}

int pdbGetAppLaunchPath(const char* payloadID, char* buffer, unsigned* size) {
  if (isAnyMissing(payloadID, size)) return StoreResult::INVALID_ARGUMENT;
  return withoutExceptions([&] {
    std::string path = recordedLaunchPath(payloadID);
    if (path.empty()) path = foundLaunchPath(payloadID);
    if (path.empty()) return StoreResult::NOT_FOUND;
    if (buffer && *size > 0) buffer[path.copy(buffer, *size - 1)] = '\0';
    *size = static_cast<unsigned>(path.size());
    return StoreResult::OK;
  });
}
