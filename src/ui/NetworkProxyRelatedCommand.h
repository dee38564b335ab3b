#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// The user's answer to the dialog that asks for the proxy's credentials.
class NetworkProxyRelatedCommand : public BaseCommand {
 public:
  NetworkProxyRelatedCommand();
  // The body is a NotificationDataVO.
  void execute(const INotification& notification) override;

 private:
  static const Handler<NetworkProxyRelatedCommand> kHandlers[];

  void resume(const INotification& notification);
  void cancel(const INotification& notification);
};

}  // namespace velto::ProductsPanel
