#include "updates/SingleUpdateSession.h"

#include <algorithm>

#include "catalog/ProductSessionData.h"
#include "catalog/UpdatesContainer.h"
#include "catalog/Versions.h"
#include "core/base/Notify.h"
#include "global/GlobalSessionProxy.h"
#include "global/TextUtilities.h"
#include "ui/BaseErrorVo.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

using State = SingleUpdateSession::UpdateSessionState;

constexpr char kComponent[] = "SingleUpdateSession";

struct Phase {
  bool hasHadTurn = false;
  bool usesUpdater = false;
  bool holdsLock = false;
  bool isLast = false;  // the session only ends
};

// The switch has no default, so that the compiler asks for the phase of a new state.
Phase phaseOf(State state) {
  switch (state) {
    case State::ACQUIRE_ELEVATION:
    case State::CHECK_CONFLICTING_PROCESSES:
    case State::QUEUE_UPDATE:
    case State::WAIT_UPDATE_QUEUE:
      return {};
    case State::RESOLVE_UPDATES:
    case State::QUEUE_DOWNLOAD:
    case State::WAIT_DOWNLOAD_QUEUE:
    case State::START_DOWNLOAD:
    case State::DOWNLOADING:
    case State::ACQUIRE_DEPLOY_LOCK:
      return {.hasHadTurn = true, .usesUpdater = true};
    case State::WAIT_INSTALL:
    case State::START_INSTALL:
    case State::INSTALLING:
      return {.hasHadTurn = true, .usesUpdater = true, .holdsLock = true};
    case State::CANCELLING_INSTALL:
      return {.hasHadTurn = true, .usesUpdater = true, .holdsLock = true, .isLast = true};
    case State::RELEASE_DEPLOY_LOCK:
      return {.hasHadTurn = true, .holdsLock = true, .isLast = true};
    case State::CANCELLING_DOWNLOAD:
      return {.hasHadTurn = true, .usesUpdater = true, .isLast = true};
    case State::CLOSE_SESSION:
    case State::WAIT_SESSION_CLOSED:
      return {.hasHadTurn = true, .isLast = true};
  }
  return {};  // no state has this number
}

// Splits an update's id, such as "prefix/version". Returns an empty list when the id is invalid.
std::vector<std::string> splitRefID(const std::string& refID) {
  std::vector<std::string> pieces = QZMGlobalCommonUtils::splitString(refID, "/");
  if (pieces.size() == 2) return pieces;
  PANEL_LOG(Warning, kComponent, "Looks like an invalid update refID: %s", refID.c_str());
  return {};
}

// Whether `a` is to be installed before `b`. Only updates with one prefix have an order.
bool compareUpdateVersions(const UpdateInfo& a, const UpdateInfo& b) {
  const std::vector<std::string> first = splitRefID(a.refID);
  if (first.empty()) return false;
  const std::vector<std::string> second = splitRefID(b.refID);
  if (second.empty() || first[0] != second[0]) return false;
  return compareVersions(first[1], second[1]) < 0;
}

// Sorts by insertion. `std::sort` needs an order between all updates, but those with different
// prefixes have none.
void sortUpdates(std::vector<UpdateInfo>& updates) {
  for (auto next = updates.begin() + 1; next != updates.end(); ++next) {
    auto place = next;
    if (compareUpdateVersions(*next, updates.front())) {
      place = updates.begin();
    } else {
      while (compareUpdateVersions(*next, *(place - 1))) --place;
    }
    std::rotate(place, next, next + 1);
  }
}

const UpdateInfo* updateAt(const SingleUpdateSession& session, int index) {
  return index < session.updateCount ? &session.updates[static_cast<std::size_t>(index)] : nullptr;
}

std::string refIDAt(const SingleUpdateSession& session, int index) {
  if (const UpdateInfo* update = updateAt(session, index)) return update->refID;
  return index == session.updateCount ? SingleUpdateSession::ALL_UPDATES_DONE : "";
}

// The size comes from the updater and may be any number. Sums of unsigned numbers cope with that.
std::uint64_t sizeOf(const UpdateInfo* update) {
  return static_cast<std::uint64_t>(update->totalInstallSize);
}

std::uint64_t sizeBefore(const SingleUpdateSession& session, int index) {
  std::uint64_t size = 0;
  for (int i = 0; i < index; ++i) size += sizeOf(updateAt(session, i));
  return size;
}

// Returns 0 when no update's size is known.
std::uint64_t percentOf(std::uint64_t done, std::uint64_t total) {
  return total == 0 ? 0 : done * 100 / total;
}

}  // namespace

SingleUpdateSession::SingleUpdateSession(ProductSessionData* row,
                                         const UpdateStateMachineVo& request)
    : productSessionData(row),
      rowClaim(row->workers, RowWork::INSTALL),
      conflictingProcessVo(request.installRequest.conflictingProcesses),
      startRequest(request) {
  headerBarJob.notification = {notifications::HeaderBarManager::SELECTED_FOR_HEADER_BAR, row};
  InitUpdateSession();
}

SingleUpdateSession::~SingleUpdateSession() = default;

bool SingleUpdateSession::isGoingOn() const {
  return userAction != SessionUserAction::CANCEL && !phaseOf(state).isLast;
}

bool SingleUpdateSession::hasHadTurn() const {
  return phaseOf(state).hasHadTurn;
}

bool SingleUpdateSession::usesUpdater() const {
  return phaseOf(state).usesUpdater && errorState != UPDATE_ERROR_FAILED;
}

bool SingleUpdateSession::holdsDeploymentLock() const {
  return phaseOf(state).holdsLock;
}

void SingleUpdateSession::InitUpdateSession() {
  ResetUpdateSession();
  initUpdatesInfo();
}

void SingleUpdateSession::ResetUpdateSession() {
  resetCurrentState();
  userAction = SessionUserAction::RUN;
  progressData = {.totalBytes = static_cast<std::int64_t>(totalUpdatesSize)};
  downloadIndex = 0;
  installIndex = 0;
  networkRetryCount = 0;
  conflictingProcessList = "NA";
}

void SingleUpdateSession::resetCurrentState() {
  SetUpdateSessionState(ACQUIRE_ELEVATION, UPDATE_ERROR_NONE);
}

void SingleUpdateSession::SetUpdateSessionState(UpdateSessionState newState,
                                                UpdateSessionErrorState newErrorState) {
  state = newState;
  errorState = newErrorState;
}

void SingleUpdateSession::initUpdatesInfo() {
  const std::string& product = productSessionData->baseProduct->displayName;
  PANEL_LOG(Trace, kComponent, "Updates before sorting for product %s", product.c_str());
  updates.clear();
  totalUpdatesSize = 0;
  const auto* global = findProxy<GlobalSessionProxy>();
  for (const std::string& refID : productSessionData->updateData.applicableRefIDs) {
    const UpdateInfo* update = global->updatesContainer->getUpdateforRefID(refID);
    if (update == nullptr) continue;
    updates.push_back(*update);
    totalUpdatesSize += sizeOf(update);
    PANEL_LOG(Info, kComponent, "Updates of size = %lld refID = %s included for product %s",
              static_cast<long long>(update->totalInstallSize), refID.c_str(), product.c_str());
  }
  updateCount = static_cast<int>(updates.size());
  progressData.totalBytes = static_cast<std::int64_t>(totalUpdatesSize);
  PANEL_LOG(Trace, kComponent, "Total updates size = %llu",
            static_cast<unsigned long long>(totalUpdatesSize));
  if (updateCount < 2) return;

  sortUpdates(updates);
  PANEL_LOG(Trace, kComponent, "Updates after sorting for product %s", product.c_str());
  for (const UpdateInfo& update : updates) {
    PANEL_LOG(Trace, kComponent, "%s", update.refID.c_str());
  }
}

std::string SingleUpdateSession::GetCurrentSingleUpdateForDownload() const {
  return refIDAt(*this, downloadIndex);
}

const UpdateInfo* SingleUpdateSession::GetCurrentSingleUpdateInfoForDownload() const {
  return updateAt(*this, downloadIndex);
}

std::string SingleUpdateSession::GetCurrentSingleUpdateForInstall() const {
  return refIDAt(*this, installIndex);
}

const UpdateInfo* SingleUpdateSession::GetCurrentSingleUpdateInfoForInstall() const {
  return updateAt(*this, installIndex);
}

void SingleUpdateSession::MovetoNextSingleUpdateForDownload() {
  if (downloadIndex < updateCount) ++downloadIndex;
}

void SingleUpdateSession::MovetoNextSingleUpdateForInstall() {
  if (installIndex < updateCount) ++installIndex;
}

bool SingleUpdateSession::AreAllUpdatesDownloaded() const {
  return downloadIndex == updateCount;
}

bool SingleUpdateSession::IsLastUpdateInstalling() const {
  return installIndex + 1 == updateCount;
}

bool SingleUpdateSession::AreAllUpdatesInstalled() const {
  return installIndex == updateCount;
}

ProgressDataVo* SingleUpdateSession::GetNormalizedDownloadProgressData(
    std::uint64_t bytesOfCurrent) {
  const std::uint64_t done = sizeBefore(*this, downloadIndex) + bytesOfCurrent;
  const std::uint64_t percent = percentOf(done, totalUpdatesSize);
  progressData.bytesDone = static_cast<std::int64_t>(done);
  progressData.percent = percent <= 101 ? static_cast<int>(percent / 2) : 49;
  return &progressData;
}

int SingleUpdateSession::GetNormalizedInstallProgressData(int percentOfCurrent) const {
  std::uint64_t done = sizeBefore(*this, installIndex);
  if (const UpdateInfo* current = GetCurrentSingleUpdateInfoForInstall()) {
    done += static_cast<std::uint64_t>(percentOfCurrent) * sizeOf(current) / 100;
  }
  const std::uint64_t percent = percentOf(done, totalUpdatesSize) / 2 + 50;
  return percent <= 100 ? static_cast<int>(percent) : 99;
}

void SingleUpdateSession::enqueueInHeaderBar() {
  notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, &headerBarJob);
}

void SingleUpdateSession::overrideErrVoAsPerInconspicuousWorkflow(BaseErrorVo& error) {
  error.setTitleZstrID("ErrorUpdateAfterInstall");
  error.inlineButtonZstrID = "Update=Update";
  error.subTitleZstrID = "ErrorUpdating=There was a problem updating {0}";
}

UpdateSessionDataVo* SingleUpdateSession::addNotificationBody(const std::string& text) {
  notificationBodies.push_back(
      std::make_unique<UpdateSessionDataVo>(UpdateSessionDataVo{.session = this, .text = text}));
  return notificationBodies.back().get();
}

}  // namespace velto::ProductsPanel
