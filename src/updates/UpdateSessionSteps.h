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

// Whether the update session is still open. If not, writes a line to the log in the component's
// name.
bool isOpen(const SingleUpdateSession* session, const char* component);
// Whether the update session that the record names is still open. If not, writes a line to the log
// in the component's name.
bool isOpen(const UpdateSessionDataVo* data, const char* component);

// Has the session go on from its state.
void runSession(SingleUpdateSession* session);

// Takes the session out of the queues for installs and for downloads. The next sessions start
// during this call, and may end this one: then it returns false.
bool leaveQueues(SingleUpdateSession* session);

// Ends the session and deletes it. Frees its row, and removes it from all queues and dialogs.
void retireUpdateSession(SingleUpdateSession* session);

// Has the interface layer close its updater.
void closeUpdaterCore();

// Tells the product session whose install the updates follow that they have ended. Does nothing
// when there is none.
void tellProductSession(const SingleUpdateSession* session, bool isDone, bool isIncomplete);

void sendUpdateEvent(SingleUpdateSession* session, const std::string& eventName);

// Clears the session's error. If the row shows it, the row shows again that the session waits.
void clearError(SingleUpdateSession* session);

// Closes a cancelled session when its work has stopped, and takes it out of the queues.
void closeCancelledSession(SingleUpdateSession* session);

// Stops the session because of an error, and takes it out of the queues. The row shows the error,
// and the user can choose Retry or Cancel there. Updates that follow an install may not be shown in
// the row: then the session ends.
//
// `event` becomes the usage event about the error. It isn't sent for updates that are shown as a
// part of the install, unless `isAlwaysReported`.
void failUpdateSession(SingleUpdateSession* session, BaseErrorVo& error, ETSInfoVO& event,
                       bool isAlwaysReported = false);

}  // namespace velto::ProductsPanel
