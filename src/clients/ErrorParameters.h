#pragma once

#include <string>
#include <utility>

namespace velto::ProductsPanel {

// A text of an error, or a value for a placeholder in that text. It is shown as it is, or is a
// localisation key.
struct descriptionParameter {
  enum textType {
    TEXT = 0,
    ZSTR = 1,  // `text` is a localisation key
  };

  descriptionParameter() = default;
  descriptionParameter(std::string text, textType type) : type(type), text(std::move(text)) {}

  textType type = TEXT;
  std::string text;
};

// One more line of text, which stands below the main description of an error, such as the name of a
// process.
struct ErrorDescription {
  descriptionParameter valueParameter;
  descriptionParameter prefixParameter;  // what the line begins with, such as a hyphen
};

// A link in an error or a dialog. When the user clicks it, a web page or a file opens.
struct linkParameter {
  enum LinkType { FILE_PATH = 0, URL = 1 };

  linkParameter() = default;
  linkParameter(std::string text, std::string target, LinkType linkType)
      : linkType(linkType), text(std::move(text)), target(std::move(target)) {}

  LinkType linkType = URL;
  // What the user clicks. In a `BaseErrorVo` this is a localisation key, and everywhere else the
  // text itself.
  std::string text;
  std::string textTypeName;  // meant to say whether `text` is a localisation key; has no effect
  std::string target;
};

// What the button "Learn More" of an error opens: a dialog about the error, or the page
// `learnMoreURL`.
enum class LearnMore { ERROR_DIALOG = 0, WEB_PAGE = 1 };

}  // namespace velto::ProductsPanel
