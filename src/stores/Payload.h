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

// What a payload is in its medium, which follows from its kind and from what depends on it.
enum class PayloadRole {
  UNMARKED = 0,
  PRODUCT = 1,           // no other payload depends on it
  SHARED_COMPONENT = 2,  // other payloads depend on it
  LANGUAGE_PACK = 3,
  PATCH = 4,
  PROTECTED = 5,
  THIRD_PARTY_PRODUCT = 6,  // like `PRODUCT`, but of another maker
};

// Whether the machine meets what a payload requires. Nothing sets this yet, so it always counts as
// met.
struct SystemRequirement {
  bool isMet = true;
  bool isHardStop = false;
};

// A part of an install medium that can be installed or left out: the product itself, a shared
// component, a language pack, a patch payload. It holds what the medium says about the payload, its
// links to others of the same medium, and whether it is to be installed.
//
// A PayloadStorage owns all payloads of a medium. They may depend on each other in circles.
class Payload {
 public:
  // What the medium calls the payload.
  enum Kind { NORMAL = 0, LANG_PACK = 1, PATCH = 2, PROTECTED = 3 };
  // Why a payload can't be installed, or what the user is warned of.
  enum PayloadErrorCode {
    NONE = 0,
    REQUIREMENTS_NOT_MET = 1,  // only a warning
    REQUIREMENTS_HARD_STOP = 2,
    CONFLICT_INSTALLED = 3,
    NEEDS_NO_ACTION = 4,
    NOT_FOR_LANGUAGE = 5,
    DEPENDENCY_NOT_APPLICABLE = 6,
  };
  using List = std::vector<Payload*>;
  // One list for each dependency of a payload, with all payloads that can satisfy it.
  using Groups = std::vector<List>;

  explicit Payload(const PayloadsTableData& row);
  Payload(const Payload&) = delete;
  Payload& operator=(const Payload&) = delete;

  // Reads the payload's installer information, an XML document. Returns false when it isn't
  // well-formed.
  bool addProxyInfo(const std::string& payloadInfo);

  // Whether no other payload depends on this one.
  bool isTopLevel() const;
  void setErrorState(bool error, bool warning, PayloadErrorCode code);

  // --- What is available in a language (Payload.cpp) ---

  bool isAvailableForLang(const std::string& language) const;
  // Whether everything that the payload requires can be installed in this language. Looks only at
  // its direct dependencies and language packs, whose `isApplicable` has to be set before.
  bool isAvailableWithDependencies(const std::string& language) const;
  // Whether the payload is installed already, with its language packs and all that it requires.
  bool isAlreadyInstalledWithDependents(const std::string& language);
  // Adds those of the offered languages that the payload or one of its language packs has.
  void addPayloadLanguagesToList(std::set<std::string>& languages,
                                 const std::set<std::string>& offered);
  // Returns those of the offered languages that the payload or one of its language packs has,
  // joined by commas. "ALL" when there is none.
  std::string getPayloadLanguages(const std::set<std::string>& offered);

  // --- What is selected (PayloadSelection.cpp) ---

  // Selects the payload for the install, unless it is disabled, deselected by the manifest or
  // installed already.
  void setDefaultCheckedStatus(const std::string& language, const SetupManifest& manifest);
  // Selects or deselects whatever follows this payload's selection: language packs, patch payloads,
  // what it depends on, and what is shown below it. Needs `setDefaultCheckedStatus` of every
  // payload before.
  void updateDynamic(SelectionPass& pass);

  // --- From the medium ---

  std::string payloadId;
  std::string name;
  std::string family;
  std::string version;
  Kind kind = NORMAL;
  PayloadRole role = PayloadRole::UNMARKED;
  std::vector<DependencyTableData> dependencies;
  // Whether it is the product itself: its id is the medium's signature.
  bool isDriver = false;
  std::int64_t relocatableSize = 0;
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
  std::map<std::string, std::string> engineInstallArgs;
  std::string appLaunchPath;

  // --- Links to other payloads ---

  List languagePacks;
  List patches;
  Groups requiredGroups;
  Groups recommendedGroups;
  Groups criticalGroups;
  // The payload that this language pack or patch payload belongs to.
  Payload* parent = nullptr;
  // Payloads for which this one can satisfy a critical dependency.
  List criticalDependents;
  // Payloads for which this one can satisfy a required dependency.
  List requiredDependents;
  // Payloads for which this one can satisfy a recommended dependency.
  List recommendedDependents;
  Payload* uiParent = nullptr;  // the payload below which this one is shown
  List uiChildren;

  // --- For one install ---

  bool isInstalled = false;           // nothing sets it yet
  bool needsNoAction = false;         // nothing sets it yet
  bool hasConflictInstalled = false;  // nothing sets it yet

  // Whether the payload itself can be installed in the chosen language.
  bool isApplicable = false;
  // Whether the payload can't be installed: by itself, or because something that it requires can't.
  bool isDisabled = false;
  bool isHiddenByUICustomization = false;  // nothing sets it yet
  bool hasError = false;
  bool hasWarning = false;
  PayloadErrorCode errorCode = NONE;

  bool isChecked = false;  // to be installed
  bool isVisible = false;  // the user would see it in a list
  bool isEnabled = false;  // the user could change the selection

 private:
  // Marks a payload while one of its functions calls others. When a circle of dependencies leads
  // back to the payload, it sees the mark and ends there.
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

  // Sets the payload's own selection, and counts it in `pass` if that is a change.
  void select(bool checked, bool visible, bool enabled, SelectionPass& pass);
  void uiParentStatusChange(bool parentChecked, SelectionPass& pass);
  void calculateLangPackCheckedStatus(bool parentChecked, SelectionPass& pass);
  void updateDynamicDependentList(const Groups& groups, SelectionPass& pass);
  void calculatePatchCheckedStatus(bool parentChecked, SelectionPass& pass);
  void calculateStiDisplayStatus(bool dependentChecked, SelectionPass& pass);

  bool isOnPath = false;
};

// What the payloads share while `Payload::updateDynamic` goes from one to the next.
struct SelectionPass {
  // How a payload last passed its selection on.
  struct Round {
    int number = 0;  // how often the payload has begun to do so
    bool isChecked = false;
    unsigned changes = 0;  // `SelectionPass::changes` when the payload began
  };

  const std::string& language;
  const SetupManifest& manifest;

  unsigned changes = 0;  // how often a payload's selection has changed
  int depth = 0;         // how many payloads are passing their selection on right now
  std::map<const Payload*, Round> rounds = {};
};

}  // namespace velto::ProductsPanel
