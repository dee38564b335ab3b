#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace velto::ProductsPanel {

// The panel's fixed texts in the user's language: one member for each row of UIStringTable.def.
// The manager fills its record while the plug-in starts. After that it is only read, so that the
// threads share it without a lock.
struct AppsPanelUIStrings {
  // Every key of the panel begins with it.
  static constexpr char KEY_PREFIX[] = "$$$/VORQ/AppsPanel/";

#define UI_STRING(member, request, element, literal) std::string member;
#include "localisation/UIStringTable.def"

  // The English text of a key, with or without the prefix. The key itself when it has none here.
  static std::string_view englishText(std::string_view key);
  // The literals that the localisation service is asked for in one request.
  static std::vector<std::string> batchedLiterals();
  // Sets every member to what `localize` answers for its literal.
  void fill(const std::function<std::string(const std::string& literal)>& localize);
  // The payload of "INIT", which tells the user interface its texts.
  std::string initPayload() const;
};

}  // namespace velto::ProductsPanel
