#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class BaseErrorVo;
class DownloadErrorVo;
class ExtractionErrorVo;
class SingleProductSession;

// Handles the errors of product sessions for which the interface layer works, and not "Setup":
// shows them in the row, decides whether the session keeps its place in the queue, and does what
// the user's Retry or Cancel asks for.
class HandleProductErrorCommand : public BaseCommand {
 public:
  HandleProductErrorCommand();
  void execute(const INotification& notification) override;

  // Shows in the row that the download has failed, with the texts that `error` has already. If the
  // network proxy wants the user's name and password, asks him for them instead. The session stays
  // open, so that it can try again.
  static void handleDownloadError(SingleProductSession* session, DownloadErrorVo& error);
  // Shows in the row that the extraction has failed. The session stays open, and Retry has it begin
  // the install anew.
  static void handleExtractionError(SingleProductSession* session, ExtractionErrorVo& error);

 private:
  // --- Errors of downloads and extractions, and fatal ones (HandleProductErrorCommand.cpp) ---

  void handleErrorNotification(const char* document);
  void processProductDownloadError(const char* document);
  void processProductExtractionError(const char* document);
  // Returns the session that the interface layer's error document is about. Null when there is
  // none. Also takes the session's row out of the header bar.
  static SingleProductSession* takeFailedSession(const char* document);
  static bool isBeingClosed(const SingleProductSession* session);
  static void showError(SingleProductSession* session, BaseErrorVo& error);
  // Gives up the session's place in the queue, so that the next one gets its turn.
  static void leaveQueue(SingleProductSession* session);

  // --- The user's answers ---

  void retryAutomatically(SingleProductSession* session);
  void retryAfterConflict(SingleProductSession* session);
  void retryRow(const char* viewContext);
  void retryWithProxy(SingleProductSession* session);
  // Continues the session after an error. If it has kept its place in the queue (`isInPlace`), or
  // needs none for its next step, it goes on at once. Otherwise it queues again, and goes on when
  // its turn comes.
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
