#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Hands a result of the interface layer to the update sessions or the product sessions, as its
// session key tells.
class SessionNativeDataHandler : public BaseCommand {
 public:
  // The body is a NotificationDataVO.
  void execute(const INotification& notification) override;
};

}  // namespace velto::ProductsPanel
