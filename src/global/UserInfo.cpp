/*
 * Holds the profile behind a mutex and reads it by copy, so the lock is free while other code
 * works with the data. When something is missing, a notification asks for it. The command that
 * answers stores the result through setProfileData or resetProfileData, and the method here then
 * reads the profile again. Both of those go through replaceProfile, which decides whether the GUID
 * is carried over.
 */
#include "global/UserInfo.h"

#include <utility>

#include "clients/JobDocument.h"
#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"

namespace velto::ProductsPanel {

namespace {

struct Field {
  const char* query;
  std::string UserInfo::Profile::*text;
};

constexpr Field kFields[] = {
    {"//profileData/AccessToken", &UserInfo::Profile::accessToken},
    {"//profileData/Name", &UserInfo::Profile::name},
    {"//profileData/Email", &UserInfo::Profile::email},
    {"//profileData/UserID", &UserInfo::Profile::userId},
    {"//profileData/FirstName", &UserInfo::Profile::firstName},
    {"//profileData/LastName", &UserInfo::Profile::lastName},
    {"//profileData/CountryCode", &UserInfo::Profile::countryCode},
    {"//profileData/RefreshToken", &UserInfo::Profile::refreshToken},
    {"//profileData/LastAcceptedEULAVersion", &UserInfo::Profile::lastAcceptedEULAVersion},
    {"//profileData/LastAcceptedEULALocale", &UserInfo::Profile::lastAcceptedEULALocale},
};

bool isAnonymous() {
  return managerServices().getCommandLineValForKey("anonymousMode") == "true";
}

}  // namespace

UserInfo& UserInfo::operator=(const UserInfo& other) {
  // Copies before taking its own lock, so the two mutexes aren't held together. Otherwise two
  // threads assigning in opposite directions could deadlock, and a self-assignment would lock one
  // mutex twice.
  Profile newProfile = other.getProfile();
  const std::lock_guard lock(mutex);
  profile = std::move(newProfile);
  return *this;
}

UserInfo::Profile UserInfo::getProfile() const {
  const std::lock_guard lock(mutex);
  return profile;
}

void UserInfo::setName(const std::string& name) {
  const std::lock_guard lock(mutex);
  profile.name = name;
}

void UserInfo::setUserGuid(const std::string& userGuid) {
  const std::lock_guard lock(mutex);
  // "A1@x@y" becomes "A1@x". Without an "@", rfind gives npos, and substr keeps the whole text.
  if (userGuid != profile.userGuid) profile.userGuid = userGuid.substr(0, userGuid.rfind('@'));
}

bool UserInfo::setProfileData(const std::string& profileXml) {
  JobReply reply(profileXml);
  if (!reply.isXml()) return false;
  Profile newProfile;
  for (const auto& [query, text] : kFields) newProfile.*text = reply.value(query);
  replaceProfile(std::move(newProfile));
  return true;
}

void UserInfo::resetProfileData() {
  replaceProfile({});
}

void UserInfo::replaceProfile(Profile newProfile) {
  const std::size_t at = newProfile.userId.rfind('@');
  const std::lock_guard lock(mutex);
  // An empty `userId`, as from resetProfileData, has no "@", so the old GUID is taken. It has to
  // be read before the move below overwrites it.
  newProfile.userGuid =
      at == std::string::npos ? profile.userGuid : newProfile.userId.substr(0, at);
  profile = std::move(newProfile);
}

std::string UserInfo::fetchAccessToken() {
  // The mutex must be free here, since the answering command locks it to store the profile.
  if (!isAnonymous()) notify(notifications::UserSigninEventCommand::FETCH_ACCESS_TOKEN);
  return getProfile().accessToken;
}

bool UserInfo::hasProfile() const {
  const Profile known = getProfile();
  return isAnonymous() || !known.userId.empty() || !known.accessToken.empty();
}

bool UserInfo::lookForProfile() {
  if (!hasProfile()) notify(notifications::UserSigninEventCommand::USER_SIGNIN_COMMAND);
  return hasProfile();
}

bool UserInfo::awaitProfile() {
  // A token alone doesn't count here, unlike in hasProfile.
  if (getProfile().userId.empty()) fetchAccessToken();
  return !getProfile().userId.empty();
}

}  // namespace velto::ProductsPanel
