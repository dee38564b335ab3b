#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class DownloadErrorVo;
class SingleUpdateSession;

// Has the interface layer download the updates of a session, one after the other, and handles what
// it reports.
class UpdateDownloadCommands : public BaseCommand {
 public:
  UpdateDownloadCommands();

  // What follows from the error, by its category.
  static void handleDownloadError(SingleUpdateSession* session, DownloadErrorVo& error);

 private:
  void startUpdateDownload(SingleUpdateSession* session);
  void cancelCurrentUpdateDownload(SingleUpdateSession* session);
  void handleUpdateDownloadProgress(UpdateSessionDataVo* data);
  void handleUpdateDownloadError(UpdateSessionDataVo* data);

  // The panel tries by itself for a while before it leaves the error to the user.
  static void retryLater(SingleUpdateSession* session, DownloadErrorVo& error);
};

}  // namespace velto::ProductsPanel
