#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/workflow/BLDataHandlerCommand.h"
#include "tests/support/Panel.h"

namespace test {

// The panel when a queued message of the host reaches it.
class HostMessages : public testing::Test {
 protected:
  HostMessages() {
    velto::ProductsPanel::FacadeWrapper::getInstance()->registerCommand("BL_DATAHANDLER", &command);
  }

  // The notifications that follow from the message, in order.
  std::vector<std::string> handle(const std::string& name, const std::string& data) {
    const SentNotifications sent;
    velto::ProductsPanel::NotificationDataVO message{name, data};
    velto::ProductsPanel::notify(
        velto::ProductsPanel::notifications::BLDataHandlerCommand::BL_DATAHANDLER, &message);
    return sent.followers();
  }

  void setSessionOpen(bool isOpen) {
    panel.allSessions.setCurrentVersionUpdateAllSessionActive(isOpen);
  }

  Panel panel;
  velto::ProductsPanel::GlobalDataProxy& data = panel.data;
  velto::ProductsPanel::GlobalSessionProxy& session = panel.session;
  velto::ProductsPanel::BLDataHandlerCommand command;
};

}  // namespace test
