#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Starts a full run after each sign-in, and when the host's regular signal comes and the last
// refresh was long enough ago. While a session is open, the run waits.
class HandleAutoRefreshSignalCommand : public BaseCommand {
 public:
  HandleAutoRefreshSignalCommand();

 private:
  void handleAutoRefresh();
  void refreshAppsPanel();
};

}  // namespace velto::ProductsPanel
