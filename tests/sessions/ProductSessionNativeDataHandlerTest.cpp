#include "sessions/ProductSessionNativeDataHandler.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>

#include "core/base/NotificationDataVO.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;

TEST(ProductSessionNativeDataHandler, EachResultReachesWhoeverDealsWithIt) {
  const struct {
    const char* result;
    const char* notification;
  } cases[] = {
      {"DowloadPrepared", "DLM_DOWNLOAD_PREPARED_NOTIFICATION"},
      {"DownloadProgress", "DLM_PROGRESS_NOTIFICATION"},
      {"ExtractionProgress", "EXTRACTION_PROGRESS_NOTIFICATION"},
      {"DeploymentLockUpdate", "DEPLOYMENT_LOCK_ACQUIRED_NOTIFICATION"},
      {"InstallProgress", "INSTALL_PROGRESS_NOTIFICATION"},
      {"CloseSessionResult", "closeSessionCompleteSignal"},
      {"DownloadError", "PRODUCT_DOWNLOAD_ERROR"},
      {"ExtractionError", "EXTRACTION_ERROR_NOTIFICATION"},
      {"InstallError", "PRODUCT_INSTALL_ERROR_HANDLE"},
  };
  const test::Panel panel;
  ProductSessionNativeDataHandler handler;
  FacadeWrapper::getInstance()->registerCommand("HANDLE_PRODUCT_SESSION_NATIVE_DATA", &handler);
  std::string payload;
  test::Command receiver(
      [&](const auto& notification) { payload = test::bodyAs<const char>(notification); });
  for (const auto& [result, notification] : cases) {
    FacadeWrapper::getInstance()->registerCommand(notification, &receiver);
    const test::SentNotifications sent;
    const NotificationDataVO record{result, std::string("<output> ") + result};
    notify(
        notifications::ProductSessionNativeDataHandler::HANDLE_PRODUCT_SESSION_NATIVE_DATA_COMMAND,
        &record);
    EXPECT_THAT(sent.followers(), ElementsAre(notification));
    EXPECT_EQ(payload, record.messageData);
  }

  const test::SentNotifications sent;
  const NotificationDataVO unknown{"DownloadPrepared", "<output/>"};
  notify(notifications::ProductSessionNativeDataHandler::HANDLE_PRODUCT_SESSION_NATIVE_DATA_COMMAND,
         &unknown);
  EXPECT_THAT(sent.names(), ElementsAre("HANDLE_PRODUCT_SESSION_NATIVE_DATA"));
  EXPECT_TRUE(sent.log.has(40, "No handler found for DownloadPrepared"));
}

}  // namespace
}  // namespace velto::ProductsPanel
