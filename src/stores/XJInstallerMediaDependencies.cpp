#include <algorithm>

#include "stores/XJInstallerMedia.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {
namespace {

constexpr char kComponent[] = "XJInstallerMedia";

}  // namespace

// A dependency on payloads that are named by family and product name.
struct XJInstallerMedia::Need {
  const char* type;
  Payload::Groups Payload::*groups;    // in the payload that has the dependency
  Payload::List Payload::*dependents;  // in each payload that can satisfy it
  bool isCritical = false;

  // Null when the row is no such dependency, or the payload is of a kind that has none.
  static const Need* of(const Payload& payload, const DependencyTableData& row);
};

const XJInstallerMedia::Need* XJInstallerMedia::Need::of(const Payload& payload,
                                                         const DependencyTableData& row) {
  static constexpr Need kNeeds[] = {
      {"critical", &Payload::criticalGroups, &Payload::criticalDependents, true},
      {"required", &Payload::requiredGroups, &Payload::requiredDependents},
      {"recommended", &Payload::recommendedGroups, &Payload::recommendedDependents},
  };
  if (payload.kind != Payload::NORMAL && payload.kind != Payload::PROTECTED) return nullptr;
  const auto need = std::ranges::find(kNeeds, row.type, &Need::type);
  return need == std::end(kNeeds) ? nullptr : need;
}

bool XJInstallerMedia::mapDependencyOfPayload(Payload& payload) {
  mapUIParent(payload);
  std::vector<DependencyTableData>& rows = payload.dependencies;
  for (auto row = rows.begin(); row != rows.end();) {
    const Mapping mapping = mapDependency(payload, *row);
    if (mapping == Mapping::Failed) return false;
    row = mapping == Mapping::Dropped ? rows.erase(row) : row + 1;
  }
  return true;
}

void XJInstallerMedia::mapUIParent(Payload& payload) {
  if (payload.uiParentProductName.empty()) return;
  const auto parentsIn = [&](PayloadStorage::PayloadListType list) {
    return storage.getPayloadByFamilyAndProductName(payload.uiParentProductName,
                                                    payload.uiParentFamily, list);
  };
  const Payload::List parents = parentsIn(PayloadStorage::MAIN);
  if (parents.size() == 1) {
    payload.uiParent = parents.front();
    payload.uiParent->uiChildren.push_back(&payload);
  }
  if (!parents.empty()) return;

  const char* const name = payload.name.c_str();
  PANEL_LOG(Warning, kComponent, "UI Parent not found for payload %s", name);
  const std::size_t heldBack = parentsIn(PayloadStorage::X64_EXCEPTIONS).size();
  if (heldBack == 0) {
    PANEL_LOG(Warning, kComponent, "UI Parent not found in x64Exceptions list for payload %s",
              name);
  } else if (heldBack == 1) {
    PANEL_LOG(Warning, kComponent, "UI Parent found in x64Exceptions list for payload %s", name);
    PANEL_LOG(Warning, kComponent,
              "Payload is not being installed so it would not be the UI parent in current session");
  }
}

XJInstallerMedia::Mapping XJInstallerMedia::mapDependency(Payload& payload,
                                                          DependencyTableData& row) {
  if (const Need* need = Need::of(payload, row)) return mapNeed(payload, row, *need);
  if (payload.kind == Payload::LANG_PACK && row.type == "langPack") {
    return mapLanguagePack(payload, row);
  }
  if (payload.kind == Payload::PATCH && row.type == "patch") mapPatch(payload, row);
  return Mapping::Done;
}

XJInstallerMedia::Mapping XJInstallerMedia::mapNeed(Payload& payload,
                                                    const DependencyTableData& row,
                                                    const Need& need) {
  const char* const name = row.productName.c_str();
  const char* const family = row.productFamily.c_str();
  Payload::List candidates = storage.getPayloadByFamilyAndProductName(
      row.productName, row.productFamily, PayloadStorage::MAIN);
  if (candidates.empty()) {
    PANEL_LOG(InvalidInput, kComponent, "No Payloads found by name : %s and family %s ", name,
              family);
    PANEL_LOG(Info, kComponent, "Looking in the x64 exceptions list");
    candidates = storage.getPayloadByFamilyAndProductName(row.productName, row.productFamily,
                                                          PayloadStorage::X64_EXCEPTIONS);
    if (candidates.empty()) {
      PANEL_LOG(InvalidInput, kComponent,
                "No payload found in x64Exceptions list by name : %s and family %s ", name, family);
      PANEL_LOG(InvalidInput, kComponent, "Payload mapping is not successful");
      return Mapping::Failed;
    }
    if (need.isCritical) {
      PANEL_LOG(InvalidInput, kComponent, "Payload found in x64Exceptions list for payload %s",
                name);
      PANEL_LOG(InvalidInput, kComponent,
                "Cannot continue because it is a critical dependency. Error in payload mapping");
      return Mapping::Failed;
    }
    if (candidates.size() == 1) {
      PANEL_LOG(Error, kComponent, "Payload found in x64Exceptions list for payload %s", name);
      PANEL_LOG(Error, kComponent,
                "Removing this dependency from the list. Payload may function improperly");
      return Mapping::Dropped;
    }
  }

  if (candidates.size() > 1) {
    PANEL_LOG(Info, kComponent,
              "Multiple payloads found for payloadname %s and familty %s . %dpayloads found", name,
              family, static_cast<int>(candidates.size()));
  }
  for (Payload* candidate : candidates) (candidate->*need.dependents).push_back(&payload);
  (payload.*need.groups).push_back(std::move(candidates));
  return Mapping::Done;
}

XJInstallerMedia::Mapping XJInstallerMedia::mapLanguagePack(Payload& payload,
                                                            DependencyTableData& row) {
  if (row.productFamily.empty()) {
    PANEL_LOG(Warning, kComponent, "Family name is empty for langpackdepdendency for payload %s ",
              payload.name.c_str());
    PANEL_LOG(Warning, kComponent,
              "Assuming parent's name same as the family name of the langpack as %s ",
              payload.family.c_str());
    row.productFamily = payload.family;
  }
  const Payload::List parents = storage.getPayloadByFamilyAndProductName(
      row.productName, row.productFamily, PayloadStorage::MAIN);
  if (parents.empty()) {
    PANEL_LOG(Error, kComponent, "No Payloads found by name : %s and family %s ",
              row.productName.c_str(), row.productFamily.c_str());
    return Mapping::Failed;
  }
  if (parents.size() > 1) {
    PANEL_LOG(Error, kComponent, "Multiple payloads found as lang pack parent");
    return Mapping::Failed;
  }
  payload.parent = parents.front();
  payload.parent->languagePacks.push_back(&payload);
  return Mapping::Done;
}

void XJInstallerMedia::mapPatch(Payload& payload, const DependencyTableData& row) {
  Payload* patched = storage.getPayloadByVeltoCode(row.payloadIdB, PayloadStorage::MAIN);
  if (patched == nullptr) {
    PANEL_LOG(Warning, kComponent,
              "Cannot find payload with VeltoCode %s for patch dependency of %s",
              row.payloadIdB.c_str(), payload.name.c_str());
    return;
  }
  payload.parent = patched;
  patched->patches.push_back(&payload);
}

// On a 32-bit system, some payloads are held back. This holds back the other payloads that only
// such a one needs. The product itself stays, or there would be nothing to install.
void XJInstallerMedia::removeNonRequired32BitDependency(const Payload& payload) {
  for (const DependencyTableData& row : payload.dependencies) {
    if (Need::of(payload, row) == nullptr) continue;
    const Payload::List candidates = storage.getPayloadByFamilyAndProductName(
        row.productName, row.productFamily, PayloadStorage::MAIN);
    if (candidates.empty()) {
      PANEL_LOG(Detail, kComponent, "No Payloads found in 32 bit list by name : %s and family %s ",
                row.productName.c_str(), row.productFamily.c_str());
    }
    for (Payload* candidate : candidates) {
      if (!candidate->isTopLevel() || candidate->isDriver) continue;
      PANEL_LOG(
          Warning, kComponent,
          "32 bit dependency found on payload %s. Payload is top level so it would be removed "
          "from the payloads list",
          candidate->productName.c_str());
      candidate->isChecked = false;
      storage.removePayload(candidate, PayloadStorage::MAIN);
      storage.addPayload(candidate, PayloadStorage::X64_EXCEPTIONS);
    }
  }
}

}  // namespace velto::ProductsPanel
