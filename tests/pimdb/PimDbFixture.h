#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "pimdb/PimDbFunctions.h"
#include "tests/support/Machine.h"

namespace test {

constexpr ZVProcessorFamily k64 = ZV_PROCESSOR_64BIT;

// An open session, closed with the object.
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

// Records the product as installed in a new folder, which is returned.
inline std::string installProduct(const Machine& machine, const std::string& code,
                                  const std::string& version) {
  const std::string folder = machine / ("Applications/" + code + " " + version);
  std::filesystem::create_directories(folder);
  const Session session;
  EXPECT_EQ(pimDbAddProduct(session, code.c_str(), version.c_str(), k64, ZV_STATUS_INSTALLED), 0);
  EXPECT_EQ(pimDbSetProductInstallDir(session, code.c_str(), version.c_str(), k64, folder.c_str(),
                                      nullptr),
            0);
  return folder;
}

// A machine of its own, on which products can be installed.
class PimDbFixture : public testing::Test {
 protected:
  std::string install(const std::string& code, const std::string& version) {
    return installProduct(machine, code, version);
  }

  const Machine machine;
  const std::string databasePath = machine / "Library/Application Support/Velto/caps/zvpim.db";
};

}  // namespace test
