#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Knows the end of the application, the sign-in and the sign-out, and does nothing for them.
class HandleAppEvents : public BaseCommand {
 public:
  HandleAppEvents() {
    on(notifications::HandleAppEvents::APP_SHUTTING_DOWN_SIGNAL, [] {});
    on(notifications::HandleAppEvents::APP_SIGN_IN_SIGNAL, [] {});
    on(notifications::HandleAppEvents::APP_SIGN_OUT_SIGNAL, [] {});
  }
};

}  // namespace velto::ProductsPanel
