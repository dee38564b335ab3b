#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "pimdb/PIMSqliteWrapper.h"
#include "tests/support/Database.h"
#include "tests/support/LoggerCapture.h"
#include "tests/support/TemporaryFolder.h"

namespace test {

// A database file in a folder of its own, and a wrapper that can open it.
class WrapperFixture : public testing::Test {
 protected:
  using Map = PIMSqliteWrapper::KeyValueMap;

  static constexpr char kProducts[] = "product_installation_info";

  WrapperFixture() { wrapper.setYELMLogger(&logger); }

  bool open(PIMDBOpenMode mode = PIMDBOpenMode::ReadWrite) {
    return wrapper.initWithDBPath(path.c_str(), mode);
  }
  // What another program sees in the file.
  std::vector<std::string> rows(const std::string& sql) { return Database(path).run(sql); }

  const TemporaryFolder folder;
  const std::string path = folder / "zvpim.db";
  LoggerCapture logger;
  PIMSqliteWrapper wrapper;
};

}  // namespace test
