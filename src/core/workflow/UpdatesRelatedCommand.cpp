/*
 * Gets the available updates in two separate steps of a run. The first sends a job to the
 * interface layer, whose answer is kept as a tracker text in `UpdatesContainer`. The second turns
 * that text into updates and has the product rows made anew. The text is all that links the steps,
 * so when the fetch is left out, the second works on whatever text is there.
 */
#include "core/workflow/UpdatesRelatedCommand.h"

#include <string>

#include "catalog/ProductsContainer.h"
#include "catalog/UpdatesContainer.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/NotificationDataVO.h"
#include "global/CommandLineProxy.h"
#include "global/GlobalSessionProxy.h"
#include "yelmutils/Log.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlNode;
using YELMUtils::XMLParser;

namespace {

// Whether the updater reports what it has found last, without asking its server again.
bool isNewCheckSkipped(const GlobalSessionProxy& session) {
  // An updates run goes by its own request and ignores the command line. In a full run only the
  // exact value "true" skips the check.
  if (session.isUpdatesRun()) return session.currentRequest.skipNewCheck;
  return findProxy<CommandLineProxy>()->getCommandLineValForKey(CommandLineProxy::NO_CFU_MODE) ==
         "true";
}

}  // namespace

UpdatesRelatedCommand::UpdatesRelatedCommand() {
  using namespace notifications::UpdatesRelatedCommand;
  on(FETCH_AVAILABLE_UPDATES, &UpdatesRelatedCommand::fetchAvailableUpdates);
  on(UPDATES_FETCH_RESULT, &UpdatesRelatedCommand::saveUpdatesInformation);
  on(PARSE_AVAILABLE_UPDATES, &UpdatesRelatedCommand::parseAvailableUpdates);
}

// The interface layer is asked even if the global session couldn't be opened: its answer ends the
// run.
void UpdatesRelatedCommand::fetchAvailableUpdates() {
  auto& session = *findProxy<GlobalSessionProxy>();
  const std::string key =
      session.globalSessionData.createAndGetGlobalSessionInfoForUpdates().sessionKey;
  // Returns without the answer, which saveUpdatesInformation() takes later.
  interfaceLayer().performSessionJobAsync(
      JobDocument(key, "checkForUpdates")
          .add("skipCFU", isNewCheckSkipped(session) ? "true" : "false")
          .text());
}

void UpdatesRelatedCommand::saveUpdatesInformation(const NotificationDataVO* result) {
  const auto& session = *findProxy<GlobalSessionProxy>();
  XMLParser answer;
  // The order matters: a null result is caught before it is read, and the last condition writes
  // the tracker straight into the container.
  if (result != nullptr && answer.initWithXMLString(result->messageData) &&
      answer.stringValueForXQuery("/output/xjuTracker",
                                  session.updatesContainer->getXJUTracker())) {
    // A skipped check repeats an older finding, which may still list updates installed since then,
    // so the record of them is kept. This is done before the notification, as that has the run go
    // on to the parsing.
    if (!isNewCheckSkipped(session)) session.updatesContainer->forgetInstalledUpdates();
    notify(notifications::StateManager::AVAILABLE_UPDATES_FETCHED);
    return;
  }
  notify(notifications::GlobalErrorHandler::HANDLE_GLOBAL_ERROR_NOTIFICATION);
  PANEL_LOG(Error, "UpdatesRelatedCommand", "Notification Data is NULL");
}

void UpdatesRelatedCommand::parseAvailableUpdates() {
  auto* session = findProxy<GlobalSessionProxy>();
  UpdatesContainer& updates = *session->updatesContainer;
  // Without this, updates from an earlier run would stay beside the new ones.
  updates.resetUpdatesData();
  XMLParser tracker;
  tracker.initWithXMLString(updates.getXJUTracker());
  for (const XmlNode update : XmlNode(tracker, "Updates").children("UpdateRef")) {
    updates.addUpdateInfo(update, session);
  }
  // This is done even without any updates, since the rows still name the old ones.
  session->productsContainer->createAllStandAlondProducts(session);
}

ProductsRelatedCommand::ProductsRelatedCommand() {
  on(notifications::ProductsRelatedCommand::RESOLVE_INSTALL_LANGUAGE, [] {});
}

}  // namespace velto::ProductsPanel
