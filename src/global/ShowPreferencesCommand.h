#pragma once

#include <string>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Hands the preferences to the preferences view.
class ShowPreferencesCommand : public BaseCommand {
 public:
  ShowPreferencesCommand();

 private:
  void run();
};

// The `prefData` document, which the preferences view is drawn from. Any thread may ask.
std::string buildPrefData();

}  // namespace velto::ProductsPanel
