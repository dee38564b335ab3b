/*
 * Answers two notifications by asking the container for the profile and storing it in the current
 * user of GlobalDataProxy. A sign-in asks once and takes what is there, while a request for a
 * token keeps asking until a profile comes, the tries run out or the client is ending. The work is
 * done in the thread that runs the command.
 */
#include "global/UserSigninEventCommand.h"

#include "core/base/NotificationDataVO.h"
#include "core/host/ProcessMessageManager.h"
#include "global/GlobalDataProxy.h"
#include "platform/Clock.h"
#include "sessions/SessionRegistries.h"
#include "ui/ProxyDialogueVo.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "UserSigninEventCommand";
// 50 requests with a pause of 500 ms after each empty reply make 25 seconds, besides the time that
// the requests themselves take.
constexpr int kMaxRequests = 50;
constexpr double kRetryIntervalMs = 500;

std::string getUserProfileXml() {
  PANEL_LOG(Trace, kComponent, "retrieving user profile xml from container...");
  const std::string profile =
      GetMessageManager()->sendSyncMessageToContainer("GetUserProfileXml", "");
  // Logs just whether something came, since the profile contains the tokens.
  PANEL_LOG(Trace, kComponent, "response => %s", profile.empty() ? "empty" : "received");
  return profile;
}

}  // namespace

UserSigninEventCommand::UserSigninEventCommand() {
  using namespace notifications::UserSigninEventCommand;
  on(USER_SIGNIN_COMMAND, &UserSigninEventCommand::userSignIn);
  on(FETCH_ACCESS_TOKEN, &UserSigninEventCommand::fetchAccessToken);
}

void UserSigninEventCommand::userSignIn(const NotificationDataVO* record) {
  const std::string profile = getUserProfileXml();
  auto* data = findProxy<GlobalDataProxy>();
  // An empty reply leaves a known profile as it is, unlike in fetchAccessToken.
  if (data != nullptr && !profile.empty()) data->currentUser.setProfileData(profile);
  if (record != nullptr) QZMGlobalCommonUtils::saveProxyCredentials(record->messageData);
}

void UserSigninEventCommand::fetchAccessToken() {
  auto* data = findProxy<GlobalDataProxy>();
  if (data == nullptr) return;
  // Checked before each request, so an ending client waits for one request and one pause at most.
  for (int i = 0; i < kMaxRequests && !areAllEnding() && !data->isFinalizing; ++i) {
    const std::string profile = getUserProfileXml();
    if (!profile.empty()) {
      data->currentUser.setProfileData(profile);
      PANEL_LOG(Trace, kComponent, "UserSigninEventCommand::fetchAccessToken Got User Profile");
      return;
    }
    // Done before the pause, so that other threads don't get the old token meanwhile.
    data->currentUser.resetProfileData();
    platform::sleepMs(kRetryIntervalMs);
    PANEL_LOG(Warning, kComponent,
              "UserSigninEventCommand::fetchAccessToken User Profile is Empty, Retrying!");
  }
}

}  // namespace velto::ProductsPanel
