/*
 * Hands hand-made records directly to the plug-in's processMessage and compares the replies:
 * records with null texts, calls without a release function, and data that is malformed or huge.
 * Most records go through expectReply, which also asks the plug-in a plain question afterwards, so
 * damage that shows only in the next call is noticed too.
 */
#include <thread>

#include "tests/endtoend/LoadedPlugin.h"

namespace {

constexpr char kCanQuit[] = "<response><canQuit>1</canQuit></response>";

// Records as a careless host may write them.
class HostileHost : public test::LoadedPlugin {
 protected:
  HostileHost() { plugin.load(); }

  // Checks the reply, and that the plug-in still answers.
  void expectReply(const MessageStruct* record, const std::string& expected) {
    // Must be overwritten by the plug-in, with null or with a function that accepts the reply.
    // Left as it is, it returns false and fails the check below.
    ReleaseFn release = [](const void*) { return false; };
    const char* reply = plugin.processMessage(record, &release);
    // Compares the characters, not the pointers, and has to come before the release, which may end
    // the reply's life.
    EXPECT_EQ(reply, expected);
    EXPECT_TRUE(release == nullptr || release(reply));
    EXPECT_EQ(desktop.ask("canQuit"), kCanQuit);
  }

  // The record only borrows both texts, so they must outlive the call.
  static MessageStruct recordOf(const char* name, const char* data) {
    return {2, "", "", "", "", "", "", "", name, data, 0, 0, 0, "", 0};
  }

  host::Plugin plugin;
};

TEST_F(HostileHost, RefuseARecordWithoutItsTexts) {
  expectReply(nullptr, "InvalidArguments");
  using Text = const char* MessageStruct::*;
  for (const Text text :
       {&MessageStruct::targetType, &MessageStruct::targetID, &MessageStruct::targetVersion,
        &MessageStruct::targetInstanceID, &MessageStruct::sourceID, &MessageStruct::sourceVersion,
        &MessageStruct::sourceInstanceID, &MessageStruct::message, &MessageStruct::xmlData}) {
    // A fresh record each time, so that exactly one text is null.
    MessageStruct record = recordOf("canQuit", "");
    record.*text = nullptr;
    expectReply(&record, "InvalidArguments");
  }
  // The request ID is the exception: without it, the record is answered as usual.
  MessageStruct record = recordOf("canQuit", "");
  record.requestID = nullptr;
  expectReply(&record, kCanQuit);
}

// Without one, the reply is valid until the thread's next call.
TEST_F(HostileHost, NeedNoReleaseFunction) {
  const MessageStruct record = recordOf("GetMenuList", "");
  const std::string expected = desktop.ask("GetMenuList");
  ASSERT_THAT(expected, testing::HasSubstr("<menuItemList>"));
  const char* const reply = plugin.processMessage(&record, nullptr);
  // A call on another thread must leave this thread's reply intact. The next call on this thread
  // may overwrite it, so the reply is compared before that.
  std::thread([&] { EXPECT_EQ(plugin.processMessage(&record, nullptr), expected); }).join();
  EXPECT_EQ(reply, expected);
  EXPECT_EQ(plugin.processMessage(&record, nullptr), expected);
  EXPECT_STREQ(plugin.processMessage(nullptr, nullptr), "InvalidArguments");
}

TEST_F(HostileHost, SurviveWhatIsNoMessage) {
  const std::string megabyte(1 << 20, 'x');
  const std::string deep = [] {
    std::string xml;
    // None of the elements is closed. A parser that recurses for each level could exhaust its
    // stack here.
    for (int i = 0; i < 100'000; ++i) xml += "<a>";
    return xml;
  }();
  const struct {
    const char* name;
    std::string data;
    const char* reply;
  } kCases[] = {
      {"", "", ""},
      {"no such message", "<data/>", ""},
      {megabyte.c_str(), megabyte, ""},
      {"%s%n%s", "%s%n%s", ""},
      {"UserAction", "<propertyChange>", ""},
      {"SignInComplete", "\xff\xfe", ""},
      {"UserContextData", deep, ""},
      {"ProcessCommandLine", megabyte, ""},
      {"Init", "<data", "<error/>"},
      {"Init", megabyte, "<error/>"},
      {"ShowView", deep, "<error/>"},
      {"ShowView", "<data>" + megabyte + "</data>", ""},
      {"SigningOut", "<xmlData><guid>", "Success"},
      {"OnUIQuit", megabyte, "0"},
      {"SwitchViewMode", megabyte, "Success"},
  };
  for (const auto& [name, data, reply] : kCases) {
    // Shortened, since one of the names is a megabyte long.
    SCOPED_TRACE(std::string(name).substr(0, 80));
    const MessageStruct record = recordOf(name, data.c_str());
    expectReply(&record, reply);
  }
}

}  // namespace
