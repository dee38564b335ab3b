#pragma once

#include <map>
#include <string>
#include <vector>

#include "clients/ErrorParameters.h"

namespace YELMUtils {
class XMLParser;
}

namespace velto::ProductsPanel {

class LocalizationManager;

// The error description of a row, read back from its document as texts that can be shown. The
// manager makes one for the error dialog and for the row's links.
class ProductErrorVo {
 public:
  // Borrowed. Without one, keys read as empty texts.
  explicit ProductErrorVo(LocalizationManager* localizationManager);

  // False for a text that is no XML, which leaves the object alone.
  bool initWithErrorString(const std::string& text);
  bool initWithXMLParser(YELMUtils::XMLParser& document);

  std::string getResolvedString(const descriptionParameter& parameter) const;
  // The resolved base with "{0}", "{1}", … filled from the parameters.
  std::string replaceParamsInZstr(const descriptionParameter& base,
                                  const std::vector<descriptionParameter>& parameters) const;
  // Empty when there is none of that name.
  std::string GetErrorData(const std::string& name) const;
  bool setLocalizationManager(LocalizationManager* manager);

  bool isModal = false;
  bool isRecoverable = false;
  bool showScrim = false;
  bool showCustomerSupportLink = false;
  std::string title;
  // This one and `inlineButtonZstrID` stay keys.
  std::string subTitleZstrID;
  std::string description;
  std::map<std::string, std::string> errorData;
  std::vector<std::string> descriptionList;
  std::string context;
  std::string inlineButtonZstrID;
  std::string primaryButtonText;
  std::string secondaryButtonText;
  std::string tertiaryButtonText;
  linkParameter link;
  LearnMore learnMoreMode = LearnMore::ERROR_DIALOG;
  std::string learnMoreURL;
  std::string customerSupportLink;  // the address
  LocalizationManager* localizationManager;
};

}  // namespace velto::ProductsPanel
