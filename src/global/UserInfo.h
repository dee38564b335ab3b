#pragma once

#include <mutex>
#include <string>

namespace velto::ProductsPanel {

// The signed-in user's profile, as the container tells it. The host's thread and the worker use it,
// so it is handed out as a copy.
class UserInfo {
 public:
  struct Profile {
    std::string accessToken;
    std::string name;
    std::string email;
    std::string userId;
    // The user's GUID: the part of `userId` before its last "@". It may be known while `userId` is
    // still empty.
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
  // Sets the user's GUID. You can also pass a whole `userId`, such as "GUID@name": then only the
  // part before the last "@" is taken.
  void setUserGuid(const std::string& userGuid);

  // Reads the profile from the container's XML document. Returns true when it was read. If the text
  // isn't XML, returns false and changes nothing.
  bool setProfileData(const std::string& profileXml);
  // Forgets the profile while the container has none. `userGuid` stays, since the same user is
  // still signed in.
  void resetProfileData();
  // Asks the container for the profile, and returns its fresh access token. Any thread may call
  // this. While the container has no profile it takes up to 25 seconds, and then the token is
  // empty. Doesn't ask if the client was launched in its anonymous mode, without a user.
  std::string fetchAccessToken();
  // Whether the profile is known, or isn't needed since the client was launched in its anonymous
  // mode, without a user.
  bool hasProfile() const;
  // Whether the profile is known or isn't needed. If it is missing, first asks the container for it
  // once. False when the container doesn't have it yet.
  bool lookForProfile();
  // Whether the profile is known. If it isn't, asks the container for it, and waits up to 25
  // seconds. Doesn't ask if the client was launched in its anonymous mode, without a user: then a
  // missing profile gives false, unlike with `hasProfile`.
  bool awaitProfile();

 private:
  // Replaces the profile. `userGuid` stays if the new profile's `userId` contains none.
  void replaceProfile(Profile newProfile);

  mutable std::mutex mutex;
  Profile profile;
};

}  // namespace velto::ProductsPanel
