#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "clients/CmdCntrClient.h"
#include "clients/ElevationManagerClient.h"
#include "clients/JobDocument.h"
#include "core/base/NotificationDataVO.h"
#include "core/host/ProcessMessageManager.h"
#include "core/workflow/InitializeComponentCommand.h"
#include "platform/Clock.h"
#include "sessions/SingleProductSession.h"
#include "tests/support/Panel.h"

namespace test {

// The panel with all its commands: sessions run from the click to their end, while the test plays
// the interface layer. Waits pass at once.
struct BusinessLayer : Panel {
  BusinessLayer() {
    manager.containerBL = &hostContainer;
    manager.elevationClient = &elevation;
    manager.cmdCntrClient = &commandCentre;
    host.answer("getSystemStatistics", "<result/>");
    host.answer("LaunchLumoraHelper", "<output/>");
    host.answer("createSession", [this](const auto&) {
      const std::string key = std::to_string(++sessionCount);
      std::filesystem::create_directory(machine / key);
      return "<output><SessionKey>" + key + "</SessionKey><tempPath>" + (machine / key) +
             "</tempPath></output>";
    });
    velto::ProductsPanel::FacadeWrapper::getInstance()->registerCommand("INIT_BUSINESS_LAYER",
                                                                        &commands);
    velto::ProductsPanel::notify(
        velto::ProductsPanel::notifications::InitializeComponentCommand::INIT_BUSINESS_LAYER);
  }

  // Returns what the panel has asked the interface layer to do for sessions since the last call, in
  // that order.
  std::vector<std::string> takeJobs() {
    std::vector<std::string> jobs;
    const auto messages = host.messages();
    for (; readMessages < messages.size(); ++readMessages) {
      const auto& message = messages[readMessages];
      if (message.message == "PerformSessionJob") {
        jobs.push_back(velto::ProductsPanel::JobReply(message.xmlData).value("//operation"));
      } else if (message.message == "closeSessionAsync") {
        jobs.push_back(message.message);
      }
    }
    return jobs;
  }

  // Hands the panel a result of the interface layer for this native session. `content` is what it
  // says besides the session's key.
  static void deliver(const std::string& sessionKey, const std::string& name,
                      const std::string& content = "") {
    const velto::ProductsPanel::NotificationDataVO result{
        name, "<output><SessionKey>" + sessionKey + "</SessionKey>" + content + "</output>"};
    velto::ProductsPanel::notify(
        velto::ProductsPanel::notifications::ProductSessionNativeDataHandler::
            HANDLE_PRODUCT_SESSION_NATIVE_DATA_COMMAND,
        &result);
  }
  // Tells the panel that the interface layer's installer has ended with this exit code.
  static void endRun(const std::string& sessionKey, int exitCode) {
    deliver(sessionKey, "InstallProgress",
            "<isComplete>true</isComplete><errorType>DECode</errorType><exitCode>" +
                std::to_string(exitCode) + "</exitCode>");
  }

  // Returns the dialog that is shown, or null.
  const velto::ProductsPanel::PopupVo* dialog() const {
    const auto& dialogs = session.globalSessionData.popupsByContext;
    return dialogs.empty() ? nullptr : dialogs.begin()->second;
  }
  // Clicks a button of the dialog, if one is shown. `options` is the markup of the dialog's
  // options.
  void answerDialog(const std::string& button, const std::string& options = "") const {
    const auto& dialogs = session.globalSessionData.popupsByContext;
    if (dialogs.empty()) return;
    const velto::ProductsPanel::NotificationDataVO answer{
        "", "<propertyChange><data><applet><CommandLineArguments><context>" +
                dialogs.begin()->first + "</context><buttonClicked>" + button + "</buttonClicked>" +
                options + "</CommandLineArguments></applet></data></propertyChange>"};
    velto::ProductsPanel::notify(
        velto::ProductsPanel::notifications::PopupManager::RECEIVE_POPUP_EVENT_FROM_UI, &answer);
  }

  // Returns the session that has this native session. Null when there is none.
  velto::ProductsPanel::SingleProductSession* find(const std::string& sessionKey) const {
    return productSessions.getAppropriateSessionProxyForSessId(sessionKey);
  }

  int sessionCount = 0;  // also the key of the last native session

 private:
  const platform::Replaceable<void(double)>::Replacement clock =
      platform::sleepMs.replaceWith([](double) {});
  velto::ProductsPanel::ContainerClientWrapper hostContainer{
      {}, velto::ProductsPanel::GetMessageManager()->getExternalGateway()};
  velto::ProductsPanel::ElevationManagerClient elevation{velto::ProductsPanel::GetMessageManager()};
  velto::ProductsPanel::CmdCntrClient commandCentre{
      velto::ProductsPanel::GetMessageManager()->getExternalGateway(), {}};
  velto::ProductsPanel::InitializeComponentCommand commands;
  std::size_t readMessages = 0;
};

}  // namespace test
