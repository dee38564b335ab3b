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

// What can be done with a row's product: install it, use it, update it, or nothing.
enum class ProductMode { INSTALL = 0, INSTALLED = 1, UPDATE = 2, NOT_APPLICABLE = 3 };

// Options for the functions that show a stage of the work in a row, such as "Waiting".
struct StageOptions {
  bool send = true;          // send the row to the user interface at once
  bool isUninstall = false;  // the work is a removal
  bool isCancelEnabled = true;
};

// Options for the functions that show a percentage in a row.
struct ProgressOptions {
  bool isCancelEnabled = true;
  bool updateHeaderBar = true;  // show the percentage in the header bar, too
};

// What the panel is doing with a product, as the bar at the top of the client's window says it.
enum class HeaderBarActivity { INSTALLING, EXTRACTING, UNINSTALLING, REMOVING_OLD_VERSIONS };

// A row of the list: one version of a product, what is known about it on this machine, and how far
// the work on it is. `ProductsContainer` owns the row until the next reset of all data. Only the
// worker uses rows; other threads get a `RowSnapshot`.
class ProductSessionData {
 public:
  // Whether the row is for a component that several products share.
  enum SharedComponentKind {
    ORDINARY_PRODUCT = 0,
    INTERNAL_COMPONENT = 1,  // a component that is never shown
    EXTERNAL_COMPONENT = 2,  // a component that is shown once it is installed
  };

  explicit ProductSessionData(BaseProduct* product);
  ~ProductSessionData();
  ProductSessionData(const ProductSessionData&) = delete;
  ProductSessionData& operator=(const ProductSessionData&) = delete;

  // Fails when a kind of work is added, as a reminder. Decide then which of `isWorkflowActive`,
  // `isWorkflowShown`, `isInstallStarted` and `isUninstallStarted` have to count it.
  static_assert(platform::valueCount<RowWork> == 3);

  // Whether somebody works on the row's product, be it an install, an update or a removal. Work
  // that waits counts, too, and work that has failed and can be tried again. Any thread may ask.
  bool isWorkflowActive() const {
    return isWorkflowShown() || workers->hasAny(RowWork::MAKING_WAY);
  }
  // Whether somebody installs, updates or removes the row's product, and this row shows it. A
  // removal after the install of a newer version (`RowWork::MAKING_WAY`) doesn't count: the newer
  // version's row shows it. Any thread may ask.
  bool isWorkflowShown() const { return isInstallStarted() || workers->hasAny(RowWork::REMOVAL); }

  // Whether somebody installs or updates the row's product. An install that waits counts, too, and
  // one that has failed and can be tried again. Any thread may ask.
  bool isInstallStarted() const { return workers->hasAny(RowWork::INSTALL); }

  // Whether the row's product is being removed, be it for the user or for a newer version. A
  // removal that waits counts, too, and one that has failed and can be tried again. Any thread may
  // ask.
  bool isUninstallStarted() const {
    return workers->hasAny(RowWork::REMOVAL) || workers->hasAny(RowWork::MAKING_WAY);
  }

  // The build and its language set, and what follows from them

  // Chooses the build that the row uses, one of `candidateProducts`. Call
  // `addLocalizedProductInfoInSession` next, with a language set of that build.
  void setBaseProduct(BaseProduct* product);
  // Has the row use this language set, and finds out whether it is installed. Null stands for none.
  // The row also gets a copy of the preferences, with `language` as the install language.
  //
  // Does nothing if the panel has installed this version since the last full run, unless
  // `forceResolve`. `languageDiffers` has no effect.
  void addLocalizedProductInfoInSession(LocalizedProduct* languageSet,
                                        const AppsProductSessionPreferences* preferences,
                                        bool forceResolve, bool languageDiffers,
                                        const std::string& language);
  // Forgets what is known about the product on this machine, before the row is resolved again.
  // Language set and preferences stay if somebody works on the product, or if the panel has
  // installed this version since the last full run.
  void resetLocalizedProductInformation();
  // Fills `dependencies` with the products that the language set needs. Takes the highest patch of
  // the version that the language set names.
  void resolveDependencies();
  // Whether the row has a language set.
  bool isLocalizedProdInfoAvailableForThisProdSess() const { return localizedProduct; }

  // Returns the type of the row's package, such as ZORB or ZV_PACKAGE, which decides how it is
  // installed. UNKNOWN when the row has no language set.
  DeploymentType packageType() const;
  // Returns the row's install language: the one in which the product would be installed, and in
  // which the row looks for an installed one. A new choice of the user counts only once the row is
  // resolved again. Empty for a row that isn't resolved, such as one for stand-alone updates.
  std::string installLanguage() const;
  // Returns the language in which the row's build would be installed now. It follows from the
  // language that the user has chosen last. Empty when the build has no fitting one.
  std::string chosenLanguage() const;
  // Has the next install use the folder that the user has chosen last. Returns false when the row
  // had that folder already.
  bool takeInstallLocation();
  // Whether the row's language set is a "zvPackage", which "Setup" installs. False when it has
  // none.
  bool isZVProduct() const;
  // Whether the product is installed in the locale, or in the row's install language if `locale` is
  // empty. Appends its installer codes to `codes`, which must be empty before. `codes` can stay
  // empty although the product is installed, since only the ZORB installer gives it such codes. The
  // package codes that are found go into the row's `installedPackageCodes`.
  bool getInstalledVeltoCodesForLocale(std::vector<std::string>& codes, const std::string& locale);

  // Mode and view

  // Finds out what can be done with the product: sets `productMode`, the view that belongs to it,
  // and whether this version is offered beside or instead of an older one.
  void initProductMode(UpdatesContainer* updates);
  // Offers the newer version beside this installed one or instead of it.
  void offerNewerVersion() const;
  // Finds out which updates a row for stand-alone updates offers. `installedCodes` has the
  // installer codes of all installed products. Without an update the row isn't shown.
  void initProdModeForStandAlonePatch(const std::set<std::string>& installedCodes);
  // Looks in `updates`, which has all that the updater offers, for those of the installed product,
  // and notes them in the row's `updateData`. Does nothing in a row for stand-alone updates, which
  // come from the row's own channel.
  void populateUpdateSessionData(UpdatesContainer* updates);
  // Returns the best build that isn't a "zvPackage" and can be installed in the user's language or
  // one that replaces it. The row owns the build. Null when there is none.
  BaseProduct* olderBuild() const;
  // Has the row use its best build that isn't a "zvPackage", and returns true. Returns false, and
  // changes nothing, when the row has no such build in a language that suits the user.
  bool fallbackToNextPlatform();
  // Marks this version as installed. The row's view stays as it is. Always returns true.
  bool setProdModeInstalled();
  // Marks this version as not installed, after its removal. Resolve the row to learn what else that
  // changes.
  void setProdModeMissing();
  // Has the row show again what can be done with its product, such as after a session has ended.
  // Don't call this while somebody works on the product: the row may stop showing the progress.
  // `send` makes sure that the row is sent to the user interface.
  void resetViewVo(bool send);
  // Replaces the row's view with a new one of this kind. Does nothing when the view is of this kind
  // already. Doesn't send the row to the user interface.
  void setCurrentProdViewMode(ProductViewMode view);
  // Whether the row has a view of this kind. Never true for NEW_VERSION, whose view counts as
  // UPDATE.
  bool isShownAs(ProductViewMode view) const;
  bool isErrorShown() const { return isShownAs(ProductViewMode::ERROR); }

  bool isProdInInstalledMode() const { return productMode == ProductMode::INSTALLED; }
  bool isProdInInstallOrInstalledMode() const {
    return productMode == ProductMode::INSTALL || isProdInInstalledMode();
  }
  bool isProdInUpdateMode() const { return productMode == ProductMode::UPDATE; }

  // Whether anything can be done with the product on this machine.
  bool isProductApplicable() const { return productMode != ProductMode::NOT_APPLICABLE; }

  // Whether the product is installed, with or without an update on offer. If the row offers a
  // patch, the installed version can be an earlier one, which the patch changes. An install in
  // another language than the row's install language usually doesn't count.
  bool isOnMachine() const { return isProdInInstalledMode() || isProdInUpdateMode(); }

  // Whether this version is installed, and in the row's install language if the language matters.
  // So is a later one for which the row stands (`unlistedVersion`). True also when the panel has
  // installed the version after the row was resolved.
  bool isVersionThere() const { return isInstalled || isInstalledInSession; }

  // Versions

  // Whether this version is offered where an older one is installed, and the catalogue doesn't say
  // that it replaces that one. Its install may remove older versions all the same:
  // `versionsToRemove` tells which.
  bool isProductaNewVersion() const { return isNewVersion; }

  // Whether this version is offered to replace an installed older one.
  bool isProdanAppUpdate() const { return isAppUpdate; }
  void resetNewVersionState() { isNewVersion = false; }
  void resetAppUpdateState() { isAppUpdate = false; }

  // Whether the row offers to install this version, or shows its install until that is complete. To
  // the user the install may look like an update of an older version.
  bool isNewProduct() const;
  // Whether this version still has to be installed for a product that needs it. False when another
  // version with the same base version is installed or being installed, since that one will do.
  // This version itself counts as missing until its own install is complete.
  bool isMissing() const;
  // Whether a newer or an older version is being installed that will take the place of this one
  // (`replacements`). The list leaves out this row then, unless it shows work on its own product.
  // An install that has failed doesn't count.
  bool isHiddenPreviousVersion() const;
  // Whether this is the latest version of its product that can be used on this machine.
  bool isLatestVersion() const;
  // Whether this is the latest version of a product that the list no longer offers as a new
  // application. The user may still get it: from the menu of older versions or, where an older
  // version is installed, as an update.
  bool isEOLProduct() const;
  bool isCurrentVersionproduct() const { return baseProduct->isInCurrentVersionGroup; }

  // Whether the row belongs to the section "current-version" of the list, and otherwise to
  // "previous-version". Says nothing about the rows in "newapp", which only offer an install.
  bool shouldShowInCurrentSection() const;
  // Whether the row offers a current version as an update of an installed older one. The panel
  // doesn't call this.
  bool isCurrVerUpdateSec_InstallModeProd() const;
  // Whether the row offers one of the previous versions as an update of an installed older one.
  // False if a higher version of the product is installed or can be installed. The panel doesn't
  // call this.
  bool isPrevVerUpdateSec_InstallModeProd() const;
  // Whether the row offers the latest version, and an older one is installed. To the user its
  // install looks like an update.
  bool isUpdateExperienceMode() const;
  // Whether the product belongs to this category of the filter above the list. All products with an
  // update on offer belong to "UpdateOnlyFiler". The panel doesn't call this.
  bool isProductIncludedInCategory(const std::string& category) const;
  // Whether the row is for a component that several products share, and that is never shown.
  bool isInternalSharedComponent() const { return sharedComponentKind == INTERNAL_COMPONENT; }
  // Whether the row is for a component that several products share, and that is shown once it is
  // installed.
  bool isExternalSharedComponent() const { return sharedComponentKind == EXTERNAL_COMPONENT; }

  // Whether the row has builds of several types, such as a "zvPackage" and a ZORB product. The
  // panel doesn't call this.
  bool areMultipleBuildTypesAvailable() const;
  // Whether this version has a perpetual licence: users have bought it and don't subscribe to it.
  // The catalogue has such versions in the group "XJ6".
  bool isXJ6Product() const;
  // Whether the row is for a ZORB product that was installed, but not by the ZORB installer.
  bool isZORBWrappedProductInstalledWithoutZORBWrapper() const;
  // Whether an install of this version keeps the older ones and doesn't ask the user about them.
  // That is so if the catalogue wants it for this version, and one of the installed older ones has
  // a perpetual licence. An "update all" of the current versions ignores this, since it decides for
  // all its products. `versionsToRemove` tells what an install really removes.
  bool keepsPerpetualVersions() const;
  // Whether the installed "zvPackage" of this version has a lower build number than the row's
  // build, and so can be updated. Means nothing when the version isn't installed: after a removal,
  // the old build number still counts.
  bool buildVersionUpdateApplicableForZVProduct() const;
  // Returns the highest installed version that this one replaces, or null.
  ProductSessionData* getLatestPrevVersionforAppUpdate() const;
  // Returns the product code and the version, by which `ProductsContainer::findRow` finds the row.
  ProductKey key() const { return {baseProduct->sapCode, baseProduct->version}; }

  // Returns the row's own version, even if it isn't installed. But if the row stands for a later
  // one (`unlistedVersion`), returns that. And if the row offers a patch, returns the installed
  // version that the patch would change, or an empty text if that was removed meanwhile.
  std::string installedVersion() const;
  // Returns the installed older versions that an install of this one removes. They follow from the
  // catalogue and from what the user has answered so far. All code that needs to know them asks
  // here.
  std::vector<ProductSessionData*> versionsToRemove(const InstallRequest& request) const;
  // Whether the user still has to decide if the install removes older versions or keeps them. May
  // be true when none is installed. Until he has decided, `versionsToRemove` returns only those
  // that he can't keep.
  bool isRemovalUndecided(const InstallRequest& request) const;
  // Returns a check box of the dialog before an update to this version: whether the user sees it,
  // whether he can change it, and whether it is checked at first. All three are true unless the
  // catalogue says otherwise. The box for the removal of older versions also depends on what is
  // installed.
  CurrentVersionDialogOption dialogOption(DialogOption option) const;
  // Returns the installed older versions that are removed before this one is installed, in whatever
  // language they are. The user can't keep them.
  std::vector<ProductSessionData*> upgradedVersions() const;
  // Whether an older version is installed which this one replaces, or beside which it is offered.
  // The version that a patch changes doesn't count.
  bool hasPredecessor() const;

  // Launching and uninstalling

  // Sets `launchPath` to the path of the installed application, or to an empty text when there is
  // none. Asks the database or the interface layer.
  void populateLaunchAppInfo();
  // Finds out whether the installed product can be removed, and sets `canBeUninstalled`. If the
  // uninstaller needs the file at `proxyFilePath` and there is none, creates one.
  void populateUninstallInfo();
  bool canProductbeUninstalled() const { return canBeUninstalled; }
  const std::string& getNonZorbProxyFilePath() const { return proxyFilePath; }

  // Sets `proxyFilePath`, the path of the file that tells the uninstaller about the package.
  // Deletes the file at the old path, with its folder, if the row itself has created it.
  void setNonZorbProxyFilePath(const std::string& path);
  // Appends to `apps` the product versions that this kind of work affects: the row's own, and those
  // of other products that may be installed, updated or removed with it. The maker's service is
  // then asked which processes may be in the way. If an install removes older versions, call this
  // for their rows, too. Always returns true.
  bool populateConflictingDataForProductSession(
      ZVProductWorkflow workflow, std::vector<ConflictingProcessVO::_singleAppData>& apps) const;

  // The row's document

  // Adds an XML element to `list` that describes the row to the user interface, and returns the
  // element's text. When the row has no view, adds nothing and returns an empty text. With
  // `withSectionData`, the element also contains `section`, such as "current-version", and the
  // row's names, icon and categories. A complete list needs these; a change of the row doesn't.
  std::string getProductRowUIXml(const std::string& section, bool withSectionData,
                                 const YELMUtils::XmlElement& list);
  // Sends this row to the user interface as it looks now, without the rest of the list. In spite of
  // the name, its view doesn't change. With `showScrim`, the container also covers the panel with
  // an error about the network, until the user closes that.
  void setProdViewAsPerCurrentMode(bool showScrim);
  // Has the user interface open the section of the list in which the row is. Always returns true.
  bool sendChangeCollapseStateForSectionToUI() const;

  // What the row shows while somebody works on its product. These functions change the view and
  // send the row to the user interface; those with an option `send` only if it is set. A percentage
  // never goes down, except back to 0.

  // Has the row show "Waiting", whatever the work waits for: its turn in a queue, administrator
  // rights or another step. The functions whose names say what it waits for, such as
  // `updateWaitingDownloadVo`, show the same.
  void updateWaitingVo(const StageOptions& options = {});
  void updateWaitingDownloadVo(const StageOptions& options = {}) { updateWaitingVo(options); }
  void updateWaitingForUpdateVo(bool send) { updateWaitingVo({.send = send}); }
  // Has the row show "Waiting". The panel doesn't call this.
  void updateWaitingExtractingVo() { updateWaitingVo(); }
  // Has the row show "Waiting".
  void updateWaitingInstallingVo() { updateWaitingVo(); }

  // Has the row show "Waiting" in place of an error. The view from before the error doesn't come
  // back, in spite of the name.
  void revertBackToPrevView() { updateWaitingVo(); }

  // Has the row show progress, with Cancel enabled or not, and sends it to the user interface. The
  // panel doesn't call this.
  void setDownloadingCancelButtonState(bool isEnabled);
  // Has the row show progress, with Cancel enabled or not, and sends it to the user interface. The
  // panel doesn't call this.
  void setExtractingCancelButtonState(bool isEnabled) {
    setDownloadingCancelButtonState(isEnabled);
  }
  // Has the row show progress, with Cancel enabled or not, and sends it to the user interface. The
  // panel doesn't call this.
  void setInstallingCancelButtonState(bool isEnabled) {
    setDownloadingCancelButtonState(isEnabled);
  }
  // Shows the percentage in the row and, unless `options.updateHeaderBar` is false, in the header
  // bar. A percentage that isn't higher than the last one is ignored, except 0.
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
  // Shows the percentage of a removal, which the user can't cancel.
  void updateUninstallingVo(int percentage);
  // Shows that the download is being extracted.
  void updateExtractingVo(bool cancelEnabled);
  // Shows that the work is being cancelled. Does nothing while the panel closes.
  void updateDownloadCancellingStatus();
  // Shows that the work is being cancelled. The panel doesn't call this.
  void updateInstallationCancellingStatus() { updateDownloadCancellingStatus(); }
  // Shows that the updates are being cancelled.
  void updateUpdatesCancellingStatus() { updateDownloadCancellingStatus(); }

  // Shows "Finishing": the updates were cancelled, but one is still being installed. Does nothing
  // while the panel closes.
  void updateUpdatesFinishingStatus();
  // Shows that the install is complete. Sends the row to the user interface only if `send`.
  // `withLaunchPath` has no effect.
  void updateInstallationCompleteVo(bool withLaunchPath, bool send);
  // Has the row show that its updates are installed, and sends it to the user interface. Changes
  // only what the user sees.
  void updateCompletedStatus();
  // Shows the error in the row, which keeps a copy. If the error's `showScrim` is set, also covers
  // the panel. Then clears `showScrim`, so that this happens only once. `flag` has no effect.
  void updateErrorFromBaseVO(BaseErrorVo& error, bool flag);
  // Shows the progress in the header bar, at the top of the client's window, if the bar is about
  // this row. Empties the bar if `state` isn't IN_PROGRESS, or without a percentage.
  void updateStatusBarProgress(HeaderBarData::HeaderBarState state, int percentage = -1,
                               HeaderBarActivity activity = HeaderBarActivity::INSTALLING);

  // Counts the claims on this row, and so tells whether somebody works on its product.
  const std::shared_ptr<RowWorkers> workers = std::make_shared<RowWorkers>();
  // Whether the product isn't available in the language that the user wanted. `installLanguage`
  // returns the one that is used instead. Nothing reads this.
  bool isLanguageSubstituted = false;
  // Whether this version is offered where an older one is installed, and the catalogue doesn't say
  // that it replaces that one. Its install may remove older versions all the same:
  // `versionsToRemove` tells which.
  bool isNewVersion = false;
  bool canBeUninstalled = true;
  // Whether the row itself has created the file at `proxyFilePath`, which describes the package to
  // the uninstaller. The row then deletes the file when it is no longer needed.
  bool isProxyFileCreated = false;
  // Whether this version is offered to replace an installed older one. The host's thread reads it,
  // too.
  std::atomic<bool> isAppUpdate = false;
  // The build that the row uses: one of `candidateProducts`, or `standAloneProduct`. Never null.
  BaseProduct* baseProduct;
  // The builds that can be installed on this machine, best first.
  std::vector<std::unique_ptr<BaseProduct>> candidateProducts;
  // The language set that the row uses. It belongs to `baseProduct`. Null until the row is
  // resolved, and when the build has no language that suits the user. Always null in a row for
  // stand-alone updates.
  LocalizedProduct* localizedProduct = nullptr;
  // The row's own copy of the user's choices for installs, such as the language and the folder.
  // Null until the row is resolved, and always in a row for stand-alone updates.
  std::unique_ptr<AppsProductSessionPreferences> sessionPreferences;
  ProductMode productMode = ProductMode::NOT_APPLICABLE;
  // Whether the panel has installed this version since the last full run. Becomes false when the
  // version is found missing. A later install, update or removal may also set this to false, even
  // if it is cancelled. So false doesn't mean that the version isn't installed.
  bool isInstalledInSession = false;
  // Whether the updates that the updater has offered for the product are installed. While this is
  // true, no update session can begin for the row. Stays true when the row is resolved, unless
  // there are further updates. Never true for a "zvPackage", which "Setup" updates.
  bool isUpdateCompleted = false;
  // Whether the interface layer has installed the product, and the updates that follow the install
  // aren't done yet.
  bool isInstalledByDownloadManager = false;
  // The other versions, newer or older, that are being installed at the moment to take the place of
  // this one. Installs that wait or have failed can be among them, too. `isHiddenPreviousVersion`
  // tells whether this row is hidden because of them.
  std::set<const ProductSessionData*> replacements;
  // The installer codes under which the ZORB product is installed.
  std::vector<std::string> installedCodes;
  // The package codes under which the product is installed. A ZORB product that has only these, and
  // no `installedCodes`, was installed without the ZORB installer.
  std::vector<std::string> installedPackageCodes;
  // If one of these older versions is installed, the panel offers this version. Another set,
  // `uninstallSet`, says whether this version replaces the installed one.
  std::set<ProductKey> previousVersionsSet;
  // The older versions that this one replaces. The flag beside each says whether the user can still
  // choose it from the menu of older versions. An install doesn't always remove just these:
  // `versionsToRemove` tells which.
  std::set<std::pair<ProductKey, bool>> uninstallSet;
  // The product code of `highestNewerVersion`. It is the row's own, or empty when there is no newer
  // version.
  std::string highestNewerSapCode;
  // The highest version that is offered to users who have this one installed. Empty when there is
  // none.
  std::string highestNewerVersion;
  // Whether this version is installed in the row's install language. For a product whose language
  // doesn't matter, such as a "zvPackage" with one language set for all languages, an install in
  // any language counts. A later version counts, too, if the row stands for it (`unlistedVersion`).
  // Set when the row is resolved, and when the panel has installed or removed the version.
  bool isInstalled = false;
  // A later version than the row's own, if that is installed but missing in the catalogue. The row
  // of the next lower one then stands for it, since "Setup" has only one of them there at a time.
  std::string unlistedVersion;
  // Whether the interface layer has patched the installed product. Never true for a "zvPackage".
  bool isPatchApplied = false;
  // Whether the user can choose this version from the menu of older versions. Set whenever the list
  // is made. An installed version can be there, too, if the interface layer has patched it, or if
  // the row stands for a later version: installing the row's version undoes the patches.
  bool isOfferedAsPreviousVersion = false;
  // The program that has asked for the work on the product, as usage events name it. It is always
  // "VORQ", the desktop client.
  std::string requestingClient = "VORQ";
  ProductUpdateSessionData updateData;
  // What the maker's service says about the update of this "zvPackage", for the user to read.
  // Nothing until the service was asked.
  std::optional<std::string> zvUpdateDescription;
  // If the row offers a patch of a "zvPackage": the installed version that the patch changes, which
  // is its base version or an earlier patch of that. In other rows this may be out of date.
  std::string zvUpdatedVersion;
  // The row's name in messages, such as "BBBB_1.0". For stand-alone updates it is their channel's
  // id. May be empty in a row that the list doesn't show.
  std::string viewContext;
  // The path by which the installed application is launched. Empty when none is found. The path
  // stays when the version is removed.
  std::string launchPath;
  // The path of the file that tells the uninstaller about a package that isn't a ZORB product. A
  // path doesn't mean that there is such a file: rows of ZORB products have one, too.
  std::string proxyFilePath;
  // The name of the action list whose actions are being carried out for this row at the moment.
  // Empty at all other times. Only `performActions` sets it.
  std::string requestSource;
  // What an install of this version is asked to do, and how. `requestInstall` sets it and starts
  // the install, which takes it over at once. Removals and updates don't use it.
  InstallRequest nextRequest;
  // How the row is drawn at the moment. Null when nothing can be done with the product. The list
  // may also leave out a row that has a view.
  std::unique_ptr<BaseProdViewMode> currentView;
  // The part of the section in which the row was last listed: "installed", "updates" or none.
  std::string subSection;
  SharedComponentKind sharedComponentKind = ORDINARY_PRODUCT;
  // The versions of other products that this one needs.
  std::vector<ProductKey> dependencies;
  // The product of a row for stand-alone updates. Null for all other rows, which have
  // `candidateProducts`.
  std::unique_ptr<BaseProduct> standAloneProduct;

 private:
  // Parts of the row's document

  void addSectionData(const YELMUtils::XmlElement& element, const std::string& section);
  void addLinks(const YELMUtils::XmlElement& element) const;
  void addUpdates(const YELMUtils::XmlElement& element) const;
  void addReplacedVersion(const YELMUtils::XmlElement& element) const;
  std::string collateUpdateDescriptions() const;

  // What the row shows while somebody works on its product

  ProdProgressMode& showProgress();
  void showStage(ProdProgressMode::Stage stage, const StageOptions& options);
  void showPercentage(int percentage, bool cancelEnabled);
  void showLastStage(ProdProgressMode::Stage stage);
  void relistOtherVersions() const;
  void clearHeaderBar();

  // Finding out the mode

  void initMissingMode(UpdatesContainer* updates);
  void initPatchMode();
  void initInstalledMode(UpdatesContainer* updates);
  void offerOtherVersions() const;
  void setAppropriateInstallViewMode();
  void showUpdateView();
  void checkForAppUpdateMode();
  void checkForNewVersionMode();
  bool isDistinctBuild(const ProductSessionData* other) const;
  bool isZVProductAnUpdate();
  // Whether this version or a newer patch of it is installed, in any language. Asks the database.
  bool isPatchOrVersionInstalled() const;
  bool ifAnyOldPerpetualBuildInstalled() const;
  bool isRemovalWanted(const InstallRequest& request) const;
  CurrentVersionDialogOption catalogueOption(DialogOption option) const;
  std::vector<ProductSessionData*> removableOlderVersions() const;
  bool isBaseVersionNonZVBuildInstalled() const;
  bool updateAvailableForInvisibleDependency() const;

  // The file that tells the uninstaller about a package

  void initNonZorbProxyFilePath();
  void readProxyFile();
  bool createNonZorbProxyFileFromCustomData(std::string document, std::string& path) const;
  bool isInstalledByOtherPackage() const;
};

}  // namespace velto::ProductsPanel
