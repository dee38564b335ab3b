#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Hands each result of a product session's native session to whoever deals with it.
class ProductSessionNativeDataHandler : public BaseCommand {
 public:
  // The body is a NotificationDataVO.
  void execute(const INotification& notification) override;
};

}  // namespace velto::ProductsPanel
