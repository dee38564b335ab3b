#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "stores/MediaDb.h"

namespace velto::ProductsPanel {

class SetupManifest;
struct SelectionPass;

// What a payload is to the others on its medium, such as a component that they need. That decides
// how it is selected for an install.
enum class PayloadRole {
  UNMARKED = 0,          // not known yet
  PRODUCT = 1,           // a product, on which no other payload depends
  SHARED_COMPONENT = 2,  // a component on which other payloads depend
  LANGUAGE_PACK = 3,
  PATCH = 4,                // a patch payload, which changes another payload
  PROTECTED = 5,            // marked "protected" on the medium; selected even if already installed
  THIRD_PARTY_PRODUCT = 6,  // a product of another maker, on which no other payload depends
};

// Whether the machine meets what a payload requires. Nothing sets this yet, so it always counts as
// met.
struct SystemRequirement {
  bool isMet = true;
  bool isHardStop = false;  // the payload can't be installed on this machine at all
};

// A part of an install medium that can be installed or left out: the product itself, a shared
// component, a language pack, a patch payload. It holds what the medium says about the payload, its
// links to others of the same medium, and whether it is to be installed.
//
// A PayloadStorage owns all payloads of a medium. They may depend on each other in circles.
class Payload {
 public:
  // The type of a payload. In the database of the medium it is a text, such as "langPack". An
  // install goes by the payload's `PayloadRole`, which follows from this type and from what depends
  // on the payload. A PROTECTED payload is selected for an install even if it is installed already.
  enum Kind { NORMAL = 0, LANG_PACK = 1, PATCH = 2, PROTECTED = 3 };
  // Why a payload can't be installed, or what speaks against it. Nobody reads this yet. So far only
  // NOT_FOR_LANGUAGE and DEPENDENCY_NOT_APPLICABLE occur: nothing finds out the other reasons.
  enum PayloadErrorCode {
    NONE = 0,
    REQUIREMENTS_NOT_MET = 1,       // a warning: the payload can still be installed; never occurs
    REQUIREMENTS_HARD_STOP = 2,     // the machine can't run the payload; never occurs
    CONFLICT_INSTALLED = 3,         // a payload in conflict with it is installed; never occurs
    NEEDS_NO_ACTION = 4,            // an error: the payload needs no install; never occurs
    NOT_FOR_LANGUAGE = 5,           // an error: the payload isn't made for the chosen language
    DEPENDENCY_NOT_APPLICABLE = 6,  // a payload that it requires isn't made for the chosen language
  };
  using List = std::vector<Payload*>;
  // For each dependency of a payload, a list of the payloads that can satisfy it. Where a list has
  // several, each is made for other languages.
  using Groups = std::vector<List>;

  explicit Payload(const PayloadsTableData& row);
  Payload(const Payload&) = delete;
  Payload& operator=(const Payload&) = delete;

  // Reads the payload's installer information, an XML document from the medium. It tells languages
  // and sizes, but no dependencies. Returns false when it isn't well-formed.
  bool addProxyInfo(const std::string& payloadInfo);

  // Whether no other payload depends on this one. That can be true for language packs and patch
  // payloads, too, not only for products.
  bool isTopLevel() const;
  // Sets `hasError`, `hasWarning` and `errorCode`.
  void setErrorState(bool error, bool warning, PayloadErrorCode code);

  // --- What is available in a language (Payload.cpp) ---

  // Whether the payload can be installed in this language, such as "en_US": it or one of its
  // language packs is made for the language. A payload without language packs that is the same in
  // all languages can always be installed.
  bool isAvailableForLang(const std::string& language) const;
  // Whether the payloads that this one requires, and its language pack, can be installed in this
  // language. Checks neither this payload itself, nor what the others require in turn. Goes by
  // `isApplicable`, which has to be set for all payloads before.
  bool isAvailableWithDependencies(const std::string& language) const;
  // Whether the payload is installed already, with its language packs and all that it requires.
  // Always false, as nothing sets `isInstalled` yet.
  bool isAlreadyInstalledWithDependents(const std::string& language);
  // Adds to `languages` those in `offered`, such as "de_DE", that the payload or one of its
  // language packs is made for. The panel doesn't call this.
  void addPayloadLanguagesToList(std::set<std::string>& languages,
                                 const std::set<std::string>& offered);
  // Returns those languages in `offered` that the payload or one of its language packs is made for,
  // joined by commas, such as "de_DE,fr_FR". "ALL" when there is none. The panel doesn't call this.
  std::string getPayloadLanguages(const std::set<std::string>& offered);

  // --- What is selected (PayloadSelection.cpp) ---

  // Decides whether the payload is selected at first. Usually it is selected if it can be installed
  // and isn't installed yet. The product itself is selected whenever it can be installed, and a
  // component isn't selected if the medium's setup manifest leaves it out.
  void setDefaultCheckedStatus(const std::string& language, const SetupManifest& manifest);
  // Selects or deselects the payloads whose selection follows from this one's: its language packs
  // and patch payloads, and what it depends on. `setDefaultCheckedStatus` has to be called for
  // every payload before.
  void updateDynamic(SelectionPass& pass);

  // --- From the medium ---

  std::string payloadId;
  std::string name;
  std::string family;
  std::string version;
  Kind kind = NORMAL;
  PayloadRole role = PayloadRole::UNMARKED;
  // The payload's relations to others, as the medium's database lists them. Each relation names the
  // other payload by its id, or by its family and name. Relations to payloads that this one
  // upgrades are left out. Lists such as `requiredGroups` and `languagePacks` point to the payloads
  // themselves.
  std::vector<DependencyTableData> dependencies;
  // Whether this is the medium's main payload, which stands for the product itself. Its payload id
  // is the product's id.
  bool isDriver = false;
  // The size of what the payload puts into the install folder, as the medium says. Nothing uses it.
  std::int64_t relocatableSize = 0;
  // The size of what the payload puts on the system's disk, as the medium says. Nothing uses it.
  std::int64_t sysDriveSize = 0;
  bool isLanguageIndependent = false;
  std::set<std::string> languages;
  SystemRequirement systemRequirement;
  std::string productName;
  bool isThirdPartyComponent = false;
  bool repairable = true;
  bool uninstallable = true;
  std::int32_t is64Bit = 0;
  std::string uiParentProductName;
  std::string uiParentFamily;
  bool x64VisibleOnX86 = false;
  bool x86NotVisibleOnX64 = false;
  // Arguments that the medium gives for the installer of this payload, by their names. The
  // installer doesn't get them, as the panel doesn't call `XJInstallerMedia::createDEArgsXML`.
  std::map<std::string, std::string> engineInstallArgs;
  std::string appLaunchPath;

  // --- Links to other payloads ---

  // Language packs that belong to this payload.
  List languagePacks;
  // Patch payloads that change this payload.
  List patches;
  // For each required dependency of this payload, what satisfies it: one payload, or several for
  // different languages.
  Groups requiredGroups;
  // For each recommended dependency of this payload, what satisfies it: one payload, or several for
  // different languages.
  Groups recommendedGroups;
  // For each critical dependency of this payload, what satisfies it: one payload, or several for
  // different languages. Critical dependencies count like the required ones in `requiredGroups`: if
  // one can't be satisfied, this payload can't be installed.
  Groups criticalGroups;
  // The payload that this one belongs to, if it is a language pack or a patch payload. Null for
  // others. Also null for a patch payload when the one that it changes isn't on the medium, or
  // can't be installed on this system.
  Payload* parent = nullptr;
  // Payloads that can't do without this one ("critical"), perhaps only for some install languages.
  List criticalDependents;
  // Payloads that require this one, perhaps only for some install languages.
  List requiredDependents;
  // Payloads that recommend this one.
  List recommendedDependents;
  // The payload below which a list of payloads would show this one. Null for none. Its selection
  // also affects `isEnabled` of this one.
  Payload* uiParent = nullptr;
  // The payloads that the medium wants to be shown below this one. The panel never shows payloads.
  // But when this one isn't selected, `updateDynamic` sets `isEnabled` of those below it to false.
  List uiChildren;

  // --- For one install ---

  // Whether the payload is installed already. Always false: nothing sets it yet.
  bool isInstalled = false;
  // Whether there is nothing to install for the payload. Always false: nothing sets it yet.
  bool needsNoAction = false;
  // Whether a payload is installed that this one conflicts with. Always false: nothing sets it yet.
  bool hasConflictInstalled = false;

  // Whether the payload itself can be installed in the chosen language, whatever it depends on.
  bool isApplicable = false;
  // Whether the payload can't be installed in the chosen language, or requires another one that
  // can't.
  bool isDisabled = false;
  // Whether the payload is neither shown nor installed, since the medium says so. Always false:
  // nothing sets it yet.
  bool isHiddenByUICustomization = false;
  bool hasError = false;
  bool hasWarning = false;
  PayloadErrorCode errorCode = NONE;

  // Whether the payload is selected. To be installed it also has to be enabled (`isEnabled`), or
  // needed by another selected payload.
  bool isChecked = false;
  bool isVisible = false;  // whether a list of payloads would show it to the user
  // Whether `isChecked` counts: the user could change it, and it decides if the payload is
  // installed. If this is false, the payload is installed only when another selected one needs it.
  bool isEnabled = false;

 private:
  // Marks a payload while one of its functions calls others. When a circle of dependencies leads
  // back to the payload, the function sees the mark and goes no further.
  class OnPath {
   public:
    explicit OnPath(Payload& payload) : mark(payload.isOnPath) { mark = true; }
    ~OnPath() { mark = false; }

   private:
    bool& mark;
  };

  bool checkIsAvailableForList(const Groups& groups, const std::string& language) const;
  static bool isDependentListAlreadyInstalled(const Groups& groups, const std::string& language);
  static bool isDependentListAlreadyInstalled(const List& payloads, const std::string& language);

  // Sets `isChecked`, `isVisible` and `isEnabled` of this payload. If that changes one of them,
  // counts it in `pass.changes`, by which `updateDynamic` sees whether it can skip a payload.
  void select(bool checked, bool visible, bool enabled, SelectionPass& pass);
  void uiParentStatusChange(bool parentChecked, SelectionPass& pass);
  void calculateLangPackCheckedStatus(bool parentChecked, SelectionPass& pass);
  void updateDynamicDependentList(const Groups& groups, SelectionPass& pass);
  void calculatePatchCheckedStatus(bool parentChecked, SelectionPass& pass);
  // Selects this shared component if a selected payload needs it, and deselects it if no selected
  // payload needs or recommends it. Also sets `isVisible` and `isEnabled`. Then does the same for
  // the components that this one needs or recommends.
  //
  // Each payload that needs or recommends this component calls this function. `dependentChecked`
  // says whether that payload is selected. If selected payloads only recommend the component, true
  // selects it, unless the medium's setup manifest leaves it out. False keeps it as it was.
  void calculateStiDisplayStatus(bool dependentChecked, SelectionPass& pass);

  bool isOnPath = false;
};

// What `Payload::updateDynamic` has to know while it works out which payloads are selected. A
// payload that becomes selected or deselected passes that on to others, and these to others again.
struct SelectionPass {
  // Lets `Payload::updateDynamic` skip a payload when nothing has changed since the function last
  // worked on it. A pass has a `Round` for each payload.
  struct Round {
    // How many times `Payload::updateDynamic` has worked on the payload of this `Round`. Each
    // payload has its own `Round` in a pass. The count keeps the function from working for ever on
    // payloads that undo each other's changes.
    int number = 0;
    // Whether the payload of this `Round` was selected when `Payload::updateDynamic` last began to
    // work on it. Each payload has its own `Round` in a pass. If the payload has been selected or
    // deselected since, the function works on it again.
    bool isChecked = false;
    // How many changes to payloads, such as a deselection, the pass had counted when
    // `Payload::updateDynamic` last began to work on the payload of this `Round`. Until the pass
    // has counted another one, the function skips the payload.
    unsigned changes = 0;
  };

  const std::string& language;
  const SetupManifest& manifest;

  // How many calls of `Payload::select` have changed something. By this number,
  // `Payload::updateDynamic` sees whether it can skip a payload.
  unsigned changes = 0;
  // How many calls of `Payload::updateDynamic` are inside each other. It is limited, so that no
  // medium can exhaust the stack.
  int depth = 0;
  std::map<const Payload*, Round> rounds = {};
};

}  // namespace velto::ProductsPanel
