#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "pimdb/PIMDBCommunicator.h"
#include "platform/Folders.h"
#include "tests/support/Database.h"
#include "tests/support/LoggerCapture.h"
#include "tests/support/TemporaryFolder.h"

namespace test {

constexpr ZVProcessorFamily k32 = ZV_PROCESSOR_32BIT;
constexpr ZVProcessorFamily k64 = ZV_PROCESSOR_64BIT;
constexpr ZVInstallStatus kInstalled = ZV_STATUS_INSTALLED;

// A machine of its own and the store of its database, which a test opens.
class StoreFixture : public testing::Test {
 protected:
  using Texts = std::vector<std::string>;

  // What another program sees in the file, or does to it.
  Texts rows(const std::string& sql) { return Database(path).run(sql); }

  const TemporaryFolder machine;
  const platform::Replaceable<std::string()>::Replacement root =
      platform::root.replaceWith([this] { return machine.path; });
  const std::string folder = machine / "Library/Application Support/Velto/caps";
  const std::string path = folder + "/zvpim.db";
  LoggerCapture logger;
  PIMWrapper::PIMDBCommunicator store;
};

}  // namespace test
