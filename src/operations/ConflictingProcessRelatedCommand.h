#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class ConflictingProcessVO;

// Looks for running processes in the way of an install, an update or a removal. Ends the maker's
// own background processes where the maker's service allows it, and asks the user to close the
// others. Then tells whoever has asked whether the work may go on.
class ConflictingProcessRelatedCommand : public BaseCommand {
 public:
  ConflictingProcessRelatedCommand();

 private:
  // Looks for processes in the way of the work that `check` describes, and ends those that the user
  // needn't be asked about. If he has to close others, a dialog asks him to. Otherwise sends at
  // once whether the work may go on. `check` belongs to whoever receives that, and may already be
  // deleted when this returns.
  void run(ConflictingProcessVO* check);
  // Asks the maker's service which processes may be in the way, and stores its answer in `check`.
  // Returns false when there is no valid answer. Defined in
  // ConflictingProcessRelatedCommandQuery.cpp.
  static bool fetchConflicts(ConflictingProcessVO& check);
};

}  // namespace velto::ProductsPanel
