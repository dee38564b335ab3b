#include "core/workflow/ApplicationStartupCommand.h"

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

// The commands that are needed before the first run, and `InitializeComponentCommand`, which makes
// all others.
constexpr std::unique_ptr<BaseCommand> (*kCommands[])() = {
    make<BaseCommand, WorkflowManager>,
    make<BaseCommand, StateManager>,
    make<BaseCommand, BLDataHandlerCommand>,
    make<BaseCommand, UserSigninEventCommand>,
    make<BaseCommand, ExecuteAppsPanelWorkflowCommand>,
    make<BaseCommand, ResetAllDataCommand>,
    make<BaseCommand, InitializeComponentCommand>,
    make<BaseCommand, RelaunchWorkflowHandler>,
    make<BaseCommand, UserSignoutEventCommand>,
};

}  // namespace

// The manager makes this object in its own constructor. So the proxies and commands mustn't use the
// manager or the facade until run() registers them.
ApplicationStartupCommand::ApplicationStartupCommand() {
  for (const auto makeProxy : kProxies) proxies.push_back(makeProxy());
  for (const auto makeCommand : kCommands) commands.push_back(makeCommand());
  on(notifications::ApplicationStartupCommand::APPLICATION_STARTUP,
     &ApplicationStartupCommand::run);
}

void ApplicationStartupCommand::run() {
  FacadeWrapper* facade = FacadeWrapper::getInstance();
  for (const auto& proxy : proxies) facade->registerProxy(proxy.get());
  findProxy<ScreenInfoProxy>()->setDPIType(GetMessageManager()->isHighDPI);
  for (const auto& command : commands) command->registerCommands(facade);
}

}  // namespace velto::ProductsPanel
