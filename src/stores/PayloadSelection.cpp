#include <algorithm>

#include "stores/Payload.h"
#include "stores/SetupManifest.h"

namespace velto::ProductsPanel {
namespace {

// Real media stay far below these limits. One that is made to exceed them must neither exhaust the
// stack nor keep us busy for ever.
constexpr int kDeepestPath = 1000;
constexpr int kMostRounds = 100;

bool isAnyChecked(const Payload::List& payloads) {
  return std::ranges::any_of(payloads, &Payload::isChecked);
}

}  // namespace

void Payload::setDefaultCheckedStatus(const std::string& language, const SetupManifest& manifest) {
  const bool isDeselected =
      role == PayloadRole::SHARED_COMPONENT && manifest.isPayloadDeselectedByDefault(name, family);
  const bool isDone = role != PayloadRole::PROTECTED && isAlreadyInstalledWithDependents(language);
  isChecked = !isDisabled && (isDriver || (!isDeselected && !isDone));
  isVisible = true;
  isEnabled = !isDisabled;
}

// A shared component is reached on many paths, in a large medium on more than can be walked. So a
// payload passes its selection on again only when some selection has changed since it last began.
// Payloads that share a patch may undo each other's changes on every path: after many rounds only a
// change of the payload's own selection counts.
void Payload::updateDynamic(SelectionPass& pass) {
  SelectionPass::Round& last = pass.rounds[this];
  const bool isNew = last.number == 0 || last.isChecked != isChecked;
  const bool mayMatter = last.number < kMostRounds && last.changes != pass.changes;
  if (isOnPath || pass.depth == kDeepestPath || (!isNew && !mayMatter)) return;
  last = {last.number + 1, isChecked, pass.changes};
  const OnPath step(*this);
  ++pass.depth;

  for (Payload* child : uiChildren) child->uiParentStatusChange(isChecked, pass);
  for (Payload* pack : languagePacks) pack->calculateLangPackCheckedStatus(isChecked, pass);
  updateDynamicDependentList(requiredGroups, pass);
  updateDynamicDependentList(recommendedGroups, pass);
  updateDynamicDependentList(criticalGroups, pass);
  for (Payload* patch : patches) patch->calculatePatchCheckedStatus(isChecked, pass);
  --pass.depth;
}

void Payload::updateDynamicDependentList(const Groups& groups, SelectionPass& pass) {
  for (const List& group : groups) {
    for (Payload* member : group) member->calculateStiDisplayStatus(isChecked, pass);
  }
}

void Payload::select(bool checked, bool visible, bool enabled, SelectionPass& pass) {
  if (checked != isChecked || visible != isVisible || enabled != isEnabled) ++pass.changes;
  isChecked = checked;
  isVisible = visible;
  isEnabled = enabled;
}

void Payload::uiParentStatusChange(bool parentChecked, SelectionPass& pass) {
  if (isDisabled) {
    select(false, isVisible, false, pass);
  } else if (!uiParent->isInstalled) {
    select(isChecked, isVisible, parentChecked, pass);
  }
  updateDynamic(pass);
}

void Payload::calculateLangPackCheckedStatus(bool parentChecked, SelectionPass& pass) {
  if (isDisabled) {
    select(false, isVisible, false, pass);
  } else {
    select(parentChecked && languages.contains(pass.language), isVisible, isEnabled, pass);
  }
  updateDynamic(pass);
}

void Payload::calculatePatchCheckedStatus(bool parentChecked, SelectionPass& pass) {
  if (isDisabled) {
    select(false, isVisible, false, pass);
    updateDynamic(pass);
  } else {
    select(parentChecked && !needsNoAction, isVisible, isEnabled, pass);
  }
}

void Payload::calculateStiDisplayStatus(bool dependentChecked, SelectionPass& pass) {
  if (isDisabled) {
    select(false, isVisible, false, pass);
  } else if (isAnyChecked(requiredDependents) || isAnyChecked(criticalDependents)) {
    // A payload that is to be installed needs this one. So the user isn't asked about it.
    select(true, false, false, pass);
  } else if (isAnyChecked(recommendedDependents)) {
    const bool isWanted =
        dependentChecked && !pass.manifest.isPayloadDeselectedByDefault(name, family);
    select(isChecked || isWanted, true, true, pass);
  } else {
    select(false, true, false, pass);
  }
  updateDynamic(pass);
}

}  // namespace velto::ProductsPanel
