#pragma once

#include <map>
#include <string>
#include <utility>

#include "catalog/UpdateDialogData.h"

namespace velto::ProductsPanel {

// What the catalogue says about one of its catalogue channels. `GlobalSessionProxy` keeps one for
// each. The language sets of the catalogue channel share a copy, which never changes.
struct channelSpecificInfo {
  std::string channelName;
  std::string secureCdn;
  std::string nonSecureCdn;
  // The name of the group that contains the current versions.
  std::string latestVersionGroup;
  // The texts of the dialog before an installed version is replaced, for products without their
  // own. The other members aren't set.
  FullAppUpdateDialogData fullAppUpdateDialogData;
  // What the catalogue says about the dialog before an "update all".
  CurrentVersionDialogData currentVersionDialogData;
  // The names of the categories in other languages, by locale and by the name in the catalogue.
  std::map<std::pair<std::string, std::string>, std::string> categoryLocalizedNames;
  // The place of each category in the filter above the list, by the category's name.
  std::map<std::string, std::string> categoryFilterOrder;
};

}  // namespace velto::ProductsPanel
