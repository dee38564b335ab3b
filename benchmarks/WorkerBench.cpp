// A queued message on its way to the command that handles it, beside a bare queue between two
// threads that copies the same texts. Both queues are filled first. Otherwise the threads would
// spend the time on waking each other.

#include <chrono>
#include <condition_variable>
#include <deque>
#include <latch>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <utility>

#include "benchmarks/Comparison.h"
#include "core/base/GlobalMessageHandler.h"
#include "core/base/NotificationDataVO.h"
#include "core/base/Notify.h"
#include "panelmvc/SimpleCommand.h"

namespace bench {
namespace {

using velto::ProductsPanel::MessageFields;
using velto::ProductsPanel::MessageObject;

constexpr int kMessages = 20000;
constexpr auto kMessage = velto::ProductsPanel::notifications::BLDataHandlerCommand::BL_DATAHANDLER;

MessageObject progressMessage() {
  MessageObject message;
  message.targetType = "Applet";
  message.targetID = "AppsPanel_BL";
  message.targetVersion = message.sourceVersion = "1.0";
  message.targetInstanceID = message.sourceInstanceID = "3F2504E0-4F89-41D3-9A0C-0305E82C3301";
  message.sourceID = "AppsPanel_IL";
  message.requestID = "4711";
  message.message = "DownloadProgress";
  message.xmlData =
      "<output><SessionKey>3F2504E0-4F89-41D3-9A0C-0305E82C3301</SessionKey>"
      "<percentComplete>42</percentComplete><isComplete>false</isComplete></output>";
  return message;
}

// Counts the bytes that arrive, until the last message.
struct Receiver {
  void receive(const std::string& payload) {
    bytes += payload.size();
    if (++messages == kMessages) done.count_down();
  }

  std::size_t bytes = 0;
  int messages = 0;
  std::latch done{1};
};

struct Dispatcher : PanelMVC::Patterns::SimpleCommand {
  void execute(const PanelMVC::Interfaces::INotification& notification) override {
    const auto* data = velto::ProductsPanel::bodyOf(kMessage, notification);
    receiver.receive(data->messageData);
  }

  Receiver receiver;
};

std::size_t throughWorker() {
  using namespace velto::ProductsPanel;
  const MessageObject message = progressMessage();
  Dispatcher dispatcher;
  FacadeWrapper::getInstance()->registerCommand(kMessage.name, &dispatcher);
  GlobalMessageHandler worker;
  for (int i = 0; i < kMessages; ++i) {
    worker.addMessagetoQueue(std::make_unique<const MessageObject>(message));
  }
  if (!worker.initMessageHandler()) return 0;  // the other side never returns that
  dispatcher.receiver.done.wait();
  worker.closeThread(std::chrono::minutes(1));
  return dispatcher.receiver.bytes;
}

std::size_t throughBareQueue() {
  const MessageFields message = progressMessage();
  std::mutex mutex;
  std::condition_variable hasMessage;
  std::deque<MessageFields> queue;
  Receiver receiver;
  for (int i = 0; i < kMessages; ++i) {
    MessageFields copy = message;
    {
      const std::lock_guard lock(mutex);
      queue.push_back(std::move(copy));
    }
    hasMessage.notify_one();
  }
  std::thread worker([&] {
    for (int i = 0; i < kMessages; ++i) {
      std::unique_lock lock(mutex);
      hasMessage.wait(lock, [&] { return !queue.empty(); });
      const MessageFields next = std::move(queue.front());
      queue.pop_front();
      lock.unlock();
      receiver.receive(next.xmlData);
    }
  });
  worker.join();
  return receiver.bytes;
}

}  // namespace

std::vector<Comparison> workerComparisons() {
  return {{"Worker: 20,000 queued messages", 2, [] {
             return Sides{throughWorker, throughBareQueue};
           }}};
}

}  // namespace bench
