#pragma once

#include <map>
#include <string>

namespace velto::ProductsPanel {

// Arguments for the installer engine, by name.
class DEArguments {
 public:
  // A later value takes the place of an earlier one.
  void addArgument(const std::string& name, const std::string& value);
  // Empty when there is no such argument.
  std::string getArgumentValue(const std::string& name) const;
  // A document with one "name=value" for each argument, in double quotes when `quote` is set.
  std::string getArgumentsXML(bool quote) const;

 private:
  std::map<std::string, std::string> arguments;
};

}  // namespace velto::ProductsPanel
