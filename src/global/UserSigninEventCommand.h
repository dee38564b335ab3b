#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Takes the user's profile from the container, after a sign-in and whenever somebody needs a fresh
// access token. The tokens appear in no log line.
class UserSigninEventCommand : public BaseCommand {
 public:
  UserSigninEventCommand();

 private:
  // Takes the profile if the container has one. The host's message may also bring the user's name
  // and password for the network proxy.
  void userSignIn(const NotificationDataVO* record);
  // Takes the profile as soon as the container has one, and waits up to 25 seconds for it. Runs on
  // any thread.
  void fetchAccessToken();
};

}  // namespace velto::ProductsPanel
