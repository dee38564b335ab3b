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
// other messages for the worker.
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

  // Starts the plug-in with the panel's start-up arguments, an XML text, and the host's functions.
  // Returns 0 for success, and 1 when it can't start. Call this only once: the plug-in can't start
  // again, even after finalize().
  int initialize(const char* initXML, InitializationStructure* init) override;
  // Closes all sessions and stops the plug-in. Two threads may call it at once. `arg` isn't used.
  // Always returns 0.
  int finalize(const char* arg) override;
  // Handles a message of the host. If the message has a handler here, calls it at once, and sets
  // `output` to its reply. Otherwise queues the message for the worker, and leaves `output` as it
  // is. Always returns true.
  bool processMessage(const std::string& name, const std::string& xmlData,
                      ProcessMessageOutput& output, const MessageObject& message) override;
  // Sends the message to the host at once, and returns the reply. If the message is named
  // "PropertyChange", first changes its receiver to the client's user interface.
  std::string sendMessage(MessageObject& message) override;

  // The panel's window.

  ProcessMessageOutput sendMessageToUI(const std::string& name, const std::string& payload,
                                       const ViewSubject& subject = {}) override;
  // Sends the messages that wait for a window, if one is open.
  void sendQueuedMessagesToUI();
  // Whether the window with this id is open. The panel doesn't call this.
  bool isViewCreatedForInstance(const std::string& instanceID) const;
  // Forgets the window with this id, since it was closed. When no other one is open, messages wait
  // until a window opens.
  void removeInstanceReferenceFromViewList(const std::string& instanceID);
  void sendPropertyChangeEventToUI(const std::string& propertyID, YELMUtils::XmlBuilder&& data,
                                   const ViewSubject& subject = {},
                                   bool checkNetworkScrim = false) override;
  void takeBackFromUI(const std::string& subject) override { mUIChannel.drop(subject); }
  void repeatToUI() override;
  void SendFilterChangeToUI(const std::string& filterName) override;
  // Has the container cover the panel with a network error. `context` names the row that the error
  // is about, such as "BBBB_1.0".
  void ShowNtwrkErrorScrim(const std::string& context);
  void showSpinner();
  // Called when the panel's window has loaded again. Has the window get the user's saved filter for
  // the list before all other messages. Does nothing when he has none.
  void handleReload();
  // Does nothing, and isn't called: the worker handles the user's clicks, which the host sends as
  // messages named "UserAction".
  ProcessMessageOutput UserAction(const MessageObject&) { return "Success"; }

  bool ShouldCommunicationWithContainer() override;
  bool ShowErrorDialog(const ProductErrorVo& error) override;
  void showProxyError() override;

  // Texts.

  std::string getLocalizedString(const std::string& key) override;
  // Returns one of the panel's fixed texts in the user's language. The start-up calls this to fill
  // `AppsPanelUIStrings`. For any other text, use getLocalizedString(key). `literal` is
  // "key=English text", and `dictionaryPath` is the folder with the translations. When there is no
  // translation, returns an empty text, and not the English one.
  std::string getLocalizedString(const std::string& literal, const std::string& dictionaryPath);
  LocalizationManager& getLocalizationManager() override { return mLocalizationManager; }
  const AppsPanelUIStrings& getUIStrings() const override { return mUIStrings; }
  // Returns the language in which the host shows the panel, such as "de_DE". "en_US" when the host
  // doesn't say. The panel doesn't call this.
  std::string getLocaleForApplet();
  // Fetches the captions of the preferences tab in the user's language. Always returns true. The
  // panel doesn't call this.
  bool initPrefsLocalization();

  // The panel's tab in the client's preferences.

  ProcessMessageOutput updatePreferences(const std::string& prefXml) override;
  void updatePreferenceEnable(bool isEnabled) override;
  void followPreferencesTab(const std::string& before) override;
  void correctPreferencesTab() override;

  // The companions.

  ContainerClientWrapper* getContainerBL() override { return mContainerBL.get(); }
  ContainerClientWrapper* getContainerUINative() override { return mContainerUINative.get(); }
  CmdCntrClient* getCmdCntrClient() override { return mCmdCntrClient.get(); }
  ElevationManagerClient* getElevationClient() override { return mElevationClient.get(); }
  // Sends a message to the command centre, which passes messages between the components of the
  // client. Returns the reply. The panel doesn't call this.
  std::string sendDataToZarvikCommandCentre(const std::string& name, const std::string& data);
  // Sends a message to the container's component "K7Container_BL", and returns the reply. The panel
  // doesn't call this.
  std::string sendDatatoContainerBL(const std::string& name, const std::string& data);
  // Asks the host's notification engine for the notifications with these ids. The answer comes
  // later, as a host message with the name `requestorNamespace`. `requestContext` is any text, to
  // tell requests apart.
  void sendNotificationDataRequestToNE(const std::vector<std::string>& ids,
                                       const std::string& requestContext,
                                       const std::string& requestorNamespace);
  // Asks the host's notification engine for the notification with this id. The answer comes later,
  // as a host message with the name `requestorNamespace`. `requestContext` is any text, to tell
  // requests apart. The panel doesn't call this.
  void sendNotificationDataRequestToNE(const std::string& id, const std::string& requestContext,
                                       const std::string& requestorNamespace);
  // Asks the host's notification engine to report the server's notifications of this type and
  // sub-type, such as "action.new.product.version". A host message with the name
  // `observerNamespace` then brings the ids of new notifications, but not their data.
  static void registerForExtNotifications(const std::string& type, const std::string& subType,
                                          const std::string& observerNamespace);
  // Tells the host to unload the user interface. `extra` is XML that is added to the request's
  // arguments, or an empty text. The panel doesn't call this.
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

  // Fills the tables of the messages that are answered at once. initialize() calls this.
  void registerHandlers();
  void createClients();
  void initLocalization();
  // Asks the host for many texts in one request, and keeps the replies for getLocalizedString().
  // `dictionaryPath` is the folder with the translations.
  void getAllLocalizedStrings(const std::string& dictionaryPath);
  // Sends the texts to the windows, and to the preferences tab, that were opened before the texts
  // had come.
  void greetEarlyViews();
  // Asks the host to report the user's clicks in the panel, as messages named "UserAction".
  void registerUserActions();
  // Asks the command centre and the notification engine to pass on what other programs and the
  // server say about new versions, updates and installs.
  void registerMessageTypes();

  // The handlers of the host's messages. They run on the host's thread.

  // Called when the panel's window is opened or loads again. Sends the window its texts, and what
  // it has to show, as messages of their own. The reply contains none of that.
  ProcessMessageOutput Init(const MessageObject& message);
  // Called when the user opens or leaves the panel's tab. Only tells the worker, which may send the
  // list again when the tab was opened.
  ProcessMessageOutput ShowView(const std::string& data);
  // Called for the host's message "SwitchViewMode". Only passes it on to the container, and always
  // replies "Success".
  ProcessMessageOutput SwitchViewMode(const MessageObject& message);
  // Called when the host asks whether DRVL, the component that synchronises files, was launched.
  // The answer is always no.
  ProcessMessageOutput drovelLaunched(const std::string& data);
  // Returns, as XML, the catalogue's versions of a product, installed or not, and the paths by
  // which they are launched. A path is empty when none is found.
  //
  // If that fails, the reply has a reason: "NoProductFound" when the catalogue lacks the product,
  // or "NotInitalized" while the panel can't tell, such as when a dialog is open.
  ProcessMessageOutput GetProductInfo(const std::string& data);
  ProcessMessageOutput UpdateAccessToken(const std::string& data);
  // Returns, as XML, the panel's entry in the container's menu, which refreshes the panel, and
  // whether it is enabled now. `data` isn't used.
  ProcessMessageOutput GetMenuList(const std::string& data);
  // Returns the name and the icon of the panel's preferences tab, as XML. Both are always "Apps".
  ProcessMessageOutput GetPreferencesMetadata(const std::string& data);
  // Called when the client's preferences window makes the panel's tab. Sends the tab its texts and
  // the settings. Whenever the tab is shown later, ShowingPreferences() is called.
  ProcessMessageOutput CreatePrefsView(const std::string& data);
  // Called when the preferences tab is shown. Sends the tab the settings. That is done later if
  // they aren't loaded yet, or if the worker still has to handle a change that the user has made
  // there.
  ProcessMessageOutput ShowingPreferences(const std::string& data);
  // Called when the user has chosen a folder to install products into. Asks the interface layer
  // whether the folder can be used, and waits for the answer. If it can, has the worker save it.
  // Does nothing when `folder` is empty, as after a cancelled dialog.
  ProcessMessageOutput ShowFileOpenDialog_Response(const std::string& folder);
  // Returns, as XML, whether the client may quit. It may not while a dialog or a session is open. A
  // session that has stopped with an error counts, too.
  ProcessMessageOutput canQuit(const std::string& data);
  // Returns, as XML, whether the client may quit to update itself. It may not while a dialog is
  // open or a session is at work. Unlike for canQuit(), a session that has stopped with an error
  // doesn't count.
  ProcessMessageOutput canSelfUpdate(const std::string& data);
  // Called when the client is about to quit. Has the worker cancel all sessions, but doesn't wait
  // until the sessions are closed. Returns after two seconds at most.
  ProcessMessageOutput ShuttingDown(const std::string& data);
  // Called for the host's message "appShuttingDownMsgName", when the client is about to quit. Has
  // the worker cancel all sessions, and waits up to two seconds for that, but not until they are
  // closed.
  ProcessMessageOutput startShutDown(const std::string& data);
  // Called when the user is signing out. Cancels all sessions, waits until they are closed, and
  // forgets the user's data.
  ProcessMessageOutput SigningOut(const MessageObject& message);
  // Called when the panel's window was closed. Has the worker cancel all sessions, whoever has
  // asked for them, and end all dialogs.
  ProcessMessageOutput OnUIQuit(const MessageObject& message);
  // Called when the process that draws the panel's window has died. Has the worker cancel all
  // sessions, whoever has asked for them, and end all dialogs.
  ProcessMessageOutput OnRenderProcessTerminated(const MessageObject& message);
  // Returns the document with the panel's texts, for its window.
  std::string initUI() const;
  // Sends the panel's texts to its window at once. They are never queued: Init() sends them to each
  // new window.
  void sendTexts();
  // Whether the user may refresh the panel now with the entry in the container's menu. He may when
  // the client is online, no run is under way, and no session is at work.
  bool canRefresh();

  // Called when the user has clicked `button` in the container's error dialog. Calls the other
  // function with this name, which has the panel handle the click like one in its own window.
  // `context` says what the dialog was about, usually a row, such as "BBBB_1.0". It is empty for an
  // error of the whole panel.
  template <ButtonClicked button>
  ProcessMessageOutput ErrorDialogCallbackHandler(const std::string& context) {
    ErrorDialogCallbackHandler(context, button);
    return {};
  }
  // Sends a click on this button of the container's error dialog to the client's user interface.
  // From there the click comes back to the panel, which handles it like one in its own window.
  // `context` says what the dialog was about, usually a row, such as "BBBB_1.0". It is empty for an
  // error of the whole panel.
  void ErrorDialogCallbackHandler(const std::string& context, ButtonClicked button);
  // Called when the user has clicked "Cancel" on the scrim, which covers the panel when the network
  // is gone. Passes the click on to the client's user interface. Does nothing while a session is
  // open, even one that has stopped with an error.
  ProcessMessageOutput OnSkimErrorCloseCancel(const std::string& context);
  // Opens the web page or file that the error of a row links to. `context` is the row's name, such
  // as "BBBB_1.0".
  ProcessMessageOutput ErrorDescriptionLinkClick(const std::string& context);
  // Opens the page of the customer support. `context` is its address.
  ProcessMessageOutput ErrorHeaderLinkClick(const std::string& context);
  // Called for the host's message "productsAppPopup". Shows an error in a dialog of the container.
  // `propertyChange` is the message's data: an XML document that contains the error. Always returns
  // an empty reply.
  ProcessMessageOutput productsAppPopup(const std::string& propertyChange);

  // The panel's tab in the client's preferences.

  // Fills `mPreferencesData`, the data of the preferences tab, from the user's settings that the
  // panel has loaded, and returns a copy. Also tells the tab whether the user may change the
  // settings. The caller must hold no lock, since this sends messages to the host.
  AppsPreferencesData getPrefXmlData();
  // Saves the folder that the user has chosen to install into, and refreshes the products. When
  // `folder` is empty, the old one stays in use, but the products are refreshed, too. Call this
  // only on the worker, since it changes the preferences.
  void takeInstallLocation(const std::string& folder);
  // Tells the user why products can't be installed into the folder that he has chosen. `code` is
  // the interface layer's reason, such as "2" for a path that is too long.
  void refuseInstallLocation(const std::string& code);
  // Records whether products can be installed into the folder that the user has chosen. `code` is
  // the interface layer's answer, "0" when they can. `text` says why not. The panel never reads
  // this record.
  void setFolderCheck(const std::string& code, const std::string& text);
  // Notes that the preferences tab may show outdated settings, so that it is filled again when the
  // next run shows its list. Does nothing when the user hasn't opened the tab yet.
  void drawPreferencesTabLater();
  // Tells the preferences tab whether the user may change the settings, as updatePreferenceEnable()
  // has recorded it. So it may also disable them, despite its name.
  void EnablePreferences();
  // Has the preferences tab show this folder as the one to install products into. Saves nothing.
  void sendInstallLocation(const std::string& folder);
  // Sends a message to the preferences tab. `document` is XML.
  void sendToPreferencesView(const std::string& name, const std::string& document);

  // Shut-down.

  // Marks the panel as closing, and has the worker ask all sessions to end. Waits until they have
  // been asked, but no longer than the limit. Only the first call does anything.
  void requestQuit(std::chrono::milliseconds limit);
  // Forgets a window that was closed, and the messages about its dialogs. Then queues the host's
  // message for the worker, which cancels all sessions and ends all dialogs.
  void loseView(const std::string& instanceID, const MessageObject& message);

  // Whether the client's launch mode shows the container instead of the panel's window. The
  // container then gets the messages for the window.
  bool isContainerTheView();
  // Makes a message with this name that has the panel as its sender.
  MessageObject ownMessage(const std::string& name) const;
  // Keeps the message and returns true if it has to wait for a window. Otherwise returns false, and
  // the caller sends it.
  bool keepForView(Messageinfo message);
  // Sends a message to the panel's window or, in the launch modes that show the container instead,
  // to the container. Doesn't wait for them: the reply comes from the host, not from the window.
  std::string sendToView(const std::string& name, YELMUtils::XmlBuilder&& payload);

  // Whether the tables of handlers are complete. Until then all messages are queued.
  std::atomic<bool> isAnswering{false};
  std::unique_ptr<ApplicationStartupCommand> mStartupCommand;
  UIChannel mUIChannel{[this] { return isContainerTheView(); }};
  LocalizationManager mLocalizationManager;
  // The texts that getAllLocalizedStrings() has got from the host, by "key=English text".
  // getLocalizedString(literal, dictionaryPath) takes them from here.
  std::map<std::string, std::string> localizedStringsCache;
  // Protects `areTextsThere` and `isPreferencesViewWaiting`.
  std::mutex textsMutex;
  // Whether the host has answered all requests for the panel's texts.
  bool areTextsThere = false;
  // Whether the preferences tab was made before the texts had come, and still needs them.
  bool isPreferencesViewWaiting = false;
  std::unique_ptr<CmdCntrClient> mCmdCntrClient;
  // Protects `mPreferencesData`.
  std::mutex preferencesMutex;
  AppsPreferencesData mPreferencesData;
  // How many languages the preferences tab offers. When the panel has another number of them, the
  // tab is filled again.
  std::atomic<std::size_t> shownLanguages{0};
  // The settings that the preferences tab was sent last, as a text of buildTabChoices(). It is
  // compared with a newer text to see whether they have changed since.
  YELMUtils::SharedText sentChoices;
  // What the preferences tab shows now, with what the user has changed there, as a text of
  // buildTabChoices(). If the panel's settings differ from it at the end of a run, the tab is
  // filled again.
  //
  // Empty until the tab is opened, and "outdated" when it has to be filled in any case.
  YELMUtils::SharedText shownChoices;
  // The panel's fixed texts. Only initialize() writes them.
  AppsPanelUIStrings mUIStrings;
  // False while a dialog or a removal keeps the user from quitting the client. The container is
  // told of changes. canQuit() also looks for other open sessions.
  std::atomic<bool> mQuitEnabled{true};
  // Whether finalize() has begun to reset all data, which it does only once.
  std::atomic<bool> mIsReset{false};
  std::unique_ptr<ContainerClientWrapper> mContainerBL;
  std::unique_ptr<ContainerClientWrapper> mContainerUINative;
  std::unique_ptr<ElevationManagerClient> mElevationClient;
};

}  // namespace velto::ProductsPanel
