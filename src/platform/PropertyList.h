#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// A value in a property list, the format of files such as an application's "Info.plist". Only
// texts, arrays and dictionaries are read: a number, a date or data becomes `Other`, without its
// content.
struct PropertyListValue {
  enum class Kind { Text, Array, Dictionary, Other };

  Kind kind = Kind::Other;
  std::string text;                                  // the value, when it is a text
  std::vector<PropertyListValue> items;              // the elements, when it is an array
  std::map<std::string, PropertyListValue> entries;  // the values, when it is a dictionary

  // Returns the value that this dictionary has for the key. Null when it has none, or when this is
  // no dictionary.
  const PropertyListValue* find(const std::string& key) const;
  // Returns the text that this dictionary has for the key. Null when it has none, or when the value
  // is no text.
  const std::string* findText(const std::string& key) const;
};

// Reads a property list in its XML form into `list`, and returns true. For anything else returns
// false, and leaves `list` as it is.
bool parsePropertyList(std::string_view bytes, PropertyListValue& list);

}  // namespace platform
