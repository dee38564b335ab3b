#pragma once

#include <string>

#include "catalog/ConflictingProcessVO.h"

namespace velto::ProductsPanel {

class ProductSessionData;
class SingleProductSession;

// The request that starts an update session. The sender keeps it; the session takes a copy.
struct UpdateStateMachineVo {
  void copyInstance(const UpdateStateMachineVo* source) {
    if (source) *this = *source;
  }

  ProductSessionData* productSessionData = nullptr;
  // Sent to `productSession`, with an `UpdateAfterInstallCompleteVo`, when the updates have ended.
  std::string completionNotification;
  // Whose install these updates follow, or null.
  SingleProductSession* productSession = nullptr;
  // They do follow one. It keeps the row and the queue place, and shows the progress.
  bool isAfterInstallUpdate = false;
  // What was gathered before the start.
  ConflictingProcessVO conflictingProcessVo;
};

}  // namespace velto::ProductsPanel
