#pragma once

#include <atomic>
#include <optional>
#include <string>

namespace velto::ProductsPanel {

// How much of the panel is loaded again. Each value includes those before it.
enum class RefreshScope {
  NOTHING,
  PRODUCTS,  // finds out anew what can be done with each product that is already known
  UPDATES,   // loads what the updater offers, in an updates run
  ALL,       // loads everything, in a full run that begins when no session is open
};

// Why a full run is made. PERIODIC is the automatic refresh, BROADCAST a message of the server that
// something new is on offer, and MANUAL a request of the user. LAUNCH means that the client, which
// was launched to install one product, was launched again for something else. LOGIN is a sign-in,
// or any other reason, such as the client's start.
enum class RefreshSource { LOGIN, LAUNCH, PERIODIC, BROADCAST, MANUAL };

// Returns the source's name in usage events and in the client's messages, such as "Manual".
std::string nameOf(RefreshSource source);
// Returns the source with this name, such as MANUAL for "Manual". Returns nothing for an unknown
// name. "Login" counts as unknown, since no message asks for a refresh by that name.
std::optional<RefreshSource> refreshSourceOf(const std::string& name);

// Says how much of the panel to load again, and why.
struct RefreshRequest {
  RefreshScope scope = RefreshScope::NOTHING;
  RefreshSource source = RefreshSource::LOGIN;
  // Whether the catalogue must come from the maker's server, since the host's copy is too old.
  bool needsNewCatalogue = false;
};

// Remembers which refreshes still have to be done, and why the current full run was started. Any
// thread may call isWaiting(); all else is for the worker. To ask for a refresh, call the functions
// in operations/PanelRefresh.h.
class RefreshRequests {
 public:
  // Notes that this refresh has to be done. If another one waits already, the larger of the two
  // includes the smaller one.
  void add(const RefreshRequest& request);
  // Notes that a full refresh has to be done as soon as the panel is unfrozen. If a full run begins
  // earlier for another reason, that one is enough.
  void holdBack(const RefreshRequest& request);
  // Called when the panel is unfrozen. If a full refresh was asked for while the panel was frozen,
  // it can now be done like any other that waits. This doesn't start it.
  void release();
  // Whether a refresh of this scope, or a larger one, still has to be done. One that was passed to
  // holdBack() counts only after release().
  bool isWaiting(RefreshScope scope) const { return waitingScope >= scope; }

  // Whether somebody has asked for a refresh with the scope PRODUCTS that hasn't begun yet.
  // Requests for larger refreshes neither set nor clear this.
  bool areProductsWaiting() const { return hasProducts; }

  // Returns the scope of the refresh that waits, and forgets it: the caller has to do that refresh
  // now. NOTHING when none waits. One that is larger than `largest` goes on waiting. Then the
  // result is PRODUCTS if somebody has also asked for that.
  RefreshScope take(RefreshScope largest = RefreshScope::ALL);

  // Called when a full run begins. Returns the reason for the run. Forgets all refreshes that wait,
  // since the run includes them. If the full run before it has failed, this one also has to do what
  // was due then, such as to load a new catalogue.
  RefreshSource beginFullRun();
  // Called when a full run has succeeded. Forgets why it was made, and whether it had to load a new
  // catalogue. After a run that has failed, the next full run takes that over.
  void completeFullRun() { run = {}; }

  // Whether the current full run is an automatic refresh, or repeats an automatic refresh that has
  // failed. The result means nothing when no full run is under way.
  bool isPeriodic() const { return run.source == RefreshSource::PERIODIC; }

  // Whether the current full run has to load the catalogue from the maker's server, since the
  // host's copy is too old.
  bool needsNewCatalogue() const { return run.needsNewCatalogue; }
  // The same for the next full run, as far as that was asked for already.
  bool isNewCatalogueDue() const { return next.needsNewCatalogue; }

 private:
  // Why a full run is made, and whether it has to load a new catalogue. Not the run itself.
  struct FullRun {
    RefreshSource source = RefreshSource::LOGIN;
    bool needsNewCatalogue = false;

    // Adds a further request for the same run. The latest reason other than LOGIN counts, since
    // LOGIN is also the default. The run loads a new catalogue if one of the requests needs it.
    void include(const FullRun& other);
  };

  std::atomic<RefreshScope> waitingScope = RefreshScope::NOTHING;
  bool hasProducts = false;
  bool isHeldBack = false;
  // Why the next full run has to be made, and what it has to load. Collected from all requests, and
  // moved to `run` when that full run begins.
  FullRun next;
  // Why the current full run is made, and what it has to load. Kept until a full run has succeeded.
  FullRun run;
};

}  // namespace velto::ProductsPanel
