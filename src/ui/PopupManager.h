#pragma once

#include <string>
#include <vector>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class PopupVo;

// Shows the panel's dialogs, one at a time, and sends the notification that belongs to the user's
// answer. The dialogs wait for their turn in a session job queue. `GlobalSessionData` owns them.
class PopupManager : public BaseCommand {
 public:
  PopupManager();

 private:
  // Takes over a dialog and queues it.
  void handOver(std::unique_ptr<PopupVo>* body);
  // Shows the dialog, whose turn in the queue has come. Doesn't show it when its answer is known
  // already, when nobody waits for the answer, when its text may be outdated, or when `release`
  // will refuse it soon.
  void takeTurn(PopupVo* popup);
  // Refuses all dialogs, because the panel's window has closed and nobody can answer them.
  void release();
  // Whether `release` will soon refuse all dialogs, so that no other one may be shown.
  static bool isReleaseComing();
  // Ends the dialog, and sends the answer unless the dialog's owner has ended or was cancelled.
  // Afterwards the next dialog is shown.
  static void close(const PopupVo& popup, const PendingNotification& answer);

  // --- Documents and answers (PopupManagerAnswers.cpp) ---

  static void show(const PopupVo& popup, const std::string& context);
  void receiveAnswer(const NotificationDataVO* message);
  static void answer(const PopupVo& popup, const std::string& context, const std::string& clicked);
};

// Ends all dialogs of this owner without an answer, whether they are shown or still wait. Call it
// before the owner is deleted.
void dropPopups(SessionNumber owner);

// Ends all dialogs for the reset of all data. No answer or refusal is sent.
void forgetPopups();

}  // namespace velto::ProductsPanel
