#include "host/setup/Product.h"

#include <filesystem>

#include "host/Documents.h"
#include "pimdb/PimDbFunctions.h"
#include "platform/FileContent.h"
#include "platform/Folders.h"
#include "yelmutils/StringUtils.h"

namespace host::setup {

namespace fs = std::filesystem;

namespace {

constexpr ZVProcessorFamily kFamily = ZV_PROCESSOR_64BIT;
constexpr char kTransaction[] = "Setup";

// As the plug-in explains them.
enum Error { NO_ERROR = 0, INSTALL_FAILED = 104, UNINSTALL_FAILED = 135, ACCESS_DENIED = 140 };

// The name of one file, whatever the request says.
std::string fileName(const std::string& text) {
  return StringUtils::StringFindAndReplace(text, "/", "_");
}

struct Product {
  explicit Product(const std::string& request)
      : code(driverInfo(request, "ProductInfo/SAPCode")),
        version(driverInfo(request, "ProductInfo/CodexVersion")) {}

  // In the product's folder.
  std::string executable() const {
    return "/" + fileName(code) + ".app/Contents/MacOS/" + fileName(code);
  }

  const std::string code;
  const std::string version;
};

// The database of installed products, open for writing.
class Database {
 public:
  Database() { isOpen = pimDbCreateSession(&session, DB_READ_WRITE) == PIMDB_SUCCESS; }
  ~Database() {
    if (isOpen) pimDbCloseSession(session);
  }
  Database(const Database&) = delete;
  Database& operator=(const Database&) = delete;

  // Empty for a product that isn't installed.
  std::string folderOf(const Product& product) const {
    char* folder = nullptr;
    const int result = pimDbGetProductInstallDir(session, product.code.c_str(),
                                                 product.version.c_str(), kFamily, &folder);
    return result == PIMDB_SUCCESS && folder != nullptr ? folder : "";
  }

  bool add(const Product& product, const std::string& folder, const std::string& request) const;

  bool remove(const Product& product) const {
    return pimDbDeleteProduct(session, product.code.c_str(), product.version.c_str(), kFamily) ==
           PIMDB_SUCCESS;
  }

 private:
  const char* session = nullptr;
  bool isOpen = false;
};

bool Database::add(const Product& product, const std::string& folder,
                   const std::string& request) const {
  const char* code = product.code.c_str();
  const char* version = product.version.c_str();
  const std::pair<ProductMetaInfoKey, std::string> values[] = {
      {ProductMetaInfoKey::InstallLang, driverInfo(request, "RequestInfo/InstallLanguage")},
      {ProductMetaInfoKey::Platform, driverInfo(request, "ProductInfo/Platform")},
      {ProductMetaInfoKey::BuildVersion, driverInfo(request, "ProductInfo/BuildVersion")},
      {ProductMetaInfoKey::AppLaunch, "[InstallDir]" + product.executable()},
  };
  int failures = pimDbBeginTransaction(session, kTransaction);
  failures |= pimDbAddProduct(session, code, version, kFamily, ZV_STATUS_INSTALLED);
  for (const auto& [key, value] : values) {
    failures |= pimDbAddProductMetaInfo(session, code, version, kFamily, key, value.c_str(), false);
  }
  failures |= pimDbSetProductInstallDir(session, code, version, kFamily, folder.c_str(), nullptr);
  return failures == 0 && pimDbEndTransaction(session, kTransaction) == PIMDB_SUCCESS;
}

// The folder is the product's own, wherever the user wants it.
std::string newFolder(const Product& product, const std::string& request) {
  std::string parent = driverInfo(request, "RequestInfo/InstallDir");
  if (parent.empty()) parent = platform::localFolder(platform::LocalFolder::Applications, true);
  return parent + "/" + fileName(product.code + " " + product.version);
}

// Another installer may have put the product right among all applications.
bool isOwnFolder(const std::string& folder) {
  const std::string applications = platform::localFolder(platform::LocalFolder::Applications, true);
  std::error_code ignored;
  return fs::relative(applications, folder, ignored).string().starts_with("..");
}

bool writeApplication(const std::string& executable) {
  std::error_code error;
  fs::create_directories(fs::path(executable).parent_path(), error);
  if (error || platform::replaceFile(executable, "#!/bin/sh\n") != 0) return false;
  fs::permissions(executable, fs::perms(0755), error);
  return !error;
}

}  // namespace

std::string driverInfo(const std::string& request, const std::string& path) {
  return textAt(request, "/ZVSetupMsg/MsgData/DeployInfo/DriverInfo/" + path);
}

int install(const std::string& request) {
  const Product product(request);
  const Database database;
  std::string folder = database.folderOf(product);
  if (folder.empty()) folder = newFolder(product, request);
  if (!writeApplication(folder + product.executable())) return ACCESS_DENIED;
  return database.add(product, folder, request) ? NO_ERROR : INSTALL_FAILED;
}

int uninstall(const std::string& request) {
  const Product product(request);
  const Database database;
  std::string folder = database.folderOf(product);
  if (folder.empty() || !database.remove(product)) return UNINSTALL_FAILED;
  std::error_code error;
  if (!isOwnFolder(folder)) folder += "/" + fileName(product.code) + ".app";
  fs::remove_all(folder, error);
  return error ? UNINSTALL_FAILED : NO_ERROR;
}

}  // namespace host::setup
