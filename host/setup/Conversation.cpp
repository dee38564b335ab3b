#include "host/setup/Conversation.h"

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

#include "host/Documents.h"
#include "host/setup/Product.h"
#include "platform/Clock.h"
#include "platform/FileContent.h"
#include "yelmutils/StringUtils.h"

namespace host::setup {

using CommunicationBridge::CBPacket;

namespace {

constexpr std::uint32_t kMessage = 10;
constexpr std::uint32_t kNoTag = 65535;
constexpr unsigned int kConnectMs = 10000;
constexpr int kStepMs = 20;
constexpr int kStepPercent = 10;

// Each process has one session, which therefore always has the same id.
constexpr char kSessionID[] = "1";
constexpr char kCreateSession[] = "zvpimCreateSession";
constexpr char kUninstall[] = "zvpimUnInstallProduct";

enum ProgressType { RUNNING = 1, COMPLETE = 2, CANCELLED = 4, FAILED = 8 };

std::string nameOf(const std::string& request) {
  return textAt(request, "/ZVSetupMsg/MsgName");
}

// Removes the pipes at the end. The plug-in does it too, unless it ended earlier or stopped waiting
// for this program to start.
struct Pipes {
  ~Pipes() { CommunicationBridge::removePipes(name); }
  const std::string name;
};

}  // namespace

// A request of the plug-in, and the function that does what it asks for.
struct Conversation::Request {
  const char* name;
  bool isAnswered;
  void (Conversation::*next)(const std::string& text);
};

const Conversation::Request Conversation::kRequests[] = {
    {kCreateSession, true, nullptr},
    {"zvpimInstallProduct", true, &Conversation::startWork},
    {kUninstall, true, &Conversation::startWork},
    {"zvpimControlProgress", true, &Conversation::controlWork},
    {"zvpimTerminateSession", true, &Conversation::endWork},
    {"Quit", false, &Conversation::quit},
};

void Conversation::run() {
  while (!isOver) {
    CBPacket packet;
    const int result = bridge.CBReadPacket(packet);
    if (result == CommunicationBridge::Done && packet.packetType == kMessage) {
      handle(packet.data);
    } else if (result == CommunicationBridge::NothingQueued) {
      if (isWorking) goOnWithWork();
      platform::sleepMs(kStepMs);
    } else {
      return;  // the plug-in is gone
    }
  }
}

void Conversation::handle(const std::string& text) {
  const std::string name = nameOf(text);
  if (listener) listener({.name = name, .data = text, .receiver = "Setup"});
  const Request* request = std::ranges::find(kRequests, name, &Request::name);
  if (request == std::end(kRequests)) return;
  if (!driverInfo(text, "ProductInfo/SAPCode").empty()) product = text;
  if (playScript(name)) return;

  if (request->isAnswered) {
    const std::string sessionID =
        name == kCreateSession ? kSessionID : textAt(text, "/ZVSetupMsg/MsgData/sessionID");
    send(name + "Response", {{"sessionID", sessionID}, {"status", "success"}});
  }
  if (request->next != nullptr) (this->*request->next)(text);
}

bool Conversation::playScript(const std::string& request) {
  copies = 1;
  std::string content;
  if (platform::readFile(script, content) != 0) return false;
  std::vector<std::string> lines;
  StringUtils::SplitStrings(lines, content, "\n");
  bool isScripted = false;
  if (std::ranges::count(lines, "repeat") > 0) copies = 2;
  for (const std::string& line : lines) {
    const std::size_t end = std::min(line.find(' '), line.size());
    if (line.substr(0, end) != request) continue;
    isScripted = true;
    const std::string text = StringUtils::Trim(line.substr(end), " ");
    if (text == "exit") {
      isOver = true;
    } else if (!text.empty()) {
      send(text);
    }
  }
  return isScripted;
}

void Conversation::startWork(const std::string&) {
  isWorking = true;
  percent = 0;
}

void Conversation::controlWork(const std::string& text) {
  if (textAt(text, "/ZVSetupMsg/MsgData/progressAction") == "ZVPIM_DO_RETRY") {
    startWork(text);
  } else {
    isWorking = false;
    sendProgress(CANCELLED);
  }
}

void Conversation::goOnWithWork() {
  percent += kStepPercent;
  if (percent < 100) {
    // The first half of the work is the download.
    sendProgress(RUNNING, {{"overallProgressPercentage", std::to_string(percent)},
                           {"downloadPercentage", std::to_string(std::min(2 * percent, 100))},
                           {"installPercentage", std::to_string(std::max(2 * percent - 100, 0))}});
    return;
  }
  isWorking = false;
  const int error = nameOf(product) == kUninstall ? uninstall(product) : install(product);
  if (error == 0) {
    sendProgress(COMPLETE);
  } else {
    sendProgress(FAILED, {{"errorCode", std::to_string(error)}});
  }
}

void Conversation::send(const std::string& text) {
  for (int copy = 0; copy < copies; ++copy) bridge.CBWritePacket({kMessage, kNoTag, 0, text});
}

void Conversation::send(const std::string& name, const YELMUtils::XmlFields& data) {
  YELMUtils::XmlBuilder message("<ZVSetupMsg/>");
  message.add("MsgName", name).addGroup("MsgData", data);
  send(message.text());
}

void Conversation::sendProgress(int type, const YELMUtils::XmlFields& data) {
  YELMUtils::XmlFields fields{{"sessionID", kSessionID}, {"progressType", std::to_string(type)}};
  fields.insert(fields.end(), data.begin(), data.end());
  send("zvpimProgressCallback", fields);
}

bool converse(const std::string& program, const std::string& pipeName,
              Conversation::Listener listener) {
  const Pipes pipes{pipeName};
  CommBridgeImpl bridge;
  if (bridge.initCommBridge(CommunicationBridge::PipeContext::Helper, pipeName, true, kConnectMs,
                            nullptr, nullptr) != CommunicationBridge::Done) {
    return false;
  }
  Conversation(bridge, program, std::move(listener)).run();
  return true;
}

}  // namespace host::setup
