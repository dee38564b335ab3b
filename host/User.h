#pragma once

#include <string>
#include <vector>

namespace host {

class Desktop;

// What a user does in the panel.

// Clicks in the product's row: "download", "update", "cancel", "retry", "launchApp" or "Uninstall".
// Without a row: "updateAll", "updateAllCurrentVersionClicked" or
// "updateAllPreviousVersionClicked".
void click(Desktop& desktop, const std::string& row, const std::string& action);

// Presses a button of the dialog that is shown: "primary", "secondary", "tertiary" or "link". The
// last one leaves it open, and so does the one that shows its options. The options that are given
// are the dialog's boxes, checked or not.
void answerDialog(Desktop& desktop, const std::string& button, const std::vector<bool>& boxes = {});

// Enters the credentials that the proxy wants, or doesn't.
void answerProxyDialog(Desktop& desktop, bool isEntered);

// Closes the container's alert, which tries again what it is about.
void closeAlert(Desktop& desktop);

// Changes a preference, such as "removeOldVersions".
void setPreference(Desktop& desktop, const std::string& name, const std::string& value);

// Has the panel list the products of a category alone.
void chooseCategory(Desktop& desktop, const std::string& category);

// Presses Retry on the error that the panel shows in place of its list.
void retryPanel(Desktop& desktop);

}  // namespace host
