#include <string>

#include "clients/ElevationManagerClient.h"
#include "clients/JobDocument.h"
#include "core/base/ManagerServices.h"
#include "operations/ProductUtilitiesCommand.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

void ProductUtilitiesCommand::acquireAdminPriviledge(SingleProductSession* session) {
  constexpr char kComponent[] = "ProductUtilitiesCommand";
  if (findOpenSession(session) == nullptr) {
    PANEL_LOG(Warning, kComponent, "NULL recieved in acquireAdminPriviledge");
    return;
  }
  const bool isUninstall = session->dlmWorkflow == WORKFLOW_UNINSTALL;
  const std::string reply = managerServices().getElevationClient()->launchLumoraHelper();
  const Elevation elevation = readElevationReply(reply);
  if (!JobReply(reply).isXml()) {
    PANEL_LOG(Error, kComponent, "Failed to init XMLParser while launching RUVHelper with xml : %s",
              reply.c_str());
  } else if (elevation != Elevation::GRANTED) {
    PANEL_LOG(Warning, kComponent, "Failed to launch RUV helper");
  }
  switch (elevation) {
    case Elevation::GRANTED:
      if (isUninstall) {
        session->uninstallStep = UninstallStep::ELEVATION_GRANTED;
        notify(notifications::ProductSessionUninstallManager::
                   EXEUCTE_PRODUCT_UNINSTALL_WORKFLOW_COMMAND,
               session);
      } else {
        session->setDLMState(CHECK_FOR_CONFLICTING_PROCESSES);
        notify(notifications::ProductSessionStateManager::EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW_COMMAND,
               session);
      }
      break;
    case Elevation::REFUSED:
      notify(isUninstall
                 ? notifications::ProductSessionUninstallManager::END_UNINSTALL_WORKFLOW_COMMAND
                 : notifications::ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND,
             session);
      break;
    case Elevation::FAILED:
      notify(notifications::HandleProductErrorCommand::HANDLE_ERROR_NOTIFICATION_COMMAND,
             elevationError(reply, session->sessionId()).c_str());
      break;
  }
}

}  // namespace velto::ProductsPanel
