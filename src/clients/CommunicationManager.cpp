#include "clients/CommunicationManager.h"

namespace velto::ProductsPanel {

CommunicationManager* CommunicationManager::getInstance() {
  // Never destroyed: a worker that didn't end in time still uses it while the process ends.
  static CommunicationManager& instance = *new CommunicationManager;
  return &instance;
}

CommunicationManager::CommunicationManager() : interfaceLayer("AppsPanel_IL", "1.0", &coreHelper) {}

}  // namespace velto::ProductsPanel
