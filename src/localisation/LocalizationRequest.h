#pragma once

#include <string>
#include <vector>

namespace velto::ProductsPanel {

class ProcessMessageManager;

// Asks the host's localisation service for texts in the user's language. A text to localise is a
// key, or a key, "=" and its English text; the service finds keys in the dictionaries of a folder.
struct LocalizationRequest {
  struct Answer {
    std::string toLocalize;  // what was asked, byte for byte
    std::string text;        // empty when there is no translation
  };

  // The applet that asks.
  std::string appletID;
  std::string appletVersion;
  std::string dictionaryPath;

  // One exchange with the host for all texts. Answers may be missing.
  std::vector<Answer> ask(ProcessMessageManager& sender,
                          const std::vector<std::string>& toLocalize) const;
  // The first answer's text, empty without one.
  std::string ask(ProcessMessageManager& sender, const std::string& toLocalize) const;
};

}  // namespace velto::ProductsPanel
