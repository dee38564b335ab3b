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
// "$$$/VORQ/AppsPanel/" and `id`. When the client has no such text, returns the English one, or
// else the key.
std::string panelText(const std::string& id);

// Makes a dialog with these texts, which are in the user's language already. `body` may contain
// markup such as "<br>". The caller adds the buttons.
std::unique_ptr<PopupVo> makeDialog(PopupVo::Style style, const std::string& title,
                                    const std::string& body);

// Makes the dialog that confirms an update to the current version. The caller adds the buttons and
// the check boxes. The user sees `title` as it is. Below it stand four paragraphs, which are looked
// up: their localisation keys are "$$$/VORQ/AppsPanel/", `paragraphId` and a digit from "0" to "3".
std::unique_ptr<PopupVo> makeCurrentVersionDialog(const std::string& title,
                                                  const std::string& paragraphId);

// Makes a button. `textKey` is the whole localisation key of its text, such as
// "$$$/VORQ/AppsPanel/Cancel". A click sends the notification, whose body isn't owned.
PopupButton dialogButton(const std::string& textKey, const PendingNotification& notification);

// Adds a link to a web page to the dialog. `textKey` is the whole localisation key of the link's
// text, such as "$$$/VORQ/AppsPanel/LearnMore". Does nothing when the address is empty. Give a
// dialog only one link: a click on any further one opens the first one's page.
void addDialogLink(PopupVo& dialog, const std::string& textKey, const std::string& address);

// Makes the dialog that asks the user to close these applications, with a link to more information.
// The caller adds the buttons. The user sees `title` as it is, or the usual title when it is empty.
// With `listOnlyBody`, the dialog shows only the names, without a sentence above them.
std::unique_ptr<PopupVo> makeConflictDialog(const std::string& title,
                                            const std::vector<std::string>& processNames,
                                            bool listOnlyBody = false);

// Reads the list of processes that are in the way of the interface layer's installer, such as
// "block:Name1{|}warn:Name2". Appends the names of those that have to be closed to `blockNames`,
// and of those that may keep running to `warnNames`. Ignores entries without such a prefix.
void fetchProcessNames(const std::string& list, std::vector<std::string>& blockNames,
                       std::vector<std::string>& warnNames);
// Returns the names of the processes in the installer's way, from its list, such as
// "block:Name1{|}warn:Name2". Those that have to be closed come first, then those that may keep
// running.
std::vector<std::string> fetchProcessNames(const std::string& list);

// Shows the dialog as soon as those before it are answered. `owner` is the session or the "update
// all" that asks; when it ends, the dialog goes away, too. If the panel's window closes or all
// sessions have to end before the user has answered, `refusal` is sent in place of his answer. It
// has to cancel what he was asked about. The dialog may already be deleted when this returns.
void showPopup(std::unique_ptr<PopupVo> popup, SessionNumber owner,
               const PendingNotification& refusal);

// Returns for each check box of a dialog whether the user has checked it. The key is the check
// box's index in `PopupVo::optionsArr`. `optionsAnswer` is the dialog's member of that name.
std::map<int, bool> readDialogOptions(const std::string& optionsAnswer);

}  // namespace velto::ProductsPanel
