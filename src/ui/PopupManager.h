#pragma once

#include <string>
#include <vector>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class PopupVo;

// The dialogs of the panel. They are shown one at a time; an answer sends what its button names.
// Their turns are those of the session job queue, and the global session data keeps them.
class PopupManager : public BaseCommand {
 public:
  PopupManager();

 private:
  void handOver(std::unique_ptr<PopupVo>* body);
  void takeTurn(PopupVo* popup);
  // The view has gone, and nobody can answer: all popups are refused.
  void release();
  static bool isReleaseComing();
  // Sends the answer, unless its owner has ended or was cancelled, and gives the next popup its
  // turn.
  static void close(const PopupVo& popup, const PendingNotification& answer);

  // --- Documents and answers (PopupManagerAnswers.cpp) ---

  static void show(const PopupVo& popup, const std::string& context);
  void receiveAnswer(const NotificationDataVO* message);
  static void answer(const PopupVo& popup, const std::string& context, const std::string& clicked);
};

// Ends, unanswered, every popup of that owner, shown or waiting. Call it before the owner is
// deleted.
void dropPopups(SessionNumber owner);

// Ends all popups, and no command hears of it: for a reset of all data.
void forgetPopups();

}  // namespace velto::ProductsPanel
