#pragma once

#include <memory>
#include <string>
#include <vector>

#include "catalog/ConflictingProcessVO.h"
#include "sessions/SessionTypes.h"

namespace velto::ProductsPanel {

class BaseErrorVo;
class PopupVo;

// The notifications with which a search for processes in the way answers. It ends with `success`
// once it finds none, or with `cancel`, and may do so at once. Before that, it sends `linkClick`
// whenever the user asks for more information.
struct ConflictAnswers {
  // Makes the notifications that a search for processes in the way sends: `success` when the work
  // can go on, `cancel` when it can't, and `linkClick` when the user asks for more information in
  // the dialog that lists the processes. All have the same body, which isn't owned and must exist
  // until the search has ended. `owner` is the number of the session, or of the "update all", that
  // has asked for the search.
  template <typename Body>
  ConflictAnswers(Signal<Body> success, Signal<Body> cancel, Signal<Body> linkClick, Body* body,
                  SessionNumber owner)
      : success(success, body), cancel(cancel, body), linkClick(linkClick, body), owner(owner) {}

  // Sent when no process is in the way, or when the search has failed.
  PendingNotification success;
  // Sent when the work mustn't go on: the user cancels, or the panel doesn't get the administrator
  // rights to look. Also sent when the user can't answer any more, since the panel's window closes
  // or all sessions have to end.
  PendingNotification cancel;
  // Sent when the user asks for more information in the dialog that lists the processes.
  PendingNotification linkClick;
  // The number of the session, or of the "update all", that has asked.
  SessionNumber owner;
};

// Prepares `request`, with which a session looks for processes in the way of its work on the row's
// product. Sets who is told the result, and the title of the dialog that asks the user to close the
// processes. A search takes these steps:
//
// - List the products whose processes matter in `request.appsToCheck`.
// - Call this function.
// - Set the session in `request.dialogAnalyticsEvent`, for the usage events.
// - Send `request` with the notification "CHECK_FOR_CONFLICTING_PROCESS", which starts the search.
//
// The search asks the maker's service which processes mustn't run, and then looks which of them do.
// It ends some of these without a question, and asks the user to close the others. If `request`
// still contains the service's answer to an earlier search, and that covers all the products in the
// list, the service isn't asked again.
void fillConflictRequest(ConflictingProcessVO& request, const ProductSessionData* row,
                         ZVProductWorkflow workflow, const ConflictAnswers& answers);

// Prepares `request`, with which an "update all" looks for processes in the way of its work. Sets
// who is told the result, and how the dialog looks that asks the user to close the processes. The
// rest is up to the caller: to list the products in `request.appsToCheck`, and to start the search
// by sending `request` with the notification "CHECK_FOR_CONFLICTING_PROCESS".
void fillConflictRequestForAll(ConflictingProcessVO& request, const ConflictAnswers& answers);

// Returns the title of the dialog that asks the user to close applications before this work on the
// row's product, such as "Updating Beta".
std::string conflictDialogTitle(const ProductSessionData* row, ZVProductWorkflow workflow);

// Sends a usage event about the dialog that a search for processes in the way has shown. `action`
// says what the user has done there: "Retry", "Cancel" or "LearnMore". Does nothing if no dialog
// was shown.
void sendConflictCheckEvent(const ConflictingProcessVO& check, const std::string& action);

// Makes the dialog that asks the user to close processes which the installer itself has found in
// its way. The caller adds the buttons and shows it. The dialog contains a copy of the error, and
// the session remembers the processes' names.
std::unique_ptr<PopupVo> makeInstallerConflictDialog(SingleProductSession* session,
                                                     const BaseErrorVo& error,
                                                     const std::vector<std::string>& processNames);
// Sends a usage event about the dialog that asks the user to close processes which the installer
// itself has found in its way. `answer` is what the user has chosen there: "Retry" or "Cancel".
void sendInstallerConflictEvent(SingleProductSession* session, const std::string& answer);

// Writes an XML file that tells an installer which processes mustn't run while it works. The file
// gets a new name in the folder. Returns the file's path, even if the file couldn't be written.
// Empty when `folder` is empty.
std::string writeConflictFile(
    const std::string& folder,
    const std::vector<ConflictingProcessVO::_conflictingProcessData>& processes);

}  // namespace velto::ProductsPanel
