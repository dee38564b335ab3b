#include <signal.h>

#include <filesystem>

#include "host/Answers.h"
#include "host/Documents.h"
#include "platform/Launch.h"
#include "platform/Processes.h"
#include "yelmutils/XmlBuilder.h"

// The component that runs programs with administrator rights, and counts and ends processes.
namespace host {
namespace {

constexpr char kReceiver[] = "ElevationManager_CoreExt";
constexpr char kSuccess[] = "<output><result>success</result></output>";

// The program gets root's rights if root has started this client for a user. Otherwise it has to do
// with the user's own.
std::string startProgram(Desktop&, const Message& message) {
  const std::string program = textAt(message.data, "/message/action/actionArgs/execPath");
  const bool isStarted =
      platform::run(program, textsAt(message.data, "/message/action/actionArgs/cmdArgs/cmdArg"),
                    {.wait = false, .isElevated = true})
          .started();
  return isStarted ? kSuccess
                   : "<output><result>failed</result><errorType>RUVCorrupt</errorType></output>";
}

// A process goes by the name of its file.
std::string nameOf(const platform::Process& process) {
  return std::filesystem::path(process.path).filename();
}

std::string runningProcesses(Desktop&, const Message&) {
  YELMUtils::XmlBuilder reply(kSuccess);
  const YELMUtils::XmlElement list = reply.addGroup("runningProcesses");
  for (const platform::Process& process : platform::processTable()) {
    list.addGroup("runningProcess", {{"executableName", nameOf(process)},
                                     {"friendlyName", process.shortName},
                                     {"processID", std::to_string(process.id)},
                                     {"processPath", process.path}});
  }
  return reply.text();
}

// Returns the processes with the name in the message and, if the message has a path, with that
// path.
std::vector<platform::Process> processesMeant(const Message& message) {
  const std::string name = textAt(message.data, "/message/procesInfo/name");
  const std::string path = textAt(message.data, "/message/procesInfo/path");
  std::vector<platform::Process> processes = platform::processTable();
  std::erase_if(processes, [&](const platform::Process& process) {
    return nameOf(process) != name || (!path.empty() && process.path != path);
  });
  return processes;
}

template <int signal>
std::string signalProcesses(Desktop&, const Message& message) {
  for (const platform::Process& process : processesMeant(message)) ::kill(process.id, signal);
  return "";
}

std::string countProcesses(Desktop&, const Message& message) {
  return YELMUtils::buildXml(
      "output", {{"result", "success"},
                 {"processRunningCount", std::to_string(processesMeant(message).size())}});
}

const Answer kAnswers[] = {
    {kReceiver, "LaunchLumoraHelper", kSuccess},
    {kReceiver, "ElevatedTaskRequest", startProgram},
    {kReceiver, "GetRunningProcessesRequest", runningProcesses},
    {kReceiver, "GetProcessInstancesCountRequest", countProcesses},
    {kReceiver, "QuitSignalToProcessRequest", signalProcesses<SIGTERM>},
    {kReceiver, "ForceKillSignalToProcessRequest", signalProcesses<SIGKILL>},
};

}  // namespace

Answers elevationManagerAnswers() {
  return kAnswers;
}

}  // namespace host
