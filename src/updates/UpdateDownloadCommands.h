#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class DownloadErrorVo;
class SingleUpdateSession;

// Has the interface layer download the updates of a session, one after the other. Handles the
// progress and the errors that it reports. `UpdateSessionStateWorker` starts each download, and
// `UpdateSessionStateManager` is told when it is complete.
class UpdateDownloadCommands : public BaseCommand {
 public:
  UpdateDownloadCommands();

  // Handles a failed download. If the network proxy wants the user's name and password, asks him
  // for them. Otherwise the session stops, and usually the row shows the error, so that the user
  // can retry. But the session may also have been deleted when this returns. `error` must have its
  // texts already.
  static void handleDownloadError(SingleUpdateSession* session, DownloadErrorVo& error);

 private:
  void startUpdateDownload(SingleUpdateSession* session);
  void cancelCurrentUpdateDownload(SingleUpdateSession* session);
  void handleUpdateDownloadProgress(UpdateSessionDataVo* data);
  void handleUpdateDownloadError(UpdateSessionDataVo* data);

  // Shows the error, blocks the worker for a pause, and tries the download again. After some tries
  // it leaves that to the user. Never done so far, since no error has `errAutoRecoverableCategory`.
  static void retryLater(SingleUpdateSession* session, DownloadErrorVo& error);
};

}  // namespace velto::ProductsPanel
