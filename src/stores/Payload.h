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

enum class PayloadRole {
  UNMARKED = 0,
  PRODUCT = 1,           // nothing depends on it
  SHARED_COMPONENT = 2,  // others depend on it
  LANGUAGE_PACK = 3,
  PATCH = 4,
  PROTECTED = 5,
  THIRD_PARTY_PRODUCT = 6,  // like a product, but of another maker
};

struct SystemRequirement {
  bool isMet = true;
  bool isHardStop = false;
};

// One installable unit of an install medium: the product itself, a shared component, a language
// pack, a patch. It holds what the medium says about the unit, its links to others of the same
// medium, and whether it is to be installed.
//
// A PayloadStorage owns all payloads of a medium. They may depend on each other in circles.
class Payload {
 public:
  enum Kind { NORMAL = 0, LANG_PACK = 1, PATCH = 2, PROTECTED = 3 };
  enum PayloadErrorCode {
    NONE = 0,
    REQUIREMENTS_NOT_MET = 1,  // a warning only
    REQUIREMENTS_HARD_STOP = 2,
    CONFLICT_INSTALLED = 3,
    NEEDS_NO_ACTION = 4,
    NOT_FOR_LANGUAGE = 5,
    DEPENDENCY_NOT_APPLICABLE = 6,
  };
  using List = std::vector<Payload*>;
  // One list for each dependency: the payloads of which one can satisfy it.
  using Groups = std::vector<List>;

  explicit Payload(const PayloadsTableData& row);
  Payload(const Payload&) = delete;
  Payload& operator=(const Payload&) = delete;

  // Reads the installer information, an XML document. False when it isn't well-formed.
  bool addProxyInfo(const std::string& payloadInfo);

  // Whether no other payload depends on it.
  bool isTopLevel() const;
  void setErrorState(bool error, bool warning, PayloadErrorCode code);

  // --- What is available in a language (Payload.cpp) ---

  bool isAvailableForLang(const std::string& language) const;
  // Looks at what it can't do without, one level deep; their `isApplicable` has to be settled.
  bool isAvailableWithDependencies(const std::string& language) const;
  bool isAlreadyInstalledWithDependents(const std::string& language);
  // Adds those of the offered languages that the payload or one of its language packs has.
  void addPayloadLanguagesToList(std::set<std::string>& languages,
                                 const std::set<std::string>& offered);
  // The same as a text with commas, "ALL" when there is none.
  std::string getPayloadLanguages(const std::set<std::string>& offered);

  // --- What is selected (PayloadSelection.cpp) ---

  void setDefaultCheckedStatus(const std::string& language, const SetupManifest& manifest);
  // Passes the payload's selection on to all that hangs from it. Every payload needs its default
  // before.
  void updateDynamic(SelectionPass& pass);

  // --- From the medium ---

  std::string payloadId;
  std::string name;
  std::string family;
  std::string version;
  Kind kind = NORMAL;
  PayloadRole role = PayloadRole::UNMARKED;
  std::vector<DependencyTableData> dependencies;
  bool isDriver = false;  // its code is the medium's signature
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
  Payload* parent = nullptr;  // of a language pack or patch
  List criticalDependents;    // those that this one satisfies
  List requiredDependents;
  List recommendedDependents;
  Payload* uiParent = nullptr;  // the one below which this one is shown
  List uiChildren;

  // --- For one install ---

  // Nothing sets these three yet.
  bool isInstalled = false;
  bool needsNoAction = false;
  bool hasConflictInstalled = false;

  bool isApplicable = false;
  bool isDisabled = false;  // not applicable, or lacks what it can't do without
  bool isHiddenByUICustomization = false;
  bool hasError = false;
  bool hasWarning = false;
  PayloadErrorCode errorCode = NONE;

  bool isChecked = false;  // to be installed
  bool isVisible = false;  // shown to the user
  bool isEnabled = false;  // the user may change the choice

 private:
  // Marks a payload while one of its operations goes on to others, which may lead back to it.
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

  void select(bool checked, bool visible, bool enabled, SelectionPass& pass);
  void uiParentStatusChange(bool parentChecked, SelectionPass& pass);
  void calculateLangPackCheckedStatus(bool parentChecked, SelectionPass& pass);
  void updateDynamicDependentList(const Groups& groups, SelectionPass& pass);
  void calculatePatchCheckedStatus(bool parentChecked, SelectionPass& pass);
  void calculateStiDisplayStatus(bool dependentChecked, SelectionPass& pass);

  bool isOnPath = false;
};

// What all payloads share while their selection is passed on.
struct SelectionPass {
  // How a payload last passed its selection on.
  struct Round {
    int number = 0;
    bool isChecked = false;
    unsigned changes = 0;  // that there had been when it began
  };

  const std::string& language;
  const SetupManifest& manifest;

  unsigned changes = 0;  // of any payload's selection
  int depth = 0;
  std::map<const Payload*, Round> rounds = {};
};

}  // namespace velto::ProductsPanel
