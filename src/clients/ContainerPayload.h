#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

// The parameters of the container's operations: one plain class for each kind of document. It
// starts with its defaults, is filled field by field, and is written with toXmlString(). One that
// is read back from a text keeps the defaults when the text isn't XML. Nothing reports a failure.

// Which component is told what the user did. The container client fills in this applet.
struct ActionReceiverClientInfo {
  std::string id;
  std::string version;
  std::string instanceId;
};

// --- What the sources of these classes share ---

// The texts of an enumeration's values. The first one also stands for every other value and text.
template <typename Value>
using ValueTexts = std::initializer_list<std::pair<Value, const char*>>;

template <typename Value>
Value valueOf(const std::string& text, const ValueTexts<Value>& texts) {
  for (const auto& [value, known] : texts) {
    if (text == known) return value;
  }
  return texts.begin()->first;
}

template <typename Value>
std::string textOf(Value value, const ValueTexts<Value>& texts) {
  for (const auto& [known, text] : texts) {
    if (value == known) return text;
  }
  return texts.begin()->second;
}

// An element of a document and what it holds: a field of an object, or further elements.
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

// The fields of one object, in the order of their elements.
using PayloadFields = std::vector<PayloadField>;

std::string writePayload(const std::string& root, const PayloadFields& fields);
void readPayload(const std::string& xml, const std::string& root, const PayloadFields& fields);
void readPayload(YELMUtils::XMLParser& document, const std::string& root,
                 const PayloadFields& fields);

}  // namespace velto::ProductsPanel
