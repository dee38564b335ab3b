#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Chooses the next state of a run, which is one pass from the start-up to the list of products. A
// state that asks somebody outside waits: the answer is a notification of its own, and goes on from
// where it belongs, whatever the state is by then.
//
// All that it knows lies in the proxies, so that several objects can serve its names.
class StateManager : public BaseCommand {
 public:
  StateManager();
  void execute(const INotification& notification) override;

 private:
  static const Handler<StateManager> kHandlers[7];

  // Starts a run, or takes up the one that rests. The body is the request for a new one, or null.
  void enterCurrentState(const INotification& notification);

  // The answers. The first one's body is a bool: the application manager must update itself.
  void handleSelfUpdateCheck(const INotification& notification);
  void handleIcons(const INotification&);
  void handleUpdaterPreferences(const INotification&);
  void handleFetchedProducts(const INotification&);
  void handleParsedProducts(const INotification&);
  void handleFetchedUpdates(const INotification&);
};

}  // namespace velto::ProductsPanel
