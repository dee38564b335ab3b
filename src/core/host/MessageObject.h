#pragma once

#include <string>

#include "core/host/HostRecords.h"

namespace velto::ProductsPanel {

// The members of a message, as texts that the plug-in owns. `MessageStruct` has the same members
// for the host.
struct MessageFields {
  // The kind of receiver: "Applet", "Core", "Container", "ProcessExe" or "CmdCtr".
  std::string targetType = "Invalid";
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

// The plug-in's own copy of a message: one that came from the host, or one that is to be sent.
class MessageObject : public MessageFields {
 public:
  MessageObject() = default;
  // Copies the message from a record of the host or of another component. IsValidMessageStruct()
  // has to be true for the record.
  explicit MessageObject(const MessageStruct& source);
  // Reads the message from the XML text that ConvertToXMLString() has written. `isMsgExternal`
  // isn't read, and keeps its default. So do members that the text lacks. The panel doesn't call
  // this.
  explicit MessageObject(const std::string& commandXml);
  MessageObject(const MessageObject& other) : MessageFields(other) {}
  MessageObject& operator=(const MessageObject& other) {
    MessageFields::operator=(other);
    return *this;
  }

  // Returns the message as a record for the host. Record and texts belong to this object, and are
  // valid until it changes. Each call fills the same record, so two threads must not call at once.
  const MessageStruct* convertToMessageStruct() const;
  // Writes the message as XML, for the log. Returns "<undefined/>" when that fails.
  std::string ConvertToXMLString() const;

  // Whether the record can be copied: it isn't null, and none of its texts is. Only `requestID` may
  // be null.
  static bool IsValidMessageStruct(const MessageStruct* record);

 private:
  mutable MessageStruct record{};
};

}  // namespace velto::ProductsPanel
