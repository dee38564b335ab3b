#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class DownloadErrorVo;
class SingleUpdateSession;

// Has the interface layer download the updates of a session, one after the other. Handles the
// progress and the errors that it reports.
class UpdateDownloadCommands : public BaseCommand {
 public:
  UpdateDownloadCommands();

  // Reacts to a failed download by the error's category: asks for the credentials of the network
  // proxy, tries again after a pause, or shows the error and stops the session.
  static void handleDownloadError(SingleUpdateSession* session, DownloadErrorVo& error);

 private:
  void startUpdateDownload(SingleUpdateSession* session);
  void cancelCurrentUpdateDownload(SingleUpdateSession* session);
  void handleUpdateDownloadProgress(UpdateSessionDataVo* data);
  void handleUpdateDownloadError(UpdateSessionDataVo* data);

  // Shows the error and tries the download again after a pause. After some tries it leaves that to
  // the user.
  static void retryLater(SingleUpdateSession* session, DownloadErrorVo& error);
};

}  // namespace velto::ProductsPanel
