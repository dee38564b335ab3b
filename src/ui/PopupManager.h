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
  // Shows the dialog, unless its answer is known or nobody needs it any more.
  void takeTurn(PopupVo* popup);
  // Refuses all dialogs, because the panel's window has closed and nobody can answer them.
  void release();
  // Whether all dialogs will be refused soon, so that showing one is useless.
  static bool isReleaseComing();
  // Ends the dialog. Then sends the answer, unless the dialog's owner has ended or was cancelled.
  // In both cases the next dialog is shown afterwards.
  static void close(const PopupVo& popup, const PendingNotification& answer);

  // --- Documents and answers (PopupManagerAnswers.cpp) ---

  static void show(const PopupVo& popup, const std::string& context);
  void receiveAnswer(const NotificationDataVO* message);
  static void answer(const PopupVo& popup, const std::string& context, const std::string& clicked);
};

// Ends all dialogs of this owner without an answer, whether they are shown or still wait. Call it
// before the owner is deleted.
void dropPopups(SessionNumber owner);

// Ends all dialogs without telling any command, for the reset of all data.
void forgetPopups();

}  // namespace velto::ProductsPanel
