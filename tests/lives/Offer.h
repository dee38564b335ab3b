#pragma once

#include <string>
#include <vector>

namespace test {

// What the maker has on offer. It grows: with each edition come new versions, builds and updates.
struct Offer {
  static constexpr int kEditions = 4;

  std::string catalogue() const;
  std::string updates() const;

  int edition = 0;
};

// The rows of all versions that there will ever be.
std::vector<std::string> allRows();

}  // namespace test
