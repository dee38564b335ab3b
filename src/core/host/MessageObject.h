#pragma once

#include <string>

#include "core/host/HostRecords.h"

namespace velto::ProductsPanel {

struct MessageFields {
  std::string targetType = "Invalid";  // "Applet", "Core", "Container", "ProcessExe", "CmdCtr"
  std::string targetID;
  std::string targetVersion;
  std::string targetInstanceID;
  std::string sourceID;
  std::string sourceVersion;
  std::string sourceInstanceID;
  std::string requestID;
  std::string message;
  std::string xmlData;
  bool isAsync = false;
  bool enableLog = true;
  bool mainThread = false;
  bool isMsgExternal = false;
};

// The plug-in's own copy of a message: what it queues, and what it builds in order to send.
class MessageObject : public MessageFields {
 public:
  MessageObject() = default;
  explicit MessageObject(const MessageStruct& source);
  // Reads what ConvertToXMLString() wrote, but for `isMsgExternal`. Defaults stand for what it
  // can't.
  explicit MessageObject(const std::string& commandXml);
  MessageObject(const MessageObject& other) : MessageFields(other) {}
  MessageObject& operator=(const MessageObject& other) {
    MessageFields::operator=(other);
    return *this;
  }

  // The texts of the record are this object's own: it holds until they change. Each call refills
  // the same record.
  const MessageStruct* convertToMessageStruct() const;
  // For log lines; "<undefined/>" when it can't be written.
  std::string ConvertToXMLString() const;

  // Whether the record is there with all the texts of version 1.
  static bool IsValidMessageStruct(const MessageStruct* record);

 private:
  mutable MessageStruct record{};
};

}  // namespace velto::ProductsPanel
