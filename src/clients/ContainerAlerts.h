#pragma once

#include <string>
#include <vector>

#include "clients/ContainerPayload.h"

namespace velto::ProductsPanel {

// An alert over the container's window. `visibilityState` says which one, and whether the container
// shows it or takes it away.
class AlertData {
 public:
  // The kinds of alerts that an `AlertData` can show. HIDE_MODAL and HIDE_NO_NETWORK take an alert
  // of that kind away; the others have no such value. An alert with a list of messages has other
  // kinds: `AlertWithListData::AlertType`.
  enum class ScrimType {
    MODAL = 0,
    HIDE_MODAL = 1,
    HIDE_NO_NETWORK = 2,
    NO_NETWORK = 3,
    SIGNIN = 4,
    GENERIC = 5,
    NO_NETWORK_RETRYAFTER = 6,
  };
  enum class AlertIconType { WARN = 0, PANEL = 1 };

  AlertData() = default;
  explicit AlertData(const std::string& xml);
  std::string toXmlString() const;

  // Returns the kind of alert for its name in the container's documents, such as "no_network". An
  // unknown name gives NO_NETWORK. The panel doesn't call this.
  static ScrimType getScrimTypeFromString(const std::string& text);
  // Returns the name of the kind of alert in the container's documents, such as "no_network". The
  // panel doesn't call this.
  static std::string getStringOfScrimType(ScrimType type);
  // Returns the icon for its name in the container's documents, such as "warn". An unknown name
  // gives PANEL. The panel doesn't call this.
  static AlertIconType getAlertIconTypeFromString(const std::string& text);
  // Returns the name of the icon in the container's documents, such as "warn". The panel doesn't
  // call this.
  static std::string getStringOfAlertIconType(AlertIconType type);

  // Which alert the container shows. With a value that begins with HIDE, it takes that alert away
  // instead.
  ScrimType visibilityState = ScrimType::NO_NETWORK;
  bool showIcon = false;
  AlertIconType iconType = AlertIconType::PANEL;
  std::string titleText;
  std::string alertText;
  bool isModal = false;
  // The name of the message that the host sends when the user closes the alert. If he cancels it,
  // "Cancel" is added to the name. The panel needn't register for either message.
  std::string onActionMessage;
  std::string context;  // what the alert is about; comes back with the user's answer
  std::string okText;
  std::string cancelText;
  ActionReceiverClientInfo actionReceiver;
};

// An alert with up to three buttons, a link and a list of messages.
class AlertWithListData {
 public:
  enum class AlertType { FLOAT = 0, MODAL = 1, MODAL_NO_TITLE = 2, MODAL_NO_TITLE_FLOAT = 3 };
  enum class AlertWithListIconType { APPS_ERROR = 0, FONTS_ERROR = 1, FILES_ERROR = 2, APP = 4 };
  enum class AlertTextIcon { NONE = 0, WARNING = 1 };

  // One entry in the alert's list of messages.
  struct MessageDetails {
    std::string heading;
    std::string subHeading;
    std::string linkText;
    std::string context;  // what the entry is about; comes back when its link is clicked
    // The name of the message that the host sends when the user clicks the link of this entry. The
    // panel needn't register for it.
    std::string onActionMessage;
    AlertTextIcon iconType = AlertTextIcon::NONE;
  };

  AlertWithListData() = default;
  explicit AlertWithListData(const std::string& xml);
  std::string toXmlString() const;

  void addMessageDetails(const MessageDetails& row) { messages.push_back(row); }

  // Returns the kind of alert for its name in the container's documents, such as "modal". An
  // unknown name gives MODAL. The panel doesn't call this.
  static AlertType getAlertTypeFromString(const std::string& text);
  // Returns the name of the kind of alert in the container's documents, such as "modal". The panel
  // doesn't call this.
  static std::string getStringOfAlertType(AlertType type);
  // Returns the icon for its name in the container's documents, such as "AppsError". An unknown
  // name gives APPS_ERROR. The panel doesn't call this.
  static AlertWithListIconType getIconTypeFromString(const std::string& text);
  // Returns the name of the icon in the container's documents, such as "AppsError". The panel
  // doesn't call this.
  static std::string getStringOfIconType(AlertWithListIconType type);
  // Returns the icon beside a message for its name in the container's documents, such as "warning".
  // An unknown name gives WARNING. The panel doesn't call this.
  static AlertTextIcon getIconTextTypeFromString(const std::string& text);
  // Returns the name of the icon beside a message in the container's documents, such as "warning".
  // The panel doesn't call this.
  static std::string getStringOfIconTextType(AlertTextIcon type);

  AlertType type = AlertType::MODAL;
  std::string title;
  std::string heading;
  std::string subHeading;
  std::string picture;
  AlertWithListIconType iconType = AlertWithListIconType::APPS_ERROR;
  // The name of the message that the host sends when the user clicks in the alert. In a modal
  // alert, "Cancel" is added to the name for the second button, "Tertiary" for the third, and
  // "Link" for the link. The panel needn't register for these messages.
  std::string onActionMessage;
  std::string context;  // any text; comes back with the user's answer
  bool sendViaMainThread = false;
  std::string okText;
  std::string cancelText;
  std::string tertiatyButtonText;  // misspelt as in the container's document
  std::string linkText;
  ActionReceiverClientInfo actionReceiver;
  std::vector<MessageDetails> messages;
};

}  // namespace velto::ProductsPanel
