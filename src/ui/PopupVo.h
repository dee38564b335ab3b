#pragma once

#include <memory>
#include <string>
#include <vector>

#include "clients/ErrorParameters.h"
#include "core/base/Signal.h"

namespace velto::ProductsPanel {

class BaseErrorVo;
struct QueueNotificationVo;

// A button of a dialog.
struct PopupButton {
  // The button's text. In an error popup it is a localisation id.
  std::string text;
  // Sent when the user clicks the button.
  PendingNotification notification;
  // The button opens a page with help. The dialog is shown again afterwards.
  bool isHelp = false;
};

// A check box in a dialog.
struct CheckBoxOption {
  bool checked = false;
  bool show = false;
  bool isEditable = false;
  std::string text;
};

// One dialog. The command that asks fills it and hands it to `showPopup`. From then on the queue of
// dialogs owns it, shows it when its turn comes, and deletes it after the answer. `dropPopups` ends
// it before that.
class PopupVo {
 public:
  static constexpr char ALERTICONTYPE_WARN[] = "warning";
  static constexpr char ALERTICONTYPE_PANEL[] = "panel";
  static constexpr char ALERTICONTYPE_NONE[] = "none";
  static constexpr char TEXT_TYPE_PLAIN[] = "plain";
  static constexpr char TEXT_TYPE_ZSTR[] = "zstring";

  enum Style {
    FULL_APP_UPDATE_CONFIRMATION = 0,
    CONFLICTING_PROCESS = 1,
    PRIVACY_NOTICE = 2,
    PREV_VERSION_CONFIRMATION = 3,
    UNINSTALL_PREFERENCES = 4,
    FULL_APP_UPDATE_CONFIRMATION_WITH_ADVANCED_OPTIONS = 5,
    // An error popup, with the texts of `errorVo`.
    ERROR_POPUP = 6,
  };

  explicit PopupVo(std::unique_ptr<BaseErrorVo> errorVo);
  ~PopupVo();
  PopupVo(const PopupVo&) = delete;
  PopupVo& operator=(const PopupVo&) = delete;

  // Whether the dialog has texts of its own. If not, it is an error popup and shows `errorVo`.
  bool isStyled() const { return style != ERROR_POPUP; }

  bool isModal = true;
  bool showIcon = false;
  // The session or the "update all" that waits for the answer. Set by `showPopup`.
  SessionNumber owner = SessionNumber::NONE;
  // Sent when nobody can answer the dialog any more. Set by `showPopup`.
  PendingNotification refusal;
  std::string alertIconType = ALERTICONTYPE_NONE;
  Style style = ERROR_POPUP;
  std::string titleType;
  std::string title;
  std::string bodyTextType;
  std::string bodyText;
  // The paragraphs of the text. If there are any, `bodyText` isn't shown.
  std::vector<std::string> bodyTextArr;
  PopupButton primaryButton;
  PopupButton secondaryButton;
  PopupButton tertiaryButton;
  // The link in the dialog, which stays open after a click. Without a notification the click opens
  // an address.
  PopupButton linkButton;
  // The check boxes, in the order in which they are shown.
  std::vector<CheckBoxOption> optionsArr;
  std::vector<linkParameter> hyperlinks;
  // How the user has left the check boxes. `readDialogOptions` reads it. Set before the button's
  // notification is sent.
  std::string optionsAnswer;
  // How many dialogs had ended when this one was queued. If others have ended since, this one may
  // be out of date.
  int endedBefore = 0;
  // The user has declined another privacy notice while this one waited. That answers this one, too.
  bool isDeclined = false;
  // The dialog's place in the queue. Null when it has none.
  std::unique_ptr<QueueNotificationVo> queueJob;
  // The error that an error popup shows. Never null.
  std::unique_ptr<BaseErrorVo> errorVo;
};

}  // namespace velto::ProductsPanel
