#pragma once

#include <memory>
#include <string>
#include <vector>

#include "clients/ErrorParameters.h"
#include "core/base/Signal.h"

namespace velto::ProductsPanel {

class BaseErrorVo;
struct QueueNotificationVo;

struct PopupButton {
  // In an error popup the id of a text, else the text itself.
  std::string text;
  // What the answer sends.
  PendingNotification notification;
  // The user comes back to the dialog, which is shown again.
  bool isHelp = false;
};

struct CheckBoxOption {
  bool checked = false;
  bool show = false;
  bool isEditable = false;
  std::string text;
};

// One dialog. The command that asks fills it and hands it over with `showPopup`; from then on the
// popup queue owns it, shows it when its turn comes, and deletes it once it is answered. Whoever
// asks ends it with `dropPopups`.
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
    // Shows `errorVo`.
    ERROR_POPUP = 6,
  };

  explicit PopupVo(std::unique_ptr<BaseErrorVo> errorVo);
  ~PopupVo();
  PopupVo(const PopupVo&) = delete;
  PopupVo& operator=(const PopupVo&) = delete;

  // Whether it is a dialog with texts of its own. The others show `errorVo`.
  bool isStyled() const { return style != ERROR_POPUP; }

  bool isModal = true;
  bool showIcon = false;
  // Who waits for the answer, and what is sent when nobody can give one. Set by showPopup().
  SessionNumber owner = SessionNumber::NONE;
  PendingNotification refusal;
  std::string alertIconType = ALERTICONTYPE_NONE;
  Style style = ERROR_POPUP;
  std::string titleType;
  std::string title;
  std::string bodyTextType;
  std::string bodyText;
  // Paragraphs, which take the place of `bodyText`.
  std::vector<std::string> bodyTextArr;
  PopupButton primaryButton;
  PopupButton secondaryButton;
  PopupButton tertiaryButton;
  // Its answer leaves the dialog open. Without a notification it opens an address.
  PopupButton linkButton;
  std::vector<CheckBoxOption> optionsArr;
  std::vector<linkParameter> hyperlinks;
  // The options as the user left them, for `readDialogOptions`. Set before the answer is sent.
  std::string optionsAnswer;
  // How many others had ended when this one was handed over.
  int endedBefore = 0;
  // The user has declined another privacy notice while this one waited.
  bool isDeclined = false;
  // Its place in the session job queue; null while it has none.
  std::unique_ptr<QueueNotificationVo> queueJob;
  // Never null.
  std::unique_ptr<BaseErrorVo> errorVo;
};

}  // namespace velto::ProductsPanel
