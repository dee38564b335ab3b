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

// Takes the popup out of the list of popups and off the screen, so that nobody can answer it or end
// it any more. If it is the popup's turn, giveUpTurn() has to end that. If the popup still waits,
// it leaves the queue.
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

// Ends the popup's turn, if it has one. The next popup may be shown before this returns.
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

// Returns the button that the user has pressed in another privacy notice. Null when he hasn't, or
// when this popup isn't such a notice.
const PopupButton* earlierAnswer(const PopupVo& popup) {
  if (popup.style != PopupVo::PRIVACY_NOTICE) return nullptr;
  if (isPIIAlreadyShown()) return &popup.primaryButton;
  return popup.isDeclined ? &popup.secondaryButton : nullptr;
}

// Whether other popups have ended while this one waited: then the applications that it names may
// have been closed. False when an installer has found them. It doesn't look again, but goes on when
// it gets an answer.
bool mayBeOutdated(const PopupVo& popup) {
  using notifications::ConflictingProcessRelatedCommand::CHECK_FOR_CONFLICTING_PROCESS_COMMAND;
  return popup.primaryButton.notification.isFor(CHECK_FOR_CONFLICTING_PROCESS_COMMAND) &&
         popup.endedBefore != state().endedPopups;
}

// Instead of showing the popup, has its owner look for the applications again. If some still run,
// the owner's new popup gets the next turn: behind the others it would be outdated again.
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
  if (isReleaseComing()) return;  // the release refuses the popup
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
  // The popup lives until its answer is handled, since the receiver may still read it.
  const std::unique_ptr<PopupVo> closed = take(popup);
  if (isAnswerAwaited(closed->owner)) notify(answer);
  giveUpTurn(*closed);
}

void PopupManager::release() {
  // The popup whose turn it is comes last, so that none of the others is shown first.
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
  // All are taken out before one gives up its turn. Otherwise another of them would get it.
  std::vector<std::unique_ptr<PopupVo>> dropped;
  for (const PopupVo* popup : owned) dropped.push_back(take(*popup));
  for (const auto& popup : dropped) giveUpTurn(*popup);
}

void forgetPopups() {
  while (!state().popups.empty()) take(*state().popups.back());
}

}  // namespace velto::ProductsPanel
