#pragma once

#include <string>
#include <vector>

#include "clients/ContainerClientWrapper.h"
#include "core/base/Notify.h"
#include "core/host/ExternalGateway.h"
#include "global/CommandLineProxy.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ScreenInfoProxy.h"
#include "sessions/SessionRegistries.h"
#include "tests/support/FakeManager.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Machine.h"
#include "tests/support/ScriptedHost.h"

namespace test {

// The panel's state as commands find it: all proxies registered, on a machine, with a host and a
// manager of the test's own. One for each process.
class Panel {
 public:
  Panel() {
    auto* facade = velto::ProductsPanel::FacadeWrapper::getInstance();
    for (PanelMVC::Interfaces::IProxy* proxy : std::initializer_list<PanelMVC::Interfaces::IProxy*>{
             &data, &session, &screen, &commandLine, &productSessions, &updateSessions,
             &allSessions}) {
      facade->registerProxy(proxy);
    }
    manager.containerBL = &container;
  }

  const Machine machine;
  ScriptedHost host;
  FakeManager manager;
  velto::ProductsPanel::ExternalGatewayBase nobody;
  velto::ProductsPanel::ContainerClientWrapper container{{}, &nobody};

  velto::ProductsPanel::GlobalDataProxy data;
  velto::ProductsPanel::GlobalSessionProxy session;
  velto::ProductsPanel::ScreenInfoProxy screen;
  velto::ProductsPanel::CommandLineProxy commandLine;
  velto::ProductsPanel::ProductsSessionProxy productSessions;
  velto::ProductsPanel::AllUpdateSessionsProxy updateSessions;
  velto::ProductsPanel::AllSessionsDataProxy allSessions;
};

// The names of the notifications that are sent while it lives, whether or not somebody answers.
class SentNotifications {
 public:
  std::vector<std::string> names() const {
    std::vector<std::string> names;
    for (const std::string& text : log.texts()) {
      if (text.starts_with("sendNotification: ")) names.push_back(text.substr(18));
    }
    return names;
  }

  const LogCapture log;
};

}  // namespace test
