#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include "pimdb/PimDbFunctions.h"
#include "tests/support/Machine.h"

namespace test {

constexpr ZVProcessorFamily k64 = ZV_PROCESSOR_64BIT;

// An open session of the database of installed products. It closes with this object.
class Session {
 public:
  explicit Session(DBOpenMode mode = DB_READ_WRITE) {
    EXPECT_EQ(pimDbCreateSession(&id, mode), PIMDB_SUCCESS);
  }
  ~Session() { pimDbCloseSession(id); }
  Session(const Session&) = delete;
  Session& operator=(const Session&) = delete;

  operator const char*() const { return id; }

 private:
  const char* id = nullptr;
};

using MetaInfo = std::vector<std::pair<ProductMetaInfoKey, std::string>>;

// Adds these entries to what the database knows about the installed version.
inline void addMetaInfo(const std::string& code, const std::string& version,
                        const MetaInfo& entries, ZVProcessorFamily family = k64) {
  const Session session;
  for (const auto& [key, value] : entries) {
    EXPECT_EQ(pimDbAddProductMetaInfo(session, code.c_str(), version.c_str(), family, key,
                                      value.c_str(), false),
              0);
  }
}

// Records the version as installed in a new folder, and returns the folder. The version counts as
// installed as long as the folder exists.
inline std::string installProduct(const Machine& machine, const std::string& code,
                                  const std::string& version, const MetaInfo& entries = {},
                                  ZVProcessorFamily family = k64) {
  const std::string folder = machine / ("Applications/" + code + " " + version);
  std::filesystem::create_directories(folder);
  {
    const Session session;
    EXPECT_EQ(pimDbAddProduct(session, code.c_str(), version.c_str(), family, ZV_STATUS_INSTALLED),
              0);
    EXPECT_EQ(pimDbSetProductInstallDir(session, code.c_str(), version.c_str(), family,
                                        folder.c_str(), nullptr),
              0);
  }
  addMetaInfo(code, version, entries, family);
  return folder;
}

}  // namespace test
