#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class ConflictingProcessVO;

// Finds running applications that an operation would disturb. The maker's own background processes
// are ended quietly, where the service allows it; the others the user is asked to close. The
// operation hears whether it may go on.
class ConflictingProcessRelatedCommand : public BaseCommand {
 public:
  ConflictingProcessRelatedCommand();

 private:
  // The answer may end the request.
  void run(ConflictingProcessVO* check);
  // Asks the service which processes are in the way of the applications. False when nobody can
  // tell (ConflictingProcessRelatedCommandQuery.cpp).
  static bool fetchConflicts(ConflictingProcessVO& check);
};

}  // namespace velto::ProductsPanel
