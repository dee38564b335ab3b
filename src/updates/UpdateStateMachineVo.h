#pragma once

#include <map>
#include <string>

#include "catalog/ConflictingProcessVO.h"
#include "catalog/UpdateDialogData.h"
#include "core/base/Signal.h"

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
  // What was gathered before the start.
  ConflictingProcessVO conflictingProcessVo = {};
  // An "update all" has asked the user: these are the answers.
  bool isPartOfUpdateAll = false;
  std::map<DialogOption, std::string> presetOptions = {};
};

}  // namespace velto::ProductsPanel
