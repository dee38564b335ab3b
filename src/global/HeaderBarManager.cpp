/*
 * Remembers which row the header bar shows, and passes on the removal of header bar jobs. Both
 * handlers answer notifications, and log a warning and stop if the data is missing. The selection
 * is kept in the global session data, not here.
 */
#include "global/HeaderBarManager.h"

#include "catalog/ProductSessionData.h"
#include "global/GlobalSessionProxy.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "HeaderBarManager";

}  // namespace

HeaderBarManager::HeaderBarManager() {
  using namespace notifications::HeaderBarManager;
  on(SELECTED_FOR_HEADER_BAR, &HeaderBarManager::select);
  on(REMOVE_FROM_HEADER_BAR_QUEUE, &HeaderBarManager::removeFromQueue);
}

void HeaderBarManager::select(const ProductSessionData* row) {
  PANEL_LOG(Trace, kComponent, "SELECTED_FOR_HEADER_BAR command received.");
  if (row == nullptr) {
    PANEL_LOG(Warning, kComponent, "Notification Data is NULL!");
    return;
  }
  // Keeps a key and not the pointer, so the row may be deleted later.
  findProxy<GlobalSessionProxy>()->globalSessionData.headerBarSessionKey = row->viewContext;
}

void HeaderBarManager::removeFromQueue(const QueueNotificationVo* job) {
  PANEL_LOG(Trace, kComponent, "REMOVE_FROM_HEADER_BAR_QUEUE command received.");
  if (job == nullptr) {
    PANEL_LOG(Warning, kComponent, "Notification Data is NULL!");
    return;
  }
  // The row serves only as a check that the job carries a header bar selection. The job itself is
  // passed on, and `headerBarSessionKey` stays.
  auto* row = job->notification.bodyFor(notifications::HeaderBarManager::SELECTED_FOR_HEADER_BAR);
  if (row == nullptr) {
    PANEL_LOG(Warning, kComponent, "ProductSessionData is NULL!");
    return;
  }
  notify(notifications::SessionJobQueueCmds::REMOVE_JOB_FROM_SESSION_QUEUE, job);
}

}  // namespace velto::ProductsPanel
