#include <algorithm>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "tests/lives/Client.h"
#include "tests/lives/Laws.h"
#include "tests/lives/World.h"

namespace test {
namespace {

// Whether several users may have this value: all have it from the start, or may well choose the
// same.
bool isCommon(const std::string& value) {
  return value == "true" || value == "false" || value == "en_US" ||
         value.ends_with("/Applications");
}

// Nothing of one user's turns up in what is sent, shown or stored for another.
class Privacy : public Law {
 public:
  using Law::Law;

  void hear(const Deed& deed) override {
    if (deed.kind == Deed::SIGNED_OUT) {
      areOwnRead = false;
      isNobodyThere = true;
    }
    if (deed.kind != Deed::PREFER || isCommon(deed.value)) return;
    chosen[evidence.world.user].insert(deed.value);
  }

  void hear(const host::Message& message) override {
    isNobodyThere &= !evidence.client.desktop.state.isUserThere;
    if (message.name == "GetValue") areOwnRead |= !isNobodyThere;
    if (message.name == "SetValue" && !areOwnRead) {
      evidence.complain("preferences are stored that aren't the user's own");
    }
    for (const auto& [name, user] : evidence.world.users) {
      if (name == evidence.world.user) continue;
      for (const std::string& own : {"token-" + name, name + "@", "password-" + name}) {
        if (message.data.find(own) != std::string::npos) {
          evidence.complain("another user is in " + message.name + ":", own);
        }
      }
      if (message.name == "SetValue") {
        lookForChoices(name, host::textAt(message.data, "/k7prefs/value"));
      } else if (message.name == "ChangeFilter") {
        lookForChoices(name, message.data);
      }
    }
  }

  void look() override {
    isNobodyThere &= !evidence.client.desktop.state.isUserThere;
    const int edition = evidence.world.editionFor(evidence.world.user);
    for (host::ProductList::Row& row : evidence.client.desktop.state.products.rows()) {
      const Version* version = evidence.world.find(row["context"]);
      if (version != nullptr && version->edition > edition) {
        evidence.complain("offered to another user only:", row["context"]);
      }
    }
  }

 private:
  // Complains when the text has a value that only the other user has chosen.
  void lookForChoices(const std::string& other, const std::string& text) {
    const auto stored = evidence.client.desktop.state.user().preferences.all();
    for (const std::string& value : chosen[other]) {
      const bool isOwn = chosen[evidence.world.user].contains(value) ||
                         std::ranges::any_of(stored, [&](const auto& preference) {
                           return preference.second.find(value) != std::string::npos;
                         });
      if (!isOwn && text.find(value) != std::string::npos) {
        evidence.complain("another user's choice is stored or shown:", value);
      }
    }
  }

  std::map<std::string, Evidence::Rows> chosen;  // values of preferences, by the user
  bool areOwnRead = false;                       // the preferences of the user who is signed in
  bool isNobodyThere = false;                    // also while an expired sign-in ends
};

}  // namespace

std::unique_ptr<Law> privacyLaw(Evidence& evidence) {
  return std::make_unique<Privacy>(evidence);
}

}  // namespace test
