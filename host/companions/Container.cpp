#include "host/Desktop.h"
#include "yelmutils/XmlBuilder.h"

// The window around the panel, which also knows the user's account.
namespace host {
namespace {

std::string profile(Desktop& desktop, const Message&) {
  if (!desktop.state.isUserThere) return "";
  const Account& user = desktop.state.user();
  return YELMUtils::buildXml("profileData", {{"Name", user.name},
                                             {"Email", user.name + "@example.org"},
                                             {"UserID", user.name + "@user"},
                                             {"CountryCode", user.country},
                                             {"AccessToken", user.token}});
}

std::string catalogueCopy(Desktop& desktop, const Message&) {
  return desktop.state.catalogueCopy.get();
}

std::string features(Desktop& desktop, const Message&) {
  return desktop.state.user().featureDocument();
}

std::string showAlert(Desktop& desktop, const Message& message) {
  desktop.state.alert.set(message.data);
  return "true";
}

template <std::atomic<bool> State::*flag, bool value>
std::string set(Desktop& desktop, const Message&) {
  desktop.state.*flag = value;
  return "true";
}

const Answer kAnswers[] = {
    {"Container", "GetUserProfileXml", profile},
    {"Container", "getQWSClientID", "panelhost"},
    {"Container", "getDataforService", catalogueCopy},

    {"K7Container_BL", "EnableQuit", set<&State::isQuitEnabled, true>},
    {"K7Container_BL", "DisableQuit", set<&State::isQuitEnabled, false>},
    {"K7Container_BL", "EnableSignOut", set<&State::isSignOutEnabled, true>},
    {"K7Container_BL", "DisableSignOut", set<&State::isSignOutEnabled, false>},
    {"K7Container_BL", "ShowProxyDialog", set<&State::isProxyDialogShown, true>},
    {"K7Container_BL", "ShowTab", ""},
    {"K7Container_BL", "isKPSServiceEnabled", "false"},
    {"K7Container_BL", "UploadDataToKPS", ""},
    {"K7Container_BL", "fetchFESData", features},
    {"K7Container_BL", "GetActionsForId", ""},
    {"K7Container_BL", "RemoveBottomBarWithClose", "true"},
    {"K7Container_BL", "ChangeNotificationIcon", "true"},
    {"K7Container_BL", "ShowContainerWindow", "true"},
    {"K7Container_BL", "DoSelfUpdate", "true"},
    {"K7Container_BL", "ShowAlert", showAlert},
    {"K7Container_BL", "ShowAlertWithList", "true"},
    {"K7Container_BL", "OpenQWSJumpURL", "0"},
    {"K7Container_BL", "LaunchQWSJumpURL", ""},

    {"K7Container_UINative", "SwitchViewMode", ""},
    {"K7Container_UINative", "ShowFileOpenDialog", "true"},
};

}  // namespace

Answers containerAnswers() {
  return kAnswers;
}

}  // namespace host
