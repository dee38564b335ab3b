#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Takes what the user changed in the preferences view, saves it, and brings the product list up to
// date.
class PrefSaveNotificationCommand : public BaseCommand {
 public:
  // The body is a NotificationDataVO with the view's property change.
  void execute(const INotification& notification) override;
};

// Has the interface layer look at the install folder that the user browses to.
class PrefBrowseNotificationCommand : public BaseCommand {
 public:
  // The same body.
  void execute(const INotification& notification) override;
};

// Nothing was changed, so nothing is done.
class PrefCancelNotificationCommand : public BaseCommand {
 public:
  void execute(const INotification&) override {}
};

}  // namespace velto::ProductsPanel
