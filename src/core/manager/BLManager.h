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

// The business-logic manager, which the host's three functions call. The plug-in has one. It starts
// and stops the plug-in, answers the host's questions at once on the host's thread, and queues all
// other messages for the worker. Some functions have no caller in the panel.
class ProductsAppBLManager : public ProcessMessageManager, public ManagerServices {
 public:
  // What the user can click in the error dialog.
  enum ButtonClicked {
    BUTTON_PRIMARY = 0,
    BUTTON_TERTIARY = 1,
    BUTTON_CANCEL = 2,
    BUTTON_LINK = 3
  };

  // Returns the manager, and makes it when there is none. It is never destroyed: a worker that
  // hangs may use it while the process exits.
  static ProductsAppBLManager* GetInstance();
  ~ProductsAppBLManager() override;

  // Starts the plug-in. Returns 0, or 1 when it can't start, as after finalize().
  int initialize(const char* initXML, InitializationStructure* init) override;
  // Closes all sessions and stops the plug-in. Two threads may call it at once. Always returns 0.
  int finalize(const char* arg) override;
  // Answers the message at once when it has a handler here. Otherwise queues it for the worker.
  // Always true.
  bool processMessage(const std::string& name, const std::string& xmlData,
                      ProcessMessageOutput& output, const MessageObject& message) override;
  // Sends the message to the host. A "PropertyChange" goes to the user interface, whoever it is
  // addressed to.
  std::string sendMessage(MessageObject& message) override;

  // The panel's window.

  ProcessMessageOutput sendMessageToUI(const std::string& name, const std::string& payload,
                                       const ViewSubject& subject = {}) override;
  // Sends the messages that wait for a window, if one is open.
  void sendQueuedMessagesToUI();
  // Whether the window with this id is open.
  bool isViewCreatedForInstance(const std::string& instanceID) const;
  // Forgets the window with this id. It gets no more messages.
  void removeInstanceReferenceFromViewList(const std::string& instanceID);
  void sendPropertyChangeEventToUI(const std::string& propertyID, YELMUtils::XmlBuilder&& data,
                                   const ViewSubject& subject = {},
                                   bool checkNetworkScrim = false) override;
  void takeBackFromUI(const std::string& subject) override { mUIChannel.drop(subject); }
  void repeatToUI() override;
  void SendFilterChangeToUI(const std::string& filterName) override;
  // Tells the container to cover the panel with a network error. `context` names the row that it is
  // about.
  void ShowNtwrkErrorScrim(const std::string& context);
  void showSpinner();
  // Queues the filter that the user chose last, before all other messages: a reloaded window begins
  // with it.
  void handleReload();
  // Does nothing. The host's message "UserAction" has no handler here: the worker takes it.
  ProcessMessageOutput UserAction(const MessageObject&) { return "Success"; }
  bool ShouldCommunicationWithContainer() override;
  bool ShowErrorDialog(const ProductErrorVo& error) override;
  void showProxyError() override;

  // Texts.

  std::string getLocalizedString(const std::string& key) override;
  // Returns one of the texts that the manager asks for while it starts. Afterwards use
  // getLocalizedString(key), which any thread may call.
  std::string getLocalizedString(const std::string& literal, const std::string& dictionaryPath);
  LocalizationManager& getLocalizationManager() override { return mLocalizationManager; }
  const AppsPanelUIStrings& getUIStrings() const override { return mUIStrings; }
  // Returns the language in which the host shows the panel. "en_US" when the host doesn't say.
  std::string getLocaleForApplet();
  // Fills in the captions of the preferences tab. Always true.
  bool initPrefsLocalization();

  // The panel's tab in the client's preferences.

  ProcessMessageOutput updatePreferences(const std::string& prefXml) override;
  void updatePreferenceEnable(bool isEnabled) override;
  void tellPreferencesTab() override;

  // The companions.

  ContainerClientWrapper* getContainerBL() override { return mContainerBL.get(); }
  ContainerClientWrapper* getContainerUINative() override { return mContainerUINative.get(); }
  CmdCntrClient* getCmdCntrClient() override { return mCmdCntrClient.get(); }
  ElevationManagerClient* getElevationClient() override { return mElevationClient.get(); }
  // Sends a message to the command centre, and returns the reply.
  std::string sendDataToZarvikCommandCentre(const std::string& name, const std::string& data);
  // Sends a message to the container's component "K7Container_BL", and returns the reply.
  std::string sendDatatoContainerBL(const std::string& name, const std::string& data);
  // Asks the notification engine for the notifications with these ids. The answer arrives as a
  // message of the host that is named `requestorNamespace`.
  void sendNotificationDataRequestToNE(const std::vector<std::string>& ids,
                                       const std::string& requestContext,
                                       const std::string& requestorNamespace);
  // Asks the notification engine for the notification with this id. The answer arrives as a message
  // of the host that is named `requestorNamespace`.
  void sendNotificationDataRequestToNE(const std::string& id, const std::string& requestContext,
                                       const std::string& requestorNamespace);
  // Tells the notification engine to report the notifications of this type and sub-type. They
  // arrive as messages of the host that are named `observerNamespace`.
  static void registerForExtNotifications(const std::string& type, const std::string& subType,
                                          const std::string& observerNamespace);
  // Tells the host to unload the user interface. `extra` is markup, and is added to the request as
  // it is.
  void unloadView(const char* extra);

  // The panel's state, for the code below the manager.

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

  // Fills the tables of the messages that are answered at once.
  void registerHandlers();
  void createClients();
  void initLocalization();
  // Asks the host for many texts in one request, and keeps the replies for getLocalizedString().
  void getAllLocalizedStrings(const std::string& dictionaryPath);
  // Sends the texts to the windows that were opened before the texts had come.
  void greetEarlyViews();
  // Asks the host for the user's clicks.
  void registerUserActions();
  // Asks the client for the messages of other programs that concern the panel.
  void registerMessageTypes();

  // The handlers of the host's messages. They run on the host's thread.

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
  // Whether the menu offers the user a refresh now.
  bool canRefresh();

  // Handles a click on this button of the error dialog. `context` is that of the dialog.
  template <ButtonClicked button>
  ProcessMessageOutput ErrorDialogCallbackHandler(const std::string& context) {
    ErrorDialogCallbackHandler(context, button);
    return {};
  }
  // Reports a click in the error dialog as if the user had clicked in the panel's window. `context`
  // is that of the dialog.
  void ErrorDialogCallbackHandler(const std::string& context, ButtonClicked button);
  ProcessMessageOutput OnSkimErrorCloseCancel(const std::string& context);
  ProcessMessageOutput ErrorDescriptionLinkClick(const std::string& context);
  ProcessMessageOutput ErrorHeaderLinkClick(const std::string& context);
  ProcessMessageOutput productsAppPopup(const std::string& propertyChange);

  // The panel's tab in the client's preferences.

  // Reads the user's preferences again, and returns what the preferences tab shows.
  AppsPreferencesData getPrefXmlData();
  // Saves the folder that the user has chosen to install into, and refreshes the products. An empty
  // folder leaves the old one in use. Runs on the worker, which uses the preferences too.
  void takeInstallLocation(const std::string& folder);
  // Tells the user why products can't be installed into a folder. `code` is the interface layer's
  // reason.
  void refuseInstallLocation(const std::string& code);
  // Records whether the folder that the user has chosen can be used, and the text that says why
  // not.
  void setFolderCheck(const std::string& code, const std::string& text);
  // Tells the preferences tab whether the user may change anything.
  void EnablePreferences();
  // Sends a message to the preferences tab.
  void sendToPreferencesView(const std::string& name, const std::string& document);

  // Shut-down.

  // Marks the panel as closing, and tells the worker to cancel all sessions. Waits for that no
  // longer than the limit.
  void requestQuit(std::chrono::milliseconds limit);
  // Forgets a window that is closed, and its dialogs. The message is queued for the worker, which
  // cancels what the user has asked for there.
  void loseView(const std::string& instanceID, const MessageObject& message);

  // Whether the client's launch mode shows the container instead of the panel's window.
  bool isContainerTheView();
  // Makes a message with this name that has the panel as its sender.
  MessageObject ownMessage(const std::string& name) const;
  // Keeps the message if it has to wait for a window. Returns whether it has.
  bool keepForView(Messageinfo message);
  // Sends a message to the panel's window, or to the container when that is shown instead.
  std::string sendToView(const std::string& name, YELMUtils::XmlBuilder&& payload);

  // Whether the tables of handlers are complete. Until then all messages are queued.
  std::atomic<bool> isAnswering{false};
  std::unique_ptr<ApplicationStartupCommand> mStartupCommand;
  UIChannel mUIChannel{[this] { return isContainerTheView(); }};
  LocalizationManager mLocalizationManager;
  std::map<std::string, std::string> localizedStringsCache;
  std::mutex textsMutex;  // protects the two members below
  bool areTextsThere = false;
  bool isPreferencesViewWaiting = false;
  std::unique_ptr<CmdCntrClient> mCmdCntrClient;
  std::mutex preferencesMutex;
  AppsPreferencesData mPreferencesData;        // protected by `preferencesMutex`
  std::atomic<std::size_t> shownLanguages{0};  // how many the preferences tab offers
  YELMUtils::SharedText shownChoices;          // what the tab shows; empty before it is opened
  AppsPanelUIStrings mUIStrings;               // written by initialize() only
  std::atomic<bool> mQuitEnabled{true};        // whether the container was told it may quit
  std::atomic<bool> mIsReset{false};           // whether finalize() has reset all data
  std::unique_ptr<ContainerClientWrapper> mContainerBL;
  std::unique_ptr<ContainerClientWrapper> mContainerUINative;
  std::unique_ptr<ElevationManagerClient> mElevationClient;
};

}  // namespace velto::ProductsPanel
