#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Where every action of the user arrives. Tables say what each leads to.
class ProductSessionUIEventsHandler : public BaseCommand {
 public:
  // The body is a NotificationDataVO.
  void execute(const INotification& notification) override;
};

}  // namespace velto::ProductsPanel
