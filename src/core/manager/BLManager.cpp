#include "core/manager/BLManager.h"

#include <utility>

#include "clients/CmdCntrClient.h"
#include "clients/CommunicationManager.h"
#include "clients/ContainerClientWrapper.h"
#include "clients/ElevationManagerClient.h"
#include "clients/NECommunicator.h"
#include "core/base/GlobalMessageHandler.h"
#include "core/base/Notify.h"
#include "core/workflow/ApplicationStartupCommand.h"
#include "panelmvc/Registries.h"
#include "platform/Screen.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlBuilder;

namespace {

constexpr double kHighResolution = 144;  // dots per inch

constexpr char kHandleNotification[] = "vorq.apps.BL.handleAppsNotification";

// Properties of the user interface whose changes come back as "UserAction".
constexpr const char* kUserActions[] = {
    "userActionProperty",
    "productsAppErrorGlobalUserAction",
    "userActionUpdateAll",
    "userActionInstallAll",
    "userActionCancel",
    "userActionPrefBrowse",
    "userActionUpdatePref",
    "userActionSymbolicLinkClick",
    "userActionManageApp",
    "userActionCustomerSupportLinkClick",
    "learnMoreLinkClick",
    "userActionAppsPopup",
    "QZ2015BannerClicked",
    "QZ2015_1_BannerClicked",
    "currentVersionUnApplicableBannerClicked",
    "QZ2015BannerCancelClicked",
    "QZ2015_1_BannerCancelClicked",
    "currentVersionUnApplicableBannerCancelClicked",
    "updateAllCurrentVersionButtonClicked",
    "updateAllCurrentVersionLearnMoreClicked",
    "mobileAppsLinkClicked",
    "updateAllPreviousVersionClicked",
    "updateAllCurrentVersionClicked",
    "categoryListClicked",
    "fotaraPanelSearchTriggered",
};

// The messages that the command centre is to pass on to the panel.
constexpr const char* kMessageTypes[] = {
    kHandleNotification,
    "vorq.apps.BL.checkAndTriggerAppsNotification",
    "vorq.localapps.panel.refresh.deployment",
    "vorq.localapps.panel.refresh.updates",
};

}  // namespace

ProcessMessageManager* GetMessageManager() {
  return ProductsAppBLManager::GetInstance();
}

ProductsAppBLManager* ProductsAppBLManager::GetInstance() {
  static auto* const manager = new ProductsAppBLManager;
  return manager;
}

ProductsAppBLManager::ProductsAppBLManager()
    : mStartupCommand(std::make_unique<ApplicationStartupCommand>()), mLocalizationManager(this) {
  mLocalizationManager.SetKeyPrefix(AppsPanelUIStrings::KEY_PREFIX);
}

ProductsAppBLManager::~ProductsAppBLManager() = default;

int ProductsAppBLManager::initialize(const char* initXML, InitializationStructure* init) {
  GlobalMessageHandler* worker = CommunicationManager::getInstance()->getGlobalMessageHandler();
  if (worker->isStopped()) return 1;
  constructPanelMVC();
  ProcessMessageManager::initialize(initXML, init);
  isHighDPI = platform::resolution() >= kHighResolution;
  mStartupCommand->registerCommands(FacadeWrapper::getInstance());

  // initLocalization() asks the host for the texts. The host may send messages meanwhile, so the
  // clients and handlers must be ready. The worker may need them as soon as it starts.
  createClients();
  registerHandlers();
  isAnswering = true;
  initLocalization();
  if (!worker->initMessageHandler()) {
    isAnswering = false;  // the clients stay: the host's messages may still use them
    return 1;
  }

  registerUserActions();
  auto commandLine = std::make_unique<MessageObject>();
  commandLine->message = "ProcessCommandLine";
  worker->addMessagetoQueue(std::move(commandLine));
  registerMessageTypes();
  return 0;
}

void ProductsAppBLManager::registerHandlers() {
  constexpr std::pair<const char*, MessageHandler> kMessageHandlers[] = {
      {"Init", &ProductsAppBLManager::Init},
      {"OnUIQuit", &ProductsAppBLManager::OnUIQuit},
      {"OnRenderProcessTerminated", &ProductsAppBLManager::OnRenderProcessTerminated},
      {"SigningOut", &ProductsAppBLManager::SigningOut},
      {"SwitchViewMode", &ProductsAppBLManager::SwitchViewMode},
  };
  constexpr std::pair<const char*, TextHandler> kTextHandlers[] = {
      {"ShowView", &ProductsAppBLManager::ShowView},
      {"GetPreferencesMetadata", &ProductsAppBLManager::GetPreferencesMetadata},
      {"CreatePrefsView", &ProductsAppBLManager::CreatePrefsView},
      {"ShowingPreferences", &ProductsAppBLManager::ShowingPreferences},
      {"ShowFileOpenDialog_Response", &ProductsAppBLManager::ShowFileOpenDialog_Response},
      {"canQuit", &ProductsAppBLManager::canQuit},
      {"canSelfUpdate", &ProductsAppBLManager::canSelfUpdate},
      {"ShuttingDown", &ProductsAppBLManager::ShuttingDown},
      {"GetProductInfo", &ProductsAppBLManager::GetProductInfo},
      {"appShuttingDownMsgName", &ProductsAppBLManager::startShutDown},
      {"drovelLaunched", &ProductsAppBLManager::drovelLaunched},
      {"UpdateAccessToken", &ProductsAppBLManager::UpdateAccessToken},
      {"OnSkimErrorClose", &ProductsAppBLManager::ErrorDialogCallbackHandler<BUTTON_PRIMARY>},
      {"OnSkimErrorCloseCancel", &ProductsAppBLManager::OnSkimErrorCloseCancel},
      {"ErrorDialogCallbackHandler",
       &ProductsAppBLManager::ErrorDialogCallbackHandler<BUTTON_PRIMARY>},
      {"ErrorDialogCallbackHandlerTertiary",
       &ProductsAppBLManager::ErrorDialogCallbackHandler<BUTTON_TERTIARY>},
      {"ErrorDialogCallbackHandlerCancel",
       &ProductsAppBLManager::ErrorDialogCallbackHandler<BUTTON_CANCEL>},
      {"ErrorDialogCallbackHandlerLink",
       &ProductsAppBLManager::ErrorDialogCallbackHandler<BUTTON_LINK>},
      {"ErrorDescriptionLinkClick", &ProductsAppBLManager::ErrorDescriptionLinkClick},
      {"ErrorHeaderLinkClick", &ProductsAppBLManager::ErrorHeaderLinkClick},
      {"productsAppPopup", &ProductsAppBLManager::productsAppPopup},
      {"GetMenuList", &ProductsAppBLManager::GetMenuList},
  };
  for (const auto& [name, handler] : kMessageHandlers) {
    mFunctionMessageObjectMapper.add(
        name, {static_cast<decltype(mFunctionMessageObjectMapper)::Handler>(handler)});
  }
  for (const auto& [name, handler] : kTextHandlers) {
    mFunctionMapper.add(name, {static_cast<decltype(mFunctionMapper)::Handler>(handler)});
  }
}

void ProductsAppBLManager::createClients() {
  ContainerClientInfo container{appletID, appletVersion, appletInstanceID, "K7Container_BL", "1.0"};
  mContainerBL = std::make_unique<ContainerClientWrapper>(container, &mGateway);
  container.targetID = "K7Container_UINative";
  mContainerUINative = std::make_unique<ContainerClientWrapper>(container, &mGateway);
  mCmdCntrClient = std::make_unique<CmdCntrClient>(
      &mGateway, CmdCntrClientInfo{appletID, appletVersion, appletInstanceID});
  mElevationClient = std::make_unique<ElevationManagerClient>(this);
}

void ProductsAppBLManager::registerUserActions() {
  XmlBuilder bindings(
      "<propertyBindings targetID=\"AppdAvuve_DE\" targetVersion=\"1.0\" targetInstanceID=\"" +
      YELMUtils::escapeXml(appletInstanceID) + "\" targetMessage=\"UserAction\"/>");
  for (const char* property : kUserActions) bindings.add("propertyID", property);
  sendSyncMessageToCore("RegisterProperties", bindings.text());
}

void ProductsAppBLManager::registerMessageTypes() {
  XmlBuilder types("<msgTypes/>");
  for (const char* type : kMessageTypes) types.add("msgType", type);
  mCmdCntrClient->sendMessageToCmdCntr("VORQ.CmdCntr.registerMsg", types.text(), "", "", "");
  for (const char* subType : {"action.new.product.update", "action.new.product.version"}) {
    registerForExtNotifications("com.velto.vorq.command.v1", subType, kHandleNotification);
  }
}

void ProductsAppBLManager::registerForExtNotifications(const std::string& type,
                                                       const std::string& subType,
                                                       const std::string& observerNamespace) {
  XmlBuilder request("<NEMessage action=\"RegisterObserver\"/>");
  request.add("type", type).add("sub-type", subType).add("observer-namespace", observerNamespace);
  NECommunicator::getInstance()->sendMessageToWNSClient(NECommunicator::MESSAGE, request.text());
}

}  // namespace velto::ProductsPanel
