/*
 * Brings up the interface layer, creates the commands listed in `kCommands` and registers them
 * with the facade, then asks for the system info. The last step fixes the order in
 * InitializeComponentCommand::run(): its notification is received by PopulateSystemInfoCommand,
 * which the loop creates, and that command sends a request to the interface layer. An unusable
 * answer is passed to the global error handler, which is among the created commands, too.
 */
#include "core/workflow/InitializeComponentCommand.h"

#include <string>

#include "catalog/FFCRelatedCommand.h"
#include "catalog/HandleAutoRefreshSignalCommand.h"
#include "catalog/IconsRelatedCommand.h"
#include "catalog/ResolveCommands.h"
#include "catalog/SelfUpdateCommands.h"
#include "catalog/UpdaterPreferenceCommands.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/workflow/InputDownloadRequests.h"
#include "core/workflow/PreProcessAppletCommand.h"
#include "core/workflow/SessionJobQueueCmds.h"
#include "core/workflow/SessionNativeDataHandler.h"
#include "core/workflow/SessionRelatedEventCommand.h"
#include "core/workflow/UpdatesRelatedCommand.h"
#include "global/GlobalDataProxy.h"
#include "global/HeaderBarManager.h"
#include "global/InstallationCompleteNotificationCommand.h"
#include "global/LoadPreferencesCommands.h"
#include "global/NotificationResultCommands.h"
#include "global/PrefSaveNotificationCommand.h"
#include "global/SendAnalyticsCommand.h"
#include "global/SendAvailableUpdatesNotificationCommand.h"
#include "global/ShowPreferencesCommand.h"
#include "operations/ConflictingProcessRelatedCommand.h"
#include "operations/ProductSessionUninstallManager.h"
#include "operations/ProductUtilitiesCommand.h"
#include "sessions/InitializeProductSessionCommand.h"
#include "sessions/ProductDownloadRelatedCommand.h"
#include "sessions/ProductExtractionRelatedCommand.h"
#include "sessions/ProductInstallationRelatedCommand.h"
#include "sessions/ProductSessionNativeDataHandler.h"
#include "sessions/ProductSessionStateManager.h"
#include "sessions/ProductSessionWorkflowManager.h"
#include "sessions/ZVProductSessionStateManager.h"
#include "ui/GlobalErrorCommands.h"
#include "ui/HandleProductErrorCommand.h"
#include "ui/NetworkProxyRelatedCommand.h"
#include "ui/PopupManager.h"
#include "ui/ProductSessionUIEventsHandler.h"
#include "ui/RefreshProductsArrayListCommand.h"
#include "ui/ResetAllDataCommand.h"
#include "updates/HandleUpdateSessionNativeData.h"
#include "updates/InitUpdateSessionCommand.h"
#include "updates/UpdateAllCommand.h"
#include "updates/UpdateDownloadCommands.h"
#include "updates/UpdateErrorHandlingCommands.h"
#include "updates/UpdateInstallCommands.h"
#include "updates/UpdateSessionMiscCommands.h"
#include "updates/UpdateSessionStateManager.h"
#include "updates/UpdateSessionStateWorker.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

// Gives all commands one function type, so that a table can hold them; a constructor itself can't
// be pointed to. `Command` must derive from BaseCommand and have a constructor that needs no
// arguments.
template <typename Command>
std::unique_ptr<BaseCommand> make() {
  return std::make_unique<Command>();
}

// The table holds functions, not objects, so none of these commands is made before run() calls
// them, from top to bottom. A new command needs its header above and an entry here.
constexpr std::unique_ptr<BaseCommand> (*kCommands[])() = {
    // The rows and their list, preferences, notifications on the desktop, usage events.
    make<ResolveAllProductsInTheListCommand>,
    make<ResolveAllStandAlonePatchesCommand>,
    make<ResolveAndRefreshAllProductsCommand>,
    make<ResolveInstallLanguageForProductSession>,
    make<RefreshProductsArrayListCommand>,
    make<ProductsRelatedCommand>,
    make<ViewRelatedCommand>,
    make<PopulateSystemInfoCommand>,
    make<ParseInputDownloadRequestCommand>,
    make<LoadPreferencesForCurrentUserCommand>,
    make<ShowPreferencesCommand>,
    make<PrefSaveNotificationCommand>,
    make<PrefBrowseNotificationCommand>,
    make<PrefCancelNotificationCommand>,
    make<SendAvailableUpdatesNotificationCommand>,
    make<handleUpdateIgnoreEvent>,
    make<InstallationCompleteNotificationCommand>,
    make<NetworkProxyRelatedCommand>,
    make<SendAnalyticsCommand>,

    // The run, what all kinds of sessions share, popups.
    make<FFCRelatedCommand>,
    make<IconsRelatedCommand>,
    make<SessionJobQueueCmds>,
    make<SessionRelatedEventCommand>,
    make<PreProcessAppletCommand>,
    make<SessionNativeDataHandler>,
    make<ProductSessionUIEventsHandler>,
    make<ProcessInputDownloadRequestsCommand>,
    make<HandleAutoRefreshSignalCommand>,
    make<CheckForRUVUpdateCommand>,
    make<PopulateUpdaterPrefs>,
    make<TriggerRUVUpdateCommand>,
    make<PopupManager>,
    make<HeaderBarManager>,

    // Product sessions.
    make<InitializeProductSessionCommand>,
    make<ProductDownloadRelatedCommand>,
    make<ProductExtractionRelatedCommand>,
    make<ConflictingProcessRelatedCommand>,
    make<ProductUtilitiesCommand>,
    make<ProductInstallationRelatedCommand>,
    make<ProductSessionUninstallManager>,
    make<ProductSessionStateManager>,
    make<ZVProductSessionStateManager>,
    make<HandleProductErrorCommand>,
    make<ProductSessionWorkflowManager>,
    make<ProductSessionNativeDataHandler>,

    // Update sessions.
    make<UpdateSessionStateManager>,
    make<UpdateSessionStateWorker>,
    make<HandleUpdateSessionNativeData>,
    make<InitUpdateSessionCommand>,
    make<UpdateInstallCommands>,
    make<UpdateDownloadCommands>,
    make<UpdateSessionMiscCommands>,
    make<UpdateErrorHandlingCommands>,
    make<UpdateAllCommand>,

    // The updates and the preferences of all users.
    make<UpdatesRelatedCommand>,
    make<ReadUpdatesPreferenceCommand>,
    make<ReadGlobalPrefCommand>,

    // Errors of the panel.
    make<GlobalErrorRetryHandler>,
    make<GlobalErrorHandler>,
    make<DownloadErrorHandler>,
};

}  // namespace

// This command isn't in `kCommands`: it has to exist before the table is used, since its own run()
// walks it.
InitializeComponentCommand::InitializeComponentCommand() {
  on(notifications::InitializeComponentCommand::INIT_BUSINESS_LAYER,
     &InitializeComponentCommand::run);
}

void InitializeComponentCommand::run() {
  // Failures are ignored here: if the interface layer hasn't started, the first request to it
  // fails.
  static_cast<void>(interfaceLayer().loadLayer());
  // The applet is started even if loadLayer() has failed, as neither result is looked at.
  static_cast<void>(interfaceLayer().startApplet());
  for (const auto make : kCommands) {
    // The vector moves its pointers when it grows, but the commands themselves stay at their
    // addresses. A second call of run() would add and register another set, as nothing here checks
    // for the first.
    ownedCommands.push_back(make());
    ownedCommands.back()->registerCommands(FacadeWrapper::getInstance());
  }
  notify(notifications::PopulateSystemInfoCommand::POPULATE_SYSTEM_INFO);
}

PopulateSystemInfoCommand::PopulateSystemInfoCommand() {
  on(notifications::PopulateSystemInfoCommand::POPULATE_SYSTEM_INFO,
     &PopulateSystemInfoCommand::run);
}

void PopulateSystemInfoCommand::run() {
  // The reply is needed at once, so run() goes on when the call has returned it. The text is kept
  // in a variable of its own, since the error notification below passes it on.
  const std::string reply =
      interfaceLayer().sendMessageSync("getSystemStatistics", JobDocument().text());
  JobReply statistics(reply);
  // A reply can be readable XML and still report an error, so both are checked. Text that isn't
  // XML takes the same way out as a reported error, and `systemInfo` isn't touched then.
  if (statistics.isXml() && !statistics.isError()) {
    findProxy<GlobalDataProxy>()->systemInfo.populateSystemInfo(statistics.document());
    // Without this return, a success would go on to the error below.
    return;
  }
  PANEL_LOG(Error, "PopulateSystemInfoCommand",
            "Failed to get the system info on the current platform");
  // The handler gets the reply as it came, not a parsed form. `reply` owns the text, so the
  // pointer is valid until run() returns.
  notify(notifications::GlobalErrorHandler::HANDLE_GLOBAL_ERROR_NOTIFICATION, reply.c_str());
}

}  // namespace velto::ProductsPanel
