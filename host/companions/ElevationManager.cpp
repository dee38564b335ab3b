#include "host/Answers.h"
#include "host/Documents.h"
#include "platform/Launch.h"

// Runs programs with administrator rights, and has power over processes.
namespace host {
namespace {

constexpr char kReceiver[] = "ElevationManager_CoreExt";
constexpr char kSuccess[] = "<output><result>success</result></output>";

// The user has these rights here already.
std::string startProgram(Desktop&, const Message& message) {
  const std::string program = textAt(message.data, "/message/action/actionArgs/execPath");
  const bool isStarted =
      platform::run(program, textsAt(message.data, "/message/action/actionArgs/cmdArgs/cmdArg"),
                    {.wait = false})
          .started();
  return isStarted ? kSuccess
                   : "<output><result>failed</result><errorType>RUVCorrupt</errorType></output>";
}

const Answer kAnswers[] = {
    {kReceiver, "LaunchLumoraHelper", kSuccess},
    {kReceiver, "ElevatedTaskRequest", startProgram},
    {kReceiver, "GetRunningProcessesRequest",
     "<output><result>success</result><runningProcesses/></output>"},
    {kReceiver, "GetProcessInstancesCountRequest",
     "<output><result>success</result><processRunningCount>0</processRunningCount></output>"},
    {kReceiver, "QuitSignalToProcessRequest", ""},
    {kReceiver, "ForceKillSignalToProcessRequest", ""},
};

}  // namespace

Answers elevationManagerAnswers() {
  return kAnswers;
}

}  // namespace host
