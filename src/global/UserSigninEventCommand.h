#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Takes the user's profile from the container, after a sign-in and whenever somebody needs a fresh
// access token. Doesn't refresh the panel, and never logs a token.
class UserSigninEventCommand : public BaseCommand {
 public:
  UserSigninEventCommand();

 private:
  // Takes the user's profile if the container has one, but doesn't refresh the panel. `record` is
  // the host's message about a sign-in, or null. It may bring the user's name and password for the
  // network proxy, which are kept.
  void userSignIn(const NotificationDataVO* record);
  // Called whenever somebody needs a fresh access token, not at a sign-in. Gets the user's profile
  // from the container, and the token with it. If the container has no profile, forgets the old
  // one, and asks again for up to 25 seconds. The caller waits meanwhile.
  void fetchAccessToken();
};

}  // namespace velto::ProductsPanel
