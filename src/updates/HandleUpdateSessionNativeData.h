#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Takes what the interface layer reports of an update session to the command that handles it.
class HandleUpdateSessionNativeData : public BaseCommand {
 public:
  HandleUpdateSessionNativeData();

 private:
  void run(const NotificationDataVO* result);
};

}  // namespace velto::ProductsPanel
