#include "clients/ContainerPayload.h"

#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

using YELMUtils::XMLParser;

PayloadField::PayloadField(const std::string& element, std::string& text)
    : element(element),
      get([&text] { return text; }),
      set([&text](const std::string& newText) { text = newText; }) {}

PayloadField::PayloadField(const std::string& element, bool& flag)
    : element(element),
      get([&flag] { return flag ? "true" : "false"; }),
      set([&flag](const std::string& text) { flag = text == "true"; }) {}

PayloadField::PayloadField(const std::string& element, int& number)
    : element(element),
      get([&number] { return StringUtils::IntToNativeString(number); }),
      set([&number](const std::string& text) { number = StringUtils::NativeStringToInt(text); }) {}

PayloadField::PayloadField(const std::string& element, ActionReceiverClientInfo& receiver)
    : PayloadField(element, {{"id", receiver.id},
                             {"version", receiver.version},
                             {"instanceId", receiver.instanceId}}) {}

PayloadField::PayloadField(const std::string& element, PayloadFields parts)
    : element(element), get([] { return std::string(); }), parts(std::move(parts)) {}

namespace {

void write(const YELMUtils::XmlElement& parent, const PayloadFields& fields) {
  for (const PayloadField& field : fields) {
    write(parent.add(field.element, field.get()), field.parts);
  }
}

// A missing element is read like an empty one. An element with parts may stand anywhere in the
// document.
void read(XMLParser& document, const std::string& path, const PayloadFields& fields) {
  for (const PayloadField& field : fields) {
    if (!field.parts.empty()) {
      read(document, "//" + field.element + "/", field.parts);
      continue;
    }
    std::string text;
    document.stringValueForXQuery(path + field.element, text);
    field.set(text);
  }
}

}  // namespace

std::string writePayload(const std::string& root, const PayloadFields& fields) {
  YELMUtils::XmlBuilder payload("<" + root + "/>");
  write(payload.root(), fields);
  return payload.text();
}

void readPayload(XMLParser& document, const std::string& root, const PayloadFields& fields) {
  if (document.isInitialized()) read(document, "/" + root + "/", fields);
}

void readPayload(const std::string& xml, const std::string& root, const PayloadFields& fields) {
  XMLParser document;
  document.initWithXMLString(xml);
  readPayload(document, root, fields);
}

}  // namespace velto::ProductsPanel
