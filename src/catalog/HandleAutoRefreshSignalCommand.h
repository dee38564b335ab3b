#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Loads all of the panel's data again when the host's regular signal comes, if the last time was
// long enough ago. Also starts the full run after each sign-in. Both wait until no session is open.
class HandleAutoRefreshSignalCommand : public BaseCommand {
 public:
  HandleAutoRefreshSignalCommand();

 private:
  void handleAutoRefresh();
  void refreshAppsPanel();
};

}  // namespace velto::ProductsPanel
