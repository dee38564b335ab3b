#include "core/workflow/RelaunchWorkflowHandler.h"

#include <string>
#include <utility>

#include "core/base/ManagerServices.h"
#include "core/base/NotificationDataVO.h"
#include "global/CommandLineProxy.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "operations/PanelRefresh.h"
#include "yelmutils/Log.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "RelaunchWorkflowHandler";

bool isMarkedAsRelaunch(const std::string& arguments) {
  YELMUtils::XMLParser document;
  return document.initWithXMLString(arguments) &&
         YELMUtils::XmlNode(document).attribute("relaunch") == "true";
}

// Starts the panel's first run. Later calls do nothing.
void startPanel(GlobalDataProxy& data) {
  if (std::exchange(data.isWorkflowStarted, true)) return;
  if (!data.isBusinessLayerInitialized) {
    notify(notifications::InitializeComponentCommand::INIT_BUSINESS_LAYER);
    data.isBusinessLayerInitialized = true;
  }
  notify(notifications::ExecuteAppsPanelWorkflowCommand::START_APPS_PANEL_WORKFLOW_COMMAND);
}

// Takes over new launch arguments. If the launch mode ends with the old ones, the panel's window is
// shown from now on, and is sent what the container got instead. If the client was launched to
// install one product, everything is loaded again, too, since the runs have left out a part. That
// waits until no session is open: an install that has failed can still be tried again.
void replaceArguments(CommandLineProxy& arguments, const std::string& document, bool isRelaunch) {
  const std::string mode = arguments.getCommandLineValForKey(CommandLineProxy::QZM_LAUNCH_MODE);
  const bool isForOneProduct = isProductInstallMode();
  arguments.parseCommandLine(document, !isRelaunch);
  if (arguments.getCommandLineValForKey(CommandLineProxy::QZM_LAUNCH_MODE) == mode) return;
  managerServices().repeatToUI();
  if (!isForOneProduct) return;
  findProxy<GlobalDataProxy>()->refreshes.add({RefreshScope::ALL, RefreshSource::LAUNCH});
  QZMGlobalCommonUtils::startPostponedRefresh();
}

void processRequests() {
  notify(
      notifications::ProcessInputDownloadRequestsCommand::PROCESS_INPUT_DOWNLOAD_REQUEST_COMMAND);
}

// Returns the argument and removes it. Arguments stay until others come, but what they ask for must
// be done only once.
std::string takeArgument(CommandLineProxy& arguments, const char* name) {
  const std::string value = arguments.getCommandLineValForKey(name);
  arguments.clearCommandLineKey(name);
  return value;
}

// Adds a request for the product that the arguments themselves name, if they name one.
void requestProduct(CommandLineProxy& arguments) {
  QZMInputParams request;
  request.action = takeArgument(arguments, "appMode");
  request.sapCode = takeArgument(arguments, "sapCode");
  request.productVersion = takeArgument(arguments, "productVersion");
  if (request.action.empty() || request.sapCode.empty() || request.productVersion.empty()) return;
  if (request.action == "Install") {
    request.document = YELMUtils::buildXml(
        "productInfo", {{"SAPCode", request.sapCode}, {"productVersion", request.productVersion}});
  }
  findProxy<GlobalSessionProxy>()->globalSessionData.inputDownloadRequests.push_back(request);
  processRequests();
}

}  // namespace

RelaunchWorkflowHandler::RelaunchWorkflowHandler() {
  on(notifications::RelaunchWorkflowHandler::HANDLE_RELAUNCH_WORKFLOW_COMMAND,
     &RelaunchWorkflowHandler::run);
}

void RelaunchWorkflowHandler::run(const NotificationDataVO* message) {
  auto* data = findProxy<GlobalDataProxy>();
  if (data->isAppClosing) {
    PANEL_LOG(Warning, kComponent, "Applet is getting closed. So, ignoring input relaunch request");
    return;
  }
  auto* arguments = findProxy<CommandLineProxy>();
  bool isRelaunch = false;
  std::string requestFile;
  if (message != nullptr) {
    if (arguments == nullptr) return;
    isRelaunch = isMarkedAsRelaunch(message->messageData);
    replaceArguments(*arguments, message->messageData, isRelaunch);
    requestFile = takeArgument(*arguments, CommandLineProxy::INPUT_XML_PATH);
  }
  if (!isRelaunch) startPanel(*data);

  if (!requestFile.empty()) {
    notify(notifications::ParseInputDownloadRequestCommand::PARSE_INPUT_DOWNLOAD_REQUEST_COMMAND,
           requestFile.c_str());
    processRequests();
  }
  if (arguments != nullptr) requestProduct(*arguments);
}

}  // namespace velto::ProductsPanel
