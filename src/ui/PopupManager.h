#pragma once

#include <string>
#include <vector>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class PopupVo;

// Shows the panel's dialogs, one at a time, and sends the notification that belongs to the user's
// answer. The dialogs belong to `GlobalSessionData`, and wait for their turn in one of its queues.
class PopupManager : public BaseCommand {
 public:
  PopupManager();

 private:
  // Takes the dialog over from `showPopup`, and queues it. `*body` is the sender's own pointer, and
  // null afterwards.
  void handOver(std::unique_ptr<PopupVo>* body);
  // Shows the dialog, whose turn in the queue has come. Ends it unseen if its owner has ended, or
  // if the user has answered the same question in another dialog. A dialog that asks him to close
  // applications may be out of date by now. Then it ends unseen, too: the panel looks for the
  // applications again, and shows a new dialog if some still run.
  void takeTurn(PopupVo* popup);
  // Ends all dialogs, and sends the `refusal` of each, since nobody can answer them any more: the
  // panel's window has closed, or all sessions have to end.
  void release();
  // Whether the panel's window is closing, or all sessions are about to end. Then no dialog may be
  // shown any more, since `release` will end them all.
  static bool isReleaseComing();
  // Ends the dialog, sends the notification `answer`, and lets the next dialog have its turn. Sends
  // nothing if the dialog's owner has ended or was cancelled.
  static void close(const PopupVo& popup, const PendingNotification& answer);

  // --- Documents and answers (PopupManagerAnswers.cpp) ---

  static void show(const PopupVo& popup, const std::string& context);
  void receiveAnswer(const NotificationDataVO* message);
  static void answer(const PopupVo& popup, const std::string& context, const std::string& clicked);
};

// Ends all dialogs of this session or "update all", whether they are shown or still wait. Sends no
// answer. Call it before the owner is deleted.
void dropPopups(SessionNumber owner);

// Ends all dialogs and sends nothing. Only the reset of all data does this, before it ends the
// sessions that wait for the answers.
void forgetPopups();

}  // namespace velto::ProductsPanel
