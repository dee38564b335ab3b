#pragma once

#include <gtest/gtest.h>

#include <deque>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "clients/JobDocument.h"
#include "core/base/NotificationDataVO.h"
#include "tests/support/BusinessLayer.h"
#include "tests/support/InterfaceLayer.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {

// The panel beside an interface layer that does its work. Its results wait until the test calls
// deliverResult().
class InstallingPanel : public testing::Test {
 protected:
  InstallingPanel() {
    panel.host.answer("PerformSessionJob",
                      [this](const MessageObject& message) { return doJob(message.xmlData); });
    panel.host.answer("closeSessionAsync", [this](const MessageObject& message) {
      closed.push_back(JobReply(message.xmlData).value("//SessionKey"));
      report(closed.back(), "CloseSessionResult", "");
      return "";
    });
    test::answerInstalled(panel.host, installedCodes);
    FacadeWrapper::getInstance()->registerCommand("EXECUTE_WORKFLOW", &updatesRun);
  }

  // Does what a request asks the interface layer for, and returns the reply.
  std::string doJob(const std::string& document) {
    JobReply job(document);
    EXPECT_TRUE(job.isXml()) << document;
    const std::string key = job.value("//SessionKey");
    const std::string operation = job.value("//operation");
    for (const test::DoneJob& done : test::kDoneJobs) {
      if (operation == done.operation) report(key, done.result, done.elements);
    }
    if (operation == "prepareNewDownload") {
      const std::string name = job.value("//localFileName");
      panel.machine.write(key + "/" + name, files[name]);
    } else if (operation == "startInstallation") {
      const auto* session = panel.find(key);
      const std::string& code = session->row()->localizedProduct->packageCode;
      if (job.value("//mode") == "Uninstall") {
        installedCodes.erase(code);
      } else {
        installedCodes.insert(code);
      }
    }
    return operation == "fetchMediaInformation" ? mediaInformation : "";
  }
  // Adds a result to those that wait.
  void report(const std::string& key, const std::string& name, const std::string& elements) {
    results.push_back(
        {name, "<output><SessionKey>" + key + "</SessionKey>" + elements + "</output>"});
  }

  // Hands the panel the next result that waits. False when there is none.
  bool deliverResult() {
    if (results.empty()) return false;
    const NotificationDataVO result = results.front();
    results.pop_front();
    notify(
        notifications::ProductSessionNativeDataHandler::HANDLE_PRODUCT_SESSION_NATIVE_DATA_COMMAND,
        &result);
    return true;
  }

  // Adds a product that can be installed.
  ProductSessionData* addProduct(const std::string& sapCode, const std::string& version,
                                 DeploymentType packageType = DeploymentType::APPLICATION) {
    ProductSessionData* row = panel.addRow(sapCode, version, packageType);
    row->productMode = ProductMode::INSTALL;
    row->sessionPreferences->installLanguage.set("en_US");
    row->localizedProduct->manifestName = "manifest.xml";
    row->localizedProduct->packageCode = row->viewContext;
    row->baseProduct->customData["proxyXml"] = {"<PayloadInfo/>"};
    return row;
  }

  test::BusinessLayer panel;
  // Replaces the updates run after an install, and ends at once.
  test::Command updatesRun{[](const auto& notification) {
    const auto* run = test::bodyAs<const GlobalStateMachineVo>(notification);
    notify(run->completion);
  }};
  const int& sessionCount = panel.sessionCount;
  std::set<std::string> installedCodes;
  // The files on the maker's server, by name. Any other file is empty.
  std::map<std::string, std::string> files = {
      {"manifest.xml",
       "<manifest><asset_list><asset><asset_path>https://server/a.zip</asset_path>"
       "<asset_type>zip</asset_type></asset></asset_list></manifest>"}};
  // What the interface layer replies when it is asked about an extracted medium.
  std::string mediaInformation;
  std::deque<NotificationDataVO> results;
  std::vector<std::string> closed;  // the keys of all native sessions that were closed
};

}  // namespace velto::ProductsPanel
