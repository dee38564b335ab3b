#pragma once

#include <map>
#include <string>

#include "clients/ContainerPayload.h"

namespace velto::ProductsPanel {

// A bar at the bottom of the container's window. The panel doesn't use this class.
class StatusBarData {
 public:
  enum class ImageType { NONE = 0, SPINNER = 1, PAUSE = 2 };
  enum class ActionType { NONE = 0, PAUSE = 1, RESUME = 2, TEXT = 3 };

  StatusBarData() = default;
  explicit StatusBarData(const std::string& xml);
  std::string toXmlString() const;

  static ImageType getImageTypeFromString(const std::string& text);
  static std::string getStringOfImageType(ImageType type);
  static ActionType getActionTypeFromString(const std::string& text);
  static std::string getStringOfActionType(ActionType type);

  ImageType imageType = ImageType::NONE;
  std::string message;
  std::string progress;
  ActionType actionType = ActionType::NONE;
  std::string actionText;
  ActionReceiverClientInfo actionReceiver;
  std::string onActionMessage;  // the name of the message that the host sends after a click
  std::string context;          // what the bar is about; comes back with the user's click
};

// A notification at the container's tray icon. The panel doesn't use this class.
class TrayNotificationData {
 public:
  enum class NotificationIconType { INFO = 0, WARNING = 1, ERROR = 2, APP = 3 };

  TrayNotificationData() = default;
  explicit TrayNotificationData(const std::string& xml);
  std::string toXmlString() const;

  static NotificationIconType getIconTypeFromString(const std::string& text);
  static std::string getStringOfIconType(NotificationIconType type);

  NotificationIconType iconType = NotificationIconType::INFO;
  std::string message;
  std::string title;
  std::string onActionMessage;  // the name of the message that the host sends after a click
  std::string context;          // what the notification is about; comes back with the user's click
  ActionReceiverClientInfo actionReceiver;
  bool contextHasLocalizationInfo = false;
};

// The badge on the container's icon in the dock. The panel doesn't use this class.
class DockData {
 public:
  DockData() = default;
  explicit DockData(const std::string& xml);
  std::string toXmlString() const;

  bool showCount = true;
  int count = 0;
};

// The data of the header bar: the bar at the top of the container's window, which shows the
// progress of one product. The panel only uses the type `HeaderBarState`.
class HeaderBarData {
 public:
  // What the header bar shows: the progress of a product with IN_PROGRESS, and nothing otherwise.
  enum HeaderBarState { UNSET = 0, IN_PROGRESS = 2, FINISHED = 3 };

  HeaderBarData() = default;
  explicit HeaderBarData(const std::string& xml);
  // Returns the header bar's data as the XML text that the container takes. The panel doesn't call
  // this.
  std::string toXmlString() const;

  // Returns the text with this name in `data`. Empty when there is none. The panel doesn't call
  // this.
  const std::string& getData(const std::string& name) const;
  // Whether `data` has the text "actionMessage": the name of the message that the host sends when
  // the user clicks in the header bar. The panel doesn't call this.
  bool hasActionReceiver() const { return !getData("actionMessage").empty(); }

  std::string progress;
  bool showButton = false;
  std::string buttonText;
  HeaderBarState headerBarState = UNSET;
  std::map<std::string, std::string> data;  // further texts by their names; the panel sends none
  bool glowIcon = false;
  int color = 0;
};

// What the container's notification icon shows: its kind, and a number if `showCount` is set.
class NotificationIconData {
 public:
  enum class NotificationIconType {
    SYNC = 0,
    SYNCERROR = 1,
    SYNCPAUSED = 2,
    OFFLINE = 3,
    NORMAL = 4,
  };

  NotificationIconData() = default;
  explicit NotificationIconData(const std::string& xml);
  std::string toXmlString() const;

  // Returns the kind of icon for its name in the container's documents, such as "offline". An
  // unknown name gives NORMAL. The panel doesn't call this.
  static NotificationIconType getIconTypeFromString(const std::string& text);
  // Returns the name of the kind of icon in the container's documents, such as "offline". The panel
  // doesn't call this.
  static std::string getStringOfIconType(NotificationIconType type);

  NotificationIconType iconType = NotificationIconType::NORMAL;
  bool showCount = false;
  int count = 0;
};

// A pin: the mark on one tab of the container's navigation bar, such as an error mark. The panel
// doesn't use this class.
class PinData {
 public:
  enum class PinType { NONE = 0, ERROR = 1 };

  PinData() = default;
  explicit PinData(const std::string& xml);
  // Returns the pin as the XML text that the container takes. The panel doesn't call this.
  std::string toXmlString() const;

  // Returns the kind of mark for its name in the container's documents: "error" gives ERROR, and
  // any other name NONE. The panel doesn't call this.
  static PinType getPinTypeFromString(const std::string& text);
  // Returns the name of the kind of mark in the container's documents: "error" or "none". The panel
  // doesn't call this.
  static std::string getStringOfPinType(PinType type);

  PinType type = PinType::NONE;
  int index = -1;  // the tab that has the mark
};

}  // namespace velto::ProductsPanel
