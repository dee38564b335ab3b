#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Takes over what the user has changed in the preferences tab, saves it, and refreshes the product
// list where it depends on that. This is for changes that come as a "userActionUpdatePref" of the
// user interface. For those that the host sends as "HandlePrefMessagesFromUI",
// `BLDataHandlerCommand` does the same.
class PrefSaveNotificationCommand : public BaseCommand {
 public:
  PrefSaveNotificationCommand();

 private:
  // Takes over and saves a setting that the user has just changed in the preferences tab. The
  // message contains it as a `propertyChange` document. If it can't be saved, the user is told, and
  // it counts until he signs out.
  void run(const NotificationDataVO* message);
};

// Has the interface layer check an install folder, and does nothing with the answer. Meant for a
// folder that the user has browsed to in the preferences tab, but the notification that asks for
// this is never sent.
class PrefBrowseNotificationCommand : public BaseCommand {
 public:
  PrefBrowseNotificationCommand();

 private:
  void run(const NotificationDataVO* message);
};

// Does nothing. Meant for the notification that the user has cancelled the preferences tab, which
// is never sent.
class PrefCancelNotificationCommand : public BaseCommand {
 public:
  PrefCancelNotificationCommand();
};

}  // namespace velto::ProductsPanel
