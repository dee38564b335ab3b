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

// What a message tells the view about, such as "list", or "list/error" for a part of that. It holds
// until another says the whole of it anew, or it is taken back: each view that comes hears it.
struct ViewSubject {
  std::string name = "";  // none for what happens once
  bool isWhole = false;
  bool isForOneView = false;  // the next one
  bool isOwed = false;        // until a view has heard it, whatever others say
};

// How the rooms below the business-logic manager reach it and the state above them. The manager is
// the one implementation; tests put their own in its place.
class ManagerServices {
 public:
  virtual ~ManagerServices() = default;

  // The view. Without one the message waits for it.
  virtual ProcessMessageOutput sendMessageToUI(const std::string& name, const std::string& payload,
                                               const ViewSubject& subject = {}) = 0;
  // The data become a part of the message. The flag also shows the network-error scrim for the row
  // that the document begins with.
  virtual void sendPropertyChangeEventToUI(const std::string& propertyID,
                                           YELMUtils::XmlBuilder&& data,
                                           const ViewSubject& subject = {},
                                           bool checkNetworkScrim = false) = 0;
  // What was said about that subject holds no more.
  virtual void takeBackFromUI(const std::string& subject) = 0;
  // Says all that holds once more. Until now somebody else may have shown it.
  virtual void repeatToUI() = 0;
  virtual void SendFilterChangeToUI(const std::string& filterName) = 0;
  // False when nothing was shown.
  virtual bool ShowErrorDialog(const ProductErrorVo& error) = 0;
  // Reports the proxy's refusal as the panel's global error.
  virtual void showProxyError() = 0;

  // The preferences view: its "prefData" document, and whether the user may change anything.
  virtual ProcessMessageOutput updatePreferences(const std::string& prefXml) = 0;
  virtual void updatePreferenceEnable(bool isEnabled) = 0;
  // After a choice in the tab: the user may have opened it anew before that was taken.
  virtual void tellPreferencesTab() = 0;

  // Texts. A key may carry its default, as in "Done=Done".
  virtual std::string getLocalizedString(const std::string& key) = 0;
  virtual LocalizationManager& getLocalizationManager() = 0;
  virtual const AppsPanelUIStrings& getUIStrings() const = 0;

  // The companions. Null before the manager has started.
  virtual ContainerClientWrapper* getContainerBL() = 0;
  virtual ContainerClientWrapper* getContainerUINative() = 0;
  virtual CmdCntrClient* getCmdCntrClient() = 0;
  virtual ElevationManagerClient* getElevationClient() = 0;

  // Whether the container still wants to hear from the panel: false once the panel is closing.
  virtual bool ShouldCommunicationWithContainer() = 0;
  // Whether the container was last told that it may quit; answers what that was before.
  virtual bool exchangeQuitEnabled(bool isEnabled) = 0;

  // Launch arguments, empty for one that wasn't given.
  virtual bool hasCommandLine() = 0;
  virtual std::string getCommandLineValForKey(const std::string& key) = 0;
  // Whether a session that isn't in an error is open; true also while nobody can tell.
  virtual bool anyNonErrorSessionOpen() = 0;
  // The global updates session's, opened when there is none.
  virtual std::string getUpdatesSessionKey() = 0;
};

ManagerServices& managerServices();

// The client was started to install one product: nobody looks at the panel then.
bool isProductInstallMode();

// Puts another implementation in the manager's place for as long as the object lives.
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
