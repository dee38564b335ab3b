#pragma once

#include <string>
#include <utility>

namespace velto::ProductsPanel {

// A text in the description of an error, or a value for one of the text's placeholders.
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

// A further line below the description of an error.
struct ErrorDescription {
  descriptionParameter valueParameter;
  descriptionParameter prefixParameter;  // shown before `valueParameter`
};

// A link in an error or a dialog.
struct linkParameter {
  enum LinkType { FILE_PATH = 0, URL = 1 };

  linkParameter() = default;
  linkParameter(std::string text, std::string target, LinkType linkType)
      : linkType(linkType), text(std::move(text)), target(std::move(target)) {}

  LinkType linkType = URL;
  std::string text;          // what the user clicks: a localisation key, or the text itself
  std::string textTypeName;  // "text" when `text` is no localisation key
  std::string target;
};

// What the button "Learn More" of an error opens: a dialog about the error, or the page
// `learnMoreURL`.
enum class LearnMore { ERROR_DIALOG = 0, WEB_PAGE = 1 };

}  // namespace velto::ProductsPanel
