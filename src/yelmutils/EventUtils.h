#pragma once

// An event's handle; null stands for no event.
using YELM_Event_t = void*;

namespace YELMUtils {

// Events, with which one thread wakes another. An event that is set stays so until a thread has
// waited for it. Setting it twice has the same effect as once.
class EventUtils {
 public:
  // Makes an event that isn't set yet. The caller destroys it with `DestroyEvent`. Returns null
  // when there is no memory for it.
  static YELM_Event_t CreateEvnt();
  // Sets the event, which wakes a thread that waits for it.
  static void SetEvnt(YELM_Event_t event);
  // Waits until the event is set, and resets it. Returns 0 when it was set, 1 when the time ran out
  // before, and 2 when `event` is null. A time-out of -1 has no limit; with any other negative one
  // it doesn't wait.
  static int WaitforEvent(YELM_Event_t event, long long timeoutMs);
  // Destroys the event, for which no thread may be waiting any more. Returns 0, or -1 when `event`
  // is null.
  static int DestroyEvent(YELM_Event_t event);
};

}  // namespace YELMUtils
