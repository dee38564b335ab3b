#pragma once

#include <mutex>
#include <string>

namespace velto::ProductsPanel {

// The signed-in user's profile, as the container tells it. Two threads use it, so it is handed out
// as a copy.
class UserInfo {
 public:
  struct Profile {
    std::string accessToken;
    std::string name;
    std::string email;
    std::string userId;
    // The part of `userId` before its last "@".
    std::string userGuid;
    std::string firstName;
    std::string lastName;
    std::string countryCode;
    std::string refreshToken;
    std::string lastAcceptedEULAVersion;
    std::string lastAcceptedEULALocale;
  };

  UserInfo() = default;
  UserInfo(const UserInfo& other) : profile(other.getProfile()) {}
  UserInfo& operator=(const UserInfo& other);

  Profile getProfile() const;
  void setName(const std::string& name);
  // Takes the whole id too.
  void setUserGuid(const std::string& userGuid);

  // False, and no change, when the text isn't XML.
  bool setProfileData(const std::string& profileXml);
  // `userGuid` stays.
  void resetProfileData();
  // Asks the container for a fresh token first, unless the panel runs without a user. Without a
  // profile that takes 25 seconds, and the token is empty.
  std::string fetchAccessToken();
  // True also when none is needed.
  bool hasProfile() const;
  // Asks for a missing one, too, but doesn't wait for it.
  bool lookForProfile();
  // Asks for the profile while it is missing, which may take as long. False when none comes.
  bool awaitProfile();

 private:
  // `userGuid` stays when the new profile's id tells none.
  void replaceProfile(Profile newProfile);

  mutable std::mutex mutex;
  Profile profile;
};

}  // namespace velto::ProductsPanel
