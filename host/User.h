#pragma once

#include <string>
#include <vector>

namespace host {

class Desktop;

// What a user does in the panel.

// Clicks in the row with this context. The action is "download", "update", "cancel", "retry",
// "launchApp" or "Uninstall". Three others are for the whole list and need no row: "updateAll",
// "updateAllCurrentVersionClicked" and "updateAllPreviousVersionClicked".
void click(Desktop& desktop, const std::string& row, const std::string& action);

// Presses a button of the dialog that is shown: "primary", "secondary", "tertiary" or "link". The
// dialog stays open after "link", and after a "tertiary" that shows its options. `boxes` says which
// of the options are checked.
void answerDialog(Desktop& desktop, const std::string& button, const std::vector<bool>& boxes = {});

// Answers the container's dialog for the credentials of the network proxy: enters them, or cancels.
void answerProxyDialog(Desktop& desktop, bool isEntered);

// Answers the container's alert that there is no network: has the panel try again, or cancels.
void answerAlert(Desktop& desktop, bool isTriedAgain);

// Changes a preference of the panel, such as "removeOldVersions".
void setPreference(Desktop& desktop, const std::string& name, const std::string& value);

// Has the panel list only the products of this category.
void chooseCategory(Desktop& desktop, const std::string& category);

// Presses Retry on the error that the panel shows instead of its list.
void retryPanel(Desktop& desktop);

}  // namespace host
