#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "catalog/BaseProduct.h"
#include "catalog/ConflictingProcessVO.h"
#include "catalog/ProductUpdateSessionData.h"
#include "catalog/RowClaim.h"
#include "clients/ContainerBars.h"
#include "platform/Enumerations.h"
#include "sessions/InstallRequest.h"
#include "sessions/SessionTypes.h"
#include "ui/BaseProdViewMode.h"

namespace YELMUtils {
struct XmlElement;
}

namespace velto::ProductsPanel {

class AppsProductSessionPreferences;
class UpdatesContainer;

enum class ProductMode { INSTALL = 0, INSTALLED = 1, UPDATE = 2, NOT_APPLICABLE = 3 };

// How a row shows a stage of its workflow.
struct StageOptions {
  bool send = true;
  bool isUninstall = false;
  bool isCancelEnabled = true;
};

// How it shows a percentage.
struct ProgressOptions {
  bool isCancelEnabled = true;
  bool updateHeaderBar = true;
};

// What the header bar says of a row.
enum class HeaderBarActivity { INSTALLING, EXTRACTING, UNINSTALLING, REMOVING_OLD_VERSIONS };

// A row of the list: one version of a product, what is known about it on this machine, and how far
// its workflow has got. The products container owns it, until the next reset of all data. Only the
// worker uses rows; other threads get a RowSnapshot.
class ProductSessionData {
 public:
  enum SharedComponentKind {
    ORDINARY_PRODUCT = 0,
    INTERNAL_COMPONENT = 1,  // never shown
    EXTERNAL_COMPONENT = 2,
  };

  explicit ProductSessionData(BaseProduct* product);
  ~ProductSessionData();
  ProductSessionData(const ProductSessionData&) = delete;
  ProductSessionData& operator=(const ProductSessionData&) = delete;

  // Who works on it. For any thread. A new kind of work has to find its place in these answers.

  static_assert(platform::valueCount<RowWork> == 3);
  bool isWorkflowActive() const {
    return isWorkflowShown() || workers->hasAny(RowWork::MAKING_WAY);
  }
  // In this row.
  bool isWorkflowShown() const { return isInstallStarted() || workers->hasAny(RowWork::REMOVAL); }
  bool isInstallStarted() const { return workers->hasAny(RowWork::INSTALL); }
  bool isUninstallStarted() const {
    return workers->hasAny(RowWork::REMOVAL) || workers->hasAny(RowWork::MAKING_WAY);
  }

  // The build and its language set, and what follows from them

  // Takes one of the candidates.
  void setBaseProduct(BaseProduct* product);
  // Does nothing for a version that this run installed, unless `forceResolve`. The set may be null.
  void addLocalizedProductInfoInSession(LocalizedProduct* languageSet,
                                        const AppsProductSessionPreferences* preferences,
                                        bool forceResolve, bool languageDiffers,
                                        const std::string& language);
  void resetLocalizedProductInformation();
  // Finds the highest patch of each version that the language set needs.
  void resolveDependencies();
  bool isLocalizedProdInfoAvailableForThisProdSess() const { return localizedProduct; }
  // UNKNOWN without a language set.
  DeploymentType packageType() const;
  // Empty without preferences.
  std::string installLanguage() const;
  // What the build has for the language that the user has chosen last. Empty for none.
  std::string chosenLanguage() const;
  // From now on it is the folder that the user has chosen last. False when it was before.
  bool takeInstallLocation();
  // Answers no without a language set.
  bool isZVProduct() const;
  // Those of the row's own language when `locale` is empty. The codes are appended.
  bool getInstalledVeltoCodesForLocale(std::vector<std::string>& codes, const std::string& locale);

  // Mode and view

  // Works out the mode, and the view unless a workflow runs.
  void initProductMode(UpdatesContainer* updates);
  void initProdModeForStandAlonePatch(const std::set<std::string>& installedCodes);
  void populateUpdateSessionData(UpdatesContainer* updates);
  // The best build that is no "zvPackage"; null when there is none in the install language.
  BaseProduct* olderBuild() const;
  // Takes that one. False without it.
  bool fallbackToNextPlatform();
  bool setProdModeInstalled();
  // It was removed. What else that changes is known once the row is resolved.
  void setProdModeMissing();
  // Goes back to the view that the mode asks for.
  void resetViewVo(bool send);
  // A view of that kind stays, with what it holds.
  void setCurrentProdViewMode(ProductViewMode view);
  bool isShownAs(ProductViewMode view) const;
  bool isErrorShown() const { return isShownAs(ProductViewMode::ERROR); }

  bool isProdInInstalledMode() const { return productMode == ProductMode::INSTALLED; }
  bool isProdInInstallOrInstalledMode() const {
    return productMode == ProductMode::INSTALL || isProdInInstalledMode();
  }
  bool isProdInUpdateMode() const { return productMode == ProductMode::UPDATE; }
  bool isProductApplicable() const { return productMode != ProductMode::NOT_APPLICABLE; }
  // Installed, with or without an update.
  bool isOnMachine() const { return isProdInInstalledMode() || isProdInUpdateMode(); }
  // This very version is there. It may have come since the row was resolved.
  bool isVersionThere() const { return isInstalled || isInstalledInSession; }

  // Versions

  bool isProductaNewVersion() const { return isNewVersion; }
  bool isProdanAppUpdate() const { return isAppUpdate; }
  void resetNewVersionState() { isNewVersion = false; }
  void resetAppUpdateState() { isAppUpdate = false; }
  bool isNewProduct() const;
  // Neither this version nor a patch of it is there, in any language, or on its way.
  bool isMissing() const;
  // It is left out of the list while another version is being installed in its place.
  bool isHiddenPreviousVersion() const;
  bool isEOLProduct() const;
  bool isCurrentVersionproduct() const { return baseProduct->isInCurrentVersionGroup; }
  bool shouldShowInCurrentSection() const;
  bool isCurrVerUpdateSec_InstallModeProd() const;
  bool isPrevVerUpdateSec_InstallModeProd() const;
  // Either of the two.
  bool isUpdateExperienceMode() const;
  bool isProductIncludedInCategory(const std::string& category) const;
  bool isInternalSharedComponent() const { return sharedComponentKind == INTERNAL_COMPONENT; }
  bool isExternalSharedComponent() const { return sharedComponentKind == EXTERNAL_COMPONENT; }
  bool areMultipleBuildTypesAvailable() const;
  bool isXJ6Product() const;
  bool isZORBWrappedProductInstalledWithoutZORBWrapper() const;
  // An older version was bought for good, and this one never removes such versions.
  bool keepsPerpetualVersions() const;
  bool buildVersionUpdateApplicableForZVProduct() const;
  // The highest installed version whose place this one takes, or null.
  ProductSessionData* getLatestPrevVersionforAppUpdate() const;
  // By which all patches of one version are the same.
  ProductKey baseVersion() const { return {baseProduct->sapCode, baseProduct->baseVersion}; }
  // The row's own version, or the earlier one that its update is for. Empty when that is gone.
  std::string installedVersion() const;
  // The installed versions that an install of this one removes, by what the user has said so far
  // and by the catalogue. Whoever wants to know it asks here.
  std::vector<ProductSessionData*> versionsToRemove(const InstallRequest& request) const;
  // Whether they go is left to him, and he hasn't said it yet: so far they stay.
  bool isRemovalUndecided(const InstallRequest& request) const;
  // The box of the dialog before an update to this version.
  CurrentVersionDialogOption dialogOption(DialogOption option) const;
  // Those that its own medium removes, whatever the user says, and whatever language they are in.
  std::vector<ProductSessionData*> upgradedVersions() const;
  // An older version is there, beside which it is installed or in whose place.
  bool hasPredecessor() const;

  // Launching and uninstalling

  void populateLaunchAppInfo();
  void populateUninstallInfo();
  bool canProductbeUninstalled() const { return canBeUninstalled; }
  const std::string& getNonZorbProxyFilePath() const { return proxyFilePath; }
  // Deletes the old file first, with its folder, if this row wrote it.
  void setNonZorbProxyFilePath(const std::string& path);
  // Adds the applications that the workflow disturbs, each once. Always true.
  bool populateConflictingDataForProductSession(
      ZVProductWorkflow workflow, std::vector<ConflictingProcessVO::_singleAppData>& apps) const;

  // The row's document

  // Adds the row to the list, and answers its text. Without a view there is none. Section, names,
  // icon and categories are there only `withSectionData`.
  std::string getProductRowUIXml(const std::string& section, bool withSectionData,
                                 const YELMUtils::XmlElement& list);
  // Sends the row alone.
  void setProdViewAsPerCurrentMode(bool showScrim);
  // Has the user interface open the row's section.
  bool sendChangeCollapseStateForSectionToUI() const;

  // Steps of a workflow. Each changes the view and sends the row; one that takes `send` does so
  // only when asked. A percentage never goes down, except back to 0.

  void updateWaitingVo(const StageOptions& options = {});
  void updateWaitingDownloadVo(const StageOptions& options = {}) { updateWaitingVo(options); }
  void updateWaitingForUpdateVo(bool send) { updateWaitingVo({.send = send}); }
  void updateWaitingExtractingVo() { updateWaitingVo(); }
  void updateWaitingInstallingVo() { updateWaitingVo(); }
  // Back to waiting.
  void revertBackToPrevView() { updateWaitingVo(); }
  void setDownloadingCancelButtonState(bool isEnabled);
  void setExtractingCancelButtonState(bool isEnabled) {
    setDownloadingCancelButtonState(isEnabled);
  }
  void setInstallingCancelButtonState(bool isEnabled) {
    setDownloadingCancelButtonState(isEnabled);
  }
  void updateDownloadingVo(int percentage, const ProgressOptions& options = {});
  void updateDownloadProgress(int percentage, const ProgressOptions& options = {}) {
    updateDownloadingVo(percentage, options);
  }
  void updateInstallingVo(int percentage, const ProgressOptions& options = {}) {
    updateDownloadingVo(percentage, options);
  }
  void updateInstallProgress(int percentage, const ProgressOptions& options = {}) {
    updateDownloadingVo(percentage, options);
  }
  // It can't be cancelled.
  void updateUninstallingVo(int percentage);
  void updateExtractingVo(bool cancelEnabled);
  void updateDownloadCancellingStatus();
  void updateInstallationCancellingStatus() { updateDownloadCancellingStatus(); }
  void updateUpdatesCancellingStatus() { updateDownloadCancellingStatus(); }
  void updateUpdatesFinishingStatus();
  void updateInstallationCompleteVo(bool withLaunchPath, bool send);
  void updateCompletedStatus();
  // Copies the error, and clears its scrim flag once the row is sent.
  void updateErrorFromBaseVO(BaseErrorVo& error, bool flag);
  // Does nothing unless the header bar shows this row.
  void updateStatusBarProgress(HeaderBarData::HeaderBarState state, int percentage = -1,
                               HeaderBarActivity activity = HeaderBarActivity::INSTALLING);

  const std::shared_ptr<RowWorkers> workers = std::make_shared<RowWorkers>();
  // The install language wasn't to be had: this is the next best.
  bool isLanguageSubstituted = false;
  // Offered beside an installed older version.
  bool isNewVersion = false;
  bool canBeUninstalled = true;
  // The file at `proxyFilePath` is the row's own, and goes with it.
  bool isProxyFileCreated = false;
  // Takes the place of an installed older version. The host's thread reads it too.
  std::atomic<bool> isAppUpdate = false;
  // The chosen one of `candidateProducts`, or else `standAloneProduct`.
  BaseProduct* baseProduct;
  // The builds for this machine, best first.
  std::vector<std::unique_ptr<BaseProduct>> candidateProducts;
  // Belongs to `baseProduct`. Null when no language set will do.
  LocalizedProduct* localizedProduct = nullptr;
  // The row's own copy; null until a language set was attached.
  std::unique_ptr<AppsProductSessionPreferences> sessionPreferences;
  ProductMode productMode = ProductMode::NOT_APPLICABLE;
  // This run installed this very version, and it wasn't undone.
  bool isInstalledInSession = false;
  bool isUpdateCompleted = false;
  // Until the updates that follow the install are done.
  bool isInstalledByDownloadManager = false;
  // The versions whose installs will remove this one.
  std::set<const ProductSessionData*> replacements;
  std::vector<std::string> installedCodes;
  std::vector<std::string> installedPackageCodes;
  // The older versions that this new version stands beside.
  std::set<ProductKey> previousVersionsSet;
  // The older versions whose place this one takes, and whether they stay listed.
  std::set<std::pair<ProductKey, bool>> uninstallSet;
  // The highest version that has this one in its `previousVersionsSet`.
  std::string highestNewerSapCode;
  std::string highestNewerVersion;
  // In the chosen language.
  bool isInstalled = false;
  bool isPatchApplied = false;
  bool isOfferedAsPreviousVersion = false;
  // Who asked for the workflow, for analytics.
  std::string requestingClient = "VORQ";
  ProductUpdateSessionData updateData;
  // What the maker's service says about the update of a "zvPackage". Nothing until it was asked.
  std::optional<std::string> zvUpdateDescription;
  // The installed version that this "zvPackage" updates.
  std::string zvUpdatedVersion;
  // The row's name in the user interface.
  std::string viewContext;
  std::string launchPath;
  // Tells the uninstaller about a package of another installer.
  std::string proxyFilePath;
  // The list whose actions are done just now. Set only by `performActions`.
  std::string requestSource;
  // What its next session is asked for with. Set only by `requestInstall`.
  InstallRequest nextRequest;
  // Null when the row isn't shown.
  std::unique_ptr<BaseProdViewMode> currentView;
  // As last written into the row's document.
  std::string subSection;
  SharedComponentKind sharedComponentKind = ORDINARY_PRODUCT;
  std::vector<ProductKey> dependencies;
  // The product of a stand-alone row, which has no candidates.
  std::unique_ptr<BaseProduct> standAloneProduct;

 private:
  // Of the row's document.
  void addSectionData(const YELMUtils::XmlElement& element, const std::string& section);
  void addLinks(const YELMUtils::XmlElement& element) const;
  void addUpdates(const YELMUtils::XmlElement& element) const;
  void addReplacedVersion(const YELMUtils::XmlElement& element) const;
  std::string collateUpdateDescriptions() const;

  // Of the steps.
  ProdProgressMode& showProgress();
  void showStage(ProdProgressMode::Stage stage, const StageOptions& options);
  void showPercentage(int percentage, bool cancelEnabled);
  void showLastStage(ProdProgressMode::Stage stage);
  void relistOtherVersions() const;
  void clearHeaderBar();

  // Of the mode.
  void initMissingMode(UpdatesContainer* updates);
  void initPatchMode();
  void initInstalledMode(UpdatesContainer* updates);
  void offerNewerVersion() const;
  void offerOtherVersions() const;
  void setAppropriateInstallViewMode();
  void showUpdateView();
  void checkForAppUpdateMode();
  void checkForNewVersionMode();
  bool isDistinctBuild(const ProductSessionData* other) const;
  bool isLatestVersion() const;
  bool isZVProductAnUpdate();
  // By the database, in any language: this version, or a patch of it.
  bool isPatchOrVersionInstalled() const;
  bool ifAnyOldPerpetualBuildInstalled() const;
  bool isRemovalWanted(const InstallRequest& request) const;
  CurrentVersionDialogOption catalogueOption(DialogOption option) const;
  std::vector<ProductSessionData*> removableOlderVersions() const;
  bool isBaseVersionNonZVBuildInstalled() const;
  bool updateAvailableForInvisibleDependency() const;

  // Of the file that tells the uninstaller about the package.
  void initNonZorbProxyFilePath();
  void readProxyFile();
  bool createNonZorbProxyFileFromCustomData(std::string document, std::string& path) const;
  bool isInstalledByOtherPackage() const;
};

}  // namespace velto::ProductsPanel
