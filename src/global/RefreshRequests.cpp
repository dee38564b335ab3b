/*
 * Keeps the books on refreshes. Requests raise the waiting scope and gather their reasons in
 * `next`; beginFullRun() merges those into `run`, which stays until a full run succeeds.
 */
#include "global/RefreshRequests.h"

#include <algorithm>
#include <utility>

#include "platform/Enumerations.h"

namespace velto::ProductsPanel {

namespace {

// The names of the sources. `LOGIN` isn't here, since no message asks for a refresh by that name.
constexpr std::pair<RefreshSource, const char*> kSources[] = {
    {RefreshSource::LAUNCH, "Launch"},
    {RefreshSource::PERIODIC, "24 Hour"},
    {RefreshSource::BROADCAST, "Broadcast"},
    {RefreshSource::MANUAL, "Manual"},
};
// LOGIN is the one value without an entry. A new source that isn't added to the table stops the
// build here, instead of being reported as "Login".
static_assert(std::size(kSources) == platform::valueCount<RefreshSource> - 1);

}  // namespace

std::string nameOf(RefreshSource source) {
  for (const auto& [known, name] : kSources) {
    if (known == source) return name;
  }
  return "Login";
}

std::optional<RefreshSource> refreshSourceOf(const std::string& name) {
  for (const auto& [source, known] : kSources) {
    if (name == known) return source;
  }
  return {};
}

void RefreshRequests::FullRun::include(const FullRun& other) {
  // PERIODIC followed by LOGIN stays PERIODIC.
  if (other.source != RefreshSource::LOGIN) source = other.source;
  needsNewCatalogue = needsNewCatalogue || other.needsNewCatalogue;
}

void RefreshRequests::add(const RefreshRequest& request) {
  next.include({request.source, request.needsNewCatalogue});
  hasProducts = hasProducts || request.scope == RefreshScope::PRODUCTS;
  waitingScope = std::max(waitingScope.load(), request.scope);
}

// Leaves waitingScope alone, so isWaiting() doesn't report this request before release().
void RefreshRequests::holdBack(const RefreshRequest& request) {
  next.include({request.source, request.needsNewCatalogue});
  isHeldBack = true;
}

void RefreshRequests::release() {
  if (std::exchange(isHeldBack, false)) waitingScope = RefreshScope::ALL;
}

RefreshScope RefreshRequests::take(RefreshScope largest) {
  // Cleared in either case, since a larger refresh includes the products. With UPDATES waiting and
  // products asked for, take(PRODUCTS) returns PRODUCTS, and UPDATES goes on waiting.
  const bool areProductsDue = std::exchange(hasProducts, false);
  if (waitingScope <= largest) return waitingScope.exchange(RefreshScope::NOTHING);
  return areProductsDue ? RefreshScope::PRODUCTS : RefreshScope::NOTHING;
}

RefreshSource RefreshRequests::beginFullRun() {
  take();
  isHeldBack = false;
  const FullRun begun = std::exchange(next, {});
  // Merged, not assigned: what a failed run left in `run` must survive. The result is the new
  // reason alone, so it can be LOGIN while `run` still says PERIODIC.
  run.include(begun);
  return begun.source;
}

}  // namespace velto::ProductsPanel
