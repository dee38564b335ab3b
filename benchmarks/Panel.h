#pragma once

#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "sessions/SessionRegistries.h"

namespace bench {

// Registers the proxies that the model asks, once for the whole run.
inline void usePanel() {
  struct Panel {
    Panel() {
      auto* facade = velto::ProductsPanel::FacadeWrapper::getInstance();
      facade->registerProxy(&data);
      facade->registerProxy(&session);
      facade->registerProxy(&sessions);
    }
    velto::ProductsPanel::GlobalDataProxy data;
    velto::ProductsPanel::GlobalSessionProxy session;
    velto::ProductsPanel::AllSessionsDataProxy sessions;
  };
  static Panel panel;
}

}  // namespace bench
