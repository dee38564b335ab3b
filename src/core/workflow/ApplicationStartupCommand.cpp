#include "core/workflow/ApplicationStartupCommand.h"

#include <cstddef>

#include "core/host/ProcessMessageManager.h"
#include "core/workflow/BLDataHandlerCommand.h"
#include "core/workflow/ExecuteAppsPanelWorkflowCommand.h"
#include "core/workflow/InitializeComponentCommand.h"
#include "core/workflow/RelaunchWorkflowHandler.h"
#include "core/workflow/StateManager.h"
#include "core/workflow/WorkflowManager.h"
#include "global/CommandLineProxy.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ScreenInfoProxy.h"
#include "global/UserSigninEventCommand.h"
#include "global/UserSignoutEventCommand.h"
#include "sessions/SessionRegistries.h"
#include "ui/ResetAllDataCommand.h"

namespace velto::ProductsPanel {

namespace {

template <typename Base, typename Made>
std::unique_ptr<Base> make() {
  return std::make_unique<Made>();
}

// In the order of their registration.
constexpr std::unique_ptr<PanelMVC::Patterns::Proxy> (*kProxies[])() = {
    make<PanelMVC::Patterns::Proxy, AllSessionsDataProxy>,
    make<PanelMVC::Patterns::Proxy, ProductsSessionProxy>,
    make<PanelMVC::Patterns::Proxy, AllUpdateSessionsProxy>,
    make<PanelMVC::Patterns::Proxy, DLMZStringProxy>,
    make<PanelMVC::Patterns::Proxy, GlobalSessionProxy>,
    make<PanelMVC::Patterns::Proxy, ScreenInfoProxy>,
    make<PanelMVC::Patterns::Proxy, CommandLineProxy>,
    make<PanelMVC::Patterns::Proxy, GlobalDataProxy>,
};

struct GlobalCommand {
  const char* name;  // null: the command knows its names itself
  std::unique_ptr<BaseCommand> (*make)();
};
constexpr GlobalCommand kCommands[] = {
    {notifications::WorkflowManager::EXECUTE_WORKFLOW_MANAGER, make<BaseCommand, WorkflowManager>},
    {notifications::StateManager::EXECUTE_WORKFLOW, make<BaseCommand, StateManager>},
    {notifications::BLDataHandlerCommand::BL_DATAHANDLER, make<BaseCommand, BLDataHandlerCommand>},
    {nullptr, make<BaseCommand, UserSigninEventCommand>},
    {notifications::ExecuteAppsPanelWorkflowCommand::START_APPS_PANEL_WORKFLOW_COMMAND,
     make<BaseCommand, ExecuteAppsPanelWorkflowCommand>},
    {notifications::ResetAllDataCommand::RESET_ALL_DATA_COMMAND,
     make<BaseCommand, ResetAllDataCommand>},
    {notifications::InitializeComponentCommand::INIT_BUSINESS_LAYER,
     make<BaseCommand, InitializeComponentCommand>},
    {notifications::RelaunchWorkflowHandler::HANDLE_RELAUNCH_WORKFLOW_COMMAND,
     make<BaseCommand, RelaunchWorkflowHandler>},
    {notifications::UserSignoutEventCommand::USER_SIGNOUT_COMMAND,
     make<BaseCommand, UserSignoutEventCommand>},
};

}  // namespace

// Making them registers nothing, and none may ask for the manager or the facade yet.
ApplicationStartupCommand::ApplicationStartupCommand() {
  for (const auto makeProxy : kProxies) proxies.push_back(makeProxy());
  for (const GlobalCommand& command : kCommands) commands.push_back(command.make());
}

void ApplicationStartupCommand::execute(const INotification&) {
  FacadeWrapper* facade = FacadeWrapper::getInstance();
  for (const auto& proxy : proxies) facade->registerProxy(proxy.get());
  findProxy<ScreenInfoProxy>()->setDPIType(GetMessageManager()->isHighDPI);
  for (std::size_t i = 0; i < commands.size(); ++i) {
    if (kCommands[i].name != nullptr) {
      facade->registerCommand(kCommands[i].name, commands[i].get());
    } else {
      commands[i]->registerCommands(facade);
    }
  }
}

}  // namespace velto::ProductsPanel
