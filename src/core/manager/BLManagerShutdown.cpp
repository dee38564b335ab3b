#include <algorithm>
#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "clients/CommunicationManager.h"
#include "clients/ProductsAppIL.h"
#include "core/base/GlobalMessageHandler.h"
#include "core/base/Notify.h"
#include "core/host/Guarded.h"
#include "core/manager/BLManager.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "platform/Clock.h"
#include "sessions/SessionRegistries.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"

// How the plug-in stops, and how a user signs out. In both cases the host's thread tells the worker
// to end the sessions, and waits for that. Nothing waits for ever: what hangs is left behind.
namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductsAppBLManager";
constexpr std::chrono::milliseconds kPoll(10);
constexpr std::chrono::seconds kShortWait(2);  // for answers that the host expects at once

// The messages with what the user has entered. The worker stores it for whoever is signed in when
// it handles the message.
constexpr const char* kEntries[] = {"UserAction", "HandlePrefMessagesFromUI",
                                    "proxyCredentialsUpdated"};

std::chrono::milliseconds longWait() {
  return std::chrono::seconds(ProductsAppConfiguration::SHUTDOWN_WAIT_SECONDS);
}

GlobalMessageHandler& worker() {
  return *CommunicationManager::getInstance()->getGlobalMessageHandler();
}

void reportTimeout(const char* what) {
  PANEL_LOG(Warning, kComponent, "Gave up waiting until %s", what);
}

// Returns false when the task hasn't run within the limit. The worker may still run it later.
bool runOnWorker(const char* what, std::chrono::milliseconds limit,
                 GlobalMessageHandler::Task task) {
  const bool isDone = worker().runOnWorker(std::move(task), limit);
  if (!isDone) reportTimeout(what);
  return isDone;
}

void waitUntil(const char* what, const std::function<bool()>& isTrue) {
  for (auto left = longWait(); !isTrue(); left -= kPoll) {
    if (left <= left.zero()) return reportTimeout(what);
    platform::sleepMs(kPoll.count());
  }
}

bool areAllSessionsClosed() {
  const auto* sessions = findProxy<AllSessionsDataProxy>();
  return sessions == nullptr || sessions->areAllSessionsClosed();
}

// Whether no run is under way that would end by itself.
bool isRunAtRest() {
  const auto* data = findProxy<GlobalDataProxy>();
  const auto* session = findProxy<GlobalSessionProxy>();
  return data == nullptr || !data->isSignedIn || session == nullptr || session->isAtRest();
}

// `isQuittingAll` is set here and not on the worker: that may be waiting for an administrator's
// password, and must start nothing afterwards. The dialogs are dropped, since nobody can answer
// them any more, and an open one would keep the client from quitting.
void quitSessions(std::chrono::milliseconds limit) {
  if (auto* products = findProxy<ProductsSessionProxy>()) products->isQuittingAll = true;
  if (auto* updates = findProxy<AllUpdateSessionsProxy>()) updates->isQuittingAll = true;
  runOnWorker("the sessions are asked to quit", limit, [] {
    notify(notifications::SessionRelatedEventCommand::SESSIONS_QUIT_INITIATE_CMD);
    notify(notifications::PopupManager::FLUSH_POPUP_QUEUE);
  });
}

// Whether the worker has handled all that the user has entered. A folder to install into is queued
// as a task, all else as a message. Without a `GlobalDataProxy` no worker was started, and what
// waits is never handled.
bool areEntriesTaken() {
  if (findProxy<GlobalDataProxy>() == nullptr) return true;
  return !worker().isTaskWaiting() && std::ranges::none_of(kEntries, [](const char* entry) {
    return worker().isMessageWaiting(entry);
  });
}

void readSignOut(const std::string& xmlData) {
  auto* data = findProxy<GlobalDataProxy>();
  if (data != nullptr) data->isExplicitSignOut = false;
  YELMUtils::XMLParser document;
  if (!document.initWithXMLString(xmlData)) {
    PANEL_LOG(Warning, kComponent, "Could not initialize signing out xml");
    return;
  }
  std::string guid;
  if (!document.stringValueForXQuery("//xmlData/guid", guid)) {
    PANEL_LOG(Warning, kComponent, "Could not set the pelso guid while signing out");
  } else if (data != nullptr) {
    data->currentUser.setUserGuid(guid);
  }
  std::string isExplicit;
  document.stringValueForXQuery("//xmlData/explicit", isExplicit);
  if (data != nullptr) data->isExplicitSignOut = isExplicit == "1";
}

}  // namespace

void ProductsAppBLManager::requestQuit(std::chrono::milliseconds limit) {
  auto* data = findProxy<GlobalDataProxy>();
  if (data != nullptr && !data->isAppClosing.exchange(true)) quitSessions(limit);
}

int ProductsAppBLManager::finalize(const char* arg) {
  if (worker().isWorkerThread()) {
    worker().requestStop();
    return 0;
  }
  if (auto* data = findProxy<GlobalDataProxy>()) data->isFinalizing = true;
  requestQuit(longWait());
  waitUntil("what the user has chosen last is stored", areEntriesTaken);
  waitUntil("quitting is allowed", [this] { return mQuitEnabled.load(); });
  waitUntil("the start-up run rests", isRunAtRest);
  waitUntil("all sessions are closed", areAllSessionsClosed);
  if (!worker().closeThread(longWait())) {
    PANEL_LOG(Warning, kComponent, "The worker doesn't end. It keeps what it uses.");
    return 0;
  }
  // Two threads may get here: one ends the plug-in while another one calls exit().
  if (mIsReset.exchange(true)) return 0;

  guarded("the reset", [] { notify(notifications::ResetAllDataCommand::RESET_ALL_DATA_COMMAND); });
  interfaceLayer().unloadLayer();
  // The facade and its proxies stay: other threads may still use them, and the proxies tell that
  // the panel is closing.
  return ProcessMessageManager::finalize(arg);
}

ProcessMessageOutput ProductsAppBLManager::ShuttingDown(const std::string&) {
  requestQuit(kShortWait);
  return "Success";
}

ProcessMessageOutput ProductsAppBLManager::startShutDown(const std::string& data) {
  return ShuttingDown(data);
}

ProcessMessageOutput ProductsAppBLManager::SigningOut(const MessageObject& message) {
  const int arrivals = mUIChannel.arrivals();
  worker().dropMessages("SignInComplete", "");  // it would sign the user in again
  quitSessions(longWait());
  // If this runs on the worker itself, the sessions can't close before this function returns.
  if (!worker().isWorkerThread()) {
    waitUntil("all sessions are closed", areAllSessionsClosed);
    waitUntil("what the user has chosen last is stored for him", areEntriesTaken);
  }
  // If the worker hasn't dealt with the sign-out before this one, the requests that it has taken up
  // since are for that earlier user. This is asked here, since the task may run so late that the
  // "SignedOut" of this sign-out waits, too.
  const bool isLastOneOpen = worker().isMessageWaiting("SignedOut");
  runOnWorker("the user is signed out", longWait(), [isLastOneOpen, xmlData = message.xmlData] {
    auto* session = findProxy<GlobalSessionProxy>();
    if (isLastOneOpen && session != nullptr) session->forgetUser();
    readSignOut(xmlData);
    notify(notifications::UserSignoutEventCommand::USER_SIGNOUT_COMMAND);
  });
  // The preferences tab shows the change that is dropped now.
  if (worker().isMessageWaiting("HandlePrefMessagesFromUI")) drawPreferencesTabLater();
  for (const char* entry : kEntries) worker().dropMessages(entry, "");
  mUIChannel.dropAll();  // the messages are for the user who signs out
  showSpinner();
  // A window that was opened meanwhile belongs to the next user.
  mUIChannel.removeView(message.sourceInstanceID, arrivals);
  return "Success";
}

ProcessMessageOutput ProductsAppBLManager::canQuit(const std::string&) {
  if (mQuitEnabled && areAllSessionsClosed()) return "<response><canQuit>1</canQuit></response>";
  return "<response><canQuit>0</canQuit></response>";
}

// A session that has stopped with an error doesn't keep the client from updating itself.
ProcessMessageOutput ProductsAppBLManager::canSelfUpdate(const std::string&) {
  if (mQuitEnabled && !anyNonErrorSessionOpen()) {
    return "<response><canSelfUpdate>1</canSelfUpdate></response>";
  }
  return "<response><canSelfUpdate>0</canSelfUpdate></response>";
}

ProcessMessageOutput ProductsAppBLManager::OnUIQuit(const MessageObject& message) {
  loseView(message.xmlData, message);
  return "0";
}

ProcessMessageOutput ProductsAppBLManager::OnRenderProcessTerminated(const MessageObject& message) {
  loseView(message.sourceInstanceID, message);
  return {};
}

// Drops the messages about dialogs at once: the next window may open before the worker has closed
// the dialogs, and mustn't show them.
void ProductsAppBLManager::loseView(const std::string& instanceID, const MessageObject& message) {
  if (auto* data = findProxy<GlobalDataProxy>()) ++data->closingViews;
  removeInstanceReferenceFromViewList(instanceID);
  mUIChannel.drop("dialog");
  worker().addMessagetoQueue(std::make_unique<MessageObject>(message));
}

void ProductsAppBLManager::unloadView(const char* extra) {
  std::string bundle = appletDIR;
  YELMUtils::FileUtils::AppendPath(bundle, "AppsPanelUI.bundle");
  MessageObject message = ownMessage("UnloadApplet");
  message.targetID = "AppsPanel_UI";
  message.targetVersion = "1.0";
  message.xmlData =
      "<applet appletID=\"AppsPanel_UI\" appletVersion=\"1.0\"><CommandLineArguments>"
      "<uiAppletPath>" +
      YELMUtils::escapeXml(bundle) + "</uiAppletPath>" + extra +
      "<appletID>AppsPanel_UI</appletID><appletVersion>1.0</appletVersion>"
      "<instanceID>1</instanceID></CommandLineArguments></applet>";
  mGateway.sendMessageToCore(message);
}

}  // namespace velto::ProductsPanel
