#include "host/Desktop.h"
#include "host/Documents.h"

// The applet that draws the panel, and its neighbours.
namespace host {
namespace {

constexpr char kReceiver[] = "AppsPanel_UI";

// A property of the panel has changed.
std::string updateView(Desktop& desktop, const Message& message) {
  const std::string property = textAt(message.data, "//propertyChange/propertyID");
  if (property == "productsAppListChanged" && desktop.state.products.update(message.data)) {
    desktop.state.globalError.set("");
  }
  if (property == "productsAppErrorGlobal") desktop.state.globalError.set(message.data);
  return "";
}

std::string showDialog(Desktop& desktop, const Message& message) {
  desktop.state.dialog.set(message.data);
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
    {kReceiver, "EnablePreferences", ""},
    {kReceiver, "CreatePrefView", ""},
    {kReceiver, "ShowingPreferences", ""},
    {kReceiver, "ChangeInstallLocationInPrefUI", ""},
    // As the installer of one product, the client has no panel and shows the product itself.
    {"Container", "UpdateUI", updateView},
    {"Container", "ShowPopup", showDialog},
    {"Container", "UpdateHeaderBar", ""},
    {"Container", "SetPinStatus", ""},
    {"HEX_UIX", "PropertyChange", ""},
    {"FPanel_BL", "HandleMessageFromUI", ""},
};

}  // namespace

Answers userInterfaceAnswers() {
  return kAnswers;
}

}  // namespace host
