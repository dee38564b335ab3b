#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "ui/PopupVo.h"

namespace velto::ProductsPanel {

// What the commands that ask the user share. Keys, such as "$$$/VORQ/AppsPanel/Back", are looked up
// here; other texts are shown as they are.

// The text whose key ends so, after "$$$/VORQ/AppsPanel/".
std::string panelText(const std::string& id);

// A modal dialog without icon, over an empty error.
std::unique_ptr<PopupVo> makeDialog(PopupVo::Style style, const std::string& title,
                                    const std::string& body);

// The dialog that confirms an update to the current version, still without buttons and options. The
// keys of its paragraphs begin so, and end in their numbers.
std::unique_ptr<PopupVo> makeCurrentVersionDialog(const std::string& title,
                                                  const std::string& paragraphId);

PopupButton dialogButton(const std::string& textKey, const PendingNotification& notification);

// The dialog's link to a web page. An empty address adds none.
void addDialogLink(PopupVo& dialog, const std::string& textKey, const std::string& address);

// The dialog that lists the applications to close, with its help link and without buttons. Without
// a title it gets the general one. `listOnlyBody` leaves out the sentence above the list.
std::unique_ptr<PopupVo> makeConflictDialog(const std::string& title,
                                            const std::vector<std::string>& processNames,
                                            bool listOnlyBody = false);

// Splits the installer's list, "block:Name1{|}warn:Name2", and appends the names. Entries without a
// prefix are dropped.
void fetchProcessNames(const std::string& list, std::vector<std::string>& blockNames,
                       std::vector<std::string>& warnNames);
// All names of the list, those that block first.
std::vector<std::string> fetchProcessNames(const std::string& list);

// Hands over the dialog of a session, or of a run of "update all", with which it ends. The refusal
// ends what the dialog asks about: it is sent when the view has gone, and nobody can answer any
// more. The dialog may be answered, and gone, when this returns.
void showPopup(std::unique_ptr<PopupVo> popup, SessionNumber owner,
               const PendingNotification& refusal);

// The answered options: place in `PopupVo::optionsArr`, and whether it is checked.
std::map<int, bool> readDialogOptions(const std::string& optionsAnswer);

}  // namespace velto::ProductsPanel
