#pragma once

#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"

namespace bench {

// Registers the proxies that the model asks, once for the whole run.
inline void usePanel() {
  struct Panel {
    Panel() {
      velto::ProductsPanel::FacadeWrapper::getInstance()->registerProxy(&data);
      velto::ProductsPanel::FacadeWrapper::getInstance()->registerProxy(&session);
    }
    velto::ProductsPanel::GlobalDataProxy data;
    velto::ProductsPanel::GlobalSessionProxy session;
  };
  static Panel panel;
}

}  // namespace bench
