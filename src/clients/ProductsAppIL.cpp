/*
 * Sends the requests that start the interface layer, open and close native sessions, and begin
 * work in them. Arguments leave as the text of a `JobDocument`; where a reply is judged,
 * `JobReply` does it. `startApplet` comes first, then `createNativeSession`, whose key the later
 * jobs and the closing request carry. The asynchronous calls return nothing about the outcome.
 */
#include "clients/ProductsAppIL.h"

#include "clients/CommunicationManager.h"
#include "clients/JobDocument.h"
#include "core/base/ManagerServices.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

// Pairs each launch argument with the element that carries it in the request. The names can
// differ: the value of "helperPath" is sent as `ruvHelperPath`.
constexpr struct {
  const char* launchArgument;
  const char* element;
} kStartArguments[] = {
    {"helperBridgeName", "helperBridgeName"},
    {"helperPath", "ruvHelperPath"},
    {"selfDelete", "selfDelete"},
};

}  // namespace

bool ProductsAppIL::checkForErrorInNativeOutputResult(const std::string& reply) {
  return JobReply(reply).isError();
}

bool ProductsAppIL::startApplet() {
  std::string payload;
  // Without a command line the payload stays an empty text. With one, it is a document, even if
  // none of the arguments has a value.
  if (managerServices().hasCommandLine()) {
    JobDocument arguments;
    for (const auto& [launchArgument, element] : kStartArguments) {
      const std::string value = managerServices().getCommandLineValForKey(launchArgument);
      if (!value.empty()) arguments.add(element, value);
    }
    payload = arguments.text();
  }
  return !JobReply(sendMessageSync("startApplet", payload)).isError();
}

bool ProductsAppIL::createNativeSession(SessionInfo& session, bool launchHelper) {
  // The session's type is read from `session`, so the caller sets it before the call. The reply is
  // kept as text because the log needs it when the key is missing.
  const std::string text = sendMessageSync(
      "createSession",
      JobDocument()
          .add("launchVeltoHelper", launchHelper ? "true" : "false")
          .add("sessionType",
               session.sessionType == SessionInfo::INSTALL ? "InstallSession" : "UpdateSession")
          .text());
  JobReply reply(text);
  if (reply.isError()) return false;
  // An empty key counts as a failure: it would stand for every native session that isn't open.
  const std::string key = reply.value("/output/SessionKey");
  if (key.empty()) {
    PANEL_LOG(Error, "ProductsAppIL_BL", "%s", text.c_str());
    return false;
  }
  // The first change to `session`: both failures have returned by now, so a failed call leaves the
  // old key and folder in place.
  session.sessionKey = key;
  // A reply without a folder is no failure. `tempPath` then keeps what the caller had in it.
  if (reply.has("//output/tempPath")) session.tempPath = reply.value("//output/tempPath");
  return true;
}

bool ProductsAppIL::performSessionJobAsync(const std::string& job) {
  sendMessageAsync("PerformSessionJob", job);
  return true;
}

void ProductsAppIL::startSessionRun(const std::string& sessionKey,
                                    const std::string& progressMessage, const std::string& job) {
  // The brackets make the key match only as the whole text of an element: for the key "12", ">12<"
  // is found in "<a>12</a>" but not in "<a>123</a>".
  CommunicationManager::getInstance()->getGlobalMessageHandler()->dropMessages(
      progressMessage, ">" + sessionKey + "<");
  // Has to follow the clean-up. Sent earlier, the new run could already have queued progress,
  // which would be dropped with the old.
  performSessionJobAsync(job);
}

std::string ProductsAppIL::performSessionJobSync(const std::string& job) {
  return sendMessageSync("PerformSessionJob", job);
}

void ProductsAppIL::closeDLMSessionAsync(const std::string& document) {
  sendMessageAsync("closeSessionAsync", document);
}

void ProductsAppIL::closeDLMSessionSync(const std::string& document) {
  // The reply is ignored, so the caller doesn't learn whether the closing worked.
  sendMessageSync("closeSessionSync", document);
}

ProductsAppIL& interfaceLayer() {
  return *CommunicationManager::getInstance()->getInterfaceLayer();
}

}  // namespace velto::ProductsPanel
