#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Answers the notifications about the application's end, the sign-in and the sign-out, and does
// nothing for them. This command is never created.
class HandleAppEvents : public BaseCommand {
 public:
  HandleAppEvents() {
    on(notifications::HandleAppEvents::APP_SHUTTING_DOWN_SIGNAL, [] {});
    on(notifications::HandleAppEvents::APP_SIGN_IN_SIGNAL, [] {});
    on(notifications::HandleAppEvents::APP_SIGN_OUT_SIGNAL, [] {});
  }
};

}  // namespace velto::ProductsPanel
