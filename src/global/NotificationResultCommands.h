#pragma once

#include <string>
#include <vector>

#include "clients/NECommunicator.h"
#include "clients/NotificationPayloads.h"
#include "core/base/BaseCommand.h"
#include "global/SendAvailableUpdatesNotificationCommand.h"

namespace velto::ProductsPanel {

// The user doesn't want an offered update or new version: its desktop notification goes, and none
// comes again while the row offers it.
class handleUpdateIgnoreEvent : public BaseCommand {
 public:
  handleUpdateIgnoreEvent();

 private:
  using Offers = SendAvailableUpdatesNotificationCommand;
  static void ignore(const NotificationDataVO* message, Offers::UpdateType type);
};

// Reads what the notification engine answers. The panel has no use for it yet, so nobody registers
// this command or the next.
class handleNotificationEngineResult : public BaseCommand {
 public:
  handleNotificationEngineResult();

  // The products of the notifications that the engine keeps for the panel.
  static std::vector<ProdUpdateAvailableVo> handleStoredNotificationsInNE(const std::string& xml);
  // Which request it acknowledges, and the id that it gave to the notification.
  static NotificationEngineObjectVo handleAckSignalFromNE(const std::string& xml);

 private:
  void run(const NotificationDataVO* message);
};

// Has the engine's answers delivered to the panel.
class GetStoredNotificationsCommand : public BaseCommand {
 public:
  GetStoredNotificationsCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
