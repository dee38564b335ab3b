#include "host/User.h"

#include "host/Desktop.h"
#include "host/Documents.h"
#include "yelmutils/XmlBuilder.h"

namespace host {
namespace {

void act(Desktop& desktop, const char* property, const YELMUtils::XmlFields& arguments) {
  desktop.ask("UserAction", "<propertyChange><propertyID>" + std::string(property) +
                                "</propertyID><data><applet>" +
                                YELMUtils::buildXml("CommandLineArguments", arguments) +
                                "</applet></data></propertyChange>");
}

}  // namespace

void click(Desktop& desktop, const std::string& row, const std::string& action) {
  const bool isOfTheList = action.ends_with("Clicked");
  const char* const ofARow = action == "Uninstall" ? "userActionManageApp" : "userActionProperty";
  act(desktop, isOfTheList ? action.c_str() : ofARow,
      {{"context", row}, {"event", "click"}, {"componentMode", action}});
}

void answerDialog(Desktop& desktop, const std::string& button) {
  const std::string context = textAt(desktop.state.dialog.get(), "//popupContext");
  if (button != "link") desktop.state.dialog.set("");
  act(desktop, "userActionAppsPopup", {{"context", context}, {"buttonClicked", button}});
}

}  // namespace host
