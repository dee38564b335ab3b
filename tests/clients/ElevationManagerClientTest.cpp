#include "clients/ElevationManagerClient.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>

#include "core/host/ProcessMessageManager.h"
#include "tests/support/Markup.h"
#include "tests/support/ScriptedHost.h"

namespace velto::ProductsPanel {
namespace {

using test::markup;
using testing::ElementsAre;
using testing::IsEmpty;
using YELMUtils::ProcessUtils;

class ElevationManagerClientTest : public testing::Test {
 protected:
  test::ScriptedHost host;
  ElevationManagerClient client{GetMessageManager()};
};

TEST_F(ElevationManagerClientTest, SendsEachRequest) {
  const struct {
    std::function<void()> request;
    const char* message;
    const char* document;
  } cases[] = {
      {[&] {
         return client.CreateElevatedProcess("/Setup", {"--b", "--a=<1>"}, false);
       },
       "ElevatedTaskRequest",
       "<message><action><actionType>createProcess</actionType><actionArgs>"
       "<execPath>/Setup</execPath><cmdArgs><cmdArg>--b</cmdArg><cmdArg>--a=&lt;1&gt;</cmdArg>"
       "</cmdArgs><waitForFinish>False</waitForFinish></actionArgs></action></message>"},
      {[&] { return client.CreateElevatedProcess("/Setup", {}, true); }, "ElevatedTaskRequest",
       "<message><action><actionType>createProcess</actionType><actionArgs>"
       "<execPath>/Setup</execPath><cmdArgs/><waitForFinish>True</waitForFinish></actionArgs>"
       "</action></message>"},
      {[&] { return client.launchLumoraHelper(); }, "LaunchLumoraHelper", ""},
      {[&] { client.isLumoraHelperRunning(); }, "IsLumoraHelperRunning", ""},
      {[&] { EXPECT_TRUE(client.quitSignalToProcess("App", "")); }, "QuitSignalToProcessRequest",
       "<message><action><actionType>quitAllProcessInstances</actionType></action>"
       "<procesInfo><name>App</name></procesInfo></message>"},
      {[&] { EXPECT_TRUE(client.forceKillSignalToProcess("App", "/A")); },
       "ForceKillSignalToProcessRequest",
       "<message><action><actionType>killAllProcessInstances</actionType></action>"
       "<procesInfo><name>App</name><path>/A</path></procesInfo></message>"},
      {[&] { client.getProcessInstancesCount("App", "/A"); }, "GetProcessInstancesCountRequest",
       "<message><action><actionType>getProcessInstancesCount</actionType></action>"
       "<procesInfo><name>App</name><path>/A</path></procesInfo></message>"},
      {[&] {
         std::vector<ProcessUtils::ProcessInfo> processes;
         std::string reply;
         client.getRunningProcesses(processes, reply);
       },
       "GetRunningProcessesRequest",
       "<message><action><actionType>getRunningProcesses</actionType></action></message>"},
  };
  for (const auto& [request, name, document] : cases) {
    request();
    const MessageObject message = host.messages().back();
    EXPECT_THAT((std::vector{message.targetType, message.targetID, message.targetVersion,
                             message.message, markup(message.xmlData)}),
                ElementsAre("Applet", "ElevationManager_CoreExt", "1.0", name, document));
    EXPECT_FALSE(message.isAsync) << name;
  }
}

TEST_F(ElevationManagerClientTest, HandsOnTheReply) {
  for (const char* name : {"ElevatedTaskRequest", "LaunchLumoraHelper", "IsLumoraHelperRunning"}) {
    host.answer(name, name);
  }
  EXPECT_EQ(client.CreateElevatedProcess("/Setup", {}, false), "ElevatedTaskRequest");
  EXPECT_EQ(client.launchLumoraHelper(), "LaunchLumoraHelper");
  EXPECT_EQ(client.isLumoraHelperRunning(), "IsLumoraHelperRunning");
}

TEST_F(ElevationManagerClientTest, CountsTheInstancesOfAProcess) {
  const struct {
    const char* reply;
    int count;
  } cases[] = {
      {"<output><result>SUCCESS</result><processRunningCount>3</processRunningCount></output>", 3},
      {"<output><result>success</result></output>", 0},
      {"<output><result>failed</result><processRunningCount>3</processRunningCount></output>", 0},
      {"", 0},
  };
  for (const auto& [reply, count] : cases) {
    host.answer("GetProcessInstancesCountRequest", reply);
    EXPECT_EQ(client.getProcessInstancesCount("App", ""), count) << reply;
  }
}

TEST_F(ElevationManagerClientTest, ListsTheRunningProcesses) {
  host.answer("GetRunningProcessesRequest",
              "<output><result>Success</result><runningProcesses>"
              "<runningProcess><executableName>a</executableName><friendlyName>A &amp; B"
              "</friendlyName><processID>12</processID><processPath>/a</processPath>"
              "</runningProcess><runningProcess/></runningProcesses></output>");
  std::vector<ProcessUtils::ProcessInfo> processes(1);
  std::string reply;
  EXPECT_EQ(client.getRunningProcesses(processes, reply), ElevationManagerClient::LISTED);
  ASSERT_EQ(processes.size(), 3u) << "those that were there stay";
  EXPECT_EQ(processes[1].executableName, "a");
  EXPECT_EQ(processes[1].friendlyName, "A & B");
  EXPECT_EQ(processes[1].processID, 12);
  EXPECT_EQ(processes[1].processPath, "/a");
  EXPECT_EQ(processes[2].processID, 0);
  EXPECT_EQ(processes[2].processPath, "");
}

TEST_F(ElevationManagerClientTest, TellsWhyTheProcessesCannotBeListed) {
  using enum ElevationManagerClient::ProcessesResult;
  const struct {
    const char* reply;
    ElevationManagerClient::ProcessesResult result;
  } cases[] = {
      {"<output><result>success</result></output>", LISTED},
      {"<output><errorType>adminprivilegefailed</errorType></output>", NO_ADMIN_RIGHTS},
      {"<output><result>failed</result><errorType>ruvcorrupt</errorType></output>", CORRUPT},
      {"<output><result>failed</result><errorType>other</errorType></output>", OTHER_ERROR},
      {"<output/>", OTHER_ERROR},
      {"no markup", OTHER_ERROR},
      {"", OTHER_ERROR},
  };
  for (const auto& [text, result] : cases) {
    host.answer("GetRunningProcessesRequest", text);
    std::vector<ProcessUtils::ProcessInfo> processes;
    std::string reply = "old";
    EXPECT_EQ(client.getRunningProcesses(processes, reply), result) << text;
    EXPECT_EQ(reply, text);
    EXPECT_THAT(processes, IsEmpty());
  }
}

TEST(ElevationReply, TellsWhetherTheRightsWereGranted) {
  const struct {
    const char* reply;
    Elevation elevation;
    const char* error;
  } cases[] = {
      {"<output><result>success</result></output>", Elevation::GRANTED,
       "<output><result>success</result><SessionKey>K</SessionKey></output>"},
      {"<output/>", Elevation::GRANTED, "<output><SessionKey>K</SessionKey></output>"},
      {"<output><result>failed</result><errorType>AdminPrivilegeFailed</errorType></output>",
       Elevation::REFUSED,
       "<output><result>failed</result><errorType>AdminPrivilegeFailed</errorType>"
       "<SessionKey>K</SessionKey></output>"},
      {"<output><result>Success</result><errorType>RUVCorrupt</errorType></output>",
       Elevation::FAILED,
       "<output><result>Success</result><errorType>RUVCorrupt</errorType>"
       "<SessionKey>K</SessionKey></output>"},
      {"", Elevation::FAILED,
       "<output><SessionKey>K</SessionKey><errorType>AdminPrivilegeFailed</errorType></output>"},
      {"no markup", Elevation::FAILED,
       "<output><SessionKey>K</SessionKey><errorType>AdminPrivilegeFailed</errorType></output>"},
  };
  for (const auto& [reply, elevation, error] : cases) {
    EXPECT_EQ(readElevationReply(reply), elevation) << reply;
    EXPECT_EQ(markup(elevationError(reply, "K")), error);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
