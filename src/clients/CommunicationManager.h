#pragma once

#include "clients/ProductsAppIL.h"
#include "core/base/GlobalMessageHandler.h"
#include "core/host/CoreHelper.h"

namespace velto::ProductsPanel {

// Owns the worker, and the object that talks to the interface layer. There is one such manager. The
// first call of getInstance() makes it, and it is never destroyed.
class CommunicationManager {
 public:
  static CommunicationManager* getInstance();

  ProductsAppIL* getInterfaceLayer() { return &interfaceLayer; }
  GlobalMessageHandler* getGlobalMessageHandler() { return &globalMessageHandler; }

 private:
  CommunicationManager();

  CoreHelper coreHelper;
  ProductsAppIL interfaceLayer;
  GlobalMessageHandler globalMessageHandler;
};

}  // namespace velto::ProductsPanel
