#pragma once

#include <map>
#include <string>
#include <utility>

#include "catalog/UpdateDialogData.h"

namespace velto::ProductsPanel {

// What the catalogue says about a catalogue channel, which is a part of the catalogue with products
// in it. `GlobalSessionProxy` keeps one object for each. The language sets of these products share
// a copy, which never changes.
struct channelSpecificInfo {
  std::string channelName;
  // The address of the server for downloads. Empty for the maker's usual one.
  std::string secureCdn;
  // The address of the server for downloads without encryption. Nothing uses it.
  std::string nonSecureCdn;
  // The name by which the catalogue marks the current versions, such as "2015". A version is a
  // current one if its `groups` element contains this name.
  std::string latestVersionGroup;
  // What the catalogue says about the dialog that asks before an installed version is replaced. A
  // product without a message of its own gets the one from here. Nothing else in this is used.
  FullAppUpdateDialogData fullAppUpdateDialogData;
  // What the catalogue says about the dialog before an "update all": whether it is shown, and its
  // check boxes. Of the members of `CurrentVersionDialogData`, only `showDialog` and `options` are
  // filled here.
  CurrentVersionDialogData currentVersionDialogData;
  // The names of the categories as the user sees them. The key is a locale and the name by which
  // the catalogue knows the category, such as {"de_DE", "Photos"}. If the user's locale is missing,
  // he sees the name for "en_US", or else an empty name.
  std::map<std::pair<std::string, std::string>, std::string> categoryLocalizedNames;
  // The place of each category in the filter above the list, by the category's name.
  std::map<std::string, std::string> categoryFilterOrder;
};

}  // namespace velto::ProductsPanel
