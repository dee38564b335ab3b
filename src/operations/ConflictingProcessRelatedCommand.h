#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class ConflictingProcessVO;

// Looks for running processes in the way of an install, an update or a removal. Ends the maker's
// own background processes where the maker's service allows it, and asks the user to close the
// others. Then tells the session or the "update all" that has asked whether its work may go on.
class ConflictingProcessRelatedCommand : public BaseCommand {
 public:
  ConflictingProcessRelatedCommand();

 private:
  // Looks for processes in the way of the work that `check` describes, and ends those that the user
  // needn't be asked about. If he has to close others, a dialog asks him to. Otherwise notifies the
  // owner of `check` at once that the work can go on, even if the search has failed. But if the
  // user refuses administrator rights for the search, notifies the owner that the work can't go on.
  //
  // The owner may already have deleted `check` when this returns.
  void run(ConflictingProcessVO* check);
  // Asks the maker's service which processes may be in the way, and stores its answer in `check`.
  // Returns false when there is no valid answer. Defined in
  // ConflictingProcessRelatedCommandQuery.cpp.
  static bool fetchConflicts(ConflictingProcessVO& check);
};

}  // namespace velto::ProductsPanel
