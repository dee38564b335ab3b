#pragma once

#include <string>

namespace velto::ProductsPanel {

class BaseErrorVo;
class SingleUpdateSession;
struct ETSInfoVO;
struct UpdateSessionDataVo;

// Steps that several commands of the update sessions take.

// The session at that address, null when it has ended. Ask before reading a notification's body.
SingleUpdateSession* findOpenUpdateSession(const void* address);

// Whether the session, or the one of the record, hasn't ended. Else a line goes to the component's
// log.
bool isOpen(const SingleUpdateSession* session, const char* component);
bool isOpen(const UpdateSessionDataVo* data, const char* component);

// Lets the state machine go on from the session's state.
void runSession(SingleUpdateSession* session);

// Gives up the session's places among the downloads and among the installs, if it has any. False
// when the session has ended meanwhile: the next ones start inside.
bool leaveQueues(SingleUpdateSession* session);

// Ends the session: nothing that is queued, shown or asked names it any more, and the registry
// deletes it.
void retireUpdateSession(SingleUpdateSession* session);

void closeUpdaterCore();

// Reports to the product session whose install the updates follow.
void tellProductSession(const SingleUpdateSession* session, bool isDone, bool isIncomplete);

void sendUpdateEvent(SingleUpdateSession* session, const std::string& eventName);

// The row shows what it showed before the error.
void clearError(SingleUpdateSession* session);

// What was cancelled has stopped: the session gives up its places and closes.
void closeCancelledSession(SingleUpdateSession* session);

// The session can't go on. It gives up its places, and waits for Retry or Cancel in its row.
// Updates after an install may have no row for that: then the session ends. The event tells of the
// error; while the product session shows the updates as its own work, only if it is always
// reported.
void failUpdateSession(SingleUpdateSession* session, BaseErrorVo& error, ETSInfoVO& event,
                       bool isAlwaysReported = false);

}  // namespace velto::ProductsPanel
