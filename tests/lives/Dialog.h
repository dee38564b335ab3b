#pragma once

#include <string>
#include <vector>

namespace test {

struct Deed;
struct World;
class Client;

// A dialog of the panel, as the user sees it.
struct Dialog {
  explicit Dialog(const std::string& document);

  // Whether the dialog comes before an update to a new version, or before an "update all". Older
  // versions may be removed for it.
  bool isAboutUpdate() const {
    return style.starts_with("FullAppUpdateConfirmation") && !isRefusal();
  }
  // Whether the dialog says that the installed version is too old for the new one.
  bool isRefusal() const { return title.ends_with("cannot be installed"); }
  // Whether the dialog comes before an older version replaces the installed one.
  bool isAboutReturn() const { return style == "PrevVersionConfirmation"; }
  bool isAboutPrivacy() const { return style == "PII"; }
  bool isAboutRemoval() const { return style == "UninstallPreferences"; }
  // Whether this button only shows the dialog's options or some help, so that the dialog stays
  // open.
  bool staysOpenAfter(const std::string& button) const {
    return button == "tertiary" &&
           (style.ends_with("WithAdvancedOptions") || style == "ConflictingProcess");
  }

  // Whether the dialog names a version. The one before an "update all" names none.
  bool namesVersion(const World& world) const;
  // Whether the dialog is about an update to this version, or about all updates.
  bool isAboutUpdateTo(const std::string& row, const World& world) const;

  std::string style;
  std::string title;
  bool importsSettings = false;  // the box for that is checked
  // The box about older versions is there, and is checked.
  bool hasCheckedBox = false;
  // The user can change the box about older versions.
  bool isBoxEditable = false;
};

// Returns the dialog that the user accepts with this deed, and its boxes as he leaves them. When he
// accepts none, the dialog has no style.
Dialog acceptedDialog(const Client& client, const Deed& deed);

}  // namespace test
