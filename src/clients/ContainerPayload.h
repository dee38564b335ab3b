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

// The component of the client that is told what the user does with an alert, a bar or a
// notification. `ContainerClient` enters the panel here.
struct ActionReceiverClientInfo {
  std::string id;
  std::string version;
  std::string instanceId;
};

// --- What the sources of these classes share ---

// The text for each value of an enumeration. The first entry is also taken for a value or a text
// that isn't in the table.
template <typename Value>
using ValueTexts = std::initializer_list<std::pair<Value, const char*>>;

// Returns the value for the text. An unknown text gives the value of the table's first entry.
template <typename Value>
Value valueOf(const std::string& text, const ValueTexts<Value>& texts) {
  for (const auto& [value, known] : texts) {
    if (text == known) return value;
  }
  return texts.begin()->first;
}

// Returns the text for the value. An unknown value gives the text of the table's first entry.
template <typename Value>
std::string textOf(Value value, const ValueTexts<Value>& texts) {
  for (const auto& [known, text] : texts) {
    if (value == known) return text;
  }
  return texts.begin()->second;
}

// An element of a document, with what it holds: a member of an object, or further elements. The
// member is borrowed.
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
  std::function<std::string()> get;             // returns the member's value as a text
  std::function<void(const std::string&)> set;  // reads the member's value from a text
  std::vector<PayloadField> parts;              // further elements inside this one
};

// The elements of an object's document, in their order.
using PayloadFields = std::vector<PayloadField>;

// Returns a document with this root element, such as "Dock", and the values of the fields.
std::string writePayload(const std::string& root, const PayloadFields& fields);
// Sets the fields to what the document says. `root` is the name of its root element. A field whose
// element is missing is read as empty. Changes nothing when the text isn't XML.
void readPayload(const std::string& xml, const std::string& root, const PayloadFields& fields);
// Sets the fields to what the document says. `root` is the name of its root element. A field whose
// element is missing is read as empty.
void readPayload(YELMUtils::XMLParser& document, const std::string& root,
                 const PayloadFields& fields);

}  // namespace velto::ProductsPanel
