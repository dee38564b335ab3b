#pragma once

#include <map>
#include <optional>
#include <string>

#include "host/Catalogue.h"
#include "host/TextStore.h"
#include "yelmutils/SharedText.h"

namespace host {

// One of the maker's features, as it is for one user.
struct Feature {
  bool isOn = true;
  // The feature's settings, as the maker's service sends them.
  std::string data = "";
};

// A user of the client, with what the client and the maker's services know about him. Members
// without a lock of their own may be set only while the plug-in does nothing.
struct Account {
  // `folder` is where the file with the user's preferences lies.
  Account(const std::string& name, const std::string& folder)
      : name(name), preferences(folder + "/Preferences.xml") {}

  // Returns the user's name and password for the network proxy, as the client tells them to the
  // plug-in. Empty when he hasn't entered any.
  std::string proxyDocument() const;
  // Returns which features are on for the user, as the maker's service tells it. Empty when
  // `features` is empty, as if the service hadn't answered yet.
  std::string featureDocument() const;

  const std::string name;
  std::string token = "token-" + name;
  std::string country = "US";
  // The catalogue that the maker has for this user alone. Without one he gets `State::catalogue`.
  std::optional<Catalogue> catalogue;
  // What the maker has decided about features for this user, by their names. The names lack their
  // beginning, which is always "com.velto.yelm.".
  std::map<std::string, Feature> features;
  TextStore preferences;
  // The user's name for the network proxy.
  YELMUtils::SharedText proxyUser;
  // The user's password for the network proxy.
  YELMUtils::SharedText proxyPassword;
};

}  // namespace host
