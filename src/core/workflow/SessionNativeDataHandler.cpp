#include "core/workflow/SessionNativeDataHandler.h"

#include "clients/JobDocument.h"
#include "core/base/NotificationDataVO.h"
#include "sessions/SessionRegistries.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

SessionNativeDataHandler::SessionNativeDataHandler() {
  on(notifications::SessionNativeDataHandler::SESSION_NATIVE_DATA_HANDLER,
     &SessionNativeDataHandler::run);
}

void SessionNativeDataHandler::run(const NotificationDataVO* record) {
  if (record == nullptr) {
    PANEL_LOG(Error, "SessionNativeDataHandler", "Notification Data is NULL");
    return;
  }
  JobReply result(record->messageData);
  if (!result.isXml()) return;
  const auto* updates = findProxy<AllUpdateSessionsProxy>();
  const bool isUpdate = result.value("//output/sessionType") == "UpdateSession" ||
                        (updates != nullptr && updates->getAppropriateSessionProxyForSessId(
                                                   result.value("//output/SessionKey")) != nullptr);
  notify(isUpdate ? notifications::HandleUpdateSessionNativeData::HANDLE_UPDATE_SESSION_NATIVE_DATA
                  : notifications::ProductSessionNativeDataHandler::
                        HANDLE_PRODUCT_SESSION_NATIVE_DATA_COMMAND,
         record);
}

}  // namespace velto::ProductsPanel
