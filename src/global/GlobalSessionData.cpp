/*
 * Opens and closes the global sessions through the interface layer, and owns the downloads and job
 * queues that go with them. A session counts as open while its key isn't empty, so the methods
 * here test or clear the key instead of keeping a separate flag. The updates session is opened on
 * demand.
 */
#include "global/GlobalSessionData.h"

#include <utility>

#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "sessions/DownloadableFile.h"
#include "ui/PopupVo.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

void close(SessionInfo& session) {
  // The key is emptied before the call and whatever its outcome, so the session already counts as
  // closed meanwhile. Its other fields stay.
  const std::string key = std::exchange(session.sessionKey, "");
  interfaceLayer().closeDLMSessionSync(JobDocument().add("SessionKey", key).text());
}

}  // namespace

GlobalSessionData::GlobalSessionData() = default;
GlobalSessionData::~GlobalSessionData() = default;

SessionInfo& GlobalSessionData::createAndGetGlobalSessionInfoForUpdates() {
  if (updatesSessionInfo.sessionKey.empty() &&
      !interfaceLayer().createNativeSession(updatesSessionInfo, false)) {
    PANEL_LOG(InvalidInput, "GlobalSessionData",
              "Update Session ID is empty and failed in creating new session for Update");
  }
  return updatesSessionInfo;
}

void GlobalSessionData::closeGlobalSessionInfoForUpdates() {
  if (!updatesSessionInfo.sessionKey.empty()) close(updatesSessionInfo);
}

bool GlobalSessionData::reopen(SessionInfo& session) {
  // The old session has to go first: the new key takes the place of the old one, without which
  // that session could no longer be closed.
  if (!session.sessionKey.empty()) close(session);
  return interfaceLayer().createNativeSession(session, false);
}

bool GlobalSessionData::IsGlobalSessionKey(const std::string& key) const {
  return key == ffcSessionInfo.sessionKey || key == iconSessionInfo.sessionKey ||
         key == updatesSessionInfo.sessionKey || key == generalSessionInfo.sessionKey;
}

// Pointers that getFFCDownloadableFile() returned earlier are invalid after this.
void GlobalSessionData::setFFCDownloadableFile(std::unique_ptr<DownloadableFile> file) {
  ffcDownloadableFile = std::move(file);
}

void GlobalSessionData::setIconDownloadableFile(std::unique_ptr<DownloadableFile> file) {
  iconDownloadableFile = std::move(file);
}

void GlobalSessionData::startWaitingJobs() {
  for (JobQueue& queue : jobQueues) queue.startNext();
}

void GlobalSessionData::forgetRequests(const std::function<bool(const QZMInputParams&)>& isMeant) {
  // The predicate also deletes the request's file, which works because it runs exactly once for
  // each request.
  std::erase_if(inputDownloadRequests, [&](const QZMInputParams& request) {
    if (!isMeant(request)) return false;
    YELMUtils::FileUtils::DeleteFileAtPath(request.inputXmlPath);
    return true;
  });
}

void GlobalSessionData::resetProxyData() {
  ffcDownloadableFile.reset();
  iconDownloadableFile.reset();
  jobQueues = {};
  for (SessionInfo* session :
       {&updatesSessionInfo, &ffcSessionInfo, &generalSessionInfo, &iconSessionInfo}) {
    close(*session);
  }
}

}  // namespace velto::ProductsPanel
