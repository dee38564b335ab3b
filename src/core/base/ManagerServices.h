#pragma once

#include <string>

#include "core/host/ProcessMessageOutput.h"

namespace YELMUtils {
class XmlBuilder;
}

namespace velto::ProductsPanel {

class CmdCntrClient;
class ContainerClientWrapper;
class ElevationManagerClient;
class LocalizationManager;
class ProductErrorVo;
struct AppsPanelUIStrings;

// Says what a message to the panel's window is about. Windows that open later get the message, too,
// until a newer message about the same subject replaces it or `takeBackFromUI` withdraws it.
struct ViewSubject {
  // What the message is about, such as "list", or "list/error" for a part of it. When this is
  // empty, the message is sent only once, and not again to windows that open later.
  std::string name = "";
  // Whether the message replaces all earlier ones about the same subject and about its parts. So
  // one about "list" also replaces one about "list/error". If this is false, the message replaces
  // none.
  bool isWhole = false;
  // Whether the message is sent only once, and not again to windows that open later.
  bool isForOneView = false;
  // Whether at least one window has to get this message. While it waits for a window, no newer
  // message replaces it. Set for the first product list after a sign-in, which tells the window
  // something that later lists don't repeat.
  bool isOwed = false;
};

// The interface through which code in lower rooms uses the business-logic manager: to send
// messages, to get texts and clients, to ask for the panel's state. The manager implements it.
// Tests put another implementation in the manager's place.
class ManagerServices {
 public:
  virtual ~ManagerServices() = default;

  // Sends a message to the panel's window. While no window is open, the message is kept, and sent
  // when one opens. `payload` is XML or empty.
  //
  // Ignore the result. It isn't an answer of the window, and is "Failure" when the message is kept.
  virtual ProcessMessageOutput sendMessageToUI(const std::string& name, const std::string& payload,
                                               const ViewSubject& subject = {}) = 0;
  // Tells the panel's window that a property, such as "productsAppListChanged", has changed to
  // `data`. While no window is open, the message waits. `subject` says what the message is about,
  // such as "list", and whether windows that open later get it, too.
  //
  // `checkNetworkScrim` says whether the container also covers the panel with the error that the
  // network is gone. In spite of the name, nothing is checked.
  virtual void sendPropertyChangeEventToUI(const std::string& propertyID,
                                           YELMUtils::XmlBuilder&& data,
                                           const ViewSubject& subject = {},
                                           bool checkNetworkScrim = false) = 0;
  // Drops the messages about this subject, such as "list", and about its parts: those that wait for
  // a window, and those that a new window would get again.
  virtual void takeBackFromUI(const std::string& subject) = 0;
  // Sends the panel's window again all that a new window would get. Needed when the launch mode
  // ends: until then the container may have got the messages instead.
  virtual void repeatToUI() = 0;
  // Tells the panel's window to filter the list by this category, such as "Photo". While no window
  // is open, the message is kept, and sent when one opens.
  virtual void SendFilterChangeToUI(const std::string& filterName) = 0;
  // Shows the error in a dialog of the container, and doesn't wait for the user: his click comes
  // later, as a host message. Returns false when that fails.
  virtual bool ShowErrorDialog(const ProductErrorVo& error) = 0;
  // Shows, instead of the list, that the network proxy has refused a connection. The next list that
  // is sent replaces this error.
  virtual void showProxyError() = 0;

  // The panel's tab in the client's preferences.

  // Gives the manager a copy of the user's settings, with which it fills the preferences tab later.
  // Saves nothing. Nobody has to call this, since the manager takes a new copy itself whenever it
  // fills the tab. `prefXml` comes from buildPrefData(). Always returns an empty reply.
  virtual ProcessMessageOutput updatePreferences(const std::string& prefXml) = 0;
  // Sets whether the user may change anything in the preferences tab. If he may, and the tab shows
  // outdated settings, it is filled again first.
  virtual void updatePreferenceEnable(bool isEnabled) = 0;
  // Notes that the user has just changed a setting in the preferences tab, so that the tab isn't
  // filled again because of this change.
  //
  // `before` is what buildTabChoices() returned before the change. It serves to find out whether
  // the tab was already outdated then, and has to be filled again all the same.
  virtual void followPreferencesTab(const std::string& before) = 0;
  // Sends the user's settings to the preferences tab, unless it was sent the same ones last. While
  // nobody is signed in, sends nothing: the tab is filled again for the next user.
  virtual void correctPreferencesTab() = 0;

  // Texts.

  // Returns a text in the user's language, or in English when there is no translation. `key` is the
  // text's name, or its name and its English text, as in "Done=Done". For a name alone, the English
  // text comes from UIStringTable.def, or is the name itself when that lacks it.
  //
  // Hold no lock meanwhile: the host may be asked for the text.
  virtual std::string getLocalizedString(const std::string& key) = 0;
  virtual LocalizationManager& getLocalizationManager() = 0;
  virtual const AppsPanelUIStrings& getUIStrings() const = 0;

  // The companions.

  // Returns the object that talks to "K7Container_BL", the business logic of the container. The
  // manager owns it. Null before the manager has started.
  virtual ContainerClientWrapper* getContainerBL() = 0;
  // Returns the object that talks to "K7Container_UINative", the container's user interface, which
  // opens the dialog to choose a folder. The manager owns it. Null before the manager has started.
  virtual ContainerClientWrapper* getContainerUINative() = 0;
  // Returns the object that talks to the command centre, which passes messages between the
  // components of the client. The manager owns it. Null before the manager has started.
  virtual CmdCntrClient* getCmdCntrClient() = 0;
  // Returns the object that talks to the elevation manager, which does what needs administrator
  // rights. The manager owns it. Null before the manager has started.
  virtual ElevationManagerClient* getElevationClient() = 0;

  // Whether messages may still be sent to the container and to the panel's window. False once the
  // client is quitting. The functions of `ManagerServices` and `ContainerClientWrapper` that send
  // them check this themselves.
  virtual bool ShouldCommunicationWithContainer() = 0;
  // Records whether the user may quit the client, but doesn't tell the container: the caller does
  // that. Returns what was recorded before. When that is the same, the container needn't be told.
  virtual bool exchangeQuitEnabled(bool isEnabled) = 0;

  // The panel's state.

  // Whether getCommandLineValForKey() can look up launch arguments. False before the start-up. True
  // doesn't mean that any have come yet.
  virtual bool hasCommandLine() = 0;
  // Returns the launch argument with this name, such as "mode". Empty when it wasn't given.
  virtual std::string getCommandLineValForKey(const std::string& key) = 0;
  // Whether a session is open that hasn't stopped with an error, or an "update all" is running.
  // Also true before the start-up.
  virtual bool anyNonErrorSessionOpen() = 0;
  // Returns the key of the global session in which the panel looks for updates. Opens the session
  // first if it is closed; the caller needn't close it. Empty when that fails.
  virtual std::string getUpdatesSessionKey() = 0;
};

// Returns the business-logic manager, or what a test uses instead.
ManagerServices& managerServices();

// Whether the client was launched to install one product. Then the container is shown instead of
// the panel's window, and gets the messages for that window.
bool isProductInstallMode();

// Replaces the business-logic manager as long as this object lives. For tests.
class ManagerServicesReplacement {
 public:
  explicit ManagerServicesReplacement(ManagerServices& services);
  ~ManagerServicesReplacement();
  ManagerServicesReplacement(const ManagerServicesReplacement&) = delete;
  ManagerServicesReplacement& operator=(const ManagerServicesReplacement&) = delete;

 private:
  ManagerServices* const previous;
};

}  // namespace velto::ProductsPanel
