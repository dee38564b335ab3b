#pragma once

#include "core/base/Signal.h"
#include "sessions/InstallRequest.h"

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;
struct UpdateAfterInstallCompleteVo;

// A request for an update session: which row to update, and what is known already. It is the body
// of the notification that starts the session, which keeps a copy.
struct UpdateStateMachineVo {
  // The row whose product is to be updated.
  ProductSessionData* productSessionData = nullptr;
  // The notification that tells `productSession` when the updates have ended.
  Signal<const UpdateAfterInstallCompleteVo> completionNotification{""};
  // The session whose install the updates follow. Null when they follow none, or when that session
  // has ended.
  SingleProductSession* productSession = nullptr;
  // Whether the updates follow an install. They then belong to its turn in the queue of installs,
  // and their progress is shown as the last part of the install's.
  bool isAfterInstallUpdate = false;
  // What the user was asked before, and what is known about processes in the way.
  InstallRequest installRequest = {};
};

}  // namespace velto::ProductsPanel
