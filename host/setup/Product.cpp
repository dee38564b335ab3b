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

// The database of installed products, open for writing. Where it belongs to a user, it is written
// with his rights. Changes that aren't committed are undone at the end.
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
  int findFolder(const Product& product, std::string& folder) const {
    const platform::FileEntry file(path);
    char* found = nullptr;
    const int result = pimDbGetProductInstallDir(session, product.code.c_str(),
                                                 product.version.c_str(), product.family, &found);
    if (result == PIMDB_SUCCESS) folder = found;
    return result;
  }

  // Finds the installed version that this one replaces: the same version, or another one with the
  // same first number, which it patches. PIMDB_NOT_FOUND when there is none.
  int findReplaced(const Product& product, std::string& version) const;

  // Records the product, and removes the versions that it replaces from the database.
  bool add(const Product& product, const std::string& folder, const std::string& language) const;

  bool remove(const Product& product) const {
    const platform::FileEntry file(path);
    return pimDbBeginTransaction(session, kTransaction) == PIMDB_SUCCESS &&
           pimDbDeleteProduct(session, product.code.c_str(), product.version.c_str(),
                              product.family) == PIMDB_SUCCESS;
  }
  bool commit() const {
    const platform::FileEntry file(path);
    return pimDbEndTransaction(session, kTransaction) == PIMDB_SUCCESS;
  }

 private:
  // Makes the database the user's own where it lies in his folder but belongs to root.
  void takeOver() const;
  std::vector<std::string> versionsInPlaceOf(const Product& product) const;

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

std::string firstNumberOf(const std::string& version) {
  return version.substr(0, version.find('.'));
}

int Database::findReplaced(const Product& product, std::string& version) const {
  const platform::FileEntry file(path);
  char* list = nullptr;
  const int result = pimDbGetProductInstalledVersions(session, product.code.c_str(), product.family,
                                                      nullptr, &list);
  if (result != PIMDB_SUCCESS) return result;
  std::vector<std::string> versions;
  StringUtils::SplitStrings(versions, list, ",");
  const auto found = std::ranges::find(versions, firstNumberOf(product.version), firstNumberOf);
  if (found == versions.end()) return PIMDB_NOT_FOUND;
  version = *found;
  return PIMDB_SUCCESS;
}

// Returns the other versions of the product that this one replaces. They include versions whose
// application is gone: it would seem to be there again when the new one lies in the same folder.
std::vector<std::string> Database::versionsInPlaceOf(const Product& product) const {
  std::vector<std::string> versions;
  ZVProdRefStruct** products = nullptr;
  int* count = nullptr;
  if (pimDbGetAllProducts(session, &products, &count) != PIMDB_SUCCESS) return versions;
  for (const ZVProdRefStruct* other : std::span(products, *count)) {
    const std::string version = other->productVersion;
    if (product.code == other->sapCode && product.family == other->processorFamily &&
        product.version != version && firstNumberOf(product.version) == firstNumberOf(version)) {
      versions.push_back(version);
    }
  }
  return versions;
}

bool Database::add(const Product& product, const std::string& folder,
                   const std::string& language) const {
  const platform::FileEntry file(path);
  const char* code = product.code.c_str();
  const char* version = product.version.c_str();
  const ZVProcessorFamily family = product.family;
  const std::pair<ProductMetaInfoKey, std::string> values[] = {
      {ProductMetaInfoKey::InstallLang, language},
      {ProductMetaInfoKey::Platform, product.platform},
      {ProductMetaInfoKey::BuildVersion, product.build},
      {ProductMetaInfoKey::AppLaunch,
       "[InstallDir]" + executableOf(applicationIn("", product.code))},
  };
  int failures = pimDbBeginTransaction(session, kTransaction);
  for (const std::string& replaced : versionsInPlaceOf(product)) {
    failures |= pimDbDeleteProduct(session, code, replaced.c_str(), family);
  }
  failures |= pimDbAddProduct(session, code, version, family, ZV_STATUS_INSTALLED);
  for (const auto& [key, value] : values) {
    failures |= pimDbAddProductMetaInfo(session, code, version, family, key, value.c_str(), false);
  }
  failures |= pimDbSetProductInstallDir(session, code, version, family, folder.c_str(), nullptr);
  return failures == 0 && commit();
}

Error install(const Database& database, const Product& product, const Request& request) {
  Product replaced = product;
  std::string folder;
  int result = database.findReplaced(product, replaced.version);
  if (result == PIMDB_SUCCESS) result = database.findFolder(replaced, folder);
  if (result == PIMDB_NOT_FOUND) {
    folder = productFolder(request.folder, product.code + " " + product.version);
  } else if (result != PIMDB_SUCCESS) {
    return explain(NOT_RECORDED);
  }
  if (isOfAnotherUser(folder)) return ACCESS_DENIED;
  const bool isNew = !FileUtils::PathExists(applicationIn(folder, product.code));
  if (!writeFiles(folder, product)) return explain(ACCESS_DENIED);
  if (database.add(product, folder, request.language)) return NO_ERROR;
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
  if (result == PIMDB_NOT_FOUND) return ALREADY_COMPLETE;
  if (isOfAnotherUser(folder)) return UNINSTALL_FAILED;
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
