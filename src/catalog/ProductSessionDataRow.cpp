/*
 * Turns the state of one product row into the XML that the user interface shows, and sends the
 * change events that go with it. The row's text is built by handing one "object" element through a
 * chain of helpers, each of which appends what applies to the row's mode, and the finished text is
 * also kept in the current view. A changed row is sent by wrapping that same element in a list of
 * its own, without the section data. Building the section data also writes back to shared state:
 * the row's subsection and a global flag for updates to the current version.
 */
#include <mutex>
#include <utility>

#include "catalog/CatalogueXml.h"
#include "catalog/ModelLock.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "ui/BaseProdViewMode.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

// What the user interface learns about a row.
namespace velto::ProductsPanel {

using YELMUtils::XmlBuilder;
using YELMUtils::XmlElement;

namespace {

constexpr char kComponent[] = "ProductSessionData";
// Separates the items in one text.
constexpr char kSeparator[] = "{|}";

bool isFeatureDisabled(FeatureContainer::FeatureKey key) {
  // Just the state DISABLED counts as off. With whatever else the container reports, the feature
  // stays available.
  return findProxy<GlobalDataProxy>()->featureContainer.GetFeatureState(key) ==
         FeatureContainer::DISABLED;
}

void addLink(const XmlElement& element, const char* text, const std::string& url) {
  element.add("productLinkText", text);
  element.add("productLinkURL", url);
}

// Tells the user interface whether the user can remove the installed product.
void addManageOptions(const XmlElement& element, const ProductSessionData& row) {
  // The name and the flag travel as one text: "Uninstall{|}1" for a removable product,
  // "UninstallUnavailable{|}0" otherwise.
  const std::string option = row.canBeUninstalled ? "Uninstall" : "UninstallUnavailable";
  element.add("manageoptions", option + kSeparator + (row.canBeUninstalled ? "1" : "0"));
}

void addIsLaunchable(const XmlElement& element, const ProductSessionData& row) {
  // The row can also be a replaced older version passed in by addReplacedVersion(), so its own
  // view is checked here rather than relying on the caller's check.
  if (row.launchPath.empty() || !row.currentView) return;
  switch (row.currentView->getCurrentProdViewMode()) {
    case ProductViewMode::INSTALLED:
    case ProductViewMode::UPDATE:
    case ProductViewMode::ERROR:
    case ProductViewMode::INSTALL_COMPLETE:
      // The element is left out when launching isn't possible; "False" is never written.
      if (!isFeatureDisabled(FeatureContainer::LAUNCH_APP)) element.add("isLaunchable", "True");
      break;
    // These modes are listed instead of using a default, so that a compiler which checks enum
    // switches can point out a mode added later.
    case ProductViewMode::INSTALL:
    case ProductViewMode::PROGRESS:
    case ProductViewMode::NEW_VERSION:
    case ProductViewMode::NO_ROW:
      break;
  }
}

}  // namespace

std::string ProductSessionData::getProductRowUIXml(const std::string& section, bool withSectionData,
                                                   const XmlElement& list) {
  // Without a view nothing is added to the caller's list, and the empty result tells that there is
  // no row.
  if (!currentView) return "";
  const XmlElement element = list.add("object");
  element.add("context", viewContext);
  if (withSectionData) addSectionData(element, section);
  addLinks(element);
  currentView->AddModeSpecificParameters(element);
  if (isProdInUpdateMode()) addUpdates(element);
  if (isAppUpdate) addReplacedVersion(element);
  if (isOnMachine()) {
    addManageOptions(element, *this);
    element.add("uninstallFeatureDisabled",
                isFeatureDisabled(FeatureContainer::UNINSTALL) ? "True" : "False");
    addIsLaunchable(element, *this);
  }
  std::string text = element.text();
  // This method takes the lock just to store the text, after the XML has been built.
  const std::lock_guard lock(modelLock());
  currentView->rowXml = text;
  return text;
}

void ProductSessionData::addSectionData(const XmlElement& element, const std::string& section) {
  const bool isUpdate = isAppUpdate || isProdInUpdateMode();
  // A row with a running workflow goes under "installed", even if it was offered as a new version.
  // The exception is an update whose uninstall has started: with isAppUpdate set and the product
  // not in installed mode, the first test fails and the row goes under "updates".
  if (isProdInInstalledMode() || (isWorkflowShown() && !(isUpdate && isUninstallStarted()))) {
    subSection = "installed";
  } else if (isUpdate || isNewVersion) {
    subSection = "updates";
    if (section == "current-version") {
      // The flag is only ever raised here. Going through rows without updates doesn't lower it.
      findProxy<GlobalDataProxy>()->hasCurrentVersionUpdates = true;
    }
  } else {
    // The subsection is a member and outlives the call, so a row that has left both groups must
    // drop its old value.
    subSection.clear();
  }
  element.add("section", section);
  element.add("subSection", subSection);
  element.add("productName", baseProduct->displayName);
  if (!baseProduct->subHeading.empty()) element.add("subheading", baseProduct->subHeading);
  element.add("productVersion", baseProduct->version);
  element.add("productIconPath", baseProduct->iconPath);
  element.add("sortorder", baseProduct->sortIndex);
  element.add("buildType", packageTypeName(baseProduct->deploymentType));
  baseProduct->addCategories(element);
}

void ProductSessionData::addLinks(const XmlElement& element) const {
  const std::string& infoPage = baseProduct->productInfoPage;
  const std::string& tutorialPage = baseProduct->tutorialPage;
  // In install mode an offered version links to what is new in it, and other products link to
  // their information page. An installed product links to its tutorials, unless the download
  // manager installed it. In other modes no link is added here.
  if (productMode == ProductMode::INSTALL) {
    const bool isOffered = isNewVersion || isAppUpdate;
    if (!isOffered && !infoPage.empty()) addLink(element, "MoreInformation", infoPage);
    if (isOffered && !baseProduct->prodWhatsNewLink().empty()) {
      element.add("updateType", "AppUpdate");
      addLink(element, "WhatsNew", baseProduct->prodWhatsNewLink());
    }
  } else if (productMode == ProductMode::INSTALLED) {
    if (!tutorialPage.empty() && !isInstalledByDownloadManager) {
      addLink(element, "ViewTutorials", tutorialPage);
    } else if (!tutorialPage.empty() || !infoPage.empty()) {
      addLink(element, "MoreInformation", infoPage);
    }
  }
}

void ProductSessionData::addUpdates(const XmlElement& element) const {
  // Once the update is complete the row gets a link again, with the tutorials taking precedence
  // over the information page.
  if (currentView->getCurrentProdViewMode() == ProductViewMode::INSTALL_COMPLETE) {
    if (!baseProduct->tutorialPage.empty()) {
      addLink(element, "ViewTutorials", baseProduct->tutorialPage);
    } else if (!baseProduct->productInfoPage.empty()) {
      addLink(element, "MoreInformation", baseProduct->productInfoPage);
    }
  }
  // An app update is described by addLinks() and addReplacedVersion(), so it gets neither the
  // reboot flag nor the update texts.
  if (isAppUpdate) return;
  if (isInstalledByDownloadManager) {
    addLink(element, "MoreInformation", baseProduct->productInfoPage);
  } else {
    element.add("updateType", "WhatsNew");
  }
  element.add("rebootRequired", updateData.needsReboot ? "true" : "false");
  if (!isInstalledByDownloadManager) element.add("updatesInfoText", collateUpdateDescriptions());
}

// Adds what the user can do with the installed version that this one replaces: its row isn't
// listed, and it can still be launched and removed.
void ProductSessionData::addReplacedVersion(const XmlElement& element) const {
  const ProductSessionData* replaced = getLatestPrevVersionforAppUpdate();
  if (replaced == nullptr) {
    PANEL_LOG(Warning, kComponent, "Didn receive any previous version for App Update");
    return;
  }
  addManageOptions(element, *replaced);
  addIsLaunchable(element, *replaced);
}

std::string ProductSessionData::collateUpdateDescriptions() const {
  std::vector<std::string> texts;
  // Other products take their texts from the collected updates, while a "zvPackage" takes them
  // from its own description and those of its dependencies.
  if (!isZVProduct()) {
    PANEL_LOG(Detail, kComponent, "Querying getIncludedupdatesinfo for this product (%s)",
              baseProduct->sapCode.c_str());
    updateData.getIncludedUpdatesInfo(texts);
    if (!texts.empty()) {
      PANEL_LOG(Detail, kComponent, "This product (%s) has updatedescriptions > 0 ",
                baseProduct->sapCode.c_str());
    }
    return StringUtils::CombineStrings(texts, kSeparator);
  }
  // If this version is installed and no higher build applies, the row's own description is
  // skipped, and only dependencies with an update can contribute.
  if (!isInstalled || buildVersionUpdateApplicableForZVProduct()) {
    texts.push_back(zvUpdateDescription.value_or(""));
  }
  for (const ProductKey& key : dependencies) {
    const ProductSessionData* dependency = productsContainer().findRow(key);
    if (dependency != nullptr && dependency->isProdInUpdateMode()) {
      texts.push_back(dependency->zvUpdateDescription.value_or(""));
    }
  }
  // Missing descriptions were added as empty texts. Removing them before joining avoids stray
  // separators: "A", "" and "B" become "A{|}B".
  std::erase(texts, "");
  return StringUtils::CombineStrings(texts, kSeparator);
}

void ProductSessionData::setProdViewAsPerCurrentMode(bool showScrim) {
  if (findProxy<GlobalDataProxy>()->isAppClosing) return;
  XmlBuilder list("<productsInfo/>");
  list.add("databaseInfo", "");
  list.addGroup("actionDetails").add("UpdateProducts");
  // The returned text isn't needed here, since the call has already put the row into the list. It
  // also refreshes the text kept in the view.
  getProductRowUIXml("", false, list.addGroup("objects"));
  managerServices().sendPropertyChangeEventToUI(
      "productsAppListChanged", std::move(list),
      {.name = "list/row/" + viewContext, .isWhole = true}, showScrim);
}

bool ProductSessionData::sendChangeCollapseStateForSectionToUI() const {
  // The section is chosen by where the row is shown now, and the event opens it, since
  // "isCollapsed" is sent as "false".
  const char* section = shouldShowInCurrentSection() ? "current-version" : "previous-version";
  XmlBuilder change("<section/>");
  change.add("sectionName", section).add("isCollapsed", "false");
  managerServices().sendPropertyChangeEventToUI("sectionCollapseStateChange", std::move(change));
  return true;
}

}  // namespace velto::ProductsPanel
