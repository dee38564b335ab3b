#pragma once

#include <string>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Despite its name, shows nothing: only stores the user's settings in the manager, for the
// preferences tab. It never runs, since nobody sends its notification.
class ShowPreferencesCommand : public BaseCommand {
 public:
  ShowPreferencesCommand();

 private:
  void run();
};

// Returns the user's settings as a `prefData` document. The manager reads it to make the documents
// that fill the preferences tab. Any thread may ask.
std::string buildPrefData();

// Returns the user's settings that the preferences tab shows, as one text. It is only compared with
// an earlier one, to find out whether the tab is outdated. Any thread may ask.
std::string buildTabChoices();

}  // namespace velto::ProductsPanel
