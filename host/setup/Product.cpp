#include "host/setup/Product.h"

#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <span>
#include <utility>
#include <vector>

#include "dbcore/Connection.h"
#include "host/Applications.h"
#include "host/Disk.h"
#include "host/Documents.h"
#include "pimdb/PimDbFunctions.h"
#include "platform/FileContent.h"
#include "platform/FileRights.h"
#include "platform/Folders.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

namespace host::setup {

namespace fs = std::filesystem;

using YELMUtils::FileUtils;

namespace {

constexpr char kTransaction[] = "Setup";

// The numbers of errors that the plug-in explains to the user.
enum Error {
  NO_ERROR = 0,
  ALREADY_COMPLETE = 130,
  DISK_FULL = 133,
  UNINSTALL_FAILED = 135,
  ACCESS_DENIED = 140,
  FOLDER_STAYS = 149,
  NOT_RECORDED = 160,  // the database can't be read or written
};

// When the disk is full, that is the cause, whatever the error looks like.
Error explain(Error error) {
  return fullDisk(platform::root()).empty() ? error : DISK_FULL;
}

struct Product {
  explicit Product(YELMUtils::XmlNode info)
      : code(info.child("SAPCode").text()),
        version(info.child("CodexVersion").text()),
        platform(info.child("Platform").text()),
        build(info.child("BuildVersion").text()),
        family(platform.ends_with("64") ? ZV_PROCESSOR_64BIT : ZV_PROCESSOR_32BIT) {}

  std::string code;
  std::string version;
  std::string platform;
  std::string build;
  ZVProcessorFamily family;
};

// What to install or remove.
struct Request {
  explicit Request(const std::string& text)
      : folder(driverInfo(text, "RequestInfo/InstallDir")),
        language(driverInfo(text, "RequestInfo/InstallLanguage")) {
    YELMUtils::XMLParser document;
    document.initWithXMLString(text);
    const YELMUtils::XmlNode info = YELMUtils::XmlNode(document).descendant("ProductInfo");
    for (const auto needed : info.items("Dependencies", "Dependency")) {
      products.emplace_back(needed);
    }
    products.emplace_back(info);
  }

  const std::string folder;  // chosen by the user, or empty
  const std::string language;
  // The requested product is the last one, after those that it needs.
  std::vector<Product> products;
};

std::string databaseFile() {
  return platform::localFolder(platform::LocalFolder::ApplicationSupport, true) +
         "/Velto/caps/zvpim.db";
}

// Whether root would work for a user in somebody else's folder. A user must not have other users'
// folders changed because this program has root's rights.
bool isOfAnotherUser(const std::string& folder) {
  const uid_t owner = platform::ownerAlong(folder);
  const uid_t user = platform::servedUserId();
  return platform::effectiveUserId() == 0 && owner != 0 && user != 0 && owner != user;
}

// Returns the rights for work in the product's folder. The folder's path may come from the
// database, whose owner can write any path there. So root's rights are used only in his own
// folders, in those of the user who has asked for the work, and in root's folders with a name that
// this program gives. Everywhere else the database's owner has to have the rights himself.
platform::FileRights rightsIn(const std::string& folder, const Product& product) {
  const uid_t author = platform::ownerAlong(databaseFile());
  const uid_t owner = platform::ownerAlong(folder);
  const std::string ownName = fs::path(productFolder("", product.code + " ")).filename();
  const bool isTrusted = owner == 0 ? fs::path(folder).filename().native().starts_with(ownName)
                                    : owner == author || owner == platform::servedUserId();
  return platform::FileRights(isTrusted ? platform::User() : platform::userOf(author));
}

bool writeFiles(const std::string& folder, const Product& product) {
  const platform::FileRights rights = rightsIn(folder, product);
  return writeApplication(applicationIn(folder, product.code));
}

bool removeFiles(const std::string& folder, const Product& product) {
  const platform::FileRights rights = rightsIn(folder, product);
  return removeApplication(applicationIn(folder, product.code));
}

// Moves the application. True also when there is none.
bool moveApplication(const std::string& from, const std::string& to, const Product& product) {
  const platform::FileRights rights = rightsIn(fs::path(from).parent_path(), product);
  return !FileUtils::PathExists(from) || FileUtils::RenamePathToPath(from, to);
}

// Returns a free path beside the application. Removes what earlier removals have left there, as far
// as that is possible.
std::string placeBeside(const std::string& application, const Product& product) {
  const platform::FileRights rights = rightsIn(fs::path(application).parent_path(), product);
  const std::string removed = application + ".removed";
  std::string place = removed;
  for (int i = 2; !removeApplication(place); ++i) place = removed + std::to_string(i);
  return place;
}

StringUtils::PackageVersion numbersOf(const std::string& version) {
  StringUtils::PackageVersion numbers{};
  StringUtils::GetPackageVersionFromPackageVersionString(version, numbers);
  return numbers;
}

bool isLower(const std::string& a, const std::string& b) {
  return StringUtils::ComparePackageVersion(numbersOf(a), numbersOf(b)) < 0;
}

// What a version finds in its place: of all versions of a product with the same first number, only
// one is there at a time.
struct Place {
  // The recorded versions. They include those whose application is gone: it would seem to be there
  // again when the new one lies in the same folder.
  std::vector<std::string> versions;
  std::string folder;  // of the installed version; empty when none is installed
  std::string base;    // the installed version that the new one patches; empty for none
};

// The database of installed products, open for writing. Where it belongs to a user, it is written
// with his rights. Changes that aren't committed are undone at the end.
//
// A patch lies in the folder of the version that it patches. Each of the two has a record, which
// names the other one.
class Database {
 public:
  Database() {
    takeOver();
    const platform::FileEntry file(path);
    pimDbCreateSession(&session, DB_READ_WRITE);  // when this fails, so do all other functions
  }
  ~Database() {
    const platform::FileEntry file(path);
    pimDbCloseSession(session);
  }
  Database(const Database&) = delete;
  Database& operator=(const Database&) = delete;

  // Finds the folder in which the product is installed. PIMDB_NOT_FOUND when it isn't installed.
  int findFolder(const Product& product, std::string& folder) const;
  // Finds out what is in the product's place. PIMDB_NOT_FOUND when nothing is recorded.
  int findPlace(const Product& product, Place& place) const;
  // Whether a patch of the installed version is installed in its place.
  bool isPatched(const Product& product) const;

  // Records the product as installed in the folder, in place of what was there.
  bool add(const Product& product, const std::string& folder, const std::string& language,
           const Place& place) const;
  // Records the product as not yet installed in the folder.
  bool announce(const Product& product, const std::string& folder,
                const std::string& language) const;
  // Removes the product from the database, with the version that it patches.
  bool remove(const Product& product) const {
    const platform::FileEntry file(path);
    return pimDbBeginTransaction(session, kTransaction) == PIMDB_SUCCESS &&
           pimDbDeleteTopLevelProduct(session, product.code.c_str(), product.version.c_str(),
                                      product.family) == PIMDB_SUCCESS;
  }
  bool commit() const {
    const platform::FileEntry file(path);
    return pimDbEndTransaction(session, kTransaction) == PIMDB_SUCCESS;
  }

 private:
  // Makes the database the user's own where it lies in his folder but belongs to root.
  void takeOver() const;
  // Returns a part of what is recorded about the product, or an empty text.
  std::string metaInfo(const Product& product, ProductMetaInfoKey key) const;
  // These return 0 when all is written.
  int write(const Product& product, ZVInstallStatus status, const std::string& folder,
            const std::string& language) const;
  int setMetaInfo(const Product& product, const std::string& version, ProductMetaInfoKey key,
                  const std::string& value) const;
  // Records where the version's application lies, so that the panel notices when the user moves it
  // into the Trash.
  int setLocation(const Product& product, const std::string& version,
                  const std::string& folder) const;

  const std::string path = databaseFile();
  const char* session = nullptr;
};

// An older version of this program has left such databases, and the user can't write them. He gets
// a copy, which is made with his own rights, since he may have given the database's name to any
// file of root's.
void Database::takeOver() const {
  struct stat attributes;
  if (::lstat(path.c_str(), &attributes) != 0 || attributes.st_uid != 0) return;
  const platform::User user = platform::userOf(platform::ownerAlong(path));
  if (user.id == 0) return;
  const platform::FileRights rights(user);
  const auto copyDatabase = [this](int, const std::string& copy) {
    dbcore::Connection older;
    const int result = older.open(path, dbcore::kOpenReadOnly, 0);
    return result == 0 ? older.copyTo(copy) : result;
  };
  [[maybe_unused]] const int ignored =
      platform::replaceFileWith(path, {0644, platform::Mask::Ignored}, copyDatabase);
}

int Database::findFolder(const Product& product, std::string& folder) const {
  const platform::FileEntry file(path);
  const char* code = product.code.c_str();
  const char* version = product.version.c_str();
  ZVInstallStatus status = ZV_STATUS_NOT_INSTALLED;
  int result = pimDbGetProductInstallStatus(session, code, version, product.family, &status);
  if (result != PIMDB_SUCCESS) return result;
  if (status != ZV_STATUS_INSTALLED) return PIMDB_NOT_FOUND;
  char* found = nullptr;
  result = pimDbGetProductInstallDir(session, code, version, product.family, &found);
  if (result == PIMDB_SUCCESS) folder = found;
  return result;
}

int Database::findPlace(const Product& product, Place& place) const {
  const platform::FileEntry file(path);
  ZVProdRefStruct** products = nullptr;
  int* count = nullptr;
  int result = pimDbGetAllProducts(session, &products, &count);
  if (result != PIMDB_SUCCESS) return result;
  for (const ZVProdRefStruct* other : std::span(products, *count)) {
    if (product.code == other->sapCode && product.family == other->processorFamily &&
        numbersOf(product.version).major == numbersOf(other->productVersion).major) {
      place.versions.emplace_back(other->productVersion);
    }
  }
  std::ranges::sort(place.versions, isLower);
  Product other = product;
  for (const std::string& version : place.versions) {
    other.version = version;
    result = findFolder(other, place.folder);
    if (result == PIMDB_NOT_FOUND) continue;
    if (result != PIMDB_SUCCESS) return result;
    const bool isBase = metaInfo(other, ProductMetaInfoKey::BaseVersion).empty();
    if (isBase && place.base.empty() && isLower(version, product.version)) place.base = version;
  }
  return PIMDB_SUCCESS;
}

bool Database::isPatched(const Product& product) const {
  Product latest = product;
  latest.version = metaInfo(product, ProductMetaInfoKey::LatestInstalledVersion);
  std::string folder;
  return latest.version != product.version && findFolder(latest, folder) == PIMDB_SUCCESS;
}

std::string Database::metaInfo(const Product& product, ProductMetaInfoKey key) const {
  const platform::FileEntry file(path);
  char* value = nullptr;
  pimDbGetProductMetaInfo(session, product.code.c_str(), product.version.c_str(), product.family,
                          key, &value);
  return value != nullptr ? value : "";
}

int Database::setMetaInfo(const Product& product, const std::string& version,
                          ProductMetaInfoKey key, const std::string& value) const {
  return pimDbAddProductMetaInfo(session, product.code.c_str(), version.c_str(), product.family,
                                 key, value.c_str(), false);
}

int Database::setLocation(const Product& product, const std::string& version,
                          const std::string& folder) const {
  const std::string executable = executableOf(applicationIn(folder, product.code));
  return pimDbSetProductInstallDir(session, product.code.c_str(), version.c_str(), product.family,
                                   folder.c_str(), executable.c_str());
}

int Database::write(const Product& product, ZVInstallStatus status, const std::string& folder,
                    const std::string& language) const {
  const std::pair<ProductMetaInfoKey, std::string> values[] = {
      {ProductMetaInfoKey::InstallLang, language},
      {ProductMetaInfoKey::Platform, product.platform},
      {ProductMetaInfoKey::BuildVersion, product.build},
      {ProductMetaInfoKey::AppLaunch,
       "[InstallDir]" + executableOf(applicationIn("", product.code))},
  };
  int failures = pimDbAddProduct(session, product.code.c_str(), product.version.c_str(),
                                 product.family, status);
  for (const auto& [key, value] : values) {
    failures |= setMetaInfo(product, product.version, key, value);
  }
  return failures | setLocation(product, product.version, folder);
}

bool Database::add(const Product& product, const std::string& folder, const std::string& language,
                   const Place& place) const {
  const platform::FileEntry file(path);
  int failures = pimDbBeginTransaction(session, kTransaction);
  for (const std::string& version : place.versions) {
    if (version == place.base) continue;
    failures |= pimDbDeleteProduct(session, product.code.c_str(), version.c_str(), product.family);
  }
  failures |= write(product, ZV_STATUS_INSTALLED, folder, language);
  if (!place.base.empty()) {
    failures |= setMetaInfo(product, product.version, ProductMetaInfoKey::BaseVersion, place.base);
    failures |= setLocation(product, place.base, folder);  // the patch has replaced the application
  }
  failures |= setMetaInfo(product, place.base.empty() ? product.version : place.base,
                          ProductMetaInfoKey::LatestInstalledVersion, product.version);
  return failures == 0 && commit();
}

bool Database::announce(const Product& product, const std::string& folder,
                        const std::string& language) const {
  const platform::FileEntry file(path);
  return (pimDbBeginTransaction(session, kTransaction) |
          write(product, ZV_STATUS_NOT_INSTALLED, folder, language)) == 0 &&
         commit();
}

std::string folderFor(const Product& product, const Request& request, const Place& place) {
  return place.folder.empty() ? productFolder(request.folder, product.code + " " + product.version)
                              : place.folder;
}

Error install(const Database& database, const Product& product, const Request& request) {
  Place place;
  const int result = database.findPlace(product, place);
  if (result != PIMDB_SUCCESS && result != PIMDB_NOT_FOUND) return explain(NOT_RECORDED);
  const std::string folder = folderFor(product, request, place);
  if (isOfAnotherUser(folder)) return ACCESS_DENIED;
  const bool isNew = !FileUtils::PathExists(applicationIn(folder, product.code));
  if (!writeFiles(folder, product)) return explain(ACCESS_DENIED);
  if (database.add(product, folder, request.language, place)) return NO_ERROR;
  if (isNew) removeFiles(folder, product);
  return explain(NOT_RECORDED);
}

// Has all users able to read what root installs, whatever root's own mask is.
class MaskForAll {
 public:
  MaskForAll() : previous(::umask(022)) {
    if (platform::effectiveUserId() != 0) ::umask(previous);
  }
  ~MaskForAll() { ::umask(previous); }

 private:
  const mode_t previous;
};

}  // namespace

std::string driverInfo(const std::string& request, const std::string& path) {
  return textAt(request, "/ZVSetupMsg/MsgData/DeployInfo/DriverInfo/" + path);
}

bool announce(const std::string& text) {
  const Request request(text);
  const Product& product = request.products.back();
  const Database database;
  std::string folder;
  if (database.findFolder(product, folder) != PIMDB_NOT_FOUND) return false;
  Place place;
  database.findPlace(product, place);
  folder = folderFor(product, request, place);
  return platform::createFolder(folder) == 0 &&
         database.announce(product, folder, request.language);
}

int install(const std::string& text) {
  const MaskForAll mask;
  const Request request(text);
  if (isOfAnotherUser(platform::root()) || isOfAnotherUser(request.folder)) return ACCESS_DENIED;
  const Database database;
  Error error = NO_ERROR;
  for (const Product& product : request.products) {
    if (error == NO_ERROR) error = install(database, product, request);
  }
  return error;
}

int uninstall(const std::string& text) {
  if (isOfAnotherUser(platform::root())) return UNINSTALL_FAILED;
  const Product product = Request(text).products.back();
  const Database database;
  std::string folder;
  const int result = database.findFolder(product, folder);
  if (result == PIMDB_NOT_FOUND) {
    // An application in the Trash would seem to be installed again once the Trash is emptied.
    if (database.remove(product)) database.commit();
    return ALREADY_COMPLETE;
  }
  if (isOfAnotherUser(folder)) return UNINSTALL_FAILED;
  if (result == PIMDB_SUCCESS && database.isPatched(product)) return UNINSTALL_FAILED;
  if (result != PIMDB_SUCCESS || !database.remove(product)) return explain(NOT_RECORDED);

  // The application is only moved until the database has forgotten it, so that it can be moved
  // back.
  const std::string place = applicationIn(folder, product.code);
  const std::string aside = placeBeside(place, product);
  if (!moveApplication(place, aside, product)) return explain(UNINSTALL_FAILED);
  if (!database.commit()) {
    moveApplication(aside, place, product);
    return explain(NOT_RECORDED);
  }
  const platform::FileRights rights = rightsIn(folder, product);
  return removeApplication(aside) ? NO_ERROR : FOLDER_STAYS;
}

}  // namespace host::setup
