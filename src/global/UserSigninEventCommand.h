#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Takes the user's profile from the container, after a sign-in and whenever somebody needs a fresh
// access token. The tokens appear in no log line.
class UserSigninEventCommand : public BaseCommand {
 public:
  void registerCommands(PanelMVC::Interfaces::IFacade* facade) override;
  void execute(const INotification& notification) override;

  // The body is the host's NotificationDataVO, which may bring the network proxy's credentials.
  void userSignIn(const INotification& notification);
  // Asks again while the container has no profile, for at most 25 seconds. Runs on any thread.
  void fetchAccessToken(const INotification&);
};

}  // namespace velto::ProductsPanel
