#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class BaseErrorVo;
class DownloadErrorVo;
class ExtractionErrorVo;
class SingleProductSession;

// Failures of product sessions: what the row shows, whether the session keeps its place in the
// queue, and what the user's Retry or Cancel does.
class HandleProductErrorCommand : public BaseCommand {
 public:
  HandleProductErrorCommand();
  void execute(const INotification& notification) override;

  // What follows from the error, by its category.
  static void handleDownloadError(SingleProductSession* session, DownloadErrorVo& error);
  static void handleExtractionError(SingleProductSession* session, ExtractionErrorVo& error);

 private:
  static const Handler<HandleProductErrorCommand> kHandlers[];

  // --- Downloads, extractions, and what is fatal (HandleProductErrorCommand.cpp) ---

  void handleErrorNotification(const INotification& notification);
  void processProductDownloadError(const INotification& notification);
  void processProductExtractionError(const INotification& notification);
  // The session that a native error belongs to, which leaves the header bar. Null when there is
  // none.
  static SingleProductSession* takeFailedSession(const INotification& notification);
  static bool isClosing(const SingleProductSession* session);
  static void showError(SingleProductSession* session, BaseErrorVo& error);
  // Lets the next session have its turn.
  static void leaveQueue(SingleProductSession* session);

  // --- Answers ---

  void retryAutomatically(const INotification& notification);
  void retryAfterConflict(const INotification& notification);
  void retryRow(const INotification& notification);
  void retryWithProxy(const INotification& notification);
  static void retry(SingleProductSession* session, bool isInPlace);
  void cancelAfterConflict(const INotification& notification);
  void cancelProxy(const INotification& notification);
  static void cancel(SingleProductSession* session);

  // --- The installer's errors (HandleProductErrorCommandInstall.cpp) ---

  void handleProductInstallError(const INotification& notification);
  void handleWarningCancel(const INotification& notification);
  void handleWarningConfirmation(const INotification& notification);
};

}  // namespace velto::ProductsPanel
