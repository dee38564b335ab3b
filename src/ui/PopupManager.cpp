#include "ui/PopupManager.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "clients/ContainerClientWrapper.h"
#include "core/base/ManagerServices.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "operations/PrivacyNotice.h"
#include "sessions/SessionRegistries.h"
#include "ui/BaseErrorVo.h"
#include "ui/PopupVo.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "PopupManager";

GlobalSessionData& state() {
  return findProxy<GlobalSessionProxy>()->globalSessionData;
}

// From now on nobody can answer the popup, or end it but the caller. One that has its turn keeps
// it, one that waits will get none.
std::unique_ptr<PopupVo> take(const PopupVo& popup) {
  managerServices().getContainerBL()->enableQuit(&popup);
  auto& popups = state().popups;
  const auto place = std::ranges::find(popups, &popup, &std::unique_ptr<PopupVo>::get);
  std::unique_ptr<PopupVo> taken = std::move(*place);
  popups.erase(place);
  const auto* active = state().getCurrentActiveSessionJobQueueElement(QueueNotificationVo::POPUPS);
  if (taken->queueJob.get() != active) taken->queueJob.reset();
  auto& shown = state().popupsByContext;
  const auto entry = std::ranges::find(shown, &popup, [](const auto& each) { return each.second; });
  if (entry != shown.end()) {
    managerServices().takeBackFromUI("dialog/" + entry->first);
    shown.erase(entry);
  }
  ++state().endedPopups;
  return taken;
}

// The next popup may be shown inside.
void giveUpTurn(const PopupVo& popup) {
  if (popup.queueJob == nullptr) return;
  notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, popup.queueJob.get());
}

void addConflictHelp(BaseErrorVo& error) {
  if (!error.errorLink.text.empty() ||
      error.errTitle.find("conflictingProcessErrTitle") == std::string::npos) {
    return;
  }
  error.errorLink.text = "LearnMore";
  error.errorLink.target =
      managerServices().getLocalizedString("$$$/VORQ/AppsPanel/ConflictProcURL");
  error.errorLink.linkType = linkParameter::URL;
}

// The answer that the user has given to another privacy notice, or null.
const PopupButton* earlierAnswer(const PopupVo& popup) {
  if (popup.style != PopupVo::PRIVACY_NOTICE) return nullptr;
  if (isPIIAlreadyShown()) return &popup.primaryButton;
  return popup.isDeclined ? &popup.secondaryButton : nullptr;
}

// While another popup had its turn, the applications that this one names may have been closed. Only
// the panel can look again: an installer goes on when it gets an answer.
bool mayBeOutdated(const PopupVo& popup) {
  using notifications::ConflictingProcessRelatedCommand::CHECK_FOR_CONFLICTING_PROCESS_COMMAND;
  return popup.primaryButton.notification.isFor(CHECK_FOR_CONFLICTING_PROCESS_COMMAND) &&
         popup.endedBefore != state().endedPopups;
}

// Whoever asks looks once more. If something still runs, his new question comes next: it would grow
// old behind the others, since each of them looks again too.
void askAnew(const PopupVo& popup) {
  const std::unique_ptr<PopupVo> outdated = take(popup);
  notify(outdated->primaryButton.notification);
  const auto asked = std::ranges::find_if(
      state().popups, [&](const auto& other) { return other->owner == outdated->owner; });
  if (asked != state().popups.end()) {
    const QueueNotificationVo& job = *(*asked)->queueJob;
    state().queueOf(job).putFirst(job);
  }
  giveUpTurn(*outdated);
}

}  // namespace

PopupManager::PopupManager() {
  using namespace notifications::PopupManager;
  on(SHOW_POPUP_DIALOG, &PopupManager::handOver);
  on(HIDE_POPUP_DIALOG, [] {});
  on(SEND_POPUP_TO_UI, &PopupManager::takeTurn);
  on(RECEIVE_POPUP_EVENT_FROM_UI, &PopupManager::receiveAnswer);
  on(FLUSH_POPUP_QUEUE, &PopupManager::release);
}

void PopupManager::handOver(std::unique_ptr<PopupVo>* body) {
  PANEL_LOG(Trace, kComponent, "SHOW_POPUP_DIALOG command received.");
  if (body == nullptr) {
    PANEL_LOG(Warning, kComponent, "Notification Data is NULL!");
    return;
  }
  PopupVo& popup = *state().popups.emplace_back(std::move(*body));
  addConflictHelp(*popup.errorVo);
  popup.endedBefore = state().endedPopups;
  popup.queueJob = std::make_unique<QueueNotificationVo>(
      QueueNotificationVo::POPUPS,
      PendingNotification{notifications::PopupManager::SEND_POPUP_TO_UI, &popup});
  notify(notifications::SessionJobQueueCmds::ADD_JOB_IN_SESSION_QUEUE, popup.queueJob.get());
}

void PopupManager::takeTurn(PopupVo* popup) {
  PANEL_LOG(Trace, kComponent, "SEND_POPUP_TO_UI command received.");
  if (popup == nullptr) {
    PANEL_LOG(Warning, kComponent, "Notification Data is NULL!");
    return;
  }
  if (!isAnswerAwaited(popup->owner)) {
    close(*popup, {});
    return;
  }
  if (const PopupButton* answer = earlierAnswer(*popup)) {
    close(*popup, answer->notification);
    return;
  }
  if (isReleaseComing()) return;  // which refuses it
  if (mayBeOutdated(*popup)) {
    askAnew(*popup);
    return;
  }
  std::string context;
  StringUtils::GUIDString(context);
  state().popupsByContext[context] = popup;
  show(*popup, context);
}

bool PopupManager::isReleaseComing() {
  return findProxy<GlobalDataProxy>()->closingViews > 0 || areAllEnding();
}

void PopupManager::close(const PopupVo& popup, const PendingNotification& answer) {
  // It lives until its answer is handled: the receiver may still read it.
  const std::unique_ptr<PopupVo> closed = take(popup);
  if (isAnswerAwaited(closed->owner)) notify(answer);
  giveUpTurn(*closed);
}

void PopupManager::release() {
  // The last comes first, so that none of them is shown once more.
  while (!state().popups.empty()) {
    const PopupVo& popup = *state().popups.back();
    close(popup, popup.refusal);
  }
}

void dropPopups(SessionNumber owner) {
  std::vector<const PopupVo*> owned;
  for (const auto& popup : state().popups) {
    if (popup->owner == owner) owned.push_back(popup.get());
  }
  // All leave before one gives up its turn, which another of them would get.
  std::vector<std::unique_ptr<PopupVo>> dropped;
  for (const PopupVo* popup : owned) dropped.push_back(take(*popup));
  for (const auto& popup : dropped) giveUpTurn(*popup);
}

void forgetPopups() {
  while (!state().popups.empty()) take(*state().popups.back());
}

}  // namespace velto::ProductsPanel
