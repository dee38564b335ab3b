#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// One value of a property list: a text, an array, a dictionary, or something else that nobody here
// reads (numbers, dates, data).
struct PropertyListValue {
  enum class Kind { Text, Array, Dictionary, Other };

  Kind kind = Kind::Other;
  std::string text;
  std::vector<PropertyListValue> items;
  std::map<std::string, PropertyListValue> entries;

  // The entry's value, or null when this is no dictionary or lacks the key.
  const PropertyListValue* find(const std::string& key) const;
  // The entry's text, or null when it is missing or no text.
  const std::string* findText(const std::string& key) const;
};

// Reads the XML form; false for anything else.
bool parsePropertyList(std::string_view bytes, PropertyListValue& list);

}  // namespace platform
