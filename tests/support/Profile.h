#pragma once

#include <string>

namespace test {

// Returns the container's answer about a user, with all its elements.
inline std::string profile(const std::string& userId, const std::string& token) {
  return "<reply><profileData><Name>A &amp; B</Name><Email>a@b.test</Email><UserID>" + userId +
         "</UserID><FirstName>A</FirstName><LastName>B</LastName><CountryCode>US</CountryCode>"
         "<AccessToken>" +
         token + "</AccessToken><RefreshToken>refresh-" + token +
         "</RefreshToken><LastAcceptedEULALocale>en_US</LastAcceptedEULALocale>"
         "<LastAcceptedEULAVersion>2</LastAcceptedEULAVersion></profileData></reply>";
}

}  // namespace test
