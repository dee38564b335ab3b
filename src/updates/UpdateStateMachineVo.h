#pragma once

#include "core/base/Signal.h"
#include "sessions/InstallRequest.h"

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
struct UpdateAfterInstallCompleteVo;

// The request to start an update session, which takes a copy.
struct UpdateStateMachineVo {
  ProductSessionData* productSessionData = nullptr;
  // Tells `productSession` that the updates have ended.
  Signal<const UpdateAfterInstallCompleteVo> completionNotification{""};
  // The session whose install the updates follow. Null when they follow none.
  SingleProductSession* productSession = nullptr;
  // The updates follow an install. Its session keeps the row and the place in the queue, and shows
  // the progress.
  bool isAfterInstallUpdate = false;
  // What the user has been asked before, and what is known about processes in the way.
  InstallRequest installRequest = {};
};

}  // namespace velto::ProductsPanel
