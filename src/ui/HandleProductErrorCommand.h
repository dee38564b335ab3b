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
  // --- Downloads, extractions, and what is fatal (HandleProductErrorCommand.cpp) ---

  void handleErrorNotification(const char* document);
  void processProductDownloadError(const char* document);
  void processProductExtractionError(const char* document);
  // The session that a native error belongs to, which leaves the header bar. Null when there is
  // none.
  static SingleProductSession* takeFailedSession(const char* document);
  static bool isBeingClosed(const SingleProductSession* session);
  static void showError(SingleProductSession* session, BaseErrorVo& error);
  // Lets the next session have its turn.
  static void leaveQueue(SingleProductSession* session);

  // --- Answers ---

  void retryAutomatically(SingleProductSession* session);
  void retryAfterConflict(SingleProductSession* session);
  void retryRow(const char* viewContext);
  void retryWithProxy(SingleProductSession* session);
  static void retry(SingleProductSession* session, bool isInPlace);
  void cancelAfterConflict(SingleProductSession* session);
  void cancelProxy(SingleProductSession* session);
  static void cancel(SingleProductSession* session);

  // --- The installer's errors (HandleProductErrorCommandInstall.cpp) ---

  void handleProductInstallError(const char* document);
  void handleWarningCancel(SingleProductSession* session);
  void handleWarningConfirmation(SingleProductSession* session);
};

}  // namespace velto::ProductsPanel
