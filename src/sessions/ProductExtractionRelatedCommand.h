#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Has the interface layer extract a downloaded archive, or mount a downloaded disk image.
// `ProductSessionWorkflowManager` starts that, and `ProductSessionStateManager` is told when it is
// done. A failure goes to `HandleProductErrorCommand`.
class ProductExtractionRelatedCommand : public BaseCommand {
 public:
  ProductExtractionRelatedCommand();

 private:
  void startFileExtraction(const BaseDownloadAssetFile* file);
  void handleExtractionProgresss(const char* text);
};

}  // namespace velto::ProductsPanel
