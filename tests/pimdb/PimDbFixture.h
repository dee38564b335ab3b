#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>

#include "tests/support/InstalledProducts.h"

namespace test {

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
