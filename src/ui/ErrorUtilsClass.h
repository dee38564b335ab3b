#pragma once

#include <string>

#include "clients/ErrorParameters.h"

namespace YELMUtils {
struct XmlElement;
}

namespace velto::ProductsPanel {

class BaseErrorVo;

// Describes errors in the documents for the user interface. `ProductErrorVo` reads them back.
class ErrorUtilsClass {
 public:
  // Appends everything about the error to the element.
  static void AddErrorVoRelatedXmlNodes(const YELMUtils::XmlElement& root,
                                        const BaseErrorVo* error);
  // Shows an error that concerns the whole panel.
  static void showGlobalError(const BaseErrorVo* error);
  // Shows an error that concerns the whole panel, and of which only the code is known.
  static void showGlobalError(const std::string& code);

  static std::string getStringForTextType(descriptionParameter::textType type);
  static std::string getStringForLinkType(linkParameter::LinkType type);
};

}  // namespace velto::ProductsPanel
