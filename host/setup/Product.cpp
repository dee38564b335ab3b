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

// As the plug-in explains them.
enum Error {
  NO_ERROR = 0,
  ALREADY_COMPLETE = 130,
  DISK_FULL = 133,
  UNINSTALL_FAILED = 135,
  ACCESS_DENIED = 140,
  FOLDER_STAYS = 149,
  NOT_RECORDED = 160,  // the database can't be read or written
};

// Nothing can be written to a full disk, whatever else may be wrong.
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
  std::vector<Product> products;  // the last one, and before it those that it needs
};

std::string databaseFile() {
  return platform::localFolder(platform::LocalFolder::ApplicationSupport, true) +
         "/Velto/caps/zvpim.db";
}

// A user who has root's rights through this program could have somebody else's folder changed.
bool isOfAnotherUser(const std::string& folder) {
  const uid_t owner = platform::ownerAlong(folder);
  const uid_t user = platform::servedUserId();
  return platform::effectiveUserId() == 0 && owner != 0 && user != 0 && owner != user;
}

// Whoever owns the database may have named any folder there. Only in his own, in those of the user
// who asks, and in such as this program makes, more is done than he could do himself.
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

// True also when there is none.
bool moveApplication(const std::string& from, const std::string& to, const Product& product) {
  const platform::FileRights rights = rightsIn(fs::path(from).parent_path(), product);
  return !FileUtils::PathExists(from) || FileUtils::RenamePathToPath(from, to);
}

// A free place beside the application. What an earlier removal has left goes, unless it can't.
std::string placeBeside(const std::string& application, const Product& product) {
  const platform::FileRights rights = rightsIn(fs::path(application).parent_path(), product);
  const std::string removed = application + ".removed";
  std::string place = removed;
  for (int i = 2; !removeApplication(place); ++i) place = removed + std::to_string(i);
  return place;
}

// The database of installed products, open for writing. Where it belongs to a user, it is written
// with his rights. What isn't committed is undone.
class Database {
 public:
  Database() {
    takeOver();
    const platform::FileEntry file(path);
    pimDbCreateSession(&session, DB_READ_WRITE);  // without a session all others fail
  }
  ~Database() {
    const platform::FileEntry file(path);
    pimDbCloseSession(session);
  }
  Database(const Database&) = delete;
  Database& operator=(const Database&) = delete;

  // PIMDB_NOT_FOUND for a product that isn't installed.
  int findFolder(const Product& product, std::string& folder) const {
    const platform::FileEntry file(path);
    char* found = nullptr;
    const int result = pimDbGetProductInstallDir(session, product.code.c_str(),
                                                 product.version.c_str(), product.family, &found);
    if (result == PIMDB_SUCCESS) folder = found;
    return result;
  }

  // The version whose place this one takes: itself, or another with the same first number, which
  // it patches. PIMDB_NOT_FOUND when there is none.
  int findReplaced(const Product& product, std::string& version) const;

  // Records the product, in the place of the version that it replaces.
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
  void takeOver() const;
  std::vector<std::string> versionsInPlaceOf(const Product& product) const;

  const std::string path = databaseFile();
  const char* session = nullptr;
};

// An older version of this program has left it to root in a user's folder too, who couldn't write
// it. He gets a copy, made with his own rights: he may have given that name to any file of root's.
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

// Those that are gone count too: in the same folder they would be there again.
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

// Root installs for all users, whatever its mask is.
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

  // Until the database has forgotten it, the application only stands aside.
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
