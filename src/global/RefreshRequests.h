#pragma once

#include <atomic>
#include <optional>
#include <string>

namespace velto::ProductsPanel {

// How much is loaded anew. Each includes those before it.
enum class RefreshScope {
  NOTHING,
  PRODUCTS,  // what can be done with each, from what is known
  UPDATES,   // what the updater offers, in a run of its own
  ALL,       // by a full run, which begins with a reset of all data
};

// What asks for a full run.
enum class RefreshSource { LOGIN, LAUNCH, PERIODIC, BROADCAST, MANUAL };

std::string nameOf(RefreshSource source);
// Nothing for a name that the client can't ask by.
std::optional<RefreshSource> refreshSourceOf(const std::string& name);

struct RefreshRequest {
  RefreshScope scope = RefreshScope::NOTHING;
  RefreshSource source = RefreshSource::LOGIN;
  // The service has something that the host's copy of the catalogue lacks.
  bool needsNewCatalogue = false;
};

// What is to be loaded anew: as soon as the panel is quiet, and by the full run that goes on. Any
// thread may ask what waits. The rest is the worker's; see operations/PanelRefresh.h.
class RefreshRequests {
 public:
  // Waits from now on, as part of what waits already.
  void add(const RefreshRequest& request);
  // The same for a full one, but only from release() on. The next full run serves it, too.
  void holdBack(const RefreshRequest& request);
  void release();
  // Whether that much waits, or more.
  bool isWaiting(RefreshScope scope) const { return waitingScope >= scope; }
  // Whether the products do, perhaps as part of more.
  bool areProductsWaiting() const { return hasProducts; }
  // Nothing waits any more.
  RefreshScope take();

  // A full run begins. It serves all that waits, and what an earlier one has failed to do. Answers
  // what asked for it.
  RefreshSource beginFullRun();
  // It has succeeded.
  void completeFullRun() { run = {}; }
  bool isPeriodic() const { return run.source == RefreshSource::PERIODIC; }
  bool needsNewCatalogue() const { return run.needsNewCatalogue; }

 private:
  struct FullRun {
    RefreshSource source = RefreshSource::LOGIN;
    bool needsNewCatalogue = false;

    void include(const FullRun& other);
  };

  std::atomic<RefreshScope> waitingScope = RefreshScope::NOTHING;
  bool hasProducts = false;
  bool isHeldBack = false;
  FullRun next;  // while ALL waits or is held back
  FullRun run;
};

}  // namespace velto::ProductsPanel
