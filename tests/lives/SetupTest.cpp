#include <gmock/gmock.h>

#include "host/setup/Product.h"
#include "tests/support/InstalledProducts.h"
#include "yelmutils/StringUtils.h"

namespace {

std::string requestFor(const std::string& version) {
  return "<ZVSetupMsg><MsgData><DeployInfo><DriverInfo><ProductInfo><SAPCode>DRAW</SAPCode>"
         "<CodexVersion>" +
         version +
         "</CodexVersion><Platform>OSX10-64</Platform></ProductInfo></DriverInfo></DeployInfo>"
         "</MsgData></ZVSetupMsg>";
}

std::vector<std::string> installedVersions() {
  const test::Session session;
  char* list = nullptr;
  pimDbGetProductInstalledVersions(session, "DRAW", test::k64, nullptr, &list);
  std::vector<std::string> versions;
  StringUtils::SplitStrings(versions, list != nullptr ? list : "", ",");
  return versions;
}

TEST(Setup, PutsAPatchInThePlaceOfWhatItPatches) {
  const test::Machine machine;
  const std::pair<const char*, std::vector<std::string>> kInstalls[] = {
      {"1.0", {"1.0"}},        {"1.1", {"1.1"}},           {"1.0", {"1.0"}},
      {"2.0", {"1.0", "2.0"}}, {"3", {"1.0", "2.0", "3"}}, {"3.1", {"1.0", "2.0", "3.1"}},
  };
  for (const auto& [version, installed] : kInstalls) {
    EXPECT_EQ(host::setup::install(requestFor(version)), 0);
    EXPECT_THAT(installedVersions(), testing::UnorderedElementsAreArray(installed)) << version;
  }
}

TEST(Setup, SaysThatAProductIsGoneAlready) {
  constexpr int kAlreadyComplete = 130;
  const test::Machine machine;
  EXPECT_EQ(host::setup::install(requestFor("1.0")), 0);
  EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), 0);
  EXPECT_EQ(host::setup::uninstall(requestFor("1.0")), kAlreadyComplete);
}

}  // namespace
