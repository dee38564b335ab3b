#pragma once

#include <atomic>
#include <optional>
#include <string>

namespace velto::ProductsPanel {

// How much of the panel is loaded again. Each value includes those before it.
enum class RefreshScope {
  NOTHING,
  PRODUCTS,  // finds out anew what can be done with each product, without loading anything
  UPDATES,   // loads what the updater offers, in an updates run
  ALL,       // loads everything, in a full run, which begins with a reset of all data
};

// What asks for a full run.
enum class RefreshSource { LOGIN, LAUNCH, PERIODIC, BROADCAST, MANUAL };

// Returns the source's name in usage events and in the client's messages, such as "Manual".
std::string nameOf(RefreshSource source);
// Finds the source with this name, such as "Manual". Nothing for an unknown name, and for "Login",
// which no message asks for.
std::optional<RefreshSource> refreshSourceOf(const std::string& name);

// Says how much of the panel to load again, and why.
struct RefreshRequest {
  RefreshScope scope = RefreshScope::NOTHING;
  RefreshSource source = RefreshSource::LOGIN;
  // Whether the catalogue must come from the maker's server, since the host's copy is too old.
  bool needsNewCatalogue = false;
};

// The refreshes that still have to be done, and what the current full run is for. Any thread may
// call isWaiting(); all else is for the worker. Ask for a refresh with the functions in
// operations/PanelRefresh.h.
class RefreshRequests {
 public:
  // Notes that this refresh has to be done. If another one waits already, the larger of the two
  // does for both.
  void add(const RefreshRequest& request);
  // Notes that a full refresh has to be done as soon as the panel is unfrozen. If a full run begins
  // earlier for another reason, that one is enough.
  void holdBack(const RefreshRequest& request);
  // Lets the full refresh be done that holdBack() has noted, if there is one. Called when the panel
  // is unfrozen.
  void release();
  // Whether a refresh of this scope waits, or a larger one.
  bool isWaiting(RefreshScope scope) const { return waitingScope >= scope; }

  // Whether somebody has asked for a refresh of the products, and it still waits: alone, or
  // together with a larger one.
  bool areProductsWaiting() const { return hasProducts; }

  // Returns how much has to be refreshed, and forgets it: the caller does it now.
  RefreshScope take();

  // Notes that a full run begins, so that no refresh waits any more. Returns what has asked for the
  // run. If an earlier full run has failed, this one also has to do what that one was for.
  RefreshSource beginFullRun();
  // Notes that the full run has succeeded.
  void completeFullRun() { run = {}; }

  // Whether the current full run is an automatic refresh, not one that somebody has asked for.
  bool isPeriodic() const { return run.source == RefreshSource::PERIODIC; }

  // Whether the current full run has to load the catalogue from the maker's server, since the
  // host's copy is too old.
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
  FullRun next;  // what the next full run is for
  FullRun run;   // what the current full run is for; emptied when it has succeeded
};

}  // namespace velto::ProductsPanel
