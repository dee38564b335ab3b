#pragma once

#include <string>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Stores the user's preferences where the preferences tab is drawn from, and doesn't show them. The
// notification that asks for this is never sent.
class ShowPreferencesCommand : public BaseCommand {
 public:
  ShowPreferencesCommand();

 private:
  void run();
};

// Returns the `prefData` document, from which the preferences tab is drawn. Any thread may ask.
std::string buildPrefData();

// Returns the user's settings that the preferences tab shows, except for the one about older
// versions, as one text. It is only compared with an earlier one, to find out whether the tab is
// outdated. Any thread may ask.
std::string buildTabChoices();

}  // namespace velto::ProductsPanel
