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

// Has the interface layer close its updater, even if another session is using it. The next session
// or run that needs the updater opens it again.
void closeUpdaterCore();

// Tells the product session whose install these updates follow that they have ended. Does nothing
// when they follow none, or when that session has ended.
//
// - After a success, `isDone` is true and `isIncomplete` false.
// - After a cancel, both are true.
// - After a failure that the row shows, both are false. One that isn't shown counts as a success.
void tellProductSession(const SingleUpdateSession* session, bool isDone, bool isIncomplete);

// Sends a usage event with this name about the session.
void sendUpdateEvent(SingleUpdateSession* session, const std::string& eventName);

// Clears the session's error. If the session has kept its place in the queue meanwhile, the row
// shows "Waiting". Otherwise the row shows the error until the session goes on.
void clearError(SingleUpdateSession* session);

// Closes a cancelled session whose work has stopped, and takes it out of the queues.
void closeCancelledSession(SingleUpdateSession* session);

// Stops the session because of an error, and takes it out of the queues. Usually the row shows the
// error, and the session stays open until the user has decided.
//
// But updates that follow an install may fail without an error in the row. Then the session is
// deleted, so don't use it afterwards. This happens if the client was launched to install one
// product, or if the install looks like an update itself (`isUpdateExperienceMode`).
//
// Also sends `event` as the usage event about the error, unless the install looks like an update
// and `isAlwaysReported` is false.
void failUpdateSession(SingleUpdateSession* session, BaseErrorVo& error, ETSInfoVO& event,
                       bool isAlwaysReported = false);

}  // namespace velto::ProductsPanel
