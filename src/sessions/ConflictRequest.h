#pragma once

#include <string>
#include <vector>

#include "catalog/ConflictingProcessVO.h"
#include "sessions/SessionTypes.h"

namespace velto::ProductsPanel {

// The notifications by which a conflict check answers the operation that asked.
struct ConflictAnswers {
  const char* success;
  const char* cancel;
  const char* linkClick;
};

// Says who gets the answers, and words the dialog and its usage event for what is done with the
// row. The sender still puts itself into the event. The applications to check, and what an earlier
// check found, stay.
void fillConflictRequest(ConflictingProcessVO& request, const ProductSessionData* row,
                         ZVProductWorkflow workflow, const ConflictAnswers& answers,
                         const void* body);

// Writes the file that tells an installer which processes are in the way, under a new name in the
// folder. Its path, empty without a folder.
std::string writeConflictFile(
    const std::string& folder,
    const std::vector<ConflictingProcessVO::_conflictingProcessData>& processes);

}  // namespace velto::ProductsPanel
