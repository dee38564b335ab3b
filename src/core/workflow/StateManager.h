#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Chooses the next state of a run, and has `WorkflowManager` do the state's work. A state that
// needs an answer from outside waits for it. The answer comes as a notification of its own, and
// counts only in that state.
//
// It keeps no data of its own: all that belongs to the run is in the proxies.
class StateManager : public BaseCommand {
 public:
  StateManager();

 private:
  // Has the run go on from its current state, until it has to wait. `request` says what a new
  // updates run is to do. Otherwise it is null.
  void enterCurrentState(const GlobalStateMachineVo* request);

  // Answers from outside.

  void handleSelfUpdateCheck(const bool* mustUpdate);
  void handleIcons();
  void handleUpdaterPreferences();
  void handleFetchedProducts();
  void handleParsedProducts();
  void handleFetchedUpdates();
};

}  // namespace velto::ProductsPanel
