#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

// The documents in messages to the container. Each kind has a plain class. An object begins with
// its defaults, is filled member by member, and is written with toXmlString(). One that is read
// from a text keeps the defaults when the text isn't XML. No function reports a failure.

// The component of the client that is told what the user does. `ContainerClient` enters the panel
// here.
struct ActionReceiverClientInfo {
  std::string id;
  std::string version;
  std::string instanceId;
};

// --- What the sources of these classes share ---

// The texts for the values of an enumeration. The first entry also counts for any other value or
// text.
template <typename Value>
using ValueTexts = std::initializer_list<std::pair<Value, const char*>>;

// Returns the value for the text. For an unknown text, the first one in the table.
template <typename Value>
Value valueOf(const std::string& text, const ValueTexts<Value>& texts) {
  for (const auto& [value, known] : texts) {
    if (text == known) return value;
  }
  return texts.begin()->first;
}

// Returns the text for the value. For an unknown value, the first one in the table.
template <typename Value>
std::string textOf(Value value, const ValueTexts<Value>& texts) {
  for (const auto& [known, text] : texts) {
    if (value == known) return text;
  }
  return texts.begin()->second;
}

// An element of a document, and what it holds: a member of an object, or further elements.
struct PayloadField {
  PayloadField(const std::string& element, std::string& text);
  PayloadField(const std::string& element, bool& flag);
  PayloadField(const std::string& element, int& number);
  template <typename Value>
  PayloadField(const std::string& element, Value& value, const ValueTexts<Value>& texts)
      : element(element),
        get([&value, &texts] { return textOf(value, texts); }),
        set([&value, &texts](const std::string& text) { value = valueOf(text, texts); }) {}
  PayloadField(const std::string& element, std::vector<PayloadField> parts);
  PayloadField(const std::string& element, ActionReceiverClientInfo& receiver);

  std::string element;
  std::function<std::string()> get;
  std::function<void(const std::string&)> set;
  std::vector<PayloadField> parts;
};

// The elements of one object's document, in their order.
using PayloadFields = std::vector<PayloadField>;

// Writes a document with this root element from the members behind the fields.
std::string writePayload(const std::string& root, const PayloadFields& fields);
// Reads a document with this root element into the members behind the fields. A missing element is
// read like an empty one. Does nothing when the text isn't XML.
void readPayload(const std::string& xml, const std::string& root, const PayloadFields& fields);
// Reads a document with this root element into the members behind the fields. A missing element is
// read like an empty one.
void readPayload(YELMUtils::XMLParser& document, const std::string& root,
                 const PayloadFields& fields);

}  // namespace velto::ProductsPanel
