#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Takes what the user changed in the preferences view, saves it, and brings the product list up to
// date.
class PrefSaveNotificationCommand : public BaseCommand {
 public:
  PrefSaveNotificationCommand();

 private:
  // The message tells the view's property change.
  void run(const NotificationDataVO* message);
};

// Has the interface layer look at the install folder that the user browses to.
class PrefBrowseNotificationCommand : public BaseCommand {
 public:
  PrefBrowseNotificationCommand();

 private:
  void run(const NotificationDataVO* message);
};

// Nothing was changed, so nothing is done.
class PrefCancelNotificationCommand : public BaseCommand {
 public:
  PrefCancelNotificationCommand();
};

}  // namespace velto::ProductsPanel
