#include "host/Desktop.h"
#include "host/Documents.h"
#include "host/User.h"

// The applet that draws the panel, and the other parts of the user interface.
namespace host {
namespace {

constexpr char kReceiver[] = "AppsPanel_UI";

// Forgets what the panel shows when the container begins to show it instead of the applet, or the
// other way round: the new one doesn't know what the old one was told.
void changeView(State& state, const Message& message) {
  const bool isContainer = message.receiver != kReceiver;
  if (state.isContainerTheView.exchange(isContainer) != isContainer) state.forgetView();
}

// A property of the panel has changed.
std::string updateView(Desktop& desktop, const Message& message) {
  changeView(desktop.state, message);
  const std::string property = textAt(message.data, "//propertyChange/propertyID");
  if (property == "productsAppListChanged" && desktop.state.products.update(message.data)) {
    desktop.state.globalError.set("");
  }
  if (property == "productsAppErrorGlobal") desktop.state.globalError.set(message.data);
  return "";
}

std::string enablePreferences(Desktop& desktop, const Message& message) {
  desktop.state.arePreferencesEnabled = textAt(message.data, "//prefEnable") == "true";
  return "";
}

std::string showDialog(Desktop& desktop, const Message& message) {
  changeView(desktop.state, message);
  desktop.state.dialog.set(message.data);
  return "";
}

std::string changeCategory(Desktop& desktop, const Message& message) {
  changeView(desktop.state, message);
  desktop.state.category.set(textAt(message.data, "//filterName"));
  return "";
}

// The user has told the container to try again after an error of the whole panel.
std::string showSpinner(Desktop& desktop, const Message& message) {
  changeView(desktop.state, message);
  desktop.state.globalError.set("");
  desktop.state.products.showSpinner();
  return "";
}

// Takes the user's answer to an alert of the container. It does the same as a click in the row that
// the alert is about.
std::string takeClick(Desktop& desktop, const Message& message) {
  const std::string row = textAt(message.data, "//context");
  const std::string action = textAt(message.data, "//componentMode");
  desktop.runLater([&desktop, row, action] {
    if (!row.empty() && action != "link") click(desktop, row, action);
    if (row.empty() && action == "retry") retryPanel(desktop);
  });
  return "";
}

const Answer kAnswers[] = {
    {kReceiver, "INIT", ""},
    {kReceiver, "UpdateUI", updateView},
    {kReceiver, "ShowPopup", showDialog},
    {kReceiver, "UpdateHeaderBar", ""},
    {kReceiver, "ChangeFilter", changeCategory},
    {kReceiver, "SetPinStatus", ""},
    {kReceiver, "ShowSpinner", showSpinner},
    // The user doesn't want to try again, so the error stays.
    {kReceiver, "ShowGlobalError", ""},
    {kReceiver, "EnablePreferences", enablePreferences},
    {kReceiver, "CreatePrefView", ""},
    {kReceiver, "ShowingPreferences", ""},
    {kReceiver, "ChangeInstallLocationInPrefUI", ""},
    // When the client installs a single product, it has no panel, and the container shows the
    // product.
    {"Container", "UpdateUI", updateView},
    {"Container", "ShowPopup", showDialog},
    {"Container", "UpdateHeaderBar", ""},
    {"Container", "ChangeFilter", changeCategory},
    {"Container", "SetPinStatus", ""},
    {"Container", "ShowSpinner", showSpinner},
    {"Container", "ShowGlobalError", ""},
    {"HEX_UIX", "PropertyChange", takeClick},
    {"FPanel_BL", "HandleMessageFromUI", ""},
};

}  // namespace

Answers userInterfaceAnswers() {
  return kAnswers;
}

}  // namespace host
