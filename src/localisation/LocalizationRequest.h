#pragma once

#include <string>
#include <vector>

namespace velto::ProductsPanel {

class ProcessMessageManager;

// Asks the host's localisation service for texts in the user's language. A text is given as a key
// or as "key=English text". The service looks the keys up in the dictionaries of a folder.
struct LocalizationRequest {
  // The translation of one text.
  struct Answer {
    std::string toLocalize;  // the text that was asked for, byte for byte
    std::string text;        // empty when there is no translation
  };

  // The id of the component that asks. It doesn't choose the dictionaries: `dictionaryPath` does.
  std::string appletID;
  std::string appletVersion;
  std::string dictionaryPath;

  // Returns the translations of these texts, for which it sends the host one message. Some or all
  // may be missing.
  std::vector<Answer> ask(ProcessMessageManager& sender,
                          const std::vector<std::string>& toLocalize) const;
  // Returns the translation of one text. Empty when there is none.
  std::string ask(ProcessMessageManager& sender, const std::string& toLocalize) const;
};

}  // namespace velto::ProductsPanel
