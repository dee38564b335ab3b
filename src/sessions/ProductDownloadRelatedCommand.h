#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class ProductSessionData;
class UserInfo;

// Has the interface layer download the files of a product, and shows how far it is.
class ProductDownloadRelatedCommand : public BaseCommand {
 public:
  ProductDownloadRelatedCommand();
  void execute(const INotification& notification) override;

 private:
  static const Handler<ProductDownloadRelatedCommand> kHandlers[];

  void validateProductDownload(const INotification& notification);
  // These three take a DownloadableFile.
  void prepareDownloadWorkflow(const INotification& notification);
  void startDownload(const INotification& notification);
  void resumeDownload(const INotification& notification);
  void downloadProgressNotification(const INotification& notification);
  void cleanAssetFile(const INotification& notification);
};

namespace QZMGlobalCommonUtils {

// The user's consent to a download, which no product asks for.
inline bool optinRequired(const ProductSessionData*, const UserInfo*) {
  return false;
}
inline bool optinMessagingRequired(const ProductSessionData*) {
  return false;
}

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
