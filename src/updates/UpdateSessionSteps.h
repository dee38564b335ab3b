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
// log, in which `component` names the caller. `data` may be null, but mustn't have been
// deleted.
bool isOpen(const UpdateSessionDataVo* data, const char* component);

// Has the session go on from its state. The session may have ended when this returns.
void runSession(SingleUpdateSession* session);

// Takes the session out of the queues for installs and for downloads. The next sessions in them may
// start before this returns.
void leaveQueues(SingleUpdateSession* session);

// Ends the session and deletes it. Before that gives back its row, takes it out of all queues, and
// removes its dialogs.
void retireUpdateSession(SingleUpdateSession* session);

// Has the interface layer close its updater. Call it only for a session whose turn in the queue of
// installs has come: otherwise the updater may be at work for another one. The next session or run
// that needs the updater opens it again.
void closeUpdaterCore();

// Tells the product session whose install these updates follow that they have ended. Does nothing
// when they follow none, or when that session has ended.
//
// - Only `isDone` is true after a success, or after a failure that the row doesn't show.
// - Both are false after a failure that the row shows.
// - Both are true after a cancel.
void tellProductSession(const SingleUpdateSession* session, bool isDone, bool isIncomplete);

// Sends a usage event with this name about the session.
void sendUpdateEvent(SingleUpdateSession* session, const std::string& eventName);

// Clears the session's error, before the session goes on. The row may show the error until then.
void clearError(SingleUpdateSession* session);

// Closes a cancelled session whose work has stopped, and takes it out of the queues.
void closeCancelledSession(SingleUpdateSession* session);

// Stops the session because of an error, and takes it out of the queues. The row shows the error
// until the user decides. But if the updates follow an install, the session may be deleted instead:
// don't use it afterwards.
//
// Also sends `event`, the usage event about the error. If the updates follow an install that looks
// like an update itself, sends it only when `isAlwaysReported` is true.
void failUpdateSession(SingleUpdateSession* session, BaseErrorVo& error, ETSInfoVO& event,
                       bool isAlwaysReported = false);

}  // namespace velto::ProductsPanel
