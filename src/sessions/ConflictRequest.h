#pragma once

#include <memory>
#include <string>
#include <vector>

#include "catalog/ConflictingProcessVO.h"
#include "sessions/SessionTypes.h"

namespace velto::ProductsPanel {

class BaseErrorVo;
class PopupVo;

// Who asks for a conflict check, and the notifications that answer.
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

// Says who gets the answers, and words the dialog and its usage event for what is done with the
// row. The sender has put in the applications to check, and still puts itself into the event. What
// the service has said about others no longer counts.
void fillConflictRequest(ConflictingProcessVO& request, const ProductSessionData* row,
                         ZVProductWorkflow workflow, const ConflictAnswers& answers);

// The same for an "update all", which looks for the processes in the way of all its products.
void fillConflictRequestForAll(ConflictingProcessVO& request, const ConflictAnswers& answers);

// The title of the dialogs that ask the user to close applications.
std::string conflictDialogTitle(const ProductSessionData* row, ZVProductWorkflow workflow);

// Sends the event that the check's dialog left, with what the user did there. Without a dialog
// there is none.
void sendConflictCheckEvent(const ConflictingProcessVO& check, const std::string& action);

// The installer itself has found processes in its way. Its dialog, still without buttons, goes with
// the error; the session remembers the names.
std::unique_ptr<PopupVo> makeInstallerConflictDialog(SingleProductSession* session,
                                                     const BaseErrorVo& error,
                                                     const std::vector<std::string>& processNames);
// Tells what the user answered there: "Retry" or "Cancel".
void sendInstallerConflictEvent(SingleProductSession* session, const std::string& answer);

// Writes the file that tells an installer which processes are in the way, under a new name in the
// folder. Its path, empty without a folder.
std::string writeConflictFile(
    const std::string& folder,
    const std::vector<ConflictingProcessVO::_conflictingProcessData>& processes);

}  // namespace velto::ProductsPanel
