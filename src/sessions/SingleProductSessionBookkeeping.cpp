#include <algorithm>
#include <limits>
#include <utility>

#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "catalog/Versions.h"
#include "clients/ContainerBars.h"
#include "core/base/NotificationBodies.h"
#include "core/base/Notify.h"
#include "global/FeatureSwitches.h"
#include "global/GlobalSessionProxy.h"
#include "operations/DeploymentEvents.h"
#include "pimdb/PIMDBInterface.h"
#include "platform/Clock.h"
#include "sessions/DownloadAssets.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/StringUtils.h"

// The progress of the session's download, other versions of its product, and its places in the
// queues.
namespace velto::ProductsPanel {

using YELMUtils::FileUtils;

namespace {

// The folder of the files that createPreferenceMarkerFile() writes, below the maker's folder in the
// user's home. The applications look for them there.
constexpr const char* kPreferenceMarkers[] = {"YELM", "com.velto.vorq.apps", "QZPrefMigration"};

void setReplacement(ProductSessionData* row, const ProductSessionData* replacement,
                    bool isReplaced) {
  if (isReplaced) {
    row->replacements.insert(replacement);
  } else {
    row->replacements.erase(replacement);
  }
}

// A version is hidden with its patches.
void setHidden(const std::vector<ProductSessionData*>& rows, const ProductSessionData* replacement,
               bool isHidden) {
  for (const ProductSessionData* row : rows) {
    for (ProductSessionData* build : productsContainer().buildsOf(row)) {
      setReplacement(build, replacement, isHidden);
    }
  }
}

// Resolves the row for the language in which its version is installed. The row may follow another
// one that the user has chosen since.
void resolveAsInstalled(ProductSessionData* row) {
  const std::string language = QZMGlobalCommonUtils::languageThere(row);
  if (language == row->installLanguage()) return;
  const ResolveLanguageRequest request{
      .productSession = row, .forceResolve = true, .language = language};
  notify(notifications::ResolveInstallLanguageForProductSession::
             RESOLVE_INSTALL_LANGUAGE_FOR_SINGLE_PRODUCT_COMMAND,
         &request);
}

void setInRollback(const ProductSessionData* row, bool isInRollback) {
  for (ProductSessionData* build : productsContainer().buildsOf(row)) {
    if (compareVersions(build->baseProduct->version, row->baseProduct->version) > 0) {
      setReplacement(build, row, isInRollback);
    }
  }
}

}  // namespace

// --- Download ---

void SingleProductSession::startDownloadIntercept() {
  downloadStartTime = platform::nowInSeconds();
  downloadStartBytes = progressData.bytesDone;
}

ProgressDataVo* SingleProductSession::getNormalizedProgressData(std::int64_t bytesDone) {
  ProgressDataVo& progress = progressData;
  progress.bytesDone = bytesDone;
  if (progress.totalBytes != 0) {
    const double percent =
        100.0 * static_cast<double>(bytesDone) / static_cast<double>(progress.totalBytes);
    // When more came than was announced, nobody knows how much is left.
    progress.percent = percent < 101 ? static_cast<int>(percent) : 99;
  }
  progress.percent /= 2;

  progress.elapsedSeconds = static_cast<int>(platform::nowInSeconds() - downloadStartTime);
  progress.bytesPerSecond = 0;
  if (progress.elapsedSeconds > 0) {
    progress.bytesPerSecond =
        static_cast<int>((bytesDone - downloadStartBytes) / progress.elapsedSeconds);
  }
  progress.secondsLeft = -1;
  if (progress.bytesPerSecond >= 2) {
    progress.secondsLeft =
        static_cast<int>((progress.totalBytes - bytesDone) / progress.bytesPerSecond);
  }
  return &progress;
}

bool SingleProductSession::addDownloadAsset(const std::string& assetXml) {
  YELMUtils::XMLParser document;
  if (!document.initWithXMLString(assetXml)) return false;
  std::string text;
  document.stringValueForXQuery("//asset_size", text);
  const std::int64_t size = StringUtils::NativeStringToLong(text);
  const std::int64_t largest = std::numeric_limits<std::int64_t>::max() - progressData.totalBytes;
  if (size > 0 && size <= largest) progressData.totalBytes += size;
  auto asset = std::make_unique<DownloadAssetContainer>();
  if (!asset->initFromManifestXml(assetXml, &dlmSessionData)) return false;
  assetContainers.push_back(std::move(asset));
  return true;
}

bool SingleProductSession::moveToNextAssetContainer() {
  if (currentAssetIndex >= static_cast<int>(assetContainers.size())) return false;
  ++currentAssetIndex;
  return true;
}

DownloadAssetContainer* SingleProductSession::getCurrentAsset() const {
  return getAssetContainerForInex(currentAssetIndex - 1);
}

DownloadAssetContainer* SingleProductSession::getAssetContainerForInex(int index) const {
  const bool isInList = index >= 0 && index < static_cast<int>(assetContainers.size());
  return isInList ? assetContainers[index].get() : nullptr;
}

void SingleProductSession::initializeManifestData() {
  const LocalizedProduct& languageSet = *row()->localizedProduct;
  manifestFile->setLocalFileName(languageSet.getManifestName());
  manifestFile->setServerFilePath(languageSet.getManifestURL());
  manifestFile->setLocalFolderPath(dlmSessionData.getTempLocation());
}

void SingleProductSession::cleanExtractedFolders() const {
  for (int i = 0; i < currentAssetIndex; ++i) {
    notify(notifications::ProductUtilitiesCommand::CLEAN_EXTRACTED_MEDIA_FOLDER_COMMAND,
           getAssetContainerForInex(i));
  }
}

// --- Other versions ---

void SingleProductSession::calculateOlderVersionsToUninstall() {
  const PIMDBPass pass;
  for (ProductSessionData* row : productsContainer().getAllRows()) {
    if (isToRemove(row)) resolveAsInstalled(row);
  }
  olderVersions.clear();
  productsContainer().getInstalledProdSessions(olderVersions);
  std::erase_if(olderVersions,
                [this](const ProductSessionData* older) { return !isToRemove(older); });
}

bool SingleProductSession::isToRemove(const ProductSessionData* older) const {
  return std::ranges::any_of(productsContainer().buildsOf(older),
                             [this](const ProductSessionData* build) {
                               return request.olderVersions->contains(build->key());
                             });
}

void SingleProductSession::uninstallNextOlderVersion() {
  if (olderVersionIndex + 1 >= static_cast<int>(olderVersions.size())) return;
  ProductSessionData* older = olderVersions[++olderVersionIndex];
  resolveAsInstalled(older);
  const OlderVersionUninstallRequest request{.parentSessionId = sessionId(),
                                             .productSessionData = older,
                                             .conflictingProcesses = conflictingProcessData};
  notify(notifications::InitializeProductSessionCommand::INIT_OLDER_VERSION_UNINSTALL_WORKFLOW,
         &request);
}

void SingleProductSession::hidePreviousVersionProducts() {
  showHiddenPreviousVersionProducts();
  calculateOlderVersionsToUninstall();
  hiddenVersions = olderVersions;
  setHidden(hiddenVersions, row(), true);
}

void SingleProductSession::showHiddenPreviousVersionProducts() {
  setHidden(std::exchange(hiddenVersions, {}), row(), false);
  for (SingleProductSession* session : findProxy<ProductsSessionProxy>()->getAllSessions()) {
    if (session->isOrderedBy(*this)) session->standAlone();
  }
}

bool SingleProductSession::isOrderedBy(const SingleProductSession& parent) const {
  return !parentSessionId.empty() && parentSessionId == parent.sessionId() && rowClaim.isHeld();
}

void SingleProductSession::standAlone() {
  isOlderVersionUninstall = notifyParentSession = false;
  parentSessionId.clear();
  rowClaim.changeTo(RowWork::REMOVAL);
  row()->updateUninstallingVo(0);
}

bool SingleProductSession::createPreferenceMarkerFile() const {
  const bool isAsked = request.answeredQuestions.contains(InstallQuestion::UPDATE_OPTIONS);
  if (!isOfferedAsNewer && !(canImportPreferences && isAsked)) return false;
  const BaseProduct& product = *row()->baseProduct;
  const std::string name = product.sapCode + "_" +
                           (machine == SessionMachine::ZV ? product.baseVersion : product.version);
  std::string path;
  // The name comes from the catalogue, and mustn't lead to another folder.
  if (name.find('/') != std::string::npos ||
      !FileUtils::GetDirectoryPath(FileUtils::UserVelto, path)) {
    return false;
  }
  for (const char* folder : kPreferenceMarkers) FileUtils::AppendPath(path, folder);
  FileUtils::CreateDirectoryAtPath(path);
  return FileUtils::CreateFileWithContentAtPath(
      path + "/" + name, std::string("importSettings=") + (importPreferences() ? "true" : "false"));
}

void SingleProductSession::setRollbackStateForPatchVersions() {
  setInRollback(row(), true);
}

void SingleProductSession::resetRollbackStateForPatchVersions() {
  setInRollback(row(), false);
}

// --- View and queues ---

void SingleProductSession::updateCancellingStatus() {
  if (!hasFatalError) row()->updateDownloadCancellingStatus();
}

void SingleProductSession::showOlderVersionsRemoval(int percent) {
  row()->updateStatusBarProgress(HeaderBarData::IN_PROGRESS, percent,
                                 HeaderBarActivity::REMOVING_OLD_VERSIONS);
  row()->updateInstallingVo(percent, {.isCancelEnabled = false, .updateHeaderBar = false});
}

void SingleProductSession::showWaitingInList() {
  // After an error, the row no longer shows that it waits.
  if (!request.isShownWaiting || !row()->isShownAs(ProductViewMode::PROGRESS)) {
    row()->updateWaitingDownloadVo({.send = false});
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
  }
  row()->updateWaitingDownloadVo();
}

void SingleProductSession::enqueueInDownloadQueue() {
  notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, &downloadJob);
}

void SingleProductSession::dequeueFromDownloadQueue() {
  notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, &downloadJob);
}

void SingleProductSession::enqueueInHeaderBar() {
  notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, &headerBarJob);
}

bool SingleProductSession::hasTurn() const {
  return findProxy<GlobalSessionProxy>()->globalSessionData.getCurrentActiveSessionJobQueueElement(
             downloadJob.queueType) == &downloadJob;
}

}  // namespace velto::ProductsPanel
