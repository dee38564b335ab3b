#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Starts the panel afresh: when the host's regular signal comes late enough after the last time,
// and after each sign-in. Open sessions are waited for.
class HandleAutoRefreshSignalCommand : public BaseCommand {
 public:
  HandleAutoRefreshSignalCommand();

 private:
  void handleAutoRefresh();
  void refreshAppsPanel();
};

}  // namespace velto::ProductsPanel
