#pragma once

#include <string>

namespace host {

class Desktop;

// What a user does in the panel.

// Clicks in the product's row: "download", "update", "cancel", "retry", "launchApp" or "Uninstall".
// Without a row: "updateAll", "updateAllCurrentVersionClicked" or
// "updateAllPreviousVersionClicked".
void click(Desktop& desktop, const std::string& row, const std::string& action);

// Presses a button of the dialog that is shown: "primary", "secondary", "tertiary" or "link". The
// last one leaves it open.
void answerDialog(Desktop& desktop, const std::string& button);

}  // namespace host
