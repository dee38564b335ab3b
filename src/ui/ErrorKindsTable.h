#pragma once

#include <algorithm>
#include <iterator>
#include <string>

#include "ui/BaseErrorVo.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

// The parts of the tables in `ErrorKinds*.cpp`. All texts are localisation keys.

// A link below an error's description.
struct ErrorLink {
  // The localisation key of the link's text. Null when there is no link.
  const char* text = nullptr;
  // Where the link leads: the localisation key of a web address, or the path of a file.
  const char* target = nullptr;
  linkParameter::LinkType type = linkParameter::URL;
};

// The link to the client's download, for errors after which the client has to be installed again.
inline constexpr ErrorLink kClientDownload{"InstallErrors/downloadNow", "Common/ruvDownloadLink"};

// What the user is told about one cause of an error, and whether he can try again.
struct ErrorText {
  const char* description;
  const char* category = BaseErrorVo::errFatalWithRetryCategory;
  ErrorLink link = {};
  // An XPath query, such as "//driveName", that finds the value for the placeholder in
  // `description`. It searches the document that reports the error. Null when there is no
  // placeholder.
  const char* parameter = nullptr;
};

// Sets the error's description and category to those in `text`, and also its link if `text` has
// one. If the description has a placeholder, appends the value for it to `errDescParameters`. The
// value comes from `output`, the document that reports the error.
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

// Returns the entry of an error table that describes this cause. When there is none, returns the
// table's last entry.
template <typename Rows, typename Cause>
const auto& findError(const Rows& rows, const Cause& cause) {
  return *std::find_if(std::begin(rows), std::prev(std::end(rows)),
                       [&](const auto& row) { return row.cause == cause; });
}

// Returns the code in parentheses, such as "(205)": the value for an error's `errorDescSuffix`. An
// empty code gives "()".
inline std::string codeSuffix(const std::string& code) {
  return "(" + code + ")";
}

}  // namespace velto::ProductsPanel
