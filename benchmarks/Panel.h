#pragma once

#include "catalog/ProductsContainer.h"
#include "core/base/Notify.h"
#include "global/CommandLineProxy.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "sessions/SessionRegistries.h"

namespace bench {

// Gives the panel an empty list of products, and the proxies that it uses. The list goes to the
// container, as when the client only updates itself.
inline void usePanel() {
  struct Panel {
    Panel() {
      auto* facade = velto::ProductsPanel::FacadeWrapper::getInstance();
      facade->registerProxy(&data);
      facade->registerProxy(&session);
      facade->registerProxy(&sessions);
      facade->registerProxy(&products);
      facade->registerProxy(&commandLine);
      commandLine.parseCommandLine("<args><mode>nxgUpdater</mode></args>", true);
      data.systemInfo.is64Bit = true;
      data.isShowFilterVersionSent = true;
      session.productSessionPreferences.installLanguage.set("en_US");
    }
    velto::ProductsPanel::GlobalDataProxy data;
    velto::ProductsPanel::GlobalSessionProxy session;
    velto::ProductsPanel::AllSessionsDataProxy sessions;
    velto::ProductsPanel::ProductsSessionProxy products;
    velto::ProductsPanel::CommandLineProxy commandLine;
  };
  static Panel panel;
  velto::ProductsPanel::productsContainer().resetProductData();
}

}  // namespace bench
