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

// Says who is told when the user clicks in an alert, a bar or a notification of the container. That
// is the panel: `ContainerClient` fills this in.
struct ActionReceiverClientInfo {
  std::string id;
  std::string version;
  std::string instanceId;
};

// --- What the sources of these classes share ---

// A table with the text for each value of an enumeration, as the container's documents have it. The
// first entry is also taken for a value or a text that isn't in the table.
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

// Connects an element of an XML document with a member of an object, so that one list of fields
// serves to write the document and to read it. The object has to live longer than the field. An
// element that only contains other elements has no member: `parts` lists the fields inside it.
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
  std::function<std::string()> get;             // returns the member's value as the element's text
  std::function<void(const std::string&)> set;  // sets the member from the element's text
  std::vector<PayloadField> parts;              // further elements inside this one
};

// A table that joins the elements of an XML document with the members of an object. writePayload()
// writes the members' values as elements, in the order of the table. readPayload() reads the
// elements into the members.
using PayloadFields = std::vector<PayloadField>;

// Returns an XML text with the root element `root`, such as "Dock". Each field in `fields` names an
// element and refers to a member of some object: the element gets the member's value.
std::string writePayload(const std::string& root, const PayloadFields& fields);
// Reads an XML text with the root element `root`. Each field in `fields` connects an element with a
// member of some object: sets these members to the values of their elements. A member whose element
// is missing becomes empty, false or 0; an enumeration gets the first value of its table. Changes
// nothing when the text isn't XML.
void readPayload(const std::string& xml, const std::string& root, const PayloadFields& fields);
// Reads an XML document with the root element `root`. Each field in `fields` connects an element
// with a member of some object: sets these members to the values of their elements. A member whose
// element is missing becomes empty, false or 0; an enumeration gets the first value of its table.
void readPayload(YELMUtils::XMLParser& document, const std::string& root,
                 const PayloadFields& fields);

}  // namespace velto::ProductsPanel
