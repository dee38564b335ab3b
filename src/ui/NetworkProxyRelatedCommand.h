#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Handles the user's answer to the dialog that asks for the credentials of the network proxy. When
// he gives them, all who wait for them try again. When he refuses, the waiting sessions are
// cancelled.
class NetworkProxyRelatedCommand : public BaseCommand {
 public:
  NetworkProxyRelatedCommand();

 private:
  void resume(const NotificationDataVO* message);
  void cancel();
};

}  // namespace velto::ProductsPanel
