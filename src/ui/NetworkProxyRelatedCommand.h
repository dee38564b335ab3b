#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// The user's answer to the dialog that asks for the proxy's credentials.
class NetworkProxyRelatedCommand : public BaseCommand {
 public:
  NetworkProxyRelatedCommand();

 private:
  void resume(const NotificationDataVO* message);
  void cancel();
};

}  // namespace velto::ProductsPanel
