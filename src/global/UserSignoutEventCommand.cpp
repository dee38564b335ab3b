#include "global/UserSignoutEventCommand.h"

#include "global/GlobalDataProxy.h"

namespace velto::ProductsPanel {

UserSignoutEventCommand::UserSignoutEventCommand() {
  on(notifications::UserSignoutEventCommand::USER_SIGNOUT_COMMAND, &UserSignoutEventCommand::run);
}

void UserSignoutEventCommand::run() {
  auto* data = findProxy<GlobalDataProxy>();
  if (data == nullptr) return;
  data->featureContainer.ResetFeatureList();
  data->isSignedIn = false;
}

}  // namespace velto::ProductsPanel
