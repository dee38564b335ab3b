#pragma once

#include <string>
#include <vector>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

class PopupVo;
class SingleProductSession;
class SingleUpdateSession;
struct PopupButton;

// The dialogs of the panel. They are shown one at a time; an answer sends what its button names.
// Their turns are those of the session job queue, and the global session data keeps them.
class PopupManager : public BaseCommand {
 public:
  PopupManager();
  void execute(const INotification& notification) override;

 private:
  static const Handler<PopupManager> kHandlers[];

  void handOver(const INotification& notification);
  void takeTurn(const INotification& notification);
  // The view has gone, and nobody can answer what it showed.
  void release(const INotification& notification);
  // Sends the answer and gives the next popup its turn.
  static void close(const PopupVo& popup, const PopupButton& answer);
  // Does nothing for a button without a notification. The popup may be gone afterwards.
  static void send(const PopupButton& answer);

  // --- Documents and answers (PopupManagerAnswers.cpp) ---

  static void show(const PopupVo& popup, const std::string& context);
  void receiveAnswer(const INotification& notification);
  static void answer(const PopupVo& popup, const std::string& clicked);
};

// Ends, unanswered, every popup, shown or waiting, that names one of the addresses as its session
// or as the body of a button. Call it before any of them is deleted.
void dropPopups(const std::vector<const void*>& addresses);

// The session and its records that buttons may name.
std::vector<const void*> popupBodiesOf(const SingleProductSession& session);
std::vector<const void*> popupBodiesOf(const SingleUpdateSession& session);

// Ends all popups, and no command hears of it: for a reset of all data.
void forgetPopups();

}  // namespace velto::ProductsPanel
