#pragma once

#include <string>
#include <vector>

namespace test {

struct Deed;
struct World;
class Client;

// A question, as the user sees it.
struct Dialog {
  explicit Dialog(const std::string& document);

  // Before older versions may go for a new one, or for all that are new.
  bool isAboutUpdate() const {
    return style.starts_with("FullAppUpdateConfirmation") && !isRefusal();
  }
  // What is installed is too old for it.
  bool isRefusal() const { return title.ends_with("cannot be installed"); }
  // Before an older version takes the place of what is there.
  bool isAboutReturn() const { return style == "PrevVersionConfirmation"; }
  bool isAboutPrivacy() const { return style == "PII"; }
  bool isAboutRemoval() const { return style == "UninstallPreferences"; }

  // It isn't about all.
  bool namesVersion(const World& world) const;
  // Whether it is about an update to this version, or about all that is new.
  bool isAboutUpdateTo(const std::string& row, const World& world) const;

  std::string style;
  std::string title;
  bool importsSettings = false;  // by its box
  // The box about older versions is there and checked.
  bool hasCheckedBox = false;
  bool isBoxEditable = false;
};

// What the user says yes to: the dialog with his answer. An answer that means no has no style.
Dialog acceptedDialog(const Client& client, const Deed& deed);

}  // namespace test
