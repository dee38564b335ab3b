#pragma once

#include <vector>

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// The dialogs of the panel. They are shown one at a time; an answer sends what its button names.
class PopupManager : public BaseCommand {
 public:
  PopupManager();
  void execute(const INotification& notification) override;
};

// Ends, unanswered, every popup, shown or waiting, that names one of the addresses as its session
// or as the body of a button. Call it before any of them is deleted.
void dropPopups(const std::vector<const void*>& addresses);

// Ends all popups without sending anything, for a reset of all data.
void forgetPopups();

}  // namespace velto::ProductsPanel
