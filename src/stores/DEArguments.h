#pragma once

#include <map>
#include <string>

namespace velto::ProductsPanel {

// Arguments for the installer that the interface layer starts (the deployment engine, "DE"), by
// their names.
class DEArguments {
 public:
  // Adds an argument. It replaces one with the same name. The panel doesn't call this.
  void addArgument(const std::string& name, const std::string& value);
  // Returns the argument's value, or an empty text when there is no such argument. The panel
  // doesn't call this.
  std::string getArgumentValue(const std::string& name) const;
  // Returns an XML document with an element for each argument, whose text is "name=value". With
  // `quote`, that text stands between double quotes.
  std::string getArgumentsXML(bool quote) const;

 private:
  std::map<std::string, std::string> arguments;
};

}  // namespace velto::ProductsPanel
