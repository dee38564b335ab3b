#include "host/Desktop.h"
#include "host/Documents.h"
#include "host/User.h"

// The applet that draws the panel, and its neighbours.
namespace host {
namespace {

constexpr char kReceiver[] = "AppsPanel_UI";

// Whoever shows the panel from now on knows nothing of what another one was told.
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

// The user has answered an alert of the container: as good as a click on what it is about.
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
    {kReceiver, "ChangeFilter", ""},
    {kReceiver, "SetPinStatus", ""},
    {kReceiver, "ShowSpinner", ""},
    {kReceiver, "ShowGlobalError", ""},
    {kReceiver, "EnablePreferences", enablePreferences},
    {kReceiver, "CreatePrefView", ""},
    {kReceiver, "ShowingPreferences", ""},
    {kReceiver, "ChangeInstallLocationInPrefUI", ""},
    // As the installer of one product, the client has no panel and shows the product itself.
    {"Container", "UpdateUI", updateView},
    {"Container", "ShowPopup", showDialog},
    {"Container", "UpdateHeaderBar", ""},
    {"Container", "SetPinStatus", ""},
    {"HEX_UIX", "PropertyChange", takeClick},
    {"FPanel_BL", "HandleMessageFromUI", ""},
};

}  // namespace

Answers userInterfaceAnswers() {
  return kAnswers;
}

}  // namespace host
