#pragma once

#include <string>

namespace velto::ProductsPanel {

class BaseErrorVo;
class SingleUpdateSession;
struct ETSInfoVO;
struct UpdateSessionDataVo;

// Functions that several commands of the update sessions need.

// Finds the open update session at this address. Null when it has ended. Call it before you use a
// session from the body of a notification.
SingleUpdateSession* findOpenUpdateSession(const void* address);

// Whether the update session is still open. If not, writes a line to the log, in which `component`
// names the caller.
bool isOpen(const SingleUpdateSession* session, const char* component);
// Whether the update session in this notification body is still open. If not, writes a line to the
// log, in which `component` names the caller. `data` may be null, but mustn't have been deleted.
bool isOpen(const UpdateSessionDataVo* data, const char* component);

// Has the session go on from its state. The session may have ended when this returns.
void runSession(SingleUpdateSession* session);

// Takes the session out of the queues for installs and for downloads. The next sessions in them may
// start before this returns.
void leaveQueues(SingleUpdateSession* session);

// Ends the session and deletes it. Before that gives back its row, takes it out of all queues, and
// removes its dialogs.
void retireUpdateSession(SingleUpdateSession* session);

// Tells the session of an install that the updates which follow it have ended, so that it can end,
// too. Does nothing for other updates, or when that session has ended.
//
// - `isDone` has the install's session refresh the product list when it ends. It is false only if
//   the row shows that the updates have failed.
// - `isIncomplete` keeps the row from showing that the install is complete. It is true only if the
//   updates were cancelled.
void tellProductSession(const SingleUpdateSession* session, bool isDone, bool isIncomplete);

// Ends the offer of the update that the session has installed without some recommended components,
// if there is one. Call it when the user can't try that again, before the rows are resolved.
void withdrawIncompleteUpdate(const SingleUpdateSession& session);

// Sends a usage event with this name, such as "VORQ_APPS_UPDATE_SUCCESS", about the session.
void sendUpdateEvent(SingleUpdateSession* session, const std::string& eventName);

// Clears the session's error, so that the session can go on. The row may still show the error until
// the session's next progress.
void clearError(SingleUpdateSession* session);

// Closes a cancelled session whose work has stopped, and takes it out of the queues.
void closeCancelledSession(SingleUpdateSession* session);

// Stops the session because of an error, and takes it out of the queues. Don't use the session
// afterwards: it may have been deleted.
//
// Usually the row shows the error, and the usage event `event` is sent. For updates that follow an
// install, both may be left out. With `isAlwaysReported`, `event` is always sent. The caller only
// sets what `event` says about the error, such as its type.
void failUpdateSession(SingleUpdateSession* session, BaseErrorVo& error, ETSInfoVO& event,
                       bool isAlwaysReported = false);

}  // namespace velto::ProductsPanel
