#include "global/UserSigninEventCommand.h"

#include "core/base/NotificationDataVO.h"
#include "core/host/ProcessMessageManager.h"
#include "global/GlobalDataProxy.h"
#include "platform/Clock.h"
#include "ui/ProxyDialogueVo.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "UserSigninEventCommand";
constexpr int kMaxRequests = 50;
constexpr double kRetryIntervalMs = 500;

constexpr BaseCommand::Handler<UserSigninEventCommand> kHandlers[] = {
    {notifications::UserSigninEventCommand::USER_SIGNIN_COMMAND,
     &UserSigninEventCommand::userSignIn},
    {notifications::UserSigninEventCommand::FETCH_ACCESS_TOKEN,
     &UserSigninEventCommand::fetchAccessToken},
};

std::string getUserProfileXml() {
  PANEL_LOG(Trace, kComponent, "retrieving user profile xml from container...");
  const std::string profile =
      GetMessageManager()->sendSyncMessageToContainer("GetUserProfileXml", "");
  PANEL_LOG(Trace, kComponent, "response => %s", profile.empty() ? "empty" : "received");
  return profile;
}

}  // namespace

void UserSigninEventCommand::registerCommands(PanelMVC::Interfaces::IFacade* facade) {
  addHandlers(kHandlers);
  for (const auto& handler : kHandlers) facade->registerCommand(handler.name, this);
}

void UserSigninEventCommand::execute(const INotification& notification) {
  runHandler(*this, kHandlers, notification);
}

void UserSigninEventCommand::userSignIn(const INotification& notification) {
  const std::string profile = getUserProfileXml();
  auto* data = findProxy<GlobalDataProxy>();
  if (data != nullptr && !profile.empty()) data->currentUser.setProfileData(profile);
  if (const auto* record = bodyAs<const NotificationDataVO>(notification)) {
    QZMGlobalCommonUtils::saveProxyCredentials(record->messageData);
  }
}

void UserSigninEventCommand::fetchAccessToken(const INotification&) {
  auto* data = findProxy<GlobalDataProxy>();
  if (data == nullptr) return;
  for (int i = 0; i < kMaxRequests && !data->isAppClosing && !data->isFinalizing; ++i) {
    const std::string profile = getUserProfileXml();
    if (!profile.empty()) {
      data->currentUser.setProfileData(profile);
      PANEL_LOG(Trace, kComponent, "UserSigninEventCommand::fetchAccessToken Got User Profile");
      return;
    }
    data->currentUser.resetProfileData();
    platform::sleepMs(kRetryIntervalMs);
    PANEL_LOG(Warning, kComponent,
              "UserSigninEventCommand::fetchAccessToken User Profile is Empty, Retrying!");
  }
}

}  // namespace velto::ProductsPanel
