/*
 * Fills a temporary folder with a product database and one folder for each product, by way of the
 * pimDb functions. They find their database through platform::root, so the constructor calls use()
 * on itself before it opens a session. Later callers do the same and keep the returned object for
 * as long as they work with the machine. Code that opens the database directly takes its path from
 * database() and needs no replacement.
 */
#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>
#include <utility>

#include "pimdb/PimDbFunctions.h"
#include "platform/Folders.h"

namespace bench {

// A machine with installed products, whose codes are numbers and whose version is 1.0. Its folder
// is removed with this object.
class Machine {
 public:
  explicit Machine(int products)
      : folder(
            std::filesystem::temp_directory_path() /
            ("panel-bench-" + std::to_string(::getpid()) + "-machine-" + std::to_string(++count))) {
    std::filesystem::create_directories(folder);
    const auto root = use();
    const char* session = nullptr;
    pimDbCreateSession(&session, DB_READ_WRITE);
    // One transaction around all products, so that the database does not have to commit each entry
    // on its own.
    pimDbBeginTransaction(session, "Install");
    for (int i = 0; i < products; ++i) install(session, std::to_string(i));
    pimDbEndTransaction(session, "Install");
    pimDbCloseSession(session);
  }
  ~Machine() { std::filesystem::remove_all(folder); }
  Machine(const Machine&) = delete;
  Machine& operator=(const Machine&) = delete;

  // Has the panel use this machine as long as the returned object exists.
  [[nodiscard]] platform::Replaceable<std::string()>::Replacement use() const {
    // The function holds its own copy of the folder's name and does not refer to the machine.
    return platform::root.replaceWith([folder = folder] { return folder; });
  }
  std::string database() const {
    // Has to match the place below the root where the pimDb functions keep the file.
    return folder + "/Library/Application Support/Velto/caps/zvpim.db";
  }

  const std::string folder;

 private:
  // Inline, so that all source files share one counter and no two machines of a process get the
  // same folder.
  static inline int count = 0;

  void install(const char* session, const std::string& code) const {
    const std::string productFolder = folder + "/" + code;
    // The status query also looks for this folder, so an entry in the database alone is not
    // enough.
    std::filesystem::create_directory(productFolder);
    pimDbAddProduct(session, code.c_str(), "1.0", ZV_PROCESSOR_64BIT, ZV_STATUS_INSTALLED);
    pimDbSetProductInstallDir(session, code.c_str(), "1.0", ZV_PROCESSOR_64BIT,
                              productFolder.c_str(), productFolder.c_str());
    const std::pair<ProductMetaInfoKey, const char*> entries[] = {
        {ProductMetaInfoKey::InstallLang, "en_US"},
        {ProductMetaInfoKey::Platform, "OSX10-64"},
        {ProductMetaInfoKey::BuildVersion, "1.0.0.7"}};
    for (const auto& [key, value] : entries) {
      pimDbAddProductMetaInfo(session, code.c_str(), "1.0", ZV_PROCESSOR_64BIT, key, value, false);
    }
  }
};

}  // namespace bench
