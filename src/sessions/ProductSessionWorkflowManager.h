#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Does the work of the state that a session is in, when the interface layer installs its product.
// `ProductSessionStateManager` decides what the next state is.
class ProductSessionWorkflowManager : public BaseCommand {
 public:
  ProductSessionWorkflowManager();

 private:
  void run(const SessionWorkflowRequest* request);
};

}  // namespace velto::ProductsPanel
