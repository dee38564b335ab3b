#pragma once

#include "core/base/Signal.h"
#include "sessions/InstallRequest.h"

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
struct UpdateAfterInstallCompleteVo;

// The request that starts an update session. The sender keeps it; the session takes a copy.
struct UpdateStateMachineVo {
  ProductSessionData* productSessionData = nullptr;
  // Sent to `productSession` when the updates have ended.
  Signal<const UpdateAfterInstallCompleteVo> completionNotification{""};
  // Whose install these updates follow, or null.
  SingleProductSession* productSession = nullptr;
  // They do follow one. It keeps the row and the queue place, and shows the progress.
  bool isAfterInstallUpdate = false;
  // What was asked and gathered before the start.
  InstallRequest installRequest = {};
};

}  // namespace velto::ProductsPanel
