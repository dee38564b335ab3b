#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <string>
#include <vector>

#include "clients/CommunicationManager.h"
#include "core/base/GlobalMessageHandler.h"
#include "core/manager/BLManager.h"
#include "tests/localisation/EnglishService.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Machine.h"
#include "tests/support/PanelState.h"
#include "tests/support/ScriptedHost.h"

namespace test {

// The business-logic manager as the host uses it. Every test has a process of its own.
class HostedManager : public testing::Test {
 protected:
  HostedManager() { host.record.logMessageFn = kLogMessageFnPtr; }

  static constexpr char kStartup[] =
      "<CommandLineArguments><appletID>AppdAvuve_DE</appletID><appletVersion>1.0</appletVersion>"
      "<appletInstanceID>1</appletInstanceID><appletDIR>/a/panel</appletDIR>"
      "<isHighDPI>1</isHighDPI></CommandLineArguments>";

  int start() { return manager.initialize(kStartup, &host.record); }

  std::string ask(const std::string& name, const std::string& xmlData,
                  const std::string& sourceInstanceID = "") {
    velto::ProductsPanel::MessageObject message;
    message.message = name;
    message.xmlData = xmlData;
    message.sourceInstanceID = sourceInstanceID;
    velto::ProductsPanel::ProcessMessageOutput output;
    manager.processMessage(name, xmlData, output, message);
    return output.GetOutputStr();
  }

  std::vector<velto::ProductsPanel::MessageObject> sent(const std::string& name) const {
    std::vector<velto::ProductsPanel::MessageObject> found;
    for (const auto& message : host.messages()) {
      if (message.message == name) found.push_back(message);
    }
    return found;
  }

  const LogCapture log;
  ScriptedHost host;
  velto::ProductsPanel::ProductsAppBLManager& manager =
      *velto::ProductsPanel::ProductsAppBLManager::GetInstance();
};

// The manager on a panel whose state the test has to itself: the worker has ended before its first
// message, and what is meant for it runs at once.
class AnsweringManager : public HostedManager {
 protected:
  AnsweringManager() {
    host.answer("LocalizeData", answerInEnglish);
    host.answer("RegisterProperties", [](const ScriptedHost::MessageObject&) {
      auto* const worker =
          velto::ProductsPanel::CommunicationManager::getInstance()->getGlobalMessageHandler();
      worker->runOnWorker([] {}, std::chrono::hours(1));  // after the start-up
      EXPECT_TRUE(worker->closeThread(std::chrono::hours(1)));
      return "";
    });
    EXPECT_EQ(start(), 0);
  }

  const Machine machine;
  PanelState panel;  // registered before the worker's own, which nobody finds
};

}  // namespace test
