#include <algorithm>
#include <iterator>

#include "catalog/ProductSessionData.h"
#include "sessions/SessionProgressAnalytics.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "sessions/ZVProductSessionStateManager.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

// What "Setup" says: a reply to each request, and the progress of its work.
namespace velto::ProductsPanel {

using YELMUtils::XmlNode;

namespace {

constexpr char kComponent[] = "ZVProductSessionStateManager";
constexpr int kAlreadyComplete = 130;

int numberIn(XmlNode data, const char* name) {
  return StringUtils::NativeStringToInt(data.child(name).text());
}

// Returns the session that a message of "Setup" is for. Null for a late message: its session has
// ended, or has started "Setup" again since.
SingleProductSession* sessionOf(XmlNode message) {
  auto* session = SingleProductSession::find(toSessionNumber(message.child("context").text()));
  return session != nullptr &&
                 session->setupExecInterface.currentProcess() == numberIn(message, "process")
             ? session
             : nullptr;
}

void showUninstallProgress(SingleProductSession* session, int percent) {
  if (!session->isOlderVersionUninstall) session->row()->updateUninstallingVo(percent);
}

// Shows how far the removal of an older version is, in the row of the install that has asked for
// it.
void showOlderVersionProgress(const SingleProductSession* session, int percent) {
  SingleProductSession* parent =
      findProxy<ProductsSessionProxy>()->getAppropriateSessionProxyForSessId(
          session->parentSessionId);
  if (parent == nullptr) return;
  const int count = static_cast<int>(parent->olderVersions.size());
  const int share = count == 0 ? 0 : 15 / count;
  parent->showOlderVersionsRemoval((parent->machine == SessionMachine::ZV ? 85 : 70) +
                                   std::max(parent->olderVersionIndex, 0) * share +
                                   share * percent / 100);
}

void showProgress(SingleProductSession* session, int percent) {
  if (session->zvWorkflow != ZV_UNINSTALL_WORKFLOW) {
    // The rest of the bar is for the removal of older versions.
    if (session->isUpdateExperienceMode()) percent = percent * 85 / 100;
    session->row()->updateInstallingVo(percent);
  } else if (session->isOlderVersionUninstall) {
    showOlderVersionProgress(session, percent);
  } else {
    session->row()->updateUninstallingVo(percent);
  }
}

void showInstalled(SingleProductSession* session) {
  if (session->isUpdateExperienceMode()) {
    session->showOlderVersionsRemoval(85);
  } else {
    session->row()->updateInstallingVo(99, {.isCancelEnabled = false});
  }
}

}  // namespace

struct ZVProductSessionStateManager::Reply {
  // What is done when the reply names another session of "Setup" than the current one.
  enum OtherSession { TAKE, DROP, FAIL };

  const char* name;
  const char* handler;              // the handler's name in the log
  ZVProductSessionState states[2];  // the states that wait for the reply
  OtherSession otherSession;
  YELMUtils::LogLevel failureLevel;
  void (*succeed)(SingleProductSession* session, const std::string& text, XmlNode data);
  void (*fail)(SingleProductSession* session, const std::string& text, int code);
};

const ZVProductSessionStateManager::Reply ZVProductSessionStateManager::kReplies[] = {
    {"zvpimCreateSessionResponse",
     "handleCreatePIMSessionResponse",
     {ZV_CREATING_PIM_SESSION_STATE, ZV_CREATING_PIM_SESSION_STATE_FOR_REPAIR},
     Reply::TAKE,
     YELMUtils::LogLevel::Error,
     [](SingleProductSession* session, const std::string& text, XmlNode data) {
       if (const XmlNode id = data.child("sessionID")) session->pimSessionId = id.text();
       if (!session->pimSessionId.empty()) {
         session->run();
       } else if (session->zvState == ZV_CREATING_PIM_SESSION_STATE_FOR_REPAIR) {
         runFrom(session, ZV_CLOSE_PRODUCT_SESSION_STATE);
       } else {
         PANEL_LOG(Error, kComponent,
                   "handleCreatePIMSessionResponse: Couldnt retrieve session id in response!");
         handleFatalError(session, text, ZVErrortype::PACKAGE_OPERATION, 0);
       }
     },
     [](SingleProductSession* session, const std::string& text, int) {
       if (session->zvState == ZV_CREATING_PIM_SESSION_STATE_FOR_REPAIR) {
         runFrom(session, ZV_CLOSE_PRODUCT_SESSION_STATE);
       } else {
         handleFatalError(session, text, ZVErrortype::PACKAGE_OPERATION, 0);
       }
     }},
    {"zvpimInstallProductResponse",
     "handleInstallProductResponse",
     {ZV_START_PRODUCT_OPERATIONS_STATE, ZV_START_PRODUCT_OPERATIONS_STATE},
     Reply::DROP,
     YELMUtils::LogLevel::Warning,
     [](SingleProductSession* session, const std::string&, XmlNode) {
       session->row()->updateInstallingVo(0);
       session->setZVProductState(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
     },
     [](SingleProductSession* session, const std::string& text, int code) {
       if (code == kAlreadyComplete) {
         showInstalled(session);
         runFrom(session, ZV_PRODUCT_OPERATIONS_COMPLETE_STATE);
       } else {
         handleFatalError(session, text, ZVErrortype::PACKAGE_OPERATION, 0);
       }
     }},
    {"zvpimUnInstallProductResponse",
     "handleUninstallProductResponse",
     {ZV_START_PRODUCT_OPERATIONS_STATE, ZV_START_PRODUCT_OPERATIONS_STATE},
     Reply::DROP,
     YELMUtils::LogLevel::Warning,
     [](SingleProductSession* session, const std::string&, XmlNode) {
       showUninstallProgress(session, 0);
       session->setZVProductState(ZV_PERFORMING_PRODUCT_OPERATIONS_STATE);
     },
     [](SingleProductSession* session, const std::string& text, int code) {
       if (code == kAlreadyComplete) {
         showUninstallProgress(session, 100);
         runFrom(session, ZV_PRODUCT_OPERATIONS_COMPLETE_STATE);
       } else {
         handleFatalError(session, text, ZVErrortype::PACKAGE_OPERATION, 0);
       }
     }},
    {"zvpimControlProgressResponse",
     "handleControlProgressResponse",
     {ZV_PRODUCT_OPERATIONS_CANCELING_STATE, ZV_PRODUCT_OPERATIONS_CANCELING_STATE},
     Reply::DROP,
     YELMUtils::LogLevel::Warning,
     // A progress message tells when the work has stopped.
     [](SingleProductSession*, const std::string&, XmlNode) {},
     [](SingleProductSession* session, const std::string&, int) {
       runFrom(session, ZV_TERMINATE_PIM_SESSION_STATE);
     }},
    {"zvpimTerminateSessionResponse",
     "handleTerminatePIMSessionResponse",
     {ZV_TERMINATING_PIM_SESSION_STATE, ZV_TERMINATING_PIM_SESSION_STATE_FOR_REPAIR},
     Reply::FAIL,
     YELMUtils::LogLevel::Warning,
     [](SingleProductSession* session, const std::string&, XmlNode) {
       session->pimSessionId.clear();
       session->run();
     },
     [](SingleProductSession* session, const std::string&, int) {
       // The row's error needs its session until the user decides.
       if (session->hasFatalError) {
         session->run();
       } else {
         runFrom(session, ZV_CLOSE_PRODUCT_SESSION_STATE);
       }
     }},
    {"zvpimRepairProductResponse",
     "handleRepairProductResponse",
     {ZV_PRODUCT_INSTALL_REPAIR_STATE, ZV_PRODUCT_INSTALL_REPAIR_STATE},
     Reply::FAIL,
     YELMUtils::LogLevel::Warning,
     [](SingleProductSession* session, const std::string&, XmlNode) {
       session->setZVProductState(ZV_REPAIRING_PRODUCT_INSTALL_STATE);
     },
     [](SingleProductSession* session, const std::string&, int) {
       runFrom(session, ZV_TERMINATE_PIM_SESSION_STATE_FOR_REPAIR);
     }},
};

ZVProgressType ZVProductSessionStateManager::progressTypeIn(XmlNode data) {
  return static_cast<ZVProgressType>(numberIn(data, "progressType"));
}

void ZVProductSessionStateManager::handleSetupMessage(const std::string& text) {
  YELMUtils::XMLParser document;
  if (!document.initWithXMLString(text)) {
    PANEL_LOG(Warning, kComponent, "handleSetupMessage: Message data is not valid XML!");
    return;
  }
  const XmlNode message(document);
  SingleProductSession* session = sessionOf(message);
  if (session == nullptr) {
    PANEL_LOG(Warning, kComponent,
              "handleSetupMessage: Couldnt retrieve client context from Setup message data!");
    return;
  }
  const std::string name = message.child("MsgName").text();
  const Reply* reply = std::ranges::find(kReplies, name, &Reply::name);
  if (reply != std::end(kReplies)) {
    handleReply(*reply, session, text, message.child("MsgData"));
  } else if (name == "zvpimProgressCallback") {
    handleZVPIMProgress(session, text, message.child("MsgData"));
  } else if (name == "zvSetupTerminated") {
    handleSetupTerminated(session);
  } else {
    PANEL_LOG(Warning, kComponent, "handleSetupMessage: Unknown Message = %s", text.c_str());
  }
}

void ZVProductSessionStateManager::handleReply(const Reply& reply, SingleProductSession* session,
                                               const std::string& text, XmlNode data) {
  if (std::ranges::find(reply.states, session->zvState) == std::end(reply.states)) {
    PANEL_LOG(Warning, kComponent, "%s: Ignoring message as we are in state %d !", reply.handler,
              session->zvState);
    return;
  }
  if (reply.otherSession != Reply::TAKE &&
      data.child("sessionID").text() != session->pimSessionId) {
    PANEL_LOG(Warning, kComponent, "%s: Incorrect SessionID!", reply.handler);
    if (reply.otherSession == Reply::FAIL) reply.fail(session, text, 0);
    return;
  }
  if (data.child("status").text() == "success") {
    reply.succeed(session, text, data);
    return;
  }
  const std::string code = data.child("errorCode").text();
  YELMUtils::logPanelLine(reply.failureLevel, kComponent, "%s: Failed with error = %s!",
                          reply.handler, code.c_str());
  reply.fail(session, text, StringUtils::NativeStringToInt(code));
}

void ZVProductSessionStateManager::handleZVPIMProgress(SingleProductSession* session,
                                                       const std::string& text, XmlNode data) {
  if (data.child("sessionID").text() != session->pimSessionId) {
    PANEL_LOG(Warning, kComponent, "handleZVPIMProgress: Incorrect SessionID!");
    return;
  }
  using enum ZVProgressType;
  ZVProgressType type = progressTypeIn(data);
  if (numberIn(data, "errorCode") == kAlreadyComplete) type = COMPLETE;
  const bool isFailure = type == FAILED || type == FAILED_RETRYABLE;
  const bool isInError = session->errorState != ProductSessionErrorState::NONE;
  // The work was to be cancelled, and has stopped, whatever the reason.
  if (isFailure && session->zvState == ZV_PRODUCT_OPERATIONS_CANCELING_STATE) type = CANCELLED;

  switch (type) {
    case RUNNING:
      if (session->zvState != ZV_PERFORMING_PRODUCT_OPERATIONS_STATE) {
        PANEL_LOG(Warning, kComponent,
                  "handleZVPIMProgress: Ignoring message as we are in state %d !",
                  session->zvState);
      } else if (isInError) {
        PANEL_LOG(Warning, kComponent, "Ignoring progress message as we are in error state!");
      } else {
        showProgress(session, std::clamp(numberIn(data, "overallProgressPercentage"), 0, 100));
        sendProgressAnalytics(session, text);
      }
      return;
    case COMPLETE:
      handleCompletion(session, text);
      return;
    case CANCELLED:
      runFrom(session, ZV_TERMINATE_PIM_SESSION_STATE);
      break;
    case FAILED:
    case FAILED_RETRYABLE:
      if (isInError) {
        PANEL_LOG(Warning, kComponent, "Ignoring progress message as we are in error retry state!");
        return;
      }
      if (session->zvState == ZV_REPAIRING_PRODUCT_INSTALL_STATE) {
        runFrom(session, ZV_TERMINATE_PIM_SESSION_STATE_FOR_REPAIR);
        return;
      }
      if (stateOf(session).stage >= Stage::STOPPING) {  // it was cancelled a moment ago
        PANEL_LOG(Warning, kComponent,
                  "handleZVPIMProgress: Ignoring message as we are in state %d !",
                  session->zvState);
        return;
      }
      (type == FAILED ? handleFatalError : handleRetryableError)(session, text,
                                                                 ZVErrortype::PACKAGE_OPERATION, 0);
      break;
    default:
      break;
  }
  // This comes last, since the error handlers reset it.
  session->lastProgressType = type;
}

void ZVProductSessionStateManager::handleCompletion(SingleProductSession* session,
                                                    const std::string& text) {
  switch (session->zvState) {
    case ZV_REPAIRING_PRODUCT_INSTALL_STATE:
      runFrom(session, ZV_TERMINATE_PIM_SESSION_STATE_FOR_REPAIR);
      break;
    case ZV_PRODUCT_OPERATIONS_CANCELING_STATE:
      runFrom(session, ZV_TERMINATE_PIM_SESSION_STATE);
      break;
    case ZV_PERFORMING_PRODUCT_OPERATIONS_STATE:
      if (session->errorState != ProductSessionErrorState::NONE) session->endError();
      sendProgressAnalytics(session, text);
      runFrom(session, ZV_PRODUCT_OPERATIONS_COMPLETE_STATE);
      break;
    default:
      PANEL_LOG(Warning, kComponent,
                "handleZVPIMProgress: Ignoring message as we are in state %d !", session->zvState);
  }
}

// The end of "Setup" is an error only if "Setup" was still needed.
void ZVProductSessionStateManager::handleSetupTerminated(SingleProductSession* session) {
  const Stage stage = stateOf(session).stage;
  if (stage < Stage::STOPPING) {
    // "Setup" isn't needed while a dialog asks the user about an error. His answer starts it again.
    if (session->isUserAsked && session->errorState != ProductSessionErrorState::NONE) return;
    if (session->zvState == ZV_CHECKING_FOR_CONFLICTING_PROCESS_STATE) {
      session->setZVProductState(ZV_INITIALIZE_SETUP);
      return;
    }
    handleRetryableError(session, "", ZVErrortype::SETUP_FAILED,
                         ZVSetupExecInterface::CHANNEL_TERMINATED);
  } else if (stage != Stage::DONE) {
    const ZVProductSessionState end = stage == Stage::REPAIRING
                                          ? ZV_TERMINATING_PIM_SESSION_STATE_FOR_REPAIR
                                          : ZV_TERMINATING_PIM_SESSION_STATE;
    // If the session is in that state already, and has no session of "Setup", it waits for the
    // user.
    if (session->zvState != end || !session->pimSessionId.empty()) runFrom(session, end);
  }
}

}  // namespace velto::ProductsPanel
