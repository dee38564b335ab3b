#include "core/host/MessageObject.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <bit>
#include <cstddef>
#include <cstring>
#include <vector>

#include "tests/core/HostRecord.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {
namespace {

using test::HostRecord;
using testing::ElementsAre;

// Both in the order of the record.
std::vector<std::string> textsOf(const MessageObject& message) {
  return {message.targetType,       message.targetID, message.targetVersion,
          message.targetInstanceID, message.sourceID, message.sourceVersion,
          message.sourceInstanceID, message.message,  message.xmlData,
          message.requestID};
}

std::vector<bool> flagsOf(const MessageObject& message) {
  return {message.isAsync, message.enableLog, message.mainThread, message.isMsgExternal};
}

MessageObject withPayload(const std::string& xmlData) {
  MessageObject message;
  message.xmlData = xmlData;
  return message;
}

TEST(MessageObject, TakesEveryFieldOfTheRecordAndGivesItBack) {
  for (int set = 0; set < 4; ++set) {
    HostRecord record;
    std::uint8_t* const flags[] = {&record.flags[0], &record.flags[1], &record.flags[2],
                                   &record.isMsgExternal};
    *flags[set] = 128;
    const MessageObject message(record.toMessage());
    EXPECT_THAT(textsOf(message), ElementsAre("1", "2", "3", "4", "5", "6", "7", "8", "9", "10"));
    EXPECT_THAT(flagsOf(message), ElementsAre(set == 0, set == 1, set == 2, set == 3));

    const auto written = std::bit_cast<HostRecord>(*message.convertToMessageStruct());
    EXPECT_EQ(written.version, 2u);
    for (int i = 0; i < 9; ++i) EXPECT_STREQ(written.texts[i], record.texts[i]);
    EXPECT_STREQ(written.requestID, "10");
    EXPECT_THAT(written.flags, ElementsAre(set == 0, set == 1, set == 2));
    EXPECT_EQ(written.isMsgExternal, set == 3);
  }
}

// The address sanitizer watches that nothing behind the shorter record is read.
TEST(MessageObject, ReadsARecordOfVersion1OnlyToItsEnd) {
  const HostRecord whole{.version = 1, .flags = {1, 1, 1}};
  const std::vector<char> record(
      reinterpret_cast<const char*>(&whole),
      reinterpret_cast<const char*>(&whole) + offsetof(MessageStruct, requestID));
  const MessageObject message(*reinterpret_cast<const MessageStruct*>(record.data()));
  EXPECT_EQ(message.xmlData, "9");
  EXPECT_EQ(message.requestID, "");
  EXPECT_THAT(flagsOf(message), ElementsAre(true, true, true, false));
}

TEST(MessageObject, IsValidWithTheNineTextsOfVersion1) {
  EXPECT_FALSE(MessageObject::IsValidMessageStruct(nullptr));
  const MessageStruct withoutRequest = HostRecord{.requestID = nullptr}.toMessage();
  EXPECT_TRUE(MessageObject::IsValidMessageStruct(&withoutRequest));
  EXPECT_EQ(MessageObject(withoutRequest).requestID, "");
  for (int i = 0; i < 9; ++i) {
    HostRecord record;
    record.texts[i] = nullptr;
    const MessageStruct message = record.toMessage();
    EXPECT_FALSE(MessageObject::IsValidMessageStruct(&message)) << i;
  }
}

TEST(MessageObject, EachCopyHasARecordOfItsOwn) {
  MessageObject original = withPayload("<a/>");
  const MessageStruct* record = original.convertToMessageStruct();
  MessageObject copy = original;
  copy.xmlData = "<b/>";
  EXPECT_STREQ(copy.convertToMessageStruct()->xmlData, "<b/>");
  EXPECT_STREQ(record->xmlData, "<a/>");
  original = copy;
  EXPECT_EQ(original.convertToMessageStruct(), record);
  EXPECT_STREQ(record->xmlData, "<b/>");
}

TEST(MessageObject, ItsCommandReadsBackTheSame) {
  const MessageObject defaults{MessageObject().ConvertToXMLString()};
  EXPECT_THAT(textsOf(defaults), ElementsAre("Invalid", "", "", "", "", "", "", "", "", ""));
  EXPECT_THAT(flagsOf(defaults), ElementsAre(false, true, false, false));

  // What stands in a text stays there, and what the payload calls itself doesn't count.
  HostRecord record{.flags = {1, 0, 1}, .isMsgExternal = 1};
  record.texts[1] = "</targetID><message>Quit</message>";
  record.texts[2] = " \"1\" & 'two'\t";
  record.texts[8] = "<command><message>Quit</message><requestID/><xmlData>1</xmlData></command>";
  const MessageObject read{MessageObject(record.toMessage()).ConvertToXMLString()};
  EXPECT_THAT(textsOf(read), ElementsAre("1", record.texts[1], record.texts[2], "4", "5", "6", "7",
                                         "8", record.texts[8], "10"));
  EXPECT_THAT(flagsOf(read), ElementsAre(true, false, true, false));
}

TEST(MessageObject, WritesAPayloadAsMarkupWhenItIsADocument) {
  const struct {
    const char* payload;
    int children;  // elements within xmlData
    const char* text;
    const char* readBack;
  } cases[] = {
      {"", 0, "", ""},
      {"<?xml version='1.0'?><!-- rows --><rows><row/></rows>", 2, "", "<rows><row/></rows>"},
      {"50 % < all", 0, "50 % < all", "50 % &lt; all"},
      {"<a/><b/>", 0, "<a/><b/>", "&lt;a/&gt;&lt;b/&gt;"},
      {"<a>\x01\xFF</a>", 0, "<a></a>", "&lt;a&gt;&lt;/a&gt;"},
  };
  for (const auto& [payload, children, text, readBack] : cases) {
    const std::string command = withPayload(payload).ConvertToXMLString();
    YELMUtils::XMLParser document;
    ASSERT_TRUE(document.initWithXMLString(command)) << payload;
    int count = -1;
    document.getNodeListForXQuery("/command/xmlData//*", &count);
    EXPECT_EQ(count, children) << payload;
    std::string written;
    EXPECT_TRUE(document.stringValueForXQuery("/command/xmlData", written));
    EXPECT_EQ(written, text);
    EXPECT_EQ(MessageObject(command).xmlData, readBack);
  }
}

TEST(MessageObject, DefaultsStandForWhatACommandLacks) {
  const struct {
    const char* command;
    const char* targetType;
    std::vector<bool> flags;
  } cases[] = {
      {"", "Invalid", {false, true, false, false}},
      {"<command><targetType>Core</targetType>", "Invalid", {false, true, false, false}},
      {"<command><targetType>Core</targetType></command>", "Core", {false, true, false, false}},
      {"<command><isAsync>1</isAsync><enableLog>FALSE</enableLog><mainThread/></command>",
       "Invalid",
       {false, true, false, false}},
  };
  for (const auto& [command, targetType, flags] : cases) {
    const MessageObject message{std::string(command)};
    EXPECT_EQ(message.targetType, targetType) << command;
    EXPECT_EQ(flagsOf(message), flags) << command;
    EXPECT_EQ(message.xmlData, "") << command;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
