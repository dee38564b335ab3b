#include "core/base/GlobalMessageHandler.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <string_view>
#include <utility>

#include "core/base/NotificationDataVO.h"
#include "core/base/Notify.h"
#include "core/host/Guarded.h"
#include "platform/Clock.h"
#include "platform/Threads.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

// Messages that aren't handled in the middle of a long command, since they change what it works
// with.
constexpr const char* kWaitForTheCommandsEnd[] = {
    "PeriodicRefresh", "SignedOut", "SignInComplete", "CloseSessionResult", "ProcessCommandLine",
};

// Messages that a later click must not overtake, since it may depend on them: the answer to a
// dialog, and what the user has chosen, in the panel or in the client's own windows.
constexpr const char* kFoundations[] = {
    "userActionAppsPopup",      "userActionUpdatePref",    "categoryListClicked",
    "HandlePrefMessagesFromUI", "proxyCredentialsUpdated", "proxyInputCancelled",
};

// Messages that end a window. They cancel all sessions, so a click in the next window must not
// overtake them.
constexpr const char* kEndsOfWindows[] = {"OnUIQuit", "OnRenderProcessTerminated"};

bool isClick(const MessageObject& message) {
  return message.message == "UserAction";
}

bool isFoundation(const MessageObject& message) {
  const std::string& text = isClick(message) ? message.xmlData : message.message;
  return std::ranges::any_of(
      kFoundations, [&](const char* name) { return text.find(name) != std::string::npos; });
}

// Returns the context that the message names, with its tag, as in "<context>FILM_1.0". Empty when
// the message names no row or dialog.
std::string_view contextOf(const MessageObject& message) {
  const std::string_view data = message.xmlData;
  const std::size_t start = data.find("<context>");
  if (start == std::string_view::npos) return {};
  return data.substr(start, data.find('<', start + 1) - start);
}

// Whether both are clicks in the same row or dialog. They must keep their order: a cancellation has
// to come after its install.
bool areAboutTheSame(const MessageObject& click, const MessageObject& other) {
  return isClick(other) && !contextOf(click).empty() && contextOf(click) == contextOf(other);
}

bool mayOvertake(const MessageObject& message, const MessageObject& waiting) {
  const bool isEndOfWindow =
      std::ranges::find(kEndsOfWindows, waiting.message) != std::end(kEndsOfWindows);
  return isClick(message) && !isEndOfWindow && !isFoundation(waiting) &&
         !areAboutTheSame(message, waiting);
}

constexpr int kPollWithoutEventMs = 10;

void handleMessage(const MessageObject& message) {
  guarded(message.message.c_str(), [&] {
    NotificationDataVO data{message.message, message.xmlData};
    PANEL_LOG(Trace, "HostMessageHandler", "Message received - %s", message.message.c_str());
    notify(notifications::BLDataHandlerCommand::BL_DATAHANDLER, &data);
  });
}

}  // namespace

GlobalMessageHandler::GlobalMessageHandler() : wakeUpEvent(YELMUtils::EventUtils::CreateEvnt()) {}

GlobalMessageHandler::~GlobalMessageHandler() {
  destroyEvent();
}

bool GlobalMessageHandler::initMessageHandler() {
  const std::lock_guard lock(mutex);
  if (isClosed) return false;
  if (!hasWorker) hasWorker = messageThread.createNativeThread(MessageSpawnProc, this, nullptr);
  return hasWorker;
}

bool GlobalMessageHandler::isStopped() const {
  const std::lock_guard lock(mutex);
  return isClosed;
}

bool GlobalMessageHandler::addMessagetoQueue(Message message) {
  const std::lock_guard lock(mutex);
  if (isClosed || message == nullptr) return true;
  const auto before =
      std::find_if(messageQueue.rbegin(), messageQueue.rend(),
                   [&](const Message& waiting) { return !mayOvertake(*message, *waiting); });
  messageQueue.insert(before.base(), std::move(message));
  wakeUp();
  return true;
}

void GlobalMessageHandler::dropMessages(const std::string& name, const std::string& text) {
  const std::lock_guard lock(mutex);
  std::erase_if(messageQueue, [&](const Message& message) {
    return message->message == name && message->xmlData.find(text) != std::string::npos;
  });
}

bool GlobalMessageHandler::isMessageWaiting(const std::string& name) const {
  const std::lock_guard lock(mutex);
  return std::ranges::find(messageQueue, name, &MessageObject::message) != messageQueue.end();
}

bool GlobalMessageHandler::isMessagePending(const std::string& name) const {
  const std::lock_guard lock(mutex);
  return handledMessage == name ||
         std::ranges::find(messageQueue, name, &MessageObject::message) != messageQueue.end();
}

bool GlobalMessageHandler::isClickWaiting(const std::string& text) const {
  const std::lock_guard lock(mutex);
  return std::ranges::any_of(messageQueue, [&](const Message& message) {
    return isClick(*message) && message->xmlData.find(text) != std::string::npos;
  });
}

bool GlobalMessageHandler::runOnWorker(Task task, Limit limit) {
  const auto job = std::make_shared<Job>(Job{std::move(task)});
  {
    std::unique_lock lock(mutex);
    if (hasWorker && !isWorkerThread()) {
      jobs.push_back(job);
      wakeUp();
      platform::waitUntil(jobEnded, lock, limit, [&] { return job->state != Job::WAITING; });
      return job->state == Job::DONE;
    }
  }
  guarded("a task", job->task);
  return true;
}

bool GlobalMessageHandler::isTaskWaiting() const {
  const std::lock_guard lock(mutex);
  return !jobs.empty();
}

void GlobalMessageHandler::processSingleMessage() {
  Message message;
  {
    const std::lock_guard lock(mutex);
    if (messageQueue.empty()) return;
    const std::string& name = messageQueue.front()->message;
    if (std::ranges::find(kWaitForTheCommandsEnd, name) != std::end(kWaitForTheCommandsEnd)) return;
    message = std::move(messageQueue.front());
    messageQueue.pop_front();
  }
  handleMessage(*message);
}

void GlobalMessageHandler::requestStop() {
  std::deque<Message> dropped;  // freed without the lock
  const std::lock_guard lock(mutex);
  threadState = STOP_REQUESTED;
  isClosed = true;
  dropped.swap(messageQueue);
  wakeUp();
}

bool GlobalMessageHandler::closeThread(Limit limit) {
  requestStop();
  std::unique_lock lock(mutex);
  if (!platform::waitUntil(jobEnded, lock, limit, [&] { return !hasWorker; })) return false;
  // The lock is held meanwhile, since another thread may call this function, too. The worker
  // doesn't need the lock any more.
  messageThread.waitForFinish(nullptr, false);
  destroyEvent();
  return true;
}

bool GlobalMessageHandler::isWorkerThread() const {
  return workerThread == pthread_self();
}

void GlobalMessageHandler::MessageSpawnProc(void* handler) {
  static_cast<GlobalMessageHandler*>(handler)->run();
}

void GlobalMessageHandler::run() {
  // requestStop() may have been called before this thread got here.
  ThreadState expected = STOPPED;
  if (threadState.compare_exchange_strong(expected, RUNNING)) {
    workerThread = pthread_self();
    guarded("the start-up",
            [] { notify(notifications::ApplicationStartupCommand::APPLICATION_STARTUP); });
    while (threadState != STOP_REQUESTED) {
      if (!runNextJob() && !handleNextMessage()) waitForWork();
    }
  }
  endWork();
}

bool GlobalMessageHandler::runNextJob() {
  std::shared_ptr<Job> job;
  {
    const std::lock_guard lock(mutex);
    if (jobs.empty()) return false;
    job = std::move(jobs.front());
    jobs.pop_front();
  }
  guarded("a task", job->task);
  const std::lock_guard lock(mutex);
  job->state = Job::DONE;
  jobEnded.notify_all();
  return true;
}

bool GlobalMessageHandler::handleNextMessage() {
  Message message;
  {
    const std::lock_guard lock(mutex);
    if (messageQueue.empty()) return false;
    message = std::move(messageQueue.front());
    messageQueue.pop_front();
    handledMessage = message->message;
  }
  handleMessage(*message);
  const std::lock_guard lock(mutex);
  handledMessage.clear();
  return true;
}

void GlobalMessageHandler::waitForWork() {
  // No lock is needed: only closeThread() destroys the event, after this thread has ended.
  if (wakeUpEvent != nullptr) {
    YELMUtils::EventUtils::WaitforEvent(wakeUpEvent, -1);
  } else {
    platform::sleepMs(kPollWithoutEventMs);
  }
}

void GlobalMessageHandler::wakeUp() {
  if (wakeUpEvent != nullptr) YELMUtils::EventUtils::SetEvnt(wakeUpEvent);
}

void GlobalMessageHandler::destroyEvent() {
  if (wakeUpEvent != nullptr) YELMUtils::EventUtils::DestroyEvent(wakeUpEvent);
  wakeUpEvent = nullptr;
}

void GlobalMessageHandler::endWork() {
  std::deque<std::shared_ptr<Job>> dropped;  // freed without the lock, with all that they own
  const std::lock_guard lock(mutex);
  threadState = STOPPED;
  workerThread = 0;
  hasWorker = false;
  dropped.swap(jobs);
  for (const auto& job : dropped) job->state = Job::DROPPED;
  jobEnded.notify_all();
}

}  // namespace velto::ProductsPanel
