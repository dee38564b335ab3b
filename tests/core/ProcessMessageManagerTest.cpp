/*
 * Drives a ProcessMessageManager against a scripted host and checks both directions of its
 * traffic. The fixture initializes the manager with a startup text and the host's record. What the
 * manager sends is then recorded by the host and read back with lastMessage or messageNames, while
 * the host's answers are scripted by message name beforehand. Incoming messages are handed to
 * processMessage, which looks for a handler in two mappers. The mappers and the instance table are
 * static, so they are shared by all managers and not renewed with the fixture.
 */
#include "core/host/ProcessMessageManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <functional>

#include "tests/support/LogCapture.h"
#include "tests/support/ScriptedHost.h"
#include "tests/support/TemporaryFolder.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// The flag is written as 1 here and is read as true. The first test also tries a text that says
// "true" and lacks the outer Arguments element, and there the flag stays false.
constexpr char kStartup[] =
    "<Arguments><CommandLineArguments><appletID>Apps</appletID><appletVersion>1.0</appletVersion>"
    "<appletInstanceID>7</appletInstanceID><appletDIR>/applets/Apps</appletDIR>"
    "<isHighDPI>1</isHighDPI></CommandLineArguments></Arguments>";

// Opens the inherited mappers and the instance table to the tests, and adds one handler for each
// of the two mapper types: echo takes the text of a message, senderOf the whole message object.
// Both build a string, which converts to the output by itself.
class Manager : public ProcessMessageManager {
 public:
  using ProcessMessageManager::mFunctionMapper;
  using ProcessMessageManager::mFunctionMessageObjectMapper;
  using ProcessMessageManager::mInstances;

  // The reply begins with the appletID of the object it is called on, so it shows which manager
  // was chosen: "Apps <a/>" for the fixture's own, "Other <a/>" for the second one.
  ProcessMessageOutput echo(const std::string& xmlData) { return appletID + " " + xmlData; }
  ProcessMessageOutput senderOf(const MessageObject& message) { return message.sourceID; }
};

class ProcessMessageManagerTest : public testing::Test {
 protected:
  // The log function has to be in the record before initialize receives it, so that the manager
  // can log from its first step.
  ProcessMessageManagerTest() {
    host.record.logMessageFn = kLogMessageFnPtr;
    EXPECT_EQ(manager.initialize(kStartup, &host.record), 0);
  }

  // Needs at least one recorded message, since back() on an empty list is undefined. The result is
  // a copy, which later sends don't change.
  MessageObject lastMessage() const { return host.messages().back(); }

  // The order matters: members are destroyed in reverse, so the manager goes before the host whose
  // record it was given, and the log capture goes last.
  test::LogCapture log;
  test::ScriptedHost host;
  Manager manager;
};

TEST_F(ProcessMessageManagerTest, KnowsItsAppletFromTheStartupText) {
  EXPECT_THAT((std::vector{manager.appletID, manager.appletVersion, manager.appletInstanceID,
                           manager.appletDIR}),
              ElementsAre("Apps", "1.0", "7", "/applets/Apps"));
  EXPECT_TRUE(manager.isHighDPI);

  // A startup text without usable arguments is no error. Initialization still returns 0, and the
  // fields keep their empty or false values.
  for (const char* startup :
       {"", "no markup",
        "<CommandLineArguments><isHighDPI>true</isHighDPI></CommandLineArguments>"}) {
    Manager other;
    EXPECT_EQ(other.initialize(startup, &host.record), 0);
    EXPECT_EQ(other.appletID, "");
    EXPECT_FALSE(other.isHighDPI);
  }
}

TEST_F(ProcessMessageManagerTest, AddressesWhatItSends) {
  // Each case has the same message name and text, so only the address and the async flag differ.
  // Core and Container are addressed by type alone, applets by ID and version too. The parent's ID
  // and version aren't passed in: they come from the host's answer about the applet's relation.
  const struct {
    std::function<std::string()> send;
    const char* targetType;
    const char* targetID;
    const char* targetVersion;
    bool isAsync;
  } cases[] = {
      {[&] { return manager.sendSyncMessageToCore("Ask", "<a/>"); }, "Core", "", "", false},
      {[&] { return manager.sendAsyncMessageToCore("Ask", "<a/>"); }, "Core", "", "", true},
      {[&] { return manager.sendSyncMessageToContainer("Ask", "<a/>"); }, "Container", "", "",
       false},
      {[&] { return manager.sendAsyncMessageToContainer("Ask", "<a/>"); }, "Container", "", "",
       true},
      {[&] { return manager.sendSyncMessageToApplet("UI", "2.0", "Ask", "<a/>"); }, "Applet", "UI",
       "2.0", false},
      {[&] { return manager.sendAsyncMessageToApplet("UI", "2.0", "Ask", "<a/>"); }, "Applet", "UI",
       "2.0", true},
      {[&] { return manager.sendMessageToParent("Ask", "<a/>", false); }, "Applet", "Home", "3.0",
       false},
      {[&] { return manager.sendMessageToParent("Ask", "<a/>", true); }, "Applet", "Home", "3.0",
       true},
  };
  host.answer("Ask", "<reply/>");
  // relative_name becomes the target ID and relative_version the target version, hence "Home" and
  // "3.0" in the two cases for the parent.
  host.answer("GetAppletRelation",
              "<relation><relative_name>Home</relative_name>"
              "<relative_version>3.0</relative_version></relation>");
  for (const auto& [send, targetType, targetID, targetVersion, isAsync] : cases) {
    EXPECT_EQ(send(), "<reply/>");
    // For the parent, the question about the relation goes out before the message itself, so the
    // last one recorded is "Ask" here too.
    const MessageObject message = lastMessage();
    EXPECT_EQ(message.targetType, targetType);
    EXPECT_EQ(message.targetID, targetID);
    EXPECT_EQ(message.targetVersion, targetVersion);
    EXPECT_EQ(message.sourceID, "Apps");
    EXPECT_EQ(message.xmlData, "<a/>");
    EXPECT_EQ(message.isAsync, isAsync);
  }
}

TEST_F(ProcessMessageManagerTest, KeepsASenderThatIsNamed) {
  MessageObject message;
  message.sourceID = "Other";
  // An empty sourceID is filled with the manager's own, as the test above shows with "Apps", but a
  // given one stays. Version and instance were left empty and are filled from the startup text
  // even though the ID names another applet.
  manager.sendMessage(message);
  EXPECT_EQ(lastMessage().sourceID, "Other");
  EXPECT_EQ(lastMessage().sourceVersion, "1.0");
  EXPECT_EQ(lastMessage().sourceInstanceID, "7");
}

TEST_F(ProcessMessageManagerTest, AsksForItsParentUntilItIsKnown) {
  // The host has no answer yet, so the message goes out with an empty target. The failure isn't
  // remembered: "Two" asks again and gets "Home", and "Three" uses that without a question. This
  // makes five messages, two of them questions.
  manager.sendMessageToParent("One", "", false);
  EXPECT_EQ(lastMessage().targetID, "");
  host.answer("GetAppletRelation", "<relation><relative_name>Home</relative_name></relation>");
  manager.sendMessageToParent("Two", "", false);
  manager.sendMessageToParent("Three", "", false);
  EXPECT_EQ(lastMessage().targetID, "Home");
  EXPECT_THAT(host.messageNames(),
              ElementsAre("GetAppletRelation", "One", "GetAppletRelation", "Two", "Three"));
}

TEST_F(ProcessMessageManagerTest, AnswersWithTheHandlerOfTheName) {
  // Both handlers are members of the derived class, and the cast turns them into the mapper's
  // handler type. That is valid as long as the object they are called on really is a Manager, as
  // both objects here are.
  const auto echo =
      static_cast<YELMUtils::ClassFunctionMapper<std::string>::Handler>(&Manager::echo);
  const auto senderOf =
      static_cast<YELMUtils::ClassFunctionMapper<MessageObject>::Handler>(&Manager::senderOf);
  Manager other;
  other.appletID = "Other";
  // With nullptr the handler runs on the manager that processes the message. With an object it
  // runs on that one, whoever received the message.
  Manager::mFunctionMapper.add("Echo", {echo, nullptr});
  Manager::mFunctionMapper.add("EchoOfOther", {echo, &other});
  // "Echo" is now in both mappers, and the expected reply "Apps <a/>" shows that the one for texts
  // is asked first. "Who" is only in the mapper for message objects, so it is found in the second
  // place and answers with the sender, "UI".
  Manager::mFunctionMessageObjectMapper.add("Echo", {senderOf, nullptr});
  Manager::mFunctionMessageObjectMapper.add("Who", {senderOf, nullptr});
  const struct {
    const char* name;
    const char* reply;
  } cases[] = {{"Echo", "Apps <a/>"}, {"EchoOfOther", "Other <a/>"}, {"Who", "UI"}};
  MessageObject message;
  message.sourceID = "UI";
  for (const auto& [name, reply] : cases) {
    ProcessMessageOutput output;
    EXPECT_TRUE(manager.processMessage(name, "<a/>", output, message));
    EXPECT_EQ(output.GetOutputStr(), reply);
  }
  ProcessMessageOutput output;
  // Names are compared with their case, so "echo" doesn't find "Echo". The output stays empty, and
  // a warning with level 20 is logged.
  EXPECT_FALSE(manager.processMessage("echo", "<a/>", output, message));
  EXPECT_FALSE(output.HasOutputData());
  EXPECT_TRUE(log.has(20, "WARN: echo message is not defined"));
}

TEST_F(ProcessMessageManagerTest, FindsItsInstances) {
  // The fixture's manager has the ID 7, but initialize doesn't enter it in the table, and a failed
  // lookup adds no entry either.
  EXPECT_EQ(Manager::getInstance("7", true), nullptr) << "the plug-in's manager has none";
  EXPECT_THAT(Manager::mInstances, IsEmpty());

  for (const char* id : {"a", "b", "c"}) {
    auto instance = std::make_unique<Manager>();
    instance->appletInstanceID = id;
    // The table owns the instances, so the pointer that getInstance returns is good only until the
    // entry is removed.
    Manager::mInstances[id] = std::move(instance);
  }
  Manager* const b = static_cast<Manager*>(Manager::getInstance("b", false));
  ASSERT_NE(b, nullptr);
  EXPECT_EQ(b->appletInstanceID, "b");
  // An instance can be removed by pointer or by ID. After this line b must not be used any more,
  // so the next checks go by the ID. An ID that is gone and a null pointer both give false.
  EXPECT_TRUE(Manager::removeInstance(b));
  EXPECT_FALSE(Manager::removeInstance("b"));
  EXPECT_FALSE(Manager::removeInstance(nullptr));
  EXPECT_EQ(Manager::getInstance("b", false), nullptr);
  // Two instances, a and c, are still in the table, and finalize has to clear them.
  EXPECT_EQ(manager.finalize(""), 0);
  EXPECT_THAT(Manager::mInstances, IsEmpty());
}

TEST_F(ProcessMessageManagerTest, FindsTheResourcesOfTheUserInterface) {
  const test::TemporaryFolder folder;
  std::filesystem::create_directories(folder / "Apps/AppsUI.bundle/Contents/Resources");
  std::filesystem::create_directories(folder / "Bare/UI.bundle/Contents/Resources");
  const struct {
    const char* appletDIR;
    // The bundle's name is the last part of the directory plus "UI.bundle", and a trailing slash
    // makes that part empty. So "Apps" finds AppsUI.bundle, while "Apps/" looks for UI.bundle,
    // which only Bare has. "Bare" in turn looks for BareUI.bundle in vain. The fallback,
    // "resource", is returned without having to exist: neither folder has one.
    const char* resources;
  } cases[] = {
      {"Apps", "Apps/AppsUI.bundle/Contents/Resources"},
      {"Apps/", "Apps/resource"},
      {"Bare", "Bare/resource"},
      {"Bare/", "Bare/UI.bundle/Contents/Resources"},
  };
  for (const auto& [appletDIR, resources] : cases) {
    manager.appletDIR = folder / appletDIR;
    EXPECT_EQ(manager.getResourceDir(), folder / resources);
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
