#include "host/panelhost/ErrorText.h"

#include <ranges>
#include <vector>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"
#include "yelmutils/XmlNode.h"

namespace {

using YELMUtils::XmlNode;

// Returns the parameter's text. If that is the name of a text, looks it up as the user interface
// does.
std::string resolve(host::Desktop& desktop, XmlNode parameter) {
  const std::string text = parameter.text();
  if (parameter.attribute("type") != "zstr" || text.empty()) return text;
  YELMUtils::XmlBuilder question("<localize/>");
  question.addList("localizeData", "data", {text});
  const std::string answer = desktop.answer(
      {.name = "LocalizeData", .data = question.text(), .receiver = "LocManager_CoreExt"});
  return host::textAt(answer, "/localizedData/data");
}

std::string textOf(host::Desktop& desktop, XmlNode error, const std::string& name) {
  std::string text = resolve(desktop, error.child(name));
  int index = 0;
  for (const XmlNode parameter : error.items(name + "Parameters", "parameter")) {
    StringUtils::FillPlaceholder(text, index++, resolve(desktop, parameter));
  }
  return text;
}

// Returns the document's error for this context. Empty when it has none.
std::string errorIn(host::Desktop& desktop, const std::string& text, const std::string& context) {
  YELMUtils::XMLParser document;
  if (!document.initWithXMLString(text)) return "";
  for (const XmlNode object : XmlNode(document).descendants("object")) {
    if (!object.child("errType") || object.child("context").text() != context) continue;
    std::vector<std::string> parts = {textOf(desktop, object, "errTitle"),
                                      textOf(desktop, object, "errDesc")};
    std::erase(parts, "");
    return StringUtils::CombineStrings(parts, ": ");
  }
  return "";
}

}  // namespace

std::string productError(host::Desktop& desktop, const std::string& context) {
  for (const host::Message& message : desktop.received() | std::views::reverse) {
    const std::string text = errorIn(desktop, message.data, context);
    if (!text.empty()) return text;
  }
  return "";
}

std::string panelError(host::Desktop& desktop) {
  return errorIn(desktop, desktop.state.globalError.get(), "");
}
