#include "clients/ElevationManagerClient.h"

#include "clients/JobDocument.h"
#include "core/host/ProcessMessageManager.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlBuilder;
using YELMUtils::XmlElement;
using YELMUtils::XMLParser;

namespace {

constexpr char kRefused[] = "AdminPrivilegeFailed";

// Returns the new element, to which the action's arguments are added.
XmlElement addAction(XmlBuilder& request, const char* actionType) {
  return request.addGroup("action", {{"actionType", actionType}});
}

std::string processRequest(const char* actionType, const std::string& name,
                           const std::string& path) {
  XmlBuilder request("<message/>");
  addAction(request, actionType);
  const XmlElement process = request.addGroup("procesInfo");
  process.add("name", name);
  if (!path.empty()) process.add("path", path);
  return request.text();
}

// Letter case doesn't count in the replies about processes.
bool hasValue(JobReply& reply, const std::string& query, const std::string& value) {
  return StringUtils::ToLower(reply.value(query)) == StringUtils::ToLower(value);
}

}  // namespace

std::string ElevationManagerClient::send(const std::string& message, const std::string& data) {
  return messageManager->sendSyncMessageToApplet("ElevationManager_CoreExt", "1.0", message, data);
}

std::string ElevationManagerClient::CreateElevatedProcess(const std::string& execPath,
                                                          const std::vector<std::string>& cmdArgs,
                                                          bool waitForFinish) {
  XmlBuilder request("<message/>");
  const XmlElement arguments = addAction(request, "createProcess").add("actionArgs");
  arguments.add("execPath", execPath);
  const XmlElement list = arguments.add("cmdArgs");
  for (const std::string& argument : cmdArgs) list.add("cmdArg", argument);
  arguments.add("waitForFinish", waitForFinish ? "True" : "False");
  return send("ElevatedTaskRequest", request.text());
}

std::string ElevationManagerClient::launchLumoraHelper() {
  const PasswordPrompt prompt;
  return send("LaunchLumoraHelper", "");
}

std::string ElevationManagerClient::isLumoraHelperRunning() {
  return send("IsLumoraHelperRunning", "");
}

bool ElevationManagerClient::quitSignalToProcess(const std::string& name, const std::string& path) {
  send("QuitSignalToProcessRequest", processRequest("quitAllProcessInstances", name, path));
  return true;
}

bool ElevationManagerClient::forceKillSignalToProcess(const std::string& name,
                                                      const std::string& path) {
  send("ForceKillSignalToProcessRequest", processRequest("killAllProcessInstances", name, path));
  return true;
}

int ElevationManagerClient::getProcessInstancesCount(const std::string& name,
                                                     const std::string& path) {
  JobReply reply(send("GetProcessInstancesCountRequest",
                      processRequest("getProcessInstancesCount", name, path)));
  if (!hasValue(reply, "//output/result", "success")) return 0;
  return StringUtils::NativeStringToInt(reply.value("//output/processRunningCount"));
}

ElevationManagerClient::ProcessesResult ElevationManagerClient::getRunningProcesses(
    std::vector<YELMUtils::ProcessUtils::ProcessInfo>& processes, std::string& reply) {
  XmlBuilder request("<message/>");
  addAction(request, "getRunningProcesses");
  reply = send("GetRunningProcessesRequest", request.text());

  JobReply answer(reply);
  if (!hasValue(answer, "//output/result", "success")) {
    if (hasValue(answer, "//output/errorType", kRefused)) return NO_ADMIN_RIGHTS;
    return hasValue(answer, "//output/errorType", "RUVCorrupt") ? CORRUPT : OTHER_ERROR;
  }
  XMLParser& xml = answer.document();
  int count = 0;
  void* list = xml.getNodeListForXQuery("//output/runningProcesses/runningProcess", &count);
  for (int i = 0; i < count; ++i) {
    auto texts = xml.getMapFromNode(xml.getNodeAtIndexFromNodeList(list, i));
    const int processID = StringUtils::NativeStringToInt(texts["processID"]);
    processes.push_back({.processID = static_cast<std::uint32_t>(processID),
                         .executableName = texts["executableName"],
                         .friendlyName = texts["friendlyName"],
                         .processPath = texts["processPath"]});
  }
  return LISTED;
}

PasswordPrompt::~PasswordPrompt() {
  constexpr std::int64_t kShortestMs = 3000;
  if (platform::steadyNow() - startMs >= kShortestMs) ++prompts;
}

Elevation readElevationReply(const std::string& reply) {
  JobReply answer(reply);
  if (answer.isXml() && !answer.isError()) return Elevation::GRANTED;
  return answer.value("//output/errorType") == kRefused ? Elevation::REFUSED : Elevation::FAILED;
}

std::string elevationError(const std::string& reply, const std::string& sessionKey) {
  const std::string error = errorOfSession(reply, sessionKey);
  // The reply couldn't be read. This kind of error has a fitting text, and the user can retry.
  return error.empty() ? errorDocument(sessionKey, kRefused) : error;
}

}  // namespace velto::ProductsPanel
