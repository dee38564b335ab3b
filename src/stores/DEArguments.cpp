#include "stores/DEArguments.h"

#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

void DEArguments::addArgument(const std::string& name, const std::string& value) {
  arguments[name] = value;
}

std::string DEArguments::getArgumentValue(const std::string& name) const {
  const auto argument = arguments.find(name);
  return argument == arguments.end() ? "" : argument->second;
}

std::string DEArguments::getArgumentsXML(bool quote) const {
  YELMUtils::XMLParser document;
  void* root = nullptr;
  document.initWithXMLString("<deployArgs/>");
  document.getRootNode(root);
  const std::string mark = quote ? "\"" : "";
  for (const auto& [name, value] : arguments) {
    document.addChildToNode("arg", mark + name + "=" + value + mark, root);
  }
  std::string text;
  document.getXMLString(text);
  return text;
}

}  // namespace velto::ProductsPanel
