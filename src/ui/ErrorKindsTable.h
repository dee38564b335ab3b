#pragma once

#include <algorithm>
#include <iterator>
#include <string>

#include "ui/BaseErrorVo.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

// What the tables of `ErrorKinds*.cpp` are made of. All texts are localisation ids.

struct ErrorLink {
  const char* text = nullptr;  // null for no link
  const char* target = nullptr;
  linkParameter::LinkType type = linkParameter::URL;
};

// For a client that must be installed anew.
inline constexpr ErrorLink kClientDownload{"InstallErrors/downloadNow", "Common/ruvDownloadLink"};

struct ErrorText {
  const char* description;
  const char* category = BaseErrorVo::errFatalWithRetryCategory;
  ErrorLink link = {};
  // The query of the value that the description has a placeholder for.
  const char* parameter = nullptr;
};

inline void setText(BaseErrorVo& error, const ErrorText& text, YELMUtils::XMLParser& output) {
  error.errDesc = text.description;
  error.errCategory = text.category;
  if (text.link.text != nullptr) {
    error.errorLink = {text.link.text, text.link.target, text.link.type};
  }
  if (text.parameter != nullptr) {
    descriptionParameter value;
    output.stringValueForXQuery(text.parameter, value.text);
    error.errDescParameters.push_back(value);
  }
}

// The row of that cause. The last row stands for all causes that have none.
template <typename Rows, typename Cause>
const auto& findError(const Rows& rows, const Cause& cause) {
  return *std::find_if(std::begin(rows), std::prev(std::end(rows)),
                       [&](const auto& row) { return row.cause == cause; });
}

inline std::string codeSuffix(const std::string& code) {
  return "(" + code + ")";
}

}  // namespace velto::ProductsPanel
