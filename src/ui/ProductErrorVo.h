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

// An error with its texts in the user's language, for an alert of the container. Usually it is read
// from the XML document that describes a row's error to the user interface.
class ProductErrorVo {
 public:
  // Takes the manager that looks up the error's texts, and borrows it. With null, texts that have
  // to be looked up stay empty.
  explicit ProductErrorVo(LocalizationManager* localizationManager);

  // Reads the error from the XML document of a row or a dialog, and looks up its texts. Returns
  // false, and changes nothing, when `text` isn't XML.
  bool initWithErrorString(const std::string& text);
  // Reads the error from the XML document of a row or a dialog. Always returns true.
  bool initWithXMLParser(YELMUtils::XMLParser& document);

  // Returns the parameter's text. If that is a localisation key, returns the text for it in the
  // user's language. When the client has no such text, returns the English one, or else the key. A
  // key gives an empty text when `localizationManager` is null.
  std::string getResolvedString(const descriptionParameter& parameter) const;
  // Returns the text of `base`, in which the texts of the parameters have replaced "{0}", "{1}" and
  // so on.
  std::string replaceParamsInZstr(const descriptionParameter& base,
                                  const std::vector<descriptionParameter>& parameters) const;
  // Returns the value with this name in `errorData`. Empty when there is none.
  std::string GetErrorData(const std::string& name) const;
  // Sets the manager that looks up the error's texts. It is borrowed. Always returns true. The
  // panel doesn't call this.
  bool setLocalizationManager(LocalizationManager* manager);

  bool isModal = false;
  bool isRecoverable = false;
  bool showScrim = false;
  bool showCustomerSupportLink = false;
  std::string title;
  // What this is depends on `isModal`:
  //
  // - false, as for a row's error: the localisation key of the alert's heading, or empty for the
  //   usual heading
  // - true: the text below the alert's heading, in the user's language
  std::string subTitleZstrID;
  std::string description;
  // Further values about the error, by their names. The panel only looks at "nonTransparent", which
  // decides the kind of a modal alert: one with a title if the value is "true", and one without a
  // title otherwise.
  std::map<std::string, std::string> errorData;
  // Lines below the description, such as the names of processes.
  std::vector<std::string> descriptionList;
  // The name of the row that shows the error, such as "BBBB_1.0". An error without a row may have
  // another text here, such as "PrefUpdate" for one of the preferences tab.
  std::string context;
  // The localisation key for the label of the row's button. Nothing reads it.
  std::string inlineButtonZstrID;
  std::string primaryButtonText;
  std::string secondaryButtonText;
  std::string tertiaryButtonText;
  linkParameter link;
  LearnMore learnMoreMode = LearnMore::ERROR_DIALOG;
  std::string learnMoreURL;
  std::string customerSupportLink;  // the address of the customer support
  LocalizationManager* localizationManager;
};

}  // namespace velto::ProductsPanel
