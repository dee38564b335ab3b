/*
 * Closes the shared updater once nobody needs it. The answer is worked out afresh on each call,
 * from two states of the global session proxy and the registered update sessions, so a caller must
 * update its own state first.
 */
#include "updates/UpdaterUse.h"

#include <algorithm>

#include "clients/ProductsAppIL.h"
#include "core/base/Notify.h"
#include "global/GlobalSessionProxy.h"
#include "sessions/SessionRegistries.h"
#include "updates/SingleUpdateSession.h"

namespace velto::ProductsPanel {

namespace {

bool isUpdaterInUse() {
  const auto* run = findProxy<GlobalSessionProxy>();
  return run->isAwaiting(GlobalSessionProxy::READ_UPDATES_PREF_STATE) ||
         run->isAwaiting(GlobalSessionProxy::FETCH_ALL_UPDATES_INFORMATION_STATE) ||
         std::ranges::any_of(findProxy<AllUpdateSessionsProxy>()->getAllSessions(),
                             &SingleUpdateSession::usesUpdater);
}

}  // namespace

void closeUnusedUpdater() {
  if (!isUpdaterInUse()) interfaceLayer().sendMessageSync("closeUpdaterCore", "");
}

}  // namespace velto::ProductsPanel
