/*
 * Takes the installer's reports about a running removal and decides how the session goes on. An
 * unfinished report only moves the progress display; a final one starts the next document, ends
 * the removal or hands over to the error handling. `uninstallData.isRunning` ties this together:
 * the first final report clears it, and so does a retry, so that later reports about the same
 * document have no effect. A retry gives up the current document and queues the session again.
 */
#include <algorithm>
#include <utility>

#include "catalog/ProductSessionData.h"
#include "clients/ContainerClientWrapper.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/ManagerServices.h"
#include "operations/ProductSessionUninstallManager.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductSessionUninstallManager";

// `DONE` and `REMOVED` both count as success. The enum is unscoped, so its values compare directly
// with the `int` from the report.
enum ExitCode { DONE = 0, CANCELLED = 24, REMOVED = 33 };

// Returns the progress of the install that removes older versions. Their removal is its last part.
int percentForParent(const SingleProductSession& parent, int percent, int documents) {
  // At least 1, because it is a divisor below.
  const int versions = std::max<int>(1, parent.olderVersions.size());
  const int done = std::max(parent.olderVersionIndex, 0) * 100 / documents + percent / documents;
  // All divisions drop the fraction. With two older versions, index 1, one document and 50 percent
  // reported, `done` is 150, and 150 * 7 / 100 gives 10. The parent then shows 95 on the `ZV`
  // machine and 80 otherwise.
  return done * (15 / versions) / 100 + (parent.machine == SessionMachine::ZV ? 85 : 70);
}

void handleIntermediateUnInstallProgress(SingleProductSession* session, JobReply& result) {
  const int documents = session->uninstallData.getUninstallXMLCount();
  // The percentage may have a fraction, which is left out.
  const int reported = StringUtils::NativeStringToInt(result.value("//installationPercent"));
  // The check for 0 documents also protects the divisions below.
  if (!session->isGoingOn() || documents == 0 || reported <= 0 || reported > 100 ||
      session->uninstallStep != UninstallStep::DOCUMENT_RUNNING) {
    return;
  }
  SingleProductSession* parent =
      findProxy<ProductsSessionProxy>()->getAppropriateSessionProxyForSessId(
          session->parentSessionId);
  if (session->isOlderVersionUninstall && parent == nullptr) return;
  // For the session's own row, each document gets an equal share. In the second of three
  // documents, a report of 50 gives 33 + 16 = 49.
  const int percent = session->isOlderVersionUninstall
                          ? percentForParent(*parent, reported, documents)
                          : session->uninstallData.getCurrentUninstallXMLIndex() * 100 / documents +
                                reported / documents;
  // 100 isn't shown from here, since only a final report tells that the work has ended.
  if (percent > 99) return;
  if (percent < session->lastUninstallPercent) {
    PANEL_LOG(Warning, kComponent, "Reverse progress received. Ignoring.");
    return;
  }
  // For an older version, this holds the parent's percentage and not the session's own, so the
  // comparison above is on the parent's scale.
  session->lastUninstallPercent = percent;
  if (session->isOlderVersionUninstall) {
    parent->showOlderVersionsRemoval(percent);
  } else {
    session->row()->updateUninstallingVo(percent);
  }
}

}  // namespace

void ProductSessionUninstallManager::handleProductUninstallProgress(const std::string& text) {
  JobReply result(text);
  if (!result.isXml()) {
    PANEL_LOG(Error, kComponent, "Failed to init parser with xml from Native.");
    return;
  }
  SingleProductSession* session = findSessionOfResult(text);
  if (session == nullptr) {
    PANEL_LOG(Error, kComponent, "recieved NULL in handleProductUninstallProgress");
    return;
  }
  if (result.value("/output/isComplete") != "true") {
    handleIntermediateUnInstallProgress(session, result);
    return;
  }
  // Without a running document, this is the late report about one that was given up.
  if (!std::exchange(session->uninstallData.isRunning, false)) return;
  const int exitCode = StringUtils::NativeStringToInt(result.value("//exitCode"));
  // `removedCount` goes up before the next step runs, because `finish` compares it with the number
  // of documents to tell whether the product is gone.
  if (exitCode == DONE || exitCode == REMOVED) {
    ++session->uninstallData.removedCount;
    runFrom(session, UninstallStep::START_NEXT_DOCUMENT);
  } else if (exitCode == CANCELLED || session->isOlderVersionUninstall) {
    // The failed removal of an older version ends here without an error of its own. `removedCount`
    // stays below the number of documents, so `finish` doesn't treat the version as removed.
    session->uninstallStep = UninstallStep::FINISHED;
    notify(notifications::ProductSessionUninstallManager::END_UNINSTALL_WORKFLOW_COMMAND, session);
  } else {
    session->userAction = SessionUserAction::RUN;  // also when a cancel came too late
    // The step stays `DOCUMENT_RUNNING`, which is one of the two steps that `handleRetryClick`
    // accepts.
    notify(notifications::HandleProductErrorCommand::PRODUCT_INSTALL_ERROR_HANDLE_COMMAND,
           text.c_str());
  }
}

void ProductSessionUninstallManager::handleRetryClick(SingleProductSession* session) {
  // The user has clicked twice, and the first click has begun the removal again.
  if (session->errorState == ProductSessionErrorState::NONE) return;
  const UninstallStep step = session->uninstallStep;
  if (step != UninstallStep::DOCUMENT_RUNNING && step != UninstallStep::BEGIN) return;
  managerServices().getContainerBL()->disableSignOut();
  if (step == UninstallStep::DOCUMENT_RUNNING) {
    session->setErrorState(ProductSessionErrorState::NONE);
    abortCurrentUninstallation(session);
    // The end report of the document that was given up now finds `false` and is dropped.
    session->uninstallData.isRunning = false;
    // When the installer has refused to go on, the session still has its turn. It would wait for
    // the end of that itself.
    notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE,
           &session->downloadJob);
    waitInQueue(session);
  } else {
    // Nothing was handed to the installer in `BEGIN`, so there is nothing to abort, and the
    // session just runs the same step again.
    session->setErrorState(ProductSessionErrorState::NONE);
    session->run();
  }
}

// Leaves `isRunning` as it is, since the callers differ: a retry clears it, while a cancel keeps
// it so that the installer's end report can still end the session.
void ProductSessionUninstallManager::abortCurrentUninstallation(
    const SingleProductSession* session) {
  interfaceLayer().performSessionJobSync(
      JobDocument(session->sessionId(), "abortCurrentInstallation").text());
}

}  // namespace velto::ProductsPanel
