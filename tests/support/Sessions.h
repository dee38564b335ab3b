#pragma once

#include <memory>
#include <string>
#include <utility>

#include "sessions/SingleProductSession.h"
#include "tests/support/PanelState.h"
#include "updates/SingleUpdateSession.h"

namespace test {

// Functions that open sessions for a product "DRAW".

// Opens a session for this version, with a row of its own. The version is also the key of the
// native session.
inline velto::ProductsPanel::SingleProductSession* openSession(
    PanelState& panel, const std::string& version,
    velto::ProductsPanel::DeploymentType packageType = velto::ProductsPanel::DeploymentType::ZORB,
    velto::ProductsPanel::ZVProductWorkflow workflow = velto::ProductsPanel::ZV_INSTALL_WORKFLOW) {
  using namespace velto::ProductsPanel;
  auto session =
      std::make_unique<SingleProductSession>(panel.addRow("DRAW", version, packageType), workflow);
  session->getCurrSessionData()->setSessionId(version);
  return panel.productSessions.addProductSessionAndProductProxy(version, std::move(session));
}

// Opens an update session for this version, with a row of its own. The version is also the key of
// the native session.
inline velto::ProductsPanel::SingleUpdateSession* openUpdateSession(PanelState& panel,
                                                                    const std::string& version) {
  using namespace velto::ProductsPanel;
  return panel.updateSessions.addUpdateSessionAndUpdateProxy(
      version, std::make_unique<SingleUpdateSession>(panel.addRow("DRAW", version)));
}

}  // namespace test
