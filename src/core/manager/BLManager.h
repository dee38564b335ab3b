#pragma once

#include <atomic>
#include <chrono>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "core/base/ManagerServices.h"
#include "core/host/ProcessMessageManager.h"
#include "core/manager/AppsPreferencesData.h"
#include "core/manager/UIChannel.h"
#include "localisation/AppsPanelUIStrings.h"
#include "localisation/LocalizationManager.h"
#include "yelmutils/SharedText.h"

namespace velto::ProductsPanel {

class ApplicationStartupCommand;

// The plug-in's one business-logic manager: what the host's three functions reach. It starts and
// stops the plug-in, answers the host's questions at once on the host's thread, and hands every
// other message to the worker.
class ProductsAppBLManager : public ProcessMessageManager, public ManagerServices {
 public:
  enum ButtonClicked {
    BUTTON_PRIMARY = 0,
    BUTTON_TERTIARY = 1,
    BUTTON_CANCEL = 2,
    BUTTON_LINK = 3
  };

  // Made by the first call and never destroyed: a worker that hangs may use it while the process
  // exits.
  static ProductsAppBLManager* GetInstance();
  ~ProductsAppBLManager() override;

  // The host's functions. initialize() is called once, finalize() maybe by two threads.
  int initialize(const char* initXML, InitializationStructure* init) override;
  int finalize(const char* arg) override;
  bool processMessage(const std::string& name, const std::string& xmlData,
                      ProcessMessageOutput& output, const MessageObject& message) override;
  // A "PropertyChange" is re-addressed to the user interface.
  std::string sendMessage(MessageObject& message) override;

  // The user interface.
  ProcessMessageOutput sendMessageToUI(const std::string& name, const std::string& payload,
                                       const ViewSubject& subject = {}) override;
  void sendQueuedMessagesToUI();
  bool isViewCreatedForInstance(const std::string& instanceID) const;
  void removeInstanceReferenceFromViewList(const std::string& instanceID);
  void sendPropertyChangeEventToUI(const std::string& propertyID, YELMUtils::XmlBuilder&& data,
                                   const ViewSubject& subject = {},
                                   bool checkNetworkScrim = false) override;
  void takeBackFromUI(const std::string& subject) override { mUIChannel.drop(subject); }
  void repeatToUI() override;
  void SendFilterChangeToUI(const std::string& filterName) override;
  void ShowNtwrkErrorScrim(const std::string& context);
  void showSpinner();
  // Shows the user's last filter again.
  void handleReload();
  // Not among the handlers: the worker answers the user's actions.
  ProcessMessageOutput UserAction(const MessageObject&) { return "Success"; }
  bool ShouldCommunicationWithContainer() override;
  bool ShowErrorDialog(const ProductErrorVo& error) override;
  void showProxyError() override;

  // Texts.
  std::string getLocalizedString(const std::string& key) override;
  std::string getLocalizedString(const std::string& literal, const std::string& dictionaryPath);
  LocalizationManager& getLocalizationManager() override { return mLocalizationManager; }
  const AppsPanelUIStrings& getUIStrings() const override { return mUIStrings; }
  // The language in which the host shows this applet.
  std::string getLocaleForApplet();
  bool initPrefsLocalization();

  // The preferences view.
  ProcessMessageOutput updatePreferences(const std::string& prefXml) override;
  void updatePreferenceEnable(bool isEnabled) override;
  void tellPreferencesTab() override;

  // The companions.
  ContainerClientWrapper* getContainerBL() override { return mContainerBL.get(); }
  ContainerClientWrapper* getContainerUINative() override { return mContainerUINative.get(); }
  CmdCntrClient* getCmdCntrClient() override { return mCmdCntrClient.get(); }
  ElevationManagerClient* getElevationClient() override { return mElevationClient.get(); }
  std::string sendDataToZarvikCommandCentre(const std::string& name, const std::string& data);
  std::string sendDatatoContainerBL(const std::string& name, const std::string& data);
  // Asks the notification engine for notifications; the answer arrives as a message named after the
  // namespace.
  void sendNotificationDataRequestToNE(const std::vector<std::string>& ids,
                                       const std::string& requestContext,
                                       const std::string& requestorNamespace);
  void sendNotificationDataRequestToNE(const std::string& id, const std::string& requestContext,
                                       const std::string& requestorNamespace);
  static void registerForExtNotifications(const std::string& type, const std::string& subType,
                                          const std::string& observerNamespace);
  // `extra` is markup.
  void unloadView(const char* extra);

  // State above this room.
  bool exchangeQuitEnabled(bool isEnabled) override { return mQuitEnabled.exchange(isEnabled); }
  bool hasCommandLine() override;
  std::string getCommandLineValForKey(const std::string& key) override;
  bool anyNonErrorSessionOpen() override;
  std::string getUpdatesSessionKey() override;

 private:
  using TextHandler = ProcessMessageOutput (ProductsAppBLManager::*)(const std::string& xmlData);
  using MessageHandler = ProcessMessageOutput (ProductsAppBLManager::*)(const MessageObject&);

  ProductsAppBLManager();

  // Start-up.
  void registerHandlers();
  void createClients();
  void initLocalization();
  void getAllLocalizedStrings(const std::string& dictionaryPath);
  void greetEarlyViews();
  void registerUserActions();
  void registerMessageTypes();

  // Answers to the host.
  ProcessMessageOutput Init(const MessageObject& message);
  ProcessMessageOutput ShowView(const std::string& data);
  ProcessMessageOutput SwitchViewMode(const MessageObject& message);
  ProcessMessageOutput drovelLaunched(const std::string& data);
  ProcessMessageOutput GetProductInfo(const std::string& data);
  ProcessMessageOutput UpdateAccessToken(const std::string& data);
  ProcessMessageOutput GetMenuList(const std::string& data);
  ProcessMessageOutput GetPreferencesMetadata(const std::string& data);
  ProcessMessageOutput CreatePrefsView(const std::string& data);
  ProcessMessageOutput ShowingPreferences(const std::string& data);
  ProcessMessageOutput ShowFileOpenDialog_Response(const std::string& folder);
  ProcessMessageOutput canQuit(const std::string& data);
  ProcessMessageOutput canSelfUpdate(const std::string& data);
  ProcessMessageOutput ShuttingDown(const std::string& data);
  ProcessMessageOutput startShutDown(const std::string& data);
  ProcessMessageOutput SigningOut(const MessageObject& message);
  ProcessMessageOutput OnUIQuit(const MessageObject& message);
  ProcessMessageOutput OnRenderProcessTerminated(const MessageObject& message);
  std::string initUI() const;
  void sendTexts();
  bool canRefresh();

  // The error dialog's answers. They bring the context that it was shown with.
  template <ButtonClicked button>
  ProcessMessageOutput ErrorDialogCallbackHandler(const std::string& context) {
    ErrorDialogCallbackHandler(context, button);
    return {};
  }
  void ErrorDialogCallbackHandler(const std::string& context, ButtonClicked button);
  ProcessMessageOutput OnSkimErrorCloseCancel(const std::string& context);
  ProcessMessageOutput ErrorDescriptionLinkClick(const std::string& context);
  ProcessMessageOutput ErrorHeaderLinkClick(const std::string& context);
  ProcessMessageOutput productsAppPopup(const std::string& propertyChange);

  // The preferences view.
  AppsPreferencesData getPrefXmlData();
  // On the worker, which may be at work on the preferences. Empty for the one that counts already.
  void takeInstallLocation(const std::string& folder);
  void refuseInstallLocation(const std::string& code);
  void setFolderCheck(const std::string& code, const std::string& text);
  void EnablePreferences();
  void sendToPreferencesView(const std::string& name, const std::string& document);

  // Shut-down.
  void requestQuit(std::chrono::milliseconds limit);
  // The worker does the rest.
  void loseView(const std::string& instanceID, const MessageObject& message);

  bool isContainerTheView();
  // A message that names this panel as its sender.
  MessageObject ownMessage(const std::string& name) const;
  // Whether the message now waits for a view.
  bool keepForView(Messageinfo message);
  std::string sendToView(const std::string& name, YELMUtils::XmlBuilder&& payload);

  // The tables of handlers are complete. Until then messages are queued.
  std::atomic<bool> isAnswering{false};
  std::unique_ptr<ApplicationStartupCommand> mStartupCommand;
  UIChannel mUIChannel{[this] { return isContainerTheView(); }};
  LocalizationManager mLocalizationManager;
  std::map<std::string, std::string> localizedStringsCache;
  std::mutex textsMutex;  // of the two that follow
  bool areTextsThere = false;
  bool isPreferencesViewWaiting = false;
  std::unique_ptr<CmdCntrClient> mCmdCntrClient;
  std::mutex preferencesMutex;
  AppsPreferencesData mPreferencesData;        // guarded by it: any thread may load the preferences
  std::atomic<std::size_t> shownLanguages{0};  // how many the tab was drawn with
  YELMUtils::SharedText shownChoices;          // what it was last told; empty: there is none
  AppsPanelUIStrings mUIStrings;               // only initialize() writes them
  std::atomic<bool> mQuitEnabled{true};        // what the container was last told
  std::atomic<bool> mIsReset{false};           // only finalize() does it
  std::unique_ptr<ContainerClientWrapper> mContainerBL;
  std::unique_ptr<ContainerClientWrapper> mContainerUINative;
  std::unique_ptr<ElevationManagerClient> mElevationClient;
};

}  // namespace velto::ProductsPanel
