#pragma once

#include <memory>
#include <string>
#include <vector>

#include "clients/Analytics.h"
#include "clients/CmdCntrClient.h"
#include "core/host/ProcessMessageManager.h"
#include "sessions/ProductSessionStateManager.h"
#include "sessions/ProductSessionWorkflowManager.h"
#include "sessions/SingleProductSession.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"

namespace test {

inline void answer(const char* notification, PanelMVC::Interfaces::ICommand& command) {
  velto::ProductsPanel::FacadeWrapper::getInstance()->registerCommand(notification, &command);
}

// The driver of the sessions whose products the interface layer installs. Nobody does the work that
// it asks for: a test sees the requests, or answers them.
struct DownloadDriver : Panel {
  DownloadDriver() {
    answer("EXECUTE_PRODUCT_SESSION_WORKFLOW", driver);
    answer("SEND_ANALYTICS_COMMAND", analytics);
  }

  // A session of the product "DRAW" that downloads its only asset: it may be in any state.
  velto::ProductsPanel::SingleProductSession* open(
      const std::string& version, const velto::ProductsPanel::InstallRequest& request = {}) {
    using namespace velto::ProductsPanel;
    SingleProductSession* session = productSessions.addProductSessionAndProductProxy(
        version, std::make_unique<SingleProductSession>(addRow("DRAW", version),
                                                        ZV_INSTALL_WORKFLOW, request));
    session->getCurrSessionData()->setSessionId(version);
    session->resetSessionData();
    session->addDownloadAsset(
        "<asset><asset_path>https://server/a.zip</asset_path><asset_type>zip</asset_type></asset>");
    session->moveToNextAssetContainer();
    session->setDLMState(ASSET_HANDLING_WORKFLOW, FILE_DOWNLOADING_STATE, {});
    return session;
  }

  velto::ProductsPanel::ProductSessionWorkflowManager driver;
  std::vector<velto::ProductsPanel::ETSInfoVO> usageEvents;
  Command analytics{[this](const auto& notification) {
    using velto::ProductsPanel::ETSInfoVO;
    usageEvents.push_back(*test::bodyAs<ETSInfoVO>(notification));
  }};
};

// The whole machine: the driver with the events that move a session on.
struct DownloadMachine : DownloadDriver {
  DownloadMachine() {
    manager.cmdCntrClient = &commandCentre;
    for (const char* name :
         {"EXEUCTE_PRODUCT_DOWNLOAD_WORKFLOW", "DLM_DOWNLOAD_PREPARED_NOTIFICATION",
          "productDownloadCompleteSignal", "ASSET_FILE_EXTRACT_COMPLETE_NOTIFICATION",
          "DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION", "MEDIA_INFORMATION_PARSED_NOTIFICATION",
          "INSTALL_COMPLETE_NOTIFICATION", "closeSessionCompleteSignal", "PRODUCT_CANCEL_CLICKED",
          "QUIT_BUTTON_YES_NOTIFICATION", "UNINSTALL_COMPLETE_NOTIFICATION",
          "CHECK_UPDATES_COMPLETE_NOTIFICATION", "APPLY_UPDATES_COMPLETE_NOTIFICATION",
          "OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION", "INSTALL_REPAIR_COMPLETE_NOTIFICATION",
          "CONFLICTING_PROCESS_LINK_NOTIFICATION_COMMAND"}) {
      answer(name, events);
    }
  }

  velto::ProductsPanel::CmdCntrClient commandCentre{
      velto::ProductsPanel::GetMessageManager()->getExternalGateway(), {}};
  velto::ProductsPanel::ProductSessionStateManager events;
};

// The states that were entered, in the words of the log.
inline std::vector<std::string> statesIn(const LogCapture& log) {
  constexpr char kTo[] = " to ";
  std::vector<std::string> states;
  for (const std::string& text : log.texts()) {
    if (text.find(": state transition from ") == std::string::npos) continue;
    states.push_back(text.substr(text.find(kTo) + sizeof kTo - 1));
  }
  return states;
}

// What the interface layer reports for a session.
inline std::string resultFor(const velto::ProductsPanel::SingleProductSession* session,
                             const std::string& elements = "") {
  return "<output><SessionKey>" + session->sessionId() + "</SessionKey>" + elements + "</output>";
}

}  // namespace test
