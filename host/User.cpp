#include "host/User.h"

#include "host/Desktop.h"
#include "host/Documents.h"
#include "yelmutils/XmlBuilder.h"

namespace host {
namespace {

// Tells the plug-in what the user does. `boxes` says which of a dialog's options are checked.
void act(Desktop& desktop, const char* property, const YELMUtils::XmlFields& arguments,
         const std::vector<bool>& boxes = {}) {
  YELMUtils::XmlBuilder change("<propertyChange/>");
  change.add("propertyID", property);
  const YELMUtils::XmlElement action =
      change.addGroup("data").add("applet").add("CommandLineArguments");
  for (const auto& [name, value] : arguments) action.add(name, value);
  if (!boxes.empty()) {
    const YELMUtils::XmlElement options = action.add("optionsArr").add("data");
    int index = 0;
    for (const bool isChecked : boxes) {
      options.add("option", "",
                  {{"index", std::to_string(index++)}, {"checked", isChecked ? "1" : "0"}});
    }
  }
  desktop.ask("UserAction", change.text());
}

}  // namespace

void click(Desktop& desktop, const std::string& row, const std::string& action) {
  const bool isOfTheList = action.ends_with("Clicked");
  const char* const ofARow = action == "Uninstall" ? "userActionManageApp" : "userActionProperty";
  act(desktop, isOfTheList ? action.c_str() : ofARow,
      {{"context", row}, {"event", "click"}, {"componentMode", action}});
}

void answerDialog(Desktop& desktop, const std::string& button, const std::vector<bool>& boxes) {
  const std::string dialog = desktop.state.dialog.get();
  const bool showsOptions = button == "tertiary" && !textAt(dialog, "//optionsArr").empty();
  if (button != "link" && !showsOptions) desktop.state.dialog.set("");
  act(desktop, "userActionAppsPopup",
      {{"context", textAt(dialog, "//popupContext")}, {"buttonClicked", button}}, boxes);
}

void answerProxyDialog(Desktop& desktop, bool isEntered) {
  desktop.state.isProxyDialogShown = false;
  if (isEntered) {
    Account& user = desktop.state.user();
    user.proxyUser.set(user.name);
    user.proxyPassword.set("password-" + user.name);
    desktop.ask("proxyCredentialsUpdated", user.proxyDocument());
  } else {
    desktop.ask("proxyInputCancelled", "<data/>");
  }
}

void answerAlert(Desktop& desktop, bool isTriedAgain) {
  const std::string alert = desktop.state.alert.get();
  desktop.state.alert.set("");
  desktop.ask(textAt(alert, "//onActionMessage") + (isTriedAgain ? "" : "Cancel"),
              textAt(alert, "//context"));
}

void setPreference(Desktop& desktop, const std::string& name, const std::string& value) {
  act(desktop, "userActionUpdatePref", {{name, value}});
}

void chooseCategory(Desktop& desktop, const std::string& category) {
  desktop.state.category.set(category);
  act(desktop, "categoryListClicked", {{"category", category}});
}

void retryPanel(Desktop& desktop) {
  desktop.state.globalError.set("");
  act(desktop, "productsAppErrorGlobalUserAction", {{"isRecoverable", "true"}});
}

}  // namespace host
