#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "ui/PopupVo.h"

namespace velto::ProductsPanel {

// Functions for commands that ask the user. They look up localisation keys, such as
// "$$$/VORQ/AppsPanel/Back", and use any other text as it is.

// Returns the localised text for the key that consists of "$$$/VORQ/AppsPanel/" and `id`.
std::string panelText(const std::string& id);

// Makes a dialog with these texts, still without buttons.
std::unique_ptr<PopupVo> makeDialog(PopupVo::Style style, const std::string& title,
                                    const std::string& body);

// Makes the dialog that confirms an update to the current version, still without buttons and check
// boxes. The ids of its paragraphs are `paragraphId` followed by "0", "1", "2" and "3".
std::unique_ptr<PopupVo> makeCurrentVersionDialog(const std::string& title,
                                                  const std::string& paragraphId);

// Makes a button with the localised text for the key. A click sends the notification.
PopupButton dialogButton(const std::string& textKey, const PendingNotification& notification);

// Adds a link to a web page to the dialog. Does nothing when the address is empty.
void addDialogLink(PopupVo& dialog, const std::string& textKey, const std::string& address);

// Makes the dialog that asks the user to close these applications, with a link to more information
// and still without buttons. An empty title stands for the usual one. With `listOnlyBody` there is
// no sentence above the list.
std::unique_ptr<PopupVo> makeConflictDialog(const std::string& title,
                                            const std::vector<std::string>& processNames,
                                            bool listOnlyBody = false);

// Reads the installer's list of processes in its way, such as "block:Name1{|}warn:Name2". Appends
// the names to those that block it and to those that it only warns about. Ignores entries without
// such a prefix.
void fetchProcessNames(const std::string& list, std::vector<std::string>& blockNames,
                       std::vector<std::string>& warnNames);
// Returns all names in the installer's list of processes in its way, those that block it first.
std::vector<std::string> fetchProcessNames(const std::string& list);

// Queues the dialog, which is shown when those before it are answered. `owner` is the session or
// the "update all" that asks; the dialog ends with it. `refusal` is sent if the panel's window
// closes, since nobody can answer then: it has to end what the dialog asks about. The dialog may
// have been answered and deleted when this returns.
void showPopup(std::unique_ptr<PopupVo> popup, SessionNumber owner,
               const PendingNotification& refusal);

// Reads which check boxes the user has checked, from `PopupVo::optionsAnswer`. The numbers are
// places in `PopupVo::optionsArr`.
std::map<int, bool> readDialogOptions(const std::string& optionsAnswer);

}  // namespace velto::ProductsPanel
