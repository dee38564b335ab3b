#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "ui/PopupVo.h"

namespace velto::ProductsPanel {

// Functions for commands that ask the user. They look up localisation keys, such as
// "$$$/VORQ/AppsPanel/Back", and use any other text as it is.

// Returns the text in the user's language for the localisation key that consists of
// "$$$/VORQ/AppsPanel/" and `id`.
std::string panelText(const std::string& id);

// Makes a dialog with these texts, which the user sees as they are. The caller adds the buttons.
std::unique_ptr<PopupVo> makeDialog(PopupVo::Style style, const std::string& title,
                                    const std::string& body);

// Makes the dialog that confirms an update to the current version. The caller adds the buttons and
// the check boxes. The dialog has four paragraphs, whose localisation keys are `paragraphId`
// followed by "0" to "3".
std::unique_ptr<PopupVo> makeCurrentVersionDialog(const std::string& title,
                                                  const std::string& paragraphId);

// Makes a button with the text for this localisation key. A click sends the notification.
PopupButton dialogButton(const std::string& textKey, const PendingNotification& notification);

// Adds a link to a web page to the dialog. `textKey` is the localisation key of the link's text.
// Does nothing when the address is empty.
void addDialogLink(PopupVo& dialog, const std::string& textKey, const std::string& address);

// Makes the dialog that asks the user to close these applications, with a link to more information.
// The caller adds the buttons. An empty title stands for the usual one. With `listOnlyBody` there
// is no sentence above the list.
std::unique_ptr<PopupVo> makeConflictDialog(const std::string& title,
                                            const std::vector<std::string>& processNames,
                                            bool listOnlyBody = false);

// Reads the installer's list of processes in its way, such as "block:Name1{|}warn:Name2". Appends
// to `blockNames` those that have to be closed, and to `warnNames` those that may go on. Ignores
// entries without such a prefix.
void fetchProcessNames(const std::string& list, std::vector<std::string>& blockNames,
                       std::vector<std::string>& warnNames);
// Returns the names in the installer's list of processes in its way, such as
// "block:Name1{|}warn:Name2". Processes that have to be closed come first, then those that may go
// on.
std::vector<std::string> fetchProcessNames(const std::string& list);

// Queues the dialog, which is shown when those before it are answered. `owner` is the session or
// the "update all" that asks; when it ends, so does the dialog. `refusal` is sent instead of an
// answer when the panel's window closes. It has to end what the dialog asks about. The dialog may
// have been answered and deleted when this returns.
void showPopup(std::unique_ptr<PopupVo> popup, SessionNumber owner,
               const PendingNotification& refusal);

// Reads from `PopupVo::optionsAnswer` how the user has left the check boxes. The key is the place
// of a check box in `PopupVo::optionsArr`, which begins with 0. The value is true for a checked
// one.
std::map<int, bool> readDialogOptions(const std::string& optionsAnswer);

}  // namespace velto::ProductsPanel
