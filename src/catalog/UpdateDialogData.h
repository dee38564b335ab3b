#pragma once

#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace velto::ProductsPanel {

// A check box of the dialog that confirms an update to the current version.
struct CurrentVersionDialogOption {
  // Where the user has no choice, the box counts as it stands.
  bool isUsersChoice() const { return show && isEditable; }

  std::string name;
  bool defaultValue = true;
  bool show = true;
  bool isEditable = true;
};

enum class DialogOption { IMPORT_PREFERENCES = 0, REMOVE_OLD = 1 };

// The check boxes that the dialogs know, in their order.
inline constexpr struct KnownDialogOption {
  DialogOption option;
  std::string_view name;  // in the catalogue
  const char* text;       // the end of its key
  const char* analyticsName;
} kDialogOptions[] = {{DialogOption::IMPORT_PREFERENCES, "importPreferences",
                       "CurrVerUpdateConfirmDialogPrevSettingOption", "ImportPrefs"},
                      {DialogOption::REMOVE_OLD, "removeOld",
                       "CurrVerUpdateConfirmDialogOldVersionsOption", "RemovePrev"}};

// What the user checked, or left unchecked. Nothing where he had no choice yet.
using DialogAnswers = std::map<DialogOption, bool>;

// That dialog, as the catalogue wants it for a product, or for a whole channel.
struct CurrentVersionDialogData {
  bool showDialog = true;
  std::vector<CurrentVersionDialogOption> options;
  // Another title, while an installed older version lies in the range.
  bool isTitleOverrideEnabled = false;
  std::string titleOverrideTypeName;
  // Follows "$$$/VORQ/AppsPanel/" in the localisation key.
  std::string titleOverrideStringId;
  // For the title's "{0}", "{1}", …
  std::vector<std::string> titleOverrideValues;
  // From and to; an empty bound doesn't limit the range.
  std::pair<std::string, std::string> installedVersionRange;
};

// The prompt before a version takes the place of an installed one.
struct FullAppUpdateDialogData {
  // Texts of the catalogue: only "true" counts.
  std::string doNotShow;
  std::string useCurrentVersionUpdateDialogData;
  // Empty for the product's name.
  std::string dialogTitle;
  // By locale.
  std::map<std::string, std::string> dialogMessages;
  std::map<std::string, std::string> learnMoreLinks;
};

}  // namespace velto::ProductsPanel
