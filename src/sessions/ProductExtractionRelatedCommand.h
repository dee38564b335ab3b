#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the interface layer extract what was downloaded, or mount it.
class ProductExtractionRelatedCommand : public BaseCommand {
 public:
  ProductExtractionRelatedCommand();
  void execute(const INotification& notification) override;

 private:
  static const Handler<ProductExtractionRelatedCommand> kHandlers[];

  void startFileExtraction(const INotification& notification);
  void handleExtractionProgresss(const INotification& notification);
};

}  // namespace velto::ProductsPanel
