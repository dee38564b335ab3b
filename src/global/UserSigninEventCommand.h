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
  // Gets the user's profile from the container, and with it a fresh access token. Waits up to 25
  // seconds until the container has a profile. Runs on any thread.
  void fetchAccessToken();
};

}  // namespace velto::ProductsPanel
