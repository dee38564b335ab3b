#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/Users.h"
#include "stores/StoreSession.h"
#include "tests/support/Database.h"
#include "tests/support/Machine.h"

namespace test {

// A machine of its own, on which the stores can be made as root makes them.
class StoresFixture : public testing::Test {
 protected:
  using Rows = std::vector<std::string>;
  using Store = velto::ProductsPanel::Store;

  std::string pathOf(Store store) const {
    std::string path;
    EXPECT_TRUE(velto::ProductsPanel::getStorePath(store, path));
    return path;
  }
  // What another program sees in the store's file, or does to it.
  Rows rows(Store store, const std::string& sql) const { return Database(pathOf(store)).run(sql); }

  // Makes the store's file and leaves it closed.
  void create(Store store) const {
    StoreSession* session = nullptr;
    ASSERT_EQ(velto::ProductsPanel::openSession(store, &session, dbcore::kOpenOrCreate), 0);
    ASSERT_EQ(velto::ProductsPanel::closeSession(session), 0);
  }

  const Machine machine;
  const platform::Replaceable<uid_t()>::Replacement user =
      platform::effectiveUserId.replaceWith([this] { return userId; });
  uid_t userId = 0;
};

}  // namespace test
