#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Chooses the next state of a run, which is one pass from the start-up to the list of products. A
// state that asks somebody outside waits: the answer is a notification of its own, and counts only
// there.
//
// All that it knows lies in the proxies, so that several objects can serve its names.
class StateManager : public BaseCommand {
 public:
  StateManager();

 private:
  // Starts a run, or takes up the one that rests. The request is for a new one.
  void enterCurrentState(const GlobalStateMachineVo* request);

  // The answers.
  void handleSelfUpdateCheck(const bool* mustUpdate);
  void handleIcons();
  void handleUpdaterPreferences();
  void handleFetchedProducts();
  void handleParsedProducts();
  void handleFetchedUpdates();
};

}  // namespace velto::ProductsPanel
