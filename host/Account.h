#pragma once

#include <map>
#include <optional>
#include <string>

#include "host/Catalogue.h"
#include "host/TextStore.h"
#include "yelmutils/SharedText.h"

namespace host {

struct Feature {
  bool isOn = true;
  std::string data = "";
};

// Somebody who signs in to the client, and what is his alone. What has no lock is to be set while
// the panel rests.
struct Account {
  // His files lie in the folder.
  Account(const std::string& name, const std::string& folder)
      : name(name), preferences(folder + "/Preferences.xml") {}

  // The proxy's credentials, as the client hands them over. Empty when he has none.
  std::string proxyDocument() const;
  // Empty while the maker's service has said nothing.
  std::string featureDocument() const;

  const std::string name;
  std::string token = "token-" + name;
  std::string country = "US";
  std::optional<Catalogue> catalogue;  // when the maker offers him another one
  // What the maker switches on and off for him. The full names begin with "com.velto.yelm.".
  std::map<std::string, Feature> features;
  TextStore preferences;
  YELMUtils::SharedText proxyUser;
  YELMUtils::SharedText proxyPassword;
};

}  // namespace host
