#pragma once

#include <map>
#include <string>
#include <utility>

#include "catalog/UpdateDialogData.h"

namespace velto::ProductsPanel {

// What the catalogue says about one of its channels. The global session proxy keeps the records.
// The channel's language sets share a copy, which stays as it is when the name comes again.
struct channelSpecificInfo {
  std::string channelName;
  std::string secureCdn;
  std::string nonSecureCdn;
  // The products of this group are the current versions.
  std::string latestVersionGroup;
  // Only the texts are set here: title, messages and links.
  FullAppUpdateDialogData fullAppUpdateDialogData;
  CurrentVersionDialogData currentVersionDialogData;
  // By locale and category.
  std::map<std::pair<std::string, std::string>, std::string> categoryLocalizedNames;
  std::map<std::string, std::string> categoryFilterOrder;
};

}  // namespace velto::ProductsPanel
