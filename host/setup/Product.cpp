#include "host/setup/Product.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "host/Applications.h"
#include "host/Disk.h"
#include "host/Documents.h"
#include "pimdb/PimDbFunctions.h"
#include "platform/FileRights.h"
#include "platform/Folders.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

namespace host::setup {

namespace {

constexpr ZVProcessorFamily kFamily = ZV_PROCESSOR_64BIT;
constexpr char kTransaction[] = "Setup";

// As the plug-in explains them.
enum Error {
  NO_ERROR = 0,
  INSTALL_FAILED = 104,
  ALREADY_COMPLETE = 130,
  DISK_FULL = 133,
  UNINSTALL_FAILED = 135,
  ACCESS_DENIED = 140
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
        build(info.child("BuildVersion").text()) {}

  std::string code;
  std::string version;
  std::string platform;
  std::string build;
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

std::string databaseFolder() {
  return platform::localFolder(platform::LocalFolder::ApplicationSupport, true) + "/Velto/caps/";
}

// A user who has root's rights through this program could have somebody else's folder changed.
bool isOfAnotherUser(const std::string& folder) {
  const uid_t owner = platform::ownerAlong(folder);
  const uid_t user = platform::servedUserId();
  return platform::effectiveUserId() == 0 && owner != 0 && user != 0 && owner != user;
}

// The database of installed products, open for writing. Where it belongs to a user, he also decides
// what it says, so until it is closed all is done with his rights.
class Database {
 public:
  Database() { isOpen = pimDbCreateSession(&session, DB_READ_WRITE) == PIMDB_SUCCESS; }
  ~Database() {
    if (isOpen) pimDbCloseSession(session);
  }
  Database(const Database&) = delete;
  Database& operator=(const Database&) = delete;

  // PIMDB_NOT_FOUND for a product that isn't installed.
  int findFolder(const Product& product, std::string& folder) const {
    char* path = nullptr;
    const int result = pimDbGetProductInstallDir(session, product.code.c_str(),
                                                 product.version.c_str(), kFamily, &path);
    if (result == PIMDB_SUCCESS) folder = path;
    return result;
  }

  // The version whose place this one takes: itself, or another with the same first number, which
  // it patches. Empty when there is none.
  std::string replacedBy(const Product& product) const;

  bool add(const Product& product, const std::string& folder, const std::string& language) const;

  bool remove(const Product& product) const {
    return pimDbDeleteProduct(session, product.code.c_str(), product.version.c_str(), kFamily) ==
           PIMDB_SUCCESS;
  }

 private:
  const platform::FileRights rights{databaseFolder()};
  const char* session = nullptr;
  bool isOpen = false;
};

std::string firstNumberOf(const std::string& version) {
  return version.substr(0, version.find('.'));
}

std::string Database::replacedBy(const Product& product) const {
  char* list = nullptr;
  if (pimDbGetProductInstalledVersions(session, product.code.c_str(), kFamily, nullptr, &list) !=
          PIMDB_SUCCESS ||
      list == nullptr) {
    return "";
  }
  std::vector<std::string> versions;
  StringUtils::SplitStrings(versions, list, ",");
  const auto found = std::ranges::find(versions, firstNumberOf(product.version), firstNumberOf);
  return found == versions.end() ? "" : *found;
}

bool Database::add(const Product& product, const std::string& folder,
                   const std::string& language) const {
  const char* code = product.code.c_str();
  const char* version = product.version.c_str();
  const std::pair<ProductMetaInfoKey, std::string> values[] = {
      {ProductMetaInfoKey::InstallLang, language},
      {ProductMetaInfoKey::Platform, product.platform},
      {ProductMetaInfoKey::BuildVersion, product.build},
      {ProductMetaInfoKey::AppLaunch,
       "[InstallDir]" + executableOf(applicationIn("", product.code))},
  };
  int failures = pimDbBeginTransaction(session, kTransaction);
  failures |= pimDbAddProduct(session, code, version, kFamily, ZV_STATUS_INSTALLED);
  for (const auto& [key, value] : values) {
    failures |= pimDbAddProductMetaInfo(session, code, version, kFamily, key, value.c_str(), false);
  }
  failures |= pimDbSetProductInstallDir(session, code, version, kFamily, folder.c_str(), nullptr);
  return failures == 0 && pimDbEndTransaction(session, kTransaction) == PIMDB_SUCCESS;
}

Error install(const Database& database, const Product& product, const Request& request) {
  Product replaced = product;
  replaced.version = database.replacedBy(product);
  std::string installed;
  database.findFolder(replaced, installed);
  const std::string folder =
      !installed.empty() ? installed
                         : productFolder(request.folder, product.code + " " + product.version);
  const std::string application = applicationIn(folder, product.code);
  if (!writeApplication(application)) return explain(ACCESS_DENIED);
  if (!installed.empty() && replaced.version != product.version) database.remove(replaced);
  if (database.add(product, folder, request.language)) return NO_ERROR;
  if (installed.empty()) removeApplication(application);
  return explain(INSTALL_FAILED);
}

}  // namespace

std::string driverInfo(const std::string& request, const std::string& path) {
  return textAt(request, "/ZVSetupMsg/MsgData/DeployInfo/DriverInfo/" + path);
}

int install(const std::string& text) {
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
  if (result != PIMDB_SUCCESS || !database.remove(product)) return explain(UNINSTALL_FAILED);
  return removeApplication(applicationIn(folder, product.code)) ? NO_ERROR : UNINSTALL_FAILED;
}

}  // namespace host::setup
