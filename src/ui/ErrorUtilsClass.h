#pragma once

#include <string>

#include "clients/ErrorParameters.h"

namespace YELMUtils {
struct XmlElement;
}

namespace velto::ProductsPanel {

class BaseErrorVo;

// Writes errors for the user interface. `ProductErrorVo` reads them back.
class ErrorUtilsClass {
 public:
  // Appends the error's description to the root element.
  static void AddErrorVoRelatedXmlNodes(const YELMUtils::XmlElement& root,
                                        const BaseErrorVo* error);
  // Shows the error for the panel as a whole.
  static void showGlobalError(const BaseErrorVo* error);
  // The same for a failure of which only its code is known.
  static void showGlobalError(const std::string& code);

  static std::string getStringForTextType(descriptionParameter::textType type);
  static std::string getStringForLinkType(linkParameter::LinkType type);
};

}  // namespace velto::ProductsPanel
