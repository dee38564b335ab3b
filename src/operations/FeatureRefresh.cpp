#include "operations/FeatureRefresh.h"

#include <string>

#include "core/base/Notify.h"
#include "core/host/ProcessMessageManager.h"
#include "global/GlobalDataProxy.h"

namespace velto::ProductsPanel {

void refreshFESData() {
  const std::string features =
      GetMessageManager()->sendSyncMessageToApplet("K7Container_BL", "1.0", "fetchFESData", "");
  if (!features.empty()) findProxy<GlobalDataProxy>()->parseFeatureXml(features);
}

}  // namespace velto::ProductsPanel
