#pragma once

// An event's handle; null stands for no event.
using YELM_Event_t = void*;

namespace YELMUtils {

// Events with which one thread wakes another. An event stays set until a wait ends, which resets
// it, also when that wait's time ran out. Setting it twice counts once.
class EventUtils {
 public:
  // Not set yet. Null when there is no memory for it.
  static YELM_Event_t CreateEvnt();
  static void SetEvnt(YELM_Event_t event);
  // 0: the event was set; 1: the time ran out; 2: no event. A time-out of -1 waits without limit,
  // any other below 0 not at all.
  static int WaitforEvent(YELM_Event_t event, long long timeoutMs);
  // Nobody may be waiting any more. 0, or -1 without event.
  static int DestroyEvent(YELM_Event_t event);
};

}  // namespace YELMUtils
