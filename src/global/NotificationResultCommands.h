#pragma once

#include <string>
#include <vector>

#include "clients/NECommunicator.h"
#include "clients/NotificationPayloads.h"
#include "core/base/BaseCommand.h"
#include "global/SendAvailableUpdatesNotificationCommand.h"

namespace velto::ProductsPanel {

// Takes back the desktop notification about an update or a new version that the user wants to
// ignore. It isn't posted again before the next full run.
class handleUpdateIgnoreEvent : public BaseCommand {
 public:
  handleUpdateIgnoreEvent();

 private:
  using Offers = SendAvailableUpdatesNotificationCommand;
  static void ignore(const NotificationDataVO* message, Offers::UpdateType type);
};

// Reads the answers of the desktop's notification engine. The panel has no use for them yet, so
// this command is never created.
class handleNotificationEngineResult : public BaseCommand {
 public:
  handleNotificationEngineResult();

  // Returns the products whose notifications the desktop's notification engine keeps for the panel.
  // `xml` is the engine's answer.
  static std::vector<ProdUpdateAvailableVo> handleStoredNotificationsInNE(const std::string& xml);
  // Returns which request the desktop's notification engine confirms, and the id that it has given
  // to the notification. Nothing else is filled in. `xml` is the engine's answer.
  static NotificationEngineObjectVo handleAckSignalFromNE(const std::string& xml);

 private:
  void run(const NotificationDataVO* message);
};

// Registers the panel for the answers of the desktop's notification engine. Nothing reads them yet,
// so this command is never created.
class GetStoredNotificationsCommand : public BaseCommand {
 public:
  GetStoredNotificationsCommand();

 private:
  void run();
};

}  // namespace velto::ProductsPanel
