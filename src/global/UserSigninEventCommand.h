#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Takes the user's profile from the container, after a sign-in and whenever somebody needs a fresh
// access token. The tokens appear in no log line.
class UserSigninEventCommand : public BaseCommand {
 public:
  UserSigninEventCommand();

 private:
  // The host's message may bring the network proxy's credentials.
  void userSignIn(const NotificationDataVO* record);
  // Asks again while the container has no profile, for at most 25 seconds. Runs on any thread.
  void fetchAccessToken();
};

}  // namespace velto::ProductsPanel
