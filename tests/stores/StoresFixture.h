#pragma once

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/Users.h"
#include "stores/StoreSession.h"
#include "tests/support/Database.h"
#include "tests/support/Machine.h"
#include "tests/support/Stranger.h"

namespace test {

// Who has made the folder in which root makes those of the stores.
enum class FirstComer { Root, User };

// For suites whose tests run with either.
const auto eachFirstComer = testing::Values(FirstComer::Root, FirstComer::User);
inline std::string nameOf(const testing::TestParamInfo<FirstComer>& first) {
  return first.param == FirstComer::Root ? "AfterRoot" : "AfterAUser";
}

// A machine of its own, on which the stores can be made as root makes them.
class StoresFixture : public testing::Test {
 protected:
  using Rows = std::vector<std::string>;
  using Store = velto::ProductsPanel::Store;

  explicit StoresFixture(FirstComer first = FirstComer::Root) : first(first) {
    if (first == FirstComer::Root) return;
    for (const char* folder : {"", "Library", "Library/Application Support"}) {
      std::filesystem::create_directory(machine / folder);
      giveToFirstComer(machine / folder);
    }
  }
  void SetUp() override {
    if (first == FirstComer::User && ::geteuid() != 0) GTEST_SKIP() << "only root can play a user";
  }

  void giveToFirstComer(const std::string& path) const {
    if (first == FirstComer::User && ::geteuid() == 0) giveToStranger(path);
  }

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

  // Whether this process holds a lock on the store, as another process sees it.
  bool isLocked(Store store) const {
    const std::string path = pathOf(store);
    const pid_t other = ::fork();
    if (other == 0) {
      flock lock = {};
      lock.l_type = F_WRLCK;
      lock.l_start = 0x40000000;  // where the SQL engine keeps its locks
      lock.l_len = 512;
      const bool isKnown = ::fcntl(::open(path.c_str(), O_RDWR), F_GETLK, &lock) == 0;
      ::_exit(isKnown && lock.l_type != F_UNLCK);
    }
    int status = 0;
    EXPECT_EQ(::waitpid(other, &status, 0), other);
    return WEXITSTATUS(status) == 1;
  }

  const FirstComer first;
  const Machine machine;
  const platform::Replaceable<uid_t()>::Replacement user =
      platform::effectiveUserId.replaceWith([this] { return userId; });
  uid_t userId = 0;
};

}  // namespace test
