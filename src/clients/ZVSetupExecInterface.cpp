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

// The first is from "Setup", the others are the bridge's own.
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

// Requests carry the proxy's password.
std::string forLog(std::string message) {
  constexpr std::string_view tag = "<ProxyPassword>";
  for (std::size_t at = 0; (at = message.find(tag, at)) != std::string::npos;) {
    at += tag.size();
    message.replace(at, message.find('<', at) - at, "***");
  }
  return message;
}

// A session is found by these, so a packet must not bring any of its own. Empty for a text that
// isn't XML.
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

ZVSetupExecInterface::Result ZVSetupExecInterface::initialize(const std::string& setupPath,
                                                              SessionNumber session) {
  bridge.closeBridge();  // of the process before, and waits for its reader
  context = session;
  ++process;
  state = LAUNCHING;
  const PasswordPrompt prompt;  // perhaps after the reply, which doesn't wait for "Setup"
  Result result = launchSetup(setupPath);
  if (result != SUCCESS) return giveUp("Error in launching Setup.exe!", result);
  state = CONNECTING;
  result = connectIPC();
  if (result != SUCCESS) return giveUp("Error in connecting IPC channel with Setup.exe!", result);
  state = OPERATING;
  readIPCMessage();  // what came too early to be taken
  return SUCCESS;
}

ZVSetupExecInterface::Result ZVSetupExecInterface::giveUp(const char* text, Result reason) {
  PANEL_LOG(Error, kComponent, "%s", text);
  CommunicationBridge::removePipes(pipeName);
  state = IDLE;
  return reason;
}

ZVSetupExecInterface::Result ZVSetupExecInterface::launchSetup(const std::string& setupPath) {
  // Everybody on the machine can read the arguments of "Setup".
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

ZVSetupExecInterface::Result ZVSetupExecInterface::connectIPC() {
  const int result = bridge.initCommBridge(CommunicationBridge::PipeContext::PlugIn, pipeName, true,
                                           kConnectMs, IPCMessageHandler, this);
  if (result == CommunicationBridge::Done) return SUCCESS;
  PANEL_LOG(Error, kComponent, "Error initializing Communication Bridge interface = %d!", result);
  return CHANNEL_FAILED;
}

bool ZVSetupExecInterface::stopOperating() {
  State expected = OPERATING;
  return state.compare_exchange_strong(expected, IDLE);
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
  // Else the message that tells of the end is on its way.
  return stopOperating() ? CHANNEL_FAILED : SUCCESS;
}

void ZVSetupExecInterface::finalize() {
  // The channel closes either way, and "Setup" ends with it.
  if (isOperating()) static_cast<void>(sendMessageToSetup(kQuit));
  state = CLOSING;
  bridge.closeBridge();
  state = IDLE;
}

void ZVSetupExecInterface::IPCMessageHandler(void* driver) {
  static_cast<ZVSetupExecInterface*>(driver)->readIPCMessage();
}

// One thread at a time forwards packets, or their order breaks. Nobody waits for it, as the caller
// may hold the bridge's lock: it looks again for everybody who came meanwhile.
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

// False once the channel has ended.
bool ZVSetupExecInterface::forwardPacket(const std::string& text) {
  PANEL_LOG(Trace, kComponent, "Message received from Setup: %s", forLog(text).c_str());
  const bool isEnd = std::ranges::find(kEndOfChannel, text) != std::end(kEndOfChannel);
  if (isEnd) {
    PANEL_LOG(Error, kComponent, "Receiveed Termination Message from Setup.");
    // Comes before the message, whose receiver may launch "Setup" anew at once.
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
