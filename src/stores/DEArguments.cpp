#include "stores/DEArguments.h"

#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

void DEArguments::addArgument(const std::string& name, const std::string& value) {
  arguments[name] = value;
}

std::string DEArguments::getArgumentValue(const std::string& name) const {
  const auto argument = arguments.find(name);
  return argument == arguments.end() ? "" : argument->second;
}

std::string DEArguments::getArgumentsXML(bool quote) const {
  YELMUtils::XmlBuilder document("<deployArgs/>");
  const std::string mark = quote ? "\"" : "";
  for (const auto& [name, value] : arguments) {
    document.add("arg", mark + name + "=" + value + mark);
  }
  return document.text();
}

}  // namespace velto::ProductsPanel
