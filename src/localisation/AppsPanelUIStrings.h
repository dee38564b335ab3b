#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace velto::ProductsPanel {

// The panel's fixed texts in the user's language: one member for each entry of UIStringTable.def.
// The manager fills them in while the plug-in starts. After that they are only read, so threads
// share them without a lock.
struct AppsPanelUIStrings {
  // What all keys of the panel's texts begin with.
  static constexpr char KEY_PREFIX[] = "$$$/VORQ/AppsPanel/";

#define UI_STRING(member, request, element, literal) std::string member;
#include "localisation/UIStringTable.def"

  // Returns the English text for a key, with or without KEY_PREFIX. Returns the key itself when the
  // table doesn't have it.
  static std::string_view englishText(std::string_view key);
  // Returns the texts that the localisation service is asked for in one request, each as
  // "key=English text".
  static std::vector<std::string> batchedLiterals();
  // Sets every member to what `localize` returns for its "key=English text".
  void fill(const std::function<std::string(const std::string& literal)>& localize);
  // Returns the data of the message "INIT", as XML: the texts that the user interface needs. These
  // are the ones with an element name in UIStringTable.def.
  std::string initPayload() const;
};

}  // namespace velto::ProductsPanel
