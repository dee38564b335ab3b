#pragma once

#include <gtest/gtest.h>

#include <initializer_list>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "operations/ProductUtilitiesCommand.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "tests/support/Sessions.h"

namespace test {

// The command, for the notifications that a test gives it, and an open session of its row.
class ProductUtilitiesTest : public testing::Test {
 protected:
  using Notifications = std::initializer_list<const char*>;

  void answer(Notifications names) { registerFor(utilities, names); }
  // Keeps name and body of these.
  void listen(Notifications names) { registerFor(receiver, names); }

  static void registerFor(PanelMVC::Interfaces::ICommand& command, Notifications names) {
    using velto::ProductsPanel::FacadeWrapper;
    for (const char* name : names) FacadeWrapper::getInstance()->registerCommand(name, &command);
  }

  // A new session of the row, as the request makes it, takes the place of the one before.
  void reopen(const velto::ProductsPanel::InstallRequest& request = {},
              velto::ProductsPanel::ZVProductWorkflow workflow =
                  velto::ProductsPanel::ZV_INSTALL_WORKFLOW) {
    using namespace velto::ProductsPanel;
    auto next = std::make_unique<SingleProductSession>(row, workflow, request);
    next->getCurrSessionData()->setSessionId("1");
    session = panel.productSessions.addProductSessionAndProductProxy("1", std::move(next));
  }

  Panel panel;
  velto::ProductsPanel::ProductUtilitiesCommand utilities;
  std::vector<std::pair<std::string, const void*>> sent;
  Command receiver{[this](const auto& notification) {
    sent.emplace_back(notification.getName(), notification.getBody());
  }};
  velto::ProductsPanel::SingleProductSession* session = openSession(panel, "1");
  velto::ProductsPanel::ProductSessionData* const row = session->row();
};

}  // namespace test
