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
  // The button's text, which the user sees as it is. Only in an error popup it is a localisation
  // key, and the panel never makes such a dialog.
  std::string text;
  // Sent when the user clicks the button.
  PendingNotification notification;
  // Whether the button opens a web page with help. After a click on it the dialog is shown again,
  // since the user still has to answer.
  bool isHelp = false;
};

// A check box in a dialog, as the user first sees it. His answer isn't stored here, but in
// `PopupVo::optionsAnswer`.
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

  // What the dialog is about. The user interface draws each of these in its own way. It gets a
  // name, and not the number.
  enum Style {
    FULL_APP_UPDATE_CONFIRMATION = 0,  // an update that replaces the installed version
    CONFLICTING_PROCESS = 1,
    PRIVACY_NOTICE = 2,
    PREV_VERSION_CONFIRMATION = 3,  // an install that would undo a later patch
    UNINSTALL_PREFERENCES = 4,      // the question whether a removal keeps the preferences
    FULL_APP_UPDATE_CONFIRMATION_WITH_ADVANCED_OPTIONS = 5,
    // A dialog without texts of its own: it shows the error in `errorVo`. The panel never makes
    // one, and shows errors in rows instead.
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
  // Sent in place of the user's answer when the panel's window closes, or all sessions have to end,
  // before he has given one. Set by `showPopup`.
  PendingNotification refusal;
  std::string alertIconType = ALERTICONTYPE_NONE;
  Style style = ERROR_POPUP;
  // Always "text", which says that `title` isn't a localisation key. Set by `makeDialog`.
  std::string titleType;
  std::string title;
  // Always "text", which says that `bodyText` isn't a localisation key. Set by `makeDialog`.
  std::string bodyTextType;
  std::string bodyText;
  // The paragraphs of the dialog's text, as the user sees them. They replace `bodyText`, which is
  // for a dialog with a single paragraph.
  std::vector<std::string> bodyTextArr;
  PopupButton primaryButton;
  PopupButton secondaryButton;
  PopupButton tertiaryButton;
  // What happens when the user clicks the dialog's link. If `notification` is empty, the link's web
  // page opens, otherwise the notification is sent. The dialog stays open.
  PopupButton linkButton;
  // The check boxes in the order in which they are shown, as the user first sees them. His answer
  // is in `optionsAnswer`.
  std::vector<CheckBoxOption> optionsArr;
  // The links that the dialog shows. A click on any of them counts as one on the first, because the
  // user interface doesn't say which was clicked.
  std::vector<linkParameter> hyperlinks;
  // How the user has left the check boxes, as XML that `readDialogOptions` reads. Set before the
  // button's notification is sent.
  std::string optionsAnswer;
  // How many dialogs had ended when this one was queued. By this number, `PopupManager` sees
  // whether the dialog had to wait for others. A dialog that asks the user to close applications
  // may be out of date after such a wait, as he may have closed them meanwhile.
  int endedBefore = 0;
  // Whether this privacy notice counts as declined without being shown. When the user declines one,
  // `PopupManager` sets this in all that wait in the queue. Always false in other dialogs.
  bool isDeclined = false;
  // The dialog's place in the queue. Null when it has none.
  std::unique_ptr<QueueNotificationVo> queueJob;
  // The error that the dialog shows if its style is ERROR_POPUP. Never null.
  std::unique_ptr<BaseErrorVo> errorVo;
};

}  // namespace velto::ProductsPanel
