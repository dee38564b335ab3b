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

// The subject of a message to the panel's window. A window that opens later gets the message again,
// until a newer message replaces it or `ManagerServices::takeBackFromUI` withdraws it.
struct ViewSubject {
  // Such as "list", or "list/error" for a part of it. Empty for a message that is never repeated.
  std::string name = "";
  // Whether the message replaces the earlier ones about this subject and its parts.
  bool isWhole = false;
  // Whether only one window gets the message: it isn't repeated to those that open later.
  bool isForOneView = false;
  // Whether a window has to get this message even if a newer one would replace it.
  bool isOwed = false;
};

// What the code below the business-logic manager needs from the manager, and from the panel's state
// above it. The manager implements it; tests put another implementation in the manager's place.
class ManagerServices {
 public:
  virtual ~ManagerServices() = default;

  // Sends a message to the panel's window. While no window is open, the message waits, and
  // "Failure" comes back. Once the panel is closing, nothing is sent.
  virtual ProcessMessageOutput sendMessageToUI(const std::string& name, const std::string& payload,
                                               const ViewSubject& subject = {}) = 0;
  // Tells the panel's window that a property has changed, with the document `data`. While no window
  // is open, the message waits. `checkNetworkScrim` also tells the container to cover the panel
  // with a network error, for the row that the document begins with.
  virtual void sendPropertyChangeEventToUI(const std::string& propertyID,
                                           YELMUtils::XmlBuilder&& data,
                                           const ViewSubject& subject = {},
                                           bool checkNetworkScrim = false) = 0;
  // Drops the messages about this subject and its parts: those that wait for a window, and those
  // that a new window would get again.
  virtual void takeBackFromUI(const std::string& subject) = 0;
  // Sends the panel's window again all that a new window would get. Needed when the launch mode
  // ends: until then the container may have got the messages instead.
  virtual void repeatToUI() = 0;
  // Tells the panel's window to filter the list by this category.
  virtual void SendFilterChangeToUI(const std::string& filterName) = 0;
  // Shows the error in a dialog of the container. False when nothing was shown.
  virtual bool ShowErrorDialog(const ProductErrorVo& error) = 0;
  // Shows the error that the network proxy has refused a connection. It takes the place of the
  // list.
  virtual void showProxyError() = 0;

  // The panel's tab in the client's preferences.

  // Takes over what the preferences tab shows from a "prefData" document.
  virtual ProcessMessageOutput updatePreferences(const std::string& prefXml) = 0;
  // Sets whether the user may change anything in the preferences tab.
  virtual void updatePreferenceEnable(bool isEnabled) = 0;
  // Sends the user's current choices to the preferences tab, if it was opened. Needed after each
  // choice: the user may have opened the tab again before the choice was taken.
  virtual void tellPreferencesTab() = 0;

  // Texts.

  // Returns the text for the key in the user's language. The key may bring its English text, as in
  // "Done=Done".
  virtual std::string getLocalizedString(const std::string& key) = 0;
  virtual LocalizationManager& getLocalizationManager() = 0;
  virtual const AppsPanelUIStrings& getUIStrings() const = 0;

  // The companions.

  // Talks to the container's component "K7Container_BL". Null before the manager has started.
  virtual ContainerClientWrapper* getContainerBL() = 0;
  // Talks to the container's component "K7Container_UINative", which opens the file dialog. Null
  // before the manager has started.
  virtual ContainerClientWrapper* getContainerUINative() = 0;
  // Talks to the command centre, which passes messages between the components of the desktop
  // client. Null before the manager has started.
  virtual CmdCntrClient* getCmdCntrClient() = 0;
  // Talks to the elevation manager, which does what needs administrator rights. Null before the
  // manager has started.
  virtual ElevationManagerClient* getElevationClient() = 0;

  // Whether messages still go to the container and the panel's window. False once the panel is
  // closing.
  virtual bool ShouldCommunicationWithContainer() = 0;
  // Records whether the client may quit, as the container was told. Returns what was recorded
  // before.
  virtual bool exchangeQuitEnabled(bool isEnabled) = 0;

  // The panel's state.

  // Whether the launch arguments can be asked for. False before the start-up.
  virtual bool hasCommandLine() = 0;
  // Returns the launch argument with this name. Empty when it wasn't given.
  virtual std::string getCommandLineValForKey(const std::string& key) = 0;
  // Whether a session is open that hasn't stopped with an error. Also true before the start-up.
  virtual bool anyNonErrorSessionOpen() = 0;
  // Returns the key of the global session for updates, which is opened when it isn't open. Empty
  // when that fails.
  virtual std::string getUpdatesSessionKey() = 0;
};

// Returns the business-logic manager, or what a test has put in its place.
ManagerServices& managerServices();

// Whether the client was launched to install one product. Then nobody looks at the panel.
bool isProductInstallMode();

// Puts another implementation in the place of the business-logic manager, as long as this object
// lives. For tests.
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
