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
      if (session->machine == SessionMachine::REMOVAL) {
        session->uninstallStep = UninstallStep::ELEVATION_GRANTED;
      } else {
        session->setDLMState(CHECK_FOR_CONFLICTING_PROCESSES);
      }
      session->run();
      break;
    case Elevation::REFUSED:
      session->cancel();
      break;
    case Elevation::FAILED:
      notify(notifications::HandleProductErrorCommand::HANDLE_ERROR_NOTIFICATION_COMMAND,
             elevationError(reply, session->sessionId()).c_str());
      break;
  }
}

}  // namespace velto::ProductsPanel
