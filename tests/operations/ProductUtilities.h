#pragma once

#include <gtest/gtest.h>

#include <initializer_list>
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

  Panel panel;
  velto::ProductsPanel::ProductUtilitiesCommand utilities;
  std::vector<std::pair<std::string, const void*>> sent;
  Command receiver{[this](const auto& notification) {
    sent.emplace_back(notification.getName(), notification.getBody());
  }};
  velto::ProductsPanel::SingleProductSession* const session = openSession(panel, "1");
  velto::ProductsPanel::ProductSessionData* const row = session->row();
};

}  // namespace test
