#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class ProductSessionData;
class UserInfo;

// Has the interface layer download the files of a product, and shows how far it is.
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

// The user's consent to a download, which no product asks for.
inline bool optinRequired(const ProductSessionData*, const UserInfo*) {
  return false;
}
inline bool optinMessagingRequired(const ProductSessionData*) {
  return false;
}

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
