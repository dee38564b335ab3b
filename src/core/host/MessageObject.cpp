/*
 * Converts a message between three forms: the strings of a `MessageObject`, the host's C record
 * and an XML text. Two tables pair the name of each member with its place in the object and in the
 * record, and the conversions loop over them or over parts of them. Records of version 1 are
 * shorter, so whatever reads a record goes through the parts without the later members first, and
 * touches the rest only after checking the version.
 */
#include "core/host/MessageObject.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <exception>
#include <span>

#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"

// Hosts are compiled with this layout, so it must not change.
static_assert(sizeof(MessageStruct) == 104);
// With pointers of 8 bytes, the version and its padding take 8, the nine texts reach up to 80, and
// the three flags fill bytes 80 to 82. Padding then puts `requestID` at 88.
static_assert(offsetof(MessageStruct, requestID) == 88);
static_assert(offsetof(MessageStruct, isMsgExternal) == 96);

namespace velto::ProductsPanel {

namespace {

// Ties one text to its XML element name, its string in the object and its pointer in the record.
struct TextField {
  const char* name;
  std::string MessageFields::*text;
  const char* MessageStruct::*pointer;
};

struct FlagField {
  const char* name;
  bool MessageFields::*flag;
  std::uint8_t MessageStruct::*byte;
};

// The texts in the order in which ConvertToXMLString() writes them. The flags come before
// `xmlData`. The first one, `requestID`, is missing in records of version 1.
constexpr TextField kTexts[] = {
    {"requestID", &MessageFields::requestID, &MessageStruct::requestID},
    {"targetType", &MessageFields::targetType, &MessageStruct::targetType},
    {"targetID", &MessageFields::targetID, &MessageStruct::targetID},
    {"targetVersion", &MessageFields::targetVersion, &MessageStruct::targetVersion},
    {"targetInstanceID", &MessageFields::targetInstanceID, &MessageStruct::targetInstanceID},
    {"sourceID", &MessageFields::sourceID, &MessageStruct::sourceID},
    {"sourceVersion", &MessageFields::sourceVersion, &MessageStruct::sourceVersion},
    {"sourceInstanceID", &MessageFields::sourceInstanceID, &MessageStruct::sourceInstanceID},
    {"message", &MessageFields::message, &MessageStruct::message},
    {"xmlData", &MessageFields::xmlData, &MessageStruct::xmlData},
};
// Drops the first entry, so `requestID` has to stay first in the table.
constexpr std::span kTextsOfVersion1 = std::span(kTexts).subspan<1>();
// Drops the last entry, so `xmlData` has to stay last. It is handled apart, since it may hold
// markup.
constexpr std::span kTextsBeforePayload = std::span(kTexts).first<std::size(kTexts) - 1>();

constexpr FlagField kFlags[] = {
    {"isAsync", &MessageFields::isAsync, &MessageStruct::isAsync},
    {"enableLog", &MessageFields::enableLog, &MessageStruct::enableLog},
    {"mainThread", &MessageFields::mainThread, &MessageStruct::mainThread},
    {"isMsgExternal", &MessageFields::isMsgExternal, &MessageStruct::isMsgExternal},
};
// Drops the last entry, so `isMsgExternal` has to stay last in the table.
constexpr std::span kFlagsOfVersion1 = std::span(kFlags).first<std::size(kFlags) - 1>();

std::string queryFor(const char* name) {
  return std::string("//command/") + name;
}

}  // namespace

MessageObject::MessageObject(const MessageStruct& source) {
  // A null pointer must not get here, since a std::string can't be assigned from null.
  // IsValidMessageStruct() rules that out for these texts.
  for (const TextField& field : kTextsOfVersion1) this->*field.text = source.*field.pointer;
  for (const FlagField& field : kFlagsOfVersion1) this->*field.flag = source.*field.byte != 0;
  // A record of version 1 ends here.
  if (source.version < 2) return;
  // This text alone may be null, as IsValidMessageStruct() doesn't check it. The member then stays
  // empty.
  if (source.requestID != nullptr) requestID = source.requestID;
  isMsgExternal = source.isMsgExternal != 0;
}

MessageObject::MessageObject(const std::string& commandXml) {
  YELMUtils::XMLParser document;
  // Without a readable document the object keeps its defaults, such as "Invalid" for `targetType`.
  if (commandXml.empty() || !document.initWithXMLString(commandXml)) return;
  for (const TextField& field : kTextsBeforePayload) {
    document.stringValueForXQuery(queryFor(field.name), this->*field.text);
  }
  for (const FlagField& field : kFlagsOfVersion1) {
    std::string value;
    document.stringValueForXQuery(queryFor(field.name), value);
    // Any other value leaves the default, so `enableLog` stays true unless the text says "false".
    if (value == "true" || value == "false") this->*field.flag = value == "true";
  }
  if (void* element = document.getNodeForXQuery(queryFor("xmlData"))) {
    document.getNodeFirstChildString(element, xmlData);
  }
}

const MessageStruct* MessageObject::convertToMessageStruct() const {
  // The record is filled completely, so it is marked as version 2 even if the message was copied
  // from a record of version 1.
  record.version = 2;
  // The pointers lead into this object's own strings, so nothing is copied, and an unset text
  // becomes an empty one, not null.
  for (const TextField& field : kTexts) record.*field.pointer = (this->*field.text).c_str();
  for (const FlagField& field : kFlags) record.*field.byte = this->*field.flag;
  return &record;
}

std::string MessageObject::ConvertToXMLString() const {
  try {
    YELMUtils::XmlBuilder command("<command/>");
    for (const TextField& field : kTextsBeforePayload) command.add(field.name, this->*field.text);
    for (const FlagField& field : kFlags) {
      command.add(field.name, this->*field.flag ? "true" : "false");
    }
    // Data that is an XML document is added as markup, any other as text.
    const YELMUtils::XmlElement payload = command.addGroup("xmlData");
    if (!xmlData.empty() && !payload.addDocument(xmlData)) {
      command.document().setValueForXQuery("/command/xmlData", xmlData);
    }
    // An empty result counts as a failure and ends in the same fallback as an exception.
    const std::string text = command.text();
    if (!text.empty()) return text;
  } catch (const std::exception&) {
    // There isn't enough memory for the text.
  }
  return "<undefined/>";
}

bool MessageObject::IsValidMessageStruct(const MessageStruct* record) {
  // `requestID` is left out because a record of version 1 ends before it, and reading it there
  // would go past the record's end.
  return record != nullptr && std::ranges::all_of(kTextsOfVersion1, [&](const TextField& field) {
           return record->*field.pointer != nullptr;
         });
}

}  // namespace velto::ProductsPanel
