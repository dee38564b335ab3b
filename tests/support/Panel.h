#pragma once

#include <string>
#include <vector>

#include "clients/ContainerClientWrapper.h"
#include "core/host/ExternalGateway.h"
#include "tests/support/FakeManager.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Machine.h"
#include "tests/support/PanelState.h"
#include "tests/support/ScriptedHost.h"

namespace test {

// What surrounds the panel: a machine, a host and a manager of the test's own.
struct Surroundings {
  Surroundings() { manager.containerBL = &container; }

  const Machine machine;
  ScriptedHost host;
  FakeManager manager;
  velto::ProductsPanel::ExternalGatewayBase nobody;  // has no host, so it drops all messages
  velto::ProductsPanel::ContainerClientWrapper container{{}, &nobody};
};

// The panel's state, with all that its commands use. Only one may exist at a time.
struct Panel : Surroundings, PanelState {};

// Collects the names of the notifications that are sent as long as it exists, whether or not
// anybody answers them.
class SentNotifications {
 public:
  std::vector<std::string> names() const {
    std::vector<std::string> names;
    for (const std::string& text : log.texts()) {
      if (text.starts_with("sendNotification: ")) names.push_back(text.substr(18));
    }
    return names;
  }
  // Returns the names without the first one, whose notification has led to all others.
  std::vector<std::string> followers() const {
    std::vector<std::string> followers = names();
    followers.erase(followers.begin());
    return followers;
  }

  const LogCapture log;
};

}  // namespace test
