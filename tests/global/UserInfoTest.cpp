/*
 * Checks how profile markup fills a UserInfo, and what stays of it after broken markup, a partial
 * profile and a reset.
 */
#include "global/UserInfo.h"

#include <gtest/gtest.h>

#include "tests/support/Profile.h"

namespace velto::ProductsPanel {
namespace {

TEST(UserInfo, TakesTheWholeProfile) {
  UserInfo user;
  EXPECT_TRUE(user.setProfileData(test::profile("1@2@user", "token")));
  const UserInfo::Profile read = user.getProfile();
  // The pairs refer to the strings in read, so it has to outlive them. The guid is the id up to
  // its last @: 1@2@user gives 1@2.
  const std::pair<const std::string&, const char*> cases[] = {
      {read.accessToken, "token"},
      {read.name, "A & B"},
      {read.email, "a@b.test"},
      {read.userId, "1@2@user"},
      {read.userGuid, "1@2"},
      {read.firstName, "A"},
      {read.lastName, "B"},
      {read.countryCode, "US"},
      {read.refreshToken, "refresh-token"},
      {read.lastAcceptedEULALocale, "en_US"},
      {read.lastAcceptedEULAVersion, "2"},
  };
  for (const auto& [field, text] : cases) EXPECT_EQ(field, text);
}

TEST(UserInfo, KeepsTheGuidUntilAnotherIsKnown) {
  UserInfo user;
  user.setProfileData(test::profile("1@user", "token"));
  EXPECT_FALSE(user.setProfileData("no markup"));
  EXPECT_EQ(user.getProfile().accessToken, "token");

  // Valid markup replaces the whole profile, so the token goes. The id 2 has no @ and yields no
  // guid, and the old one stays.
  EXPECT_TRUE(user.setProfileData("<profileData><UserID>2</UserID></profileData>"));
  EXPECT_EQ(user.getProfile().userGuid, "1");
  EXPECT_EQ(user.getProfile().accessToken, "");

  user.resetProfileData();
  EXPECT_EQ(user.getProfile().userId, "");
  EXPECT_EQ(user.getProfile().userGuid, "1");
}

}  // namespace
}  // namespace velto::ProductsPanel
