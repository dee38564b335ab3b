#include "host/Desktop.h"

// The window around the panel, and the user's account.
namespace host {
namespace {

constexpr char kProfile[] =
    "<profileData><Name>Test User</Name><Email>t@example.org</Email><UserID>0001@user</UserID>"
    "<CountryCode>US</CountryCode><AccessToken>token-1</AccessToken></profileData>";

template <std::atomic<bool> State::*flag, bool value>
std::string set(Desktop& desktop, const Message&) {
  desktop.state.*flag = value;
  return "true";
}

const Answer kAnswers[] = {
    {"Container", "GetUserProfileXml", kProfile},
    {"Container", "getQWSClientID", "panelhost"},
    // The catalogue is downloaded.
    {"Container", "getDataforService", ""},

    {"K7Container_BL", "EnableQuit", set<&State::isQuitEnabled, true>},
    {"K7Container_BL", "DisableQuit", set<&State::isQuitEnabled, false>},
    {"K7Container_BL", "EnableSignOut", set<&State::isSignOutEnabled, true>},
    {"K7Container_BL", "DisableSignOut", set<&State::isSignOutEnabled, false>},
    {"K7Container_BL", "ShowProxyDialog", set<&State::isProxyDialogShown, true>},
    {"K7Container_BL", "ShowTab", ""},
    {"K7Container_BL", "isKPSServiceEnabled", "false"},
    {"K7Container_BL", "UploadDataToKPS", ""},
    {"K7Container_BL", "fetchFESData", ""},
    {"K7Container_BL", "GetActionsForId", ""},
    {"K7Container_BL", "RemoveBottomBarWithClose", "true"},
    {"K7Container_BL", "ChangeNotificationIcon", "true"},
    {"K7Container_BL", "ShowContainerWindow", "true"},
    {"K7Container_BL", "DoSelfUpdate", "true"},
    {"K7Container_BL", "ShowAlert", "true"},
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
