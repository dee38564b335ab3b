#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Handles the user's answer to the dialog that asks for the credentials of the network proxy.
class NetworkProxyRelatedCommand : public BaseCommand {
 public:
  NetworkProxyRelatedCommand();

 private:
  void resume(const NotificationDataVO* message);
  void cancel();
};

}  // namespace velto::ProductsPanel
