#include "sessions/SessionRegistries.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "catalog/ProductSessionData.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "operations/DeploymentEvents.h"
#include "operations/PanelRefresh.h"
#include "sessions/SingleProductSession.h"
#include "ui/PopupManager.h"
#include "ui/ProxyDialogueVo.h"
#include "updates/SingleUpdateSession.h"
#include "updates/UpdateAllSessionData.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

// Whether the session has an error, also while a dialog asks the user about it.
bool hasError(const SingleProductSession& session) {
  return session.errorState != ProductSessionErrorState::NONE;
}
bool hasError(const SingleUpdateSession& session) {
  return session.hasFailed();
}

// Has to be called before the session is deleted.
void letGo(SingleProductSession& session) {
  session.allowQuit();
}
void letGo(SingleUpdateSession&) {}

void closeNative(SingleProductSession* session) {
  notify(notifications::ProductUtilitiesCommand::CLOSE_DLM_SESSION_NOTIFICATION_COMMAND, session);
}
void closeNative(SingleUpdateSession* session) {
  notify(notifications::UpdateSessionMiscCommands::CLOSE_UPDATE_SESSION, session);
}

// Tells other programs what the session has done. The interface layer has never reported its end.
void reportUnclosed(SingleProductSession& session) {
  if (session.versionBefore) {  // the row doesn't know yet what the installer has done
    session.rowClaim.giveBack();
    QZMGlobalCommonUtils::resolveProduct(session.row());
  }
  QZMGlobalCommonUtils::reportDeployment(session);
}
void reportUnclosed(SingleUpdateSession& session) {
  QZMGlobalCommonUtils::reportDeployment(session);
}

template <typename Registry>
bool isSessionEnding(const ProductSessionData* row) {
  const auto* session =
      findProxy<Registry>()->getAppropriateSessionProxyForViewVo(row->viewContext);
  return session != nullptr && !session->isGoingOn();
}

}  // namespace

template <typename Session>
SessionRegistry<Session>::SessionRegistry(const char* name) : Proxy(name, nullptr) {
  lock.init();
}

template <typename Session>
SessionRegistry<Session>::~SessionRegistry() {
  lock.deleteLock();
}

template <typename Session>
Session* SessionRegistry<Session>::add(const std::string& sessionId,
                                       std::unique_ptr<Session> session) {
  if (sessionId.empty()) return nullptr;
  removeSessionWithSessionId(sessionId);
  const std::lock_guard guard(lock);
  return (sessions[sessionId] = std::move(session)).get();
}

template <typename Session>
void SessionRegistry<Session>::addView(const std::string& viewContext, Session* session) {
  const std::lock_guard guard(lock);
  viewSessions[viewContext] = session;
}

template <typename Session>
Session* SessionRegistry<Session>::getAppropriateSessionProxyForSessId(
    const std::string& sessionId) const {
  const std::lock_guard guard(lock);
  const auto found = sessions.find(sessionId);
  return found == sessions.end() ? nullptr : found->second.get();
}

template <typename Session>
Session* SessionRegistry<Session>::getAppropriateSessionProxyForViewVo(
    const std::string& viewContext) const {
  const std::lock_guard guard(lock);
  const auto found = viewSessions.find(viewContext);
  return found == viewSessions.end() || !found->second->rowClaim.isHeld() ? nullptr : found->second;
}

template <typename Session>
Session* SessionRegistry<Session>::find(SessionNumber number) const {
  const std::lock_guard guard(lock);
  const auto found = std::ranges::find_if(
      sessions, [number](const auto& entry) { return entry.second->number == number; });
  return found == sessions.end() ? nullptr : found->second.get();
}

template <typename Session>
bool SessionRegistry<Session>::isRegistered(const void* session) const {
  const std::lock_guard guard(lock);
  return std::ranges::any_of(sessions,
                             [&](const auto& entry) { return entry.second.get() == session; });
}

template <typename Session>
std::vector<Session*> SessionRegistry<Session>::getAllSessions() const {
  const std::lock_guard guard(lock);
  std::vector<Session*> all;
  for (const auto& [sessionId, session] : sessions) all.push_back(session.get());
  return all;
}

template <typename Session>
void SessionRegistry<Session>::forEachActive(const std::function<void(Session&)>& action) const {
  std::vector<SessionNumber> numbers;
  for (const Session* session : getAllSessions()) numbers.push_back(session->number);
  for (const SessionNumber number : numbers) {
    Session* session = find(number);
    if (session != nullptr && session->rowClaim.isHeld()) action(*session);
  }
}

template <typename Session>
void SessionRegistry<Session>::removeSessionWithSessionId(const std::string& sessionId) {
  std::unique_ptr<Session> session;
  {
    const std::lock_guard guard(lock);
    const auto found = sessions.find(sessionId);
    if (found == sessions.end()) return;
    session = std::move(found->second);
    sessions.erase(found);
    std::erase_if(viewSessions, [&](const auto& entry) { return entry.second == session.get(); });
  }
  letGo(*session);
  session.reset();
  findProxy<GlobalSessionProxy>()->globalSessionData.startWaitingJobs();
}

template <typename Session>
bool SessionRegistry<Session>::anyNonErrorSessionOpen() const {
  const std::lock_guard guard(lock);
  return std::ranges::any_of(sessions, [](const auto& entry) {
    return entry.second->rowClaim.isHeld() && !hasError(*entry.second);
  });
}

template <typename Session>
bool SessionRegistry<Session>::areAllSessionsClosed() const {
  const std::lock_guard guard(lock);
  return std::ranges::none_of(sessions, [](const auto& entry) {
    return entry.second->rowClaim.isHeld() || entry.second->isBeingRetired;
  });
}

template <typename Session>
void SessionRegistry<Session>::resetProxyData() {
  // Otherwise the interface layer would go on with the sessions' work, and keep the deployment lock
  // for it.
  for (Session* session : getAllSessions()) closeNative(session);
  std::map<std::string, std::unique_ptr<Session>> ended;
  {
    const std::lock_guard guard(lock);
    ended.swap(sessions);
    viewSessions.clear();
    isQuittingAll = false;
  }
  for (const auto& [sessionId, session] : ended) {
    reportUnclosed(*session);
    letGo(*session);
  }
}

template <typename Session>
bool SessionRegistry<Session>::isTooLateToBegin(const char* component) const {
  if (!isQuittingAll && !findProxy<GlobalDataProxy>()->isAppClosing) return false;
  PANEL_LOG(Info, component, "Workflow is getting closed. So, no need to init the workflow");
  return true;
}

template class SessionRegistry<SingleProductSession>;
template class SessionRegistry<SingleUpdateSession>;

ProductsSessionProxy::ProductsSessionProxy() : SessionRegistry(NAME) {}
ProductsSessionProxy::~ProductsSessionProxy() = default;

SingleProductSession* ProductsSessionProxy::addProductSessionAndProductProxy(
    const std::string& sessionId, std::unique_ptr<SingleProductSession> session) {
  return add(sessionId, std::move(session));
}

void ProductsSessionProxy::addProductViewVoAndProductProxy(const std::string& viewContext,
                                                           SingleProductSession* session) {
  addView(viewContext, session);
}

int ProductsSessionProxy::getAllWaitingToDLProductsName(std::string& names) const {
  int count = 0;
  for (const SingleProductSession* session : getAllSessions()) {
    if (session->userAction == SessionUserAction::CANCEL) continue;
    if (count++ > 0) names += ",";
    names += session->row()->viewContext;
  }
  return count;
}

AllUpdateSessionsProxy::AllUpdateSessionsProxy() : SessionRegistry(NAME) {}
AllUpdateSessionsProxy::~AllUpdateSessionsProxy() = default;

SingleUpdateSession* AllUpdateSessionsProxy::addUpdateSessionAndUpdateProxy(
    const std::string& sessionId, std::unique_ptr<SingleUpdateSession> session) {
  return add(sessionId, std::move(session));
}

void AllUpdateSessionsProxy::addProductViewVoAndUpdateProxy(const std::string& viewContext,
                                                            SingleUpdateSession* session) {
  addView(viewContext, session);
}

AllSessionsDataProxy::AllSessionsDataProxy() : Proxy(NAME, nullptr) {}
AllSessionsDataProxy::~AllSessionsDataProxy() = default;

void AllSessionsDataProxy::resetProxyData() {
  updateAllRuns.clear();
  isCurrentVersionActive = isPreviousVersionActive = false;
}

bool AllSessionsDataProxy::anyNonErrorSessionOpen() const {
  const auto* products = findProxy<ProductsSessionProxy>();
  const auto* updates = findProxy<AllUpdateSessionsProxy>();
  return (products != nullptr && products->anyNonErrorSessionOpen()) ||
         (updates != nullptr && updates->anyNonErrorSessionOpen()) || isCurrentVersionActive ||
         isPreviousVersionActive;
}

bool AllSessionsDataProxy::areAllSessionsClosed() const {
  const auto* products = findProxy<ProductsSessionProxy>();
  const auto* updates = findProxy<AllUpdateSessionsProxy>();
  return (products == nullptr || products->areAllSessionsClosed()) &&
         (updates == nullptr || updates->areAllSessionsClosed()) && !isCurrentVersionActive &&
         !isPreviousVersionActive;
}

SingleProductSession* SingleProductSession::find(SessionNumber number) {
  const auto* sessions = findProxy<ProductsSessionProxy>();
  return sessions != nullptr ? sessions->find(number) : nullptr;
}

SingleUpdateSession* SingleUpdateSession::find(SessionNumber number) {
  const auto* sessions = findProxy<AllUpdateSessionsProxy>();
  return sessions != nullptr ? sessions->find(number) : nullptr;
}

UpdateAllSessionData* UpdateAllSessionData::find(SessionNumber number) {
  const auto* sessions = findProxy<AllSessionsDataProxy>();
  if (sessions == nullptr) return nullptr;
  const auto run = std::ranges::find_if(
      sessions->updateAllRuns, [number](const auto& open) { return open->number == number; });
  return run == sessions->updateAllRuns.end() ? nullptr : run->get();
}

bool areAllEnding() {
  return findProxy<ProductsSessionProxy>()->isQuittingAll ||
         findProxy<GlobalDataProxy>()->isAppClosing;
}

bool isUserLeaving() {
  return findProxy<ProductsSessionProxy>()->isQuittingAll &&
         !findProxy<GlobalDataProxy>()->isAppClosing;
}

bool isAnswerAwaited(SessionNumber asker) {
  if (asker == SessionNumber::NONE || UpdateAllSessionData::find(asker) != nullptr) return true;
  const auto* product = SingleProductSession::find(asker);
  const auto* updates = SingleUpdateSession::find(asker);
  return (product != nullptr && product->isGoingOn()) ||
         (updates != nullptr && updates->isGoingOn());
}

SingleProductSession* findOpenSession(const void* address) {
  const auto* sessions = findProxy<ProductsSessionProxy>();
  if (sessions == nullptr || !sessions->isRegistered(address)) return nullptr;
  return static_cast<SingleProductSession*>(const_cast<void*>(address));
}

SingleProductSession* findSessionOfResult(const std::string& result) {
  return QZMGlobalCommonUtils::getProdSessFromSessId(
      QZMGlobalCommonUtils::getSessionKeyFromNativeAsyncXml(result),
      findProxy<ProductsSessionProxy>());
}

std::string QZMGlobalCommonUtils::getSessionKeyFromNativeAsyncXml(const std::string& result) {
  JobReply reply(result);
  if (!reply.isXml()) {
    PANEL_LOG(Error, "QZMGlobalCommonUtils", "Failed to init XmlParser with xml : %s",
              result.c_str());
  }
  return reply.value("/output/SessionKey");
}

SingleProductSession* QZMGlobalCommonUtils::getProdSessFromSessId(const std::string& sessionId,
                                                                  ProductsSessionProxy* sessions) {
  return sessions ? sessions->getAppropriateSessionProxyForSessId(sessionId) : nullptr;
}

SingleProductSession* openProductSession(std::unique_ptr<SingleProductSession> session) {
  SessionInfo native;
  if (!interfaceLayer().createNativeSession(native, false)) {
    PANEL_LOG(Error, "InitializeProductSessionCommand", "Failed to make native session of Product");
    return nullptr;
  }
  session->resetSessionData();
  session->getCurrSessionData()->setSessionId(native.sessionKey);
  session->getCurrSessionData()->setTempLocation(native.tempPath);
  auto* sessions = findProxy<ProductsSessionProxy>();
  SingleProductSession* opened =
      sessions->addProductSessionAndProductProxy(native.sessionKey, std::move(session));
  sessions->addProductViewVoAndProductProxy(opened->row()->viewContext, opened);
  notify(notifications::SessionRelatedEventCommand::SESSION_START_NOTIFICATION_CMD);
  return opened;
}

void endWorkOn(ProductSessionData* row) {
  if (row->isWorkflowActive()) return;
  row->updateStatusBarProgress(HeaderBarData::FINISHED);
}

void retireSession(SingleProductSession* session) {
  session->isBeingRetired = true;
  session->rowClaim.giveBack();
  endWorkOn(session->row());
  notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, &session->downloadJob);
  notify(notifications::HeaderBarManager::REMOVE_FROM_HEADER_BAR_QUEUE, &session->headerBarJob);
  dropPopups(session->number);
  dropProxyRequests(session->number);
  findProxy<GlobalSessionProxy>()->forgetRequester(session);
  for (SingleUpdateSession* updates : findProxy<AllUpdateSessionsProxy>()->getAllSessions()) {
    if (updates->startRequest.productSession == session) {
      updates->startRequest.productSession = nullptr;
    }
  }
  const std::string parent = session->notifyParentSession ? session->parentSessionId : "";
  findProxy<ProductsSessionProxy>()->removeSessionWithSessionId(session->sessionId());
  if (!parent.empty()) tellParentSession(parent);
}

bool isBeingFreed(const ProductSessionData* row) {
  const SingleProductSession* session =
      findProxy<ProductsSessionProxy>()->getAppropriateSessionProxyForViewVo(row->viewContext);
  const bool isOver = session != nullptr && session->isOver();
  return row->isWorkflowActive() && (isOver || isSessionEnding<ProductsSessionProxy>(row) ||
                                     isSessionEnding<AllUpdateSessionsProxy>(row));
}

void beginPostponedRemovals() {
  findProxy<ProductsSessionProxy>()->forEachActive([](SingleProductSession& install) {
    const std::optional<OlderVersionUninstallRequest>& order = install.postponedRemoval;
    if (!order || !install.isGoingOn() || order->productSessionData->isWorkflowActive()) return;
    const OlderVersionUninstallRequest removal = *std::exchange(install.postponedRemoval, {});
    notify(notifications::InitializeProductSessionCommand::INIT_OLDER_VERSION_UNINSTALL_WORKFLOW,
           &removal);
  });
}

void tellParentSession(const std::string& parentSessionId) {
  SingleProductSession* parent =
      findProxy<ProductsSessionProxy>()->getAppropriateSessionProxyForSessId(parentSessionId);
  if (parent == nullptr) return;
  if (parent->machine == SessionMachine::ZV) {
    if (parent->zvState == ZV_UNINSTALLING_OLD_VERSIONS_STATE) parent->run();
  } else if (parent->dlmState == UNINSTALL_OLD_VERSIONS_STATE) {
    notify(notifications::ProductSessionStateManager::
               OLDER_VERSION_UNINSTALL_COMPLETE_NOTIFICATION_COMMAND,
           parent);
  }
}

}  // namespace velto::ProductsPanel
