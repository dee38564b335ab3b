#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class ProductSessionData;
class UserInfo;

// Has the interface layer download the files of a product, and shows the progress.
// `ProductSessionWorkflowManager` starts a download, and `ProductSessionStateManager` is told when
// it is complete. A failure goes to `HandleProductErrorCommand`.
class ProductDownloadRelatedCommand : public BaseCommand {
 public:
  ProductDownloadRelatedCommand();

 private:
  void validateProductDownload(SingleProductSession* session);
  void prepareDownloadWorkflow(const DownloadableFile* file);
  void startDownload(const DownloadableFile* file);
  void resumeDownload(const DownloadableFile* file);
  void downloadProgressNotification(const char* text);
  void cleanAssetFile(const DownloadAssetContainer* asset);
};

namespace QZMGlobalCommonUtils {

// Whether the product needs the user's consent to its download. Always false.
inline bool optinRequired(const ProductSessionData*, const UserInfo*) {
  return false;
}
// Whether the user has to be asked for his consent to the product's download. Always false.
inline bool optinMessagingRequired(const ProductSessionData*) {
  return false;
}

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
