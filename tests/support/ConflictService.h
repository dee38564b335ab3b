#pragma once

#include <string>
#include <vector>

#include "catalog/ConflictingProcessVO.h"
#include "operations/ConflictingProcessRelatedCommand.h"
#include "tests/support/Conflicts.h"
#include "tests/support/Participants.h"
#include "tests/support/ScriptedHost.h"

namespace test {

// The maker's service that knows which processes are in the way, and the machine on which they run.
// It names "draw" for the first product of each check.
class ConflictService {
 public:
  explicit ConflictService(ScriptedHost& host) {
    host.answer("GetRunningProcessesRequest", [this](const auto&) {
      const std::string draw =
          "<runningProcess><executableName>draw</executableName><friendlyName>Draw</friendlyName>"
          "</runningProcess>";
      return "<output><result>success</result><runningProcesses>" + (isDrawRunning ? draw : "") +
             "</runningProcesses></output>";
    });
    velto::ProductsPanel::FacadeWrapper::getInstance()->registerCommand(
        "CHECK_FOR_CONFLICTING_PROCESS", &service);
  }

  bool isDrawRunning = false;
  // The products of the last check.
  std::vector<velto::ProductsPanel::ConflictingProcessVO::_singleAppData> apps;

 private:
  velto::ProductsPanel::ConflictingProcessRelatedCommand check;
  Command service{[this](const auto& notification) {
    auto* request = test::bodyAs<velto::ProductsPanel::ConflictingProcessVO>(notification);
    apps = request->appsToCheck;
    if (!apps.empty()) request->conflictsByApp = {{apps.front(), {conflict("draw")}}};
    check.execute(notification);
  }};
};

}  // namespace test
