#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Sends the list of products to the view, with its banner and its sections.
class RefreshProductsArrayListCommand : public BaseCommand {
 public:
  // The body is a ProductListRefreshBody, or null for a full refresh.
  void execute(const INotification& notification) override;
};

}  // namespace velto::ProductsPanel
