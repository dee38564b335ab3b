#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Does the work of the state that a session is in, when the interface layer installs its product.
// `ProductSessionStateManager` decides what the next state is.
class ProductSessionWorkflowManager : public BaseCommand {
 public:
  // The body is a SessionWorkflowRequest.
  void execute(const INotification& notification) override;
};

}  // namespace velto::ProductsPanel
