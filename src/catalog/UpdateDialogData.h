#pragma once

#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace velto::ProductsPanel {

// A check box in the dialog that confirms an update to the current version, as the catalogue
// describes it. The label doesn't come from the catalogue, but from `kDialogOptions`.
struct CurrentVersionDialogOption {
  // Whether the user can see and change the check box. If not, `defaultValue` decides.
  bool isUsersChoice() const { return show && isEditable; }

  std::string name;  // the option's name in the catalogue
  bool defaultValue = true;
  bool show = true;
  bool isEditable = true;
};

// What the user can choose before an update to the current version: to take over the settings of
// the older versions, and to remove those versions.
enum class DialogOption { IMPORT_PREFERENCES = 0, REMOVE_OLD = 1 };

// The check boxes of the dialog before an update to the current version, in their usual order.
// `DialogOption` says what each is for.
inline constexpr struct KnownDialogOption {
  DialogOption option;
  std::string_view name;  // the option's name in the catalogue
  const char* text;       // the localisation key of the label, without "$$$/VORQ/AppsPanel/"
  const char* analyticsName;
} kDialogOptions[] = {{DialogOption::IMPORT_PREFERENCES, "importPreferences",
                       "CurrVerUpdateConfirmDialogPrevSettingOption", "ImportPrefs"},
                      {DialogOption::REMOVE_OLD, "removeOld",
                       "CurrVerUpdateConfirmDialogOldVersionsOption", "RemovePrev"}};

// Which check boxes of the dialog before an update are checked, by the user or by the catalogue's
// default. An option that nobody has decided yet is missing.
using DialogAnswers = std::map<DialogOption, bool>;

// What the catalogue says about the dialog that confirms an update to the current version. A
// product has this for its own update, and a catalogue channel for an "update all". Neither fills
// gaps in the other.
struct CurrentVersionDialogData {
  bool showDialog = true;
  std::vector<CurrentVersionDialogOption> options;
  // Whether the dialog can have a special title. It gets that when all versions that the update
  // removes are in `installedVersionRange`, and otherwise the usual one.
  bool isTitleOverrideEnabled = false;
  // The type of the dialog's special title, by its name in the catalogue. Nothing uses it.
  std::string titleOverrideTypeName;
  // The localisation key of the dialog's special title, without "$$$/VORQ/AppsPanel/" in front of
  // it.
  std::string titleOverrideStringId;
  // What replaces "{0}", "{1}" and so on in the dialog's special title.
  std::vector<std::string> titleOverrideValues;
  // The dialog gets its special title only if all versions that the update removes lie in this
  // range, from the lowest to the highest version. An empty text is no limit.
  std::pair<std::string, std::string> installedVersionRange;
};

// What the catalogue says about the plain dialog that asks whether an update may replace the
// installed version: its texts and its link, but no check boxes. `CurrentVersionDialogData` is
// about a dialog that has some.
struct FullAppUpdateDialogData {
  // "true" when the installed version is replaced without asking the user.
  std::string doNotShow;
  // "true" when the user gets another dialog in place of this one: that of
  // `CurrentVersionDialogData`, which has check boxes.
  std::string useCurrentVersionUpdateDialogData;
  // The dialog's title. Empty for the product's name.
  std::string dialogTitle;
  // The dialog's text by locale.
  std::map<std::string, std::string> dialogMessages;
  // The address of a page with more information, by locale. If there is none in the user's language
  // or in English, the dialog has a link to the product's `productInfoPage`.
  std::map<std::string, std::string> learnMoreLinks;
};

}  // namespace velto::ProductsPanel
