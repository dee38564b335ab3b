/*
 * Checks that a native result is passed on either to the product sessions or to the update
 * sessions, depending on its session key or type.
 */
#include "core/workflow/SessionNativeDataHandler.h"

#include <gtest/gtest.h>

#include "core/base/NotificationDataVO.h"
#include "tests/support/Panel.h"
#include "updates/SingleUpdateSession.h"

namespace velto::ProductsPanel {
namespace {

TEST(SessionNativeDataHandler, TellsUpdateSessionsFromProductSessions) {
  test::Panel panel;
  // Makes "U" the key of a known update session.
  panel.updateSessions.addUpdateSessionAndUpdateProxy(
      "U", std::make_unique<SingleUpdateSession>(panel.addRow("AAAA", "1.0")));
  SessionNativeDataHandler handler;
  FacadeWrapper::getInstance()->registerCommand("commonNativeDataHandleSignal", &handler);
  const std::string product = "HANDLE_PRODUCT_SESSION_NATIVE_DATA";
  const std::string update = "handleNativeDataForQZMUpdatesWorkflowSignal";
  // A known update key or the session type alone leads to the updates. An unknown key or none at
  // all leads to the products, and text that can't be parsed leads nowhere.
  const std::pair<const char*, std::vector<std::string>> cases[] = {
      {"<output><SessionKey>P</SessionKey></output>", {product}},
      {"<output><SessionKey>U</SessionKey></output>", {update}},
      {"<output><sessionType>UpdateSession</sessionType></output>", {update}},
      {"<output/>", {product}},
      {"no markup", {}},
  };
  for (const auto& [result, notifications] : cases) {
    const test::SentNotifications sent;
    const NotificationDataVO record{"DownloadProgress", result};
    notify(notifications::SessionNativeDataHandler::SESSION_NATIVE_DATA_HANDLER, &record);
    EXPECT_EQ(sent.followers(), notifications) << result;
  }
}

}  // namespace
}  // namespace velto::ProductsPanel
