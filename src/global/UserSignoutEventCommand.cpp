#include "global/UserSignoutEventCommand.h"

#include "global/GlobalDataProxy.h"

namespace velto::ProductsPanel {

void UserSignoutEventCommand::execute(const INotification&) {
  auto* data = findProxy<GlobalDataProxy>();
  if (data == nullptr) return;
  data->featureContainer.ResetFeatureList();
  data->isSignedIn = false;
}

}  // namespace velto::ProductsPanel
