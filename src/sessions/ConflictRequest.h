#pragma once

#include <memory>
#include <string>
#include <vector>

#include "catalog/ConflictingProcessVO.h"
#include "sessions/SessionTypes.h"

namespace velto::ProductsPanel {

class BaseErrorVo;
class PopupVo;

// Who asks for a check for conflicting processes, and the notifications that bring the answer.
struct ConflictAnswers {
  template <typename Body>
  ConflictAnswers(Signal<Body> success, Signal<Body> cancel, Signal<Body> linkClick, Body* body,
                  SessionNumber owner)
      : success(success, body), cancel(cancel, body), linkClick(linkClick, body), owner(owner) {}

  PendingNotification success;
  PendingNotification cancel;
  PendingNotification linkClick;
  SessionNumber owner;
};

// Prepares a check for processes that are in the way of this work on the row: says who gets the
// answers, and writes the texts of the dialog and of its usage event. Before the call, `request`
// has to name the products in `appsToCheck`. After it, the caller adds himself to
// `dialogAnalyticsEvent`. What `request` knows about the processes of other products is dropped.
void fillConflictRequest(ConflictingProcessVO& request, const ProductSessionData* row,
                         ZVProductWorkflow workflow, const ConflictAnswers& answers);

// Prepares a check for processes that are in the way of an "update all". Apart from that it does
// the same as fillConflictRequest(), but keeps all that `request` knows about processes.
void fillConflictRequestForAll(ConflictingProcessVO& request, const ConflictAnswers& answers);

// Returns the title of the dialogs that ask the user to close applications before this work on the
// row.
std::string conflictDialogTitle(const ProductSessionData* row, ZVProductWorkflow workflow);

// Sends the usage event of a check's dialog, with what the user has done there. Does nothing if no
// dialog was shown.
void sendConflictCheckEvent(const ConflictingProcessVO& check, const std::string& action);

// Makes the dialog for processes that the installer itself has found in its way. The caller adds
// the buttons. The dialog contains the error, and the session remembers the processes' names.
std::unique_ptr<PopupVo> makeInstallerConflictDialog(SingleProductSession* session,
                                                     const BaseErrorVo& error,
                                                     const std::vector<std::string>& processNames);
// Sends the usage event about the user's answer to the dialog of makeInstallerConflictDialog(). The
// answer is "Retry" or "Cancel".
void sendInstallerConflictEvent(SingleProductSession* session, const std::string& answer);

// Writes a file that tells an installer which processes are in its way. It gets a new name in the
// folder. Returns its path, empty without a folder.
std::string writeConflictFile(
    const std::string& folder,
    const std::vector<ConflictingProcessVO::_conflictingProcessData>& processes);

}  // namespace velto::ProductsPanel
