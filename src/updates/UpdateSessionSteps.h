#pragma once

#include <string>

#include "core/base/QueueNotificationVo.h"

namespace velto::ProductsPanel {

class SingleUpdateSession;

// Steps that several commands of the update sessions take.

// The session at that address, null when it has ended. Ask before reading a notification's body.
SingleUpdateSession* findOpenUpdateSession(const void* address);

// Lets the state machine go on from the session's state.
void runSession(SingleUpdateSession* session);

// Gives up the session's place in the queue, whether it is active, waits or isn't there.
void leaveQueue(SingleUpdateSession* session, QueueNotificationVo::queueTypes queueType);

// Ends the session: nothing that is queued, shown or asked names it any more, and the registry
// deletes it.
void retireUpdateSession(SingleUpdateSession* session);

void closeUpdaterCore();

// Reports to the product session whose install the updates follow.
void tellProductSession(const SingleUpdateSession* session, bool isDone, bool isIncomplete);

void sendUpdateEvent(SingleUpdateSession* session, const std::string& eventName);

}  // namespace velto::ProductsPanel
