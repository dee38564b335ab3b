#pragma once

#include <string>

#include "clients/ErrorParameters.h"

namespace YELMUtils {
struct XmlElement;
}

namespace velto::ProductsPanel {

class BaseErrorVo;

// Writes errors into the XML documents from which the user interface draws them. `ProductErrorVo`
// reads such a document back.
class ErrorUtilsClass {
 public:
  // Adds XML elements that describe the error to `root`: its texts, its code and its link, but not
  // the address of the customer support. `error` must not be null.
  static void AddErrorVoRelatedXmlNodes(const YELMUtils::XmlElement& root,
                                        const BaseErrorVo* error);
  // Shows an error that concerns the whole panel and not a single row. Doesn't stop the run, and
  // doesn't keep `error`, which must not be null.
  static void showGlobalError(const BaseErrorVo* error);
  // Shows an error that concerns the whole panel and not a single row. The user interface gets only
  // the code, such as "205", and no texts.
  static void showGlobalError(const std::string& code);

  // Returns what the user interface calls this type of text: "zstr" for a localisation key, and
  // "text" for a text that is shown as it is.
  static std::string getStringForTextType(descriptionParameter::textType type);
  // Returns what the user interface calls this type of link: "file" or "URL".
  static std::string getStringForLinkType(linkParameter::LinkType type);
};

}  // namespace velto::ProductsPanel
