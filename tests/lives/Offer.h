#pragma once

#include <string>
#include <vector>

#include "host/Desktop.h"

namespace test {

// What the maker has on offer. It grows: with each edition come new versions, builds and updates.
struct Offer {
  static constexpr int kEditions = 7;

  std::string catalogue() const;
  std::string updates() const;
  // From now on the services of this client offer it.
  void showTo(host::Desktop& desktop) const;
  // What isn't there any more has a name with "no-".
  void change(const std::string& name);
  // One for each version.
  std::vector<std::string> rows() const;

  int edition = 0;
  bool isEmpty = false;               // there are only components, which have no rows
  bool hasCopy = false;               // the client has the catalogue already
  bool areUpdatesSuppressed = false;  // on this machine
  bool isChannelOff = false;          // of one version's updates
};

// The rows of all versions that there will ever be.
std::vector<std::string> allRows();
// Whether the catalogue has the newer version take the other one's place, whatever the user says.
bool replacesUnasked(const std::string& newer, const std::string& row);
// Whether the newer version's medium removes the other one, before anything is installed.
bool upgrades(const std::string& newer, const std::string& row);

}  // namespace test
