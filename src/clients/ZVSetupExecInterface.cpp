#include "clients/ZVSetupExecInterface.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <string_view>

#include "clients/CommunicationManager.h"
#include "clients/ElevationManagerClient.h"
#include "clients/JobDocument.h"
#include "core/host/ProcessMessageManager.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

using CommunicationBridge::CBPacket;

namespace {

constexpr char kComponent[] = "ZVSetupExecInterface";
constexpr unsigned int kConnectMs = 100000;

constexpr char kQuit[] = "<ZVSetupMsg><MsgName>Quit</MsgName></ZVSetupMsg>";
constexpr char kTerminated[] = "<ZVSetupMsg><MsgName>zvSetupTerminated</MsgName></ZVSetupMsg>";

// The texts that tell of the end of the connection. The first one comes from "Setup", the others
// from the bridge itself.
constexpr const char* kEndOfChannel[] = {
    "Terminate channel",
    "Pipe is closed on other end or is invalid",
    "Error in reading data from the pipe",
};

struct LaunchError {
  const char* errorType;
  ZVSetupExecInterface::Result result;
};
constexpr LaunchError kLaunchErrors[] = {
    {"AdminPrivilegeFailed", ZVSetupExecInterface::ADMIN_RIGHTS_REFUSED},
    {"RUVCorrupt", ZVSetupExecInterface::SETUP_CORRUPT},
};

// Hides the password for the network proxy, which some requests contain.
std::string forLog(std::string message) {
  constexpr std::string_view tag = "<ProxyPassword>";
  for (std::size_t at = 0; (at = message.find(tag, at)) != std::string::npos;) {
    at += tag.size();
    message.replace(at, message.find('<', at) - at, "***");
  }
  return message;
}

// Adds the elements by which the message's session is found. Removes those that "Setup" has sent
// under the same names. Returns an empty text when the message isn't XML.
std::string addSender(const std::string& text, const YELMUtils::XmlFields& sender) {
  YELMUtils::XmlBuilder message(text);
  YELMUtils::XMLParser& xml = message.document();
  if (!xml.isInitialized()) return "";
  const YELMUtils::XmlNode root(message.root().node);
  for (const auto& [name, value] : sender) {
    while (const auto foreign = root.child(name.c_str())) xml.deleteNode(foreign.handle());
    message.add(name, value);
  }
  return message.text();
}

}  // namespace

ZVSetupExecInterface::~ZVSetupExecInterface() {
  finalize();
}

ZVSetupExecInterface::Result ZVSetupExecInterface::initialize(
    const std::string& setupPath, SessionNumber session, const std::function<bool()>& isGivenUp) {
  finalize();  // ends the last process's connection, and waits for its reader
  context = session;
  ++process;
  state = LAUNCHING;
  // Lasts until "Setup" has connected: the user may be asked for his password after the reply.
  const PasswordPrompt prompt;
  Result result = launchSetup(setupPath);
  if (result != SUCCESS) return giveUp("Error in launching Setup.exe!", result);
  state = CONNECTING;
  result = connectIPC(isGivenUp);
  if (result != SUCCESS) return giveUp("Error in connecting IPC channel with Setup.exe!", result);
  state = OPERATING;
  readIPCMessage();  // takes the packets that came before `state` was OPERATING
  return SUCCESS;
}

ZVSetupExecInterface::Result ZVSetupExecInterface::giveUp(const char* text, Result reason) {
  PANEL_LOG(Error, kComponent, "%s", text);
  CommunicationBridge::removePipes(pipeName);
  state = IDLE;
  return reason;
}

ZVSetupExecInterface::Result ZVSetupExecInterface::launchSetup(const std::string& setupPath) {
  // Every user can read the arguments of "Setup", and with them the pipes' name. So the pipes are
  // made first: nobody else can take the name any more.
  if (!StringUtils::GUIDString(pipeName) || !CommunicationBridge::makePipes(pipeName)) {
    return LAUNCH_FAILED;
  }
  JobReply reply(ElevationManagerClient(GetMessageManager())
                     .CreateElevatedProcess(setupPath, {"--pipeName=" + pipeName}, false));
  if (reply.value("/output/result") == "success") return SUCCESS;
  const auto* error =
      std::ranges::find(kLaunchErrors, reply.value("/output/errorType"), &LaunchError::errorType);
  return error == std::end(kLaunchErrors) ? LAUNCH_FAILED : error->result;
}

ZVSetupExecInterface::Result ZVSetupExecInterface::connectIPC(
    const std::function<bool()>& isGivenUp) {
  const int result = bridge.initCommBridge(CommunicationBridge::PipeContext::PlugIn, pipeName, true,
                                           kConnectMs, IPCMessageHandler, this, isGivenUp);
  if (result == CommunicationBridge::Done) return SUCCESS;
  PANEL_LOG(Error, kComponent, "Error initializing Communication Bridge interface = %d!", result);
  return CHANNEL_FAILED;
}

bool ZVSetupExecInterface::stopOperating() {
  State expected = OPERATING;
  if (!state.compare_exchange_strong(expected, IDLE)) return false;
  CommunicationBridge::removePipes(pipeName);
  return true;
}

ZVSetupExecInterface::Result ZVSetupExecInterface::sendMessageToSetup(const std::string& message) {
  if (const State current = state; current != OPERATING) {
    PANEL_LOG(Warning, kComponent,
              "Not sending message to ZV Setup as the current state is %d. Message data : %s",
              current, forLog(message).c_str());
    return SUCCESS;
  }
  PANEL_LOG(Trace, kComponent, "Sending message to ZV Setup : %s", forLog(message).c_str());
  if (message.empty()) return SUCCESS;
  const int result = bridge.CBWritePacket({10, 65535, 0, message});
  if (result == CommunicationBridge::Done) return SUCCESS;
  PANEL_LOG(Warning, kComponent, "Error sending message to ZV Setup : %d", result);
  // If the end of the connection was noticed before, the message about it is already on its way,
  // and no error is needed.
  return stopOperating() ? CHANNEL_FAILED : SUCCESS;
}

void ZVSetupExecInterface::finalize() {
  // A failure doesn't matter: the connection is closed anyway, and "Setup" ends with it.
  if (isOperating()) static_cast<void>(sendMessageToSetup(kQuit));
  const bool wasOperating = state.exchange(CLOSING) == OPERATING;
  bridge.closeBridge();
  if (wasOperating) CommunicationBridge::removePipes(pipeName);
  state = IDLE;
}

void ZVSetupExecInterface::IPCMessageHandler(void* driver) {
  static_cast<ZVSetupExecInterface*>(driver)->readIPCMessage();
}

// Only one thread at a time forwards packets, or they would lose their order. The others don't wait
// for it, since they may hold the bridge's lock. They only count up `pendingReads`, which has the
// first thread look for packets again.
void ZVSetupExecInterface::readIPCMessage() {
  if (pendingReads++ > 0) return;
  do {
    forwardPackets();
  } while (--pendingReads > 0);
}

void ZVSetupExecInterface::forwardPackets() {
  if (const State current = state; current != OPERATING) {
    PANEL_LOG(Warning, kComponent, "Ignoring IPC message as the current state is %d", current);
    return;
  }
  CBPacket packet;
  int result;
  while ((result = bridge.CBReadPacket(packet)) == CommunicationBridge::Done) {
    if (!forwardPacket(packet.data)) return;
  }
  if (result != CommunicationBridge::NothingQueued) {
    PANEL_LOG(Error, kComponent, "Failed to ReadPacket. Error code: %d", result);
  }
}

// Returns false once the connection has ended.
bool ZVSetupExecInterface::forwardPacket(const std::string& text) {
  PANEL_LOG(Trace, kComponent, "Message received from Setup: %s", forLog(text).c_str());
  const bool isEnd = std::ranges::find(kEndOfChannel, text) != std::end(kEndOfChannel);
  if (isEnd) {
    PANEL_LOG(Error, kComponent, "Receiveed Termination Message from Setup.");
    // The state changes before the message is queued: its receiver may start "Setup" again at once.
    if (!stopOperating()) return false;
  }
  auto message = std::make_unique<MessageObject>();
  message->message = "ZVSetupMessage";
  message->xmlData = addSender(isEnd ? kTerminated : text, {{"context", toText(context)},
                                                            {"process", std::to_string(process)}});
  CommunicationManager::getInstance()->getGlobalMessageHandler()->addMessagetoQueue(
      std::move(message));
  return !isEnd;
}

}  // namespace velto::ProductsPanel
