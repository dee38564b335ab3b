#include "host/companions/SessionWork.h"

#include "platform/Clock.h"

namespace host {
namespace {

constexpr int kStepPercent = 10;
constexpr int kStepMs = 20;

}  // namespace

std::string sessionOf(const Message& job) {
  return textAt(job.data, "/dlmargs/SessionKey");
}

void report(Desktop& desktop, const std::string& session, const char* name,
            YELMUtils::XmlFields fields) {
  fields.insert(fields.begin(), {"SessionKey", session});
  desktop.deliver(name, YELMUtils::buildXml("output", fields));
}

std::string obstaclesOf(const Desktop& desktop, const std::string& session) {
  const std::shared_ptr<Work> work = desktop.state.sessions.find(session).work;
  // Work with more than 100 percent has been at its end before, and was told to go on.
  const bool isToldToGoOn = work != nullptr && work->percent > 100;
  return isToldToGoOn && desktop.state.isAskingOnce ? "" : desktop.state.blockingProcesses.get();
}

void goOn(Desktop& desktop, const LongWork& kind, const std::weak_ptr<Work>& work) {
  desktop.runLater([&desktop, &kind, work] {
    const std::shared_ptr<Work> current = work.lock();
    if (current == nullptr) return;
    current->percent += kStepPercent;
    if (current->percent >= 100) {
      kind.finish(desktop, current->job);
      return;
    }
    if (kind.progress != nullptr) {
      report(desktop, sessionOf(current->job), kind.progress,
             {{"result", "success"}, {kind.amount, std::to_string(current->percent * kind.unit)}});
    }
    platform::sleepMs(kStepMs);
    goOn(desktop, kind, work);
  });
}

}  // namespace host
