#pragma once

#include "clients/ProductsAppIL.h"
#include "core/base/GlobalMessageHandler.h"
#include "core/host/CoreHelper.h"

namespace velto::ProductsPanel {

// Owns the worker thread and the way to the interface layer. There is one, made on first use.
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
