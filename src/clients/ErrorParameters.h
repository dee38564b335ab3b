#pragma once

#include <string>
#include <utility>

namespace velto::ProductsPanel {

// A text of an error description, or what stands for a placeholder in one.
struct descriptionParameter {
  enum textType {
    TEXT = 0,
    ZSTR = 1,  // a localisation id
  };

  descriptionParameter() = default;
  descriptionParameter(std::string text, textType type) : type(type), text(std::move(text)) {}

  textType type = TEXT;
  std::string text;
};

// One further line under a description.
struct ErrorDescription {
  descriptionParameter valueParameter;
  descriptionParameter prefixParameter;  // shown before the value
};

struct linkParameter {
  enum LinkType { FILE_PATH = 0, URL = 1 };

  linkParameter() = default;
  linkParameter(std::string text, std::string target, LinkType linkType)
      : linkType(linkType), text(std::move(text)), target(std::move(target)) {}

  LinkType linkType = URL;
  std::string text;          // a localisation id
  std::string textTypeName;  // "text" when `text` is already localised
  std::string target;
};

// What the button of a row with an error opens; the page is that of its `learnMoreURL`.
enum class LearnMore { ERROR_DIALOG = 0, WEB_PAGE = 1 };

}  // namespace velto::ProductsPanel
