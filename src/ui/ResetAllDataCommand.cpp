#include "ui/ResetAllDataCommand.h"

#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/UserPreferences.h"
#include "sessions/SessionRegistries.h"
#include "ui/PanelView.h"
#include "ui/PopupManager.h"

namespace velto::ProductsPanel {

ResetAllDataCommand::ResetAllDataCommand() {
  on(notifications::ResetAllDataCommand::RESET_ALL_DATA_COMMAND, &ResetAllDataCommand::run);
}

// Popups and requests refer to sessions, and sessions to rows. So popups and requests go first, and
// rows last.
void ResetAllDataCommand::run() {
  QZMGlobalCommonUtils::showSpinner();
  QZMGlobalCommonUtils::setPreferenceEnableState(false);
  auto* session = findProxy<GlobalSessionProxy>();
  forgetPopups();
  session->globalSessionData.proxyDialogue.resetVO();
  findProxy<ProductsSessionProxy>()->resetProxyData();
  findProxy<AllUpdateSessionsProxy>()->resetProxyData();
  findProxy<AllSessionsDataProxy>()->resetProxyData();
  session->resetProxyData();
  findProxy<GlobalDataProxy>()->resetProxyData();
}

ViewRelatedCommand::ViewRelatedCommand() {
  on(notifications::ViewRelatedCommand::INITIAL_VIEW_SHOW, [] {});
}

}  // namespace velto::ProductsPanel
