/*
 * Turns the end of an install or update into one desktop notification. The command checks the
 * request, builds an XML payload from the session's row and its product, chooses a sub-type, and
 * passes both on to `NECommunicator`. Choosing the sub-type can also send a notification inside
 * the panel that closes an earlier offer.
 */
#include "global/InstallationCompleteNotificationCommand.h"

#include "catalog/IconDimension.h"
#include "catalog/ProductSessionData.h"
#include "clients/NECommunicator.h"
#include "clients/NotificationPayloads.h"
#include "core/base/NotificationBodies.h"
#include "global/GlobalDataProxy.h"
#include "global/ScreenInfoProxy.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "InstallationCompleteNotificationCommand";

std::string getAppropriateIcon(const BaseProduct& product) {
  const bool isHighDPI = findProxy<ScreenInfoProxy>()->getDPIType() == ScreenInfoProxy::HIGH_DPI;
  const iconDimension size = isHighDPI ? iconDimension::SIZE_OTHER : iconDimension::SIZE_24;
  // The cache is searched by size, `sapCode` and version. An empty path means that it has no such
  // icon, and then the product's own path serves for either kind of display.
  const std::string cached =
      findProxy<GlobalDataProxy>()->getCachedIconPath(size, product.sapCode, product.version);
  return cached.empty() ? product.iconPath : cached;
}

std::string createPayload(const InstallCompleteNotificationBody& request) {
  const ProductSessionData& row = *request.productSessionData;
  const BaseProduct& product = *row.baseProduct;
  std::string xml;
  InstallationCompleteVo{.productName = product.displayName,
                         .iconId = row.viewContext,
                         .iconPath = getAppropriateIcon(product),
                         .launchPath = row.launchPath,
                         .version = product.version,
                         .prodInfoURL = product.productInfoPage,
                         .prodTutorialURL = product.tutorialPage,
                         .productLanguage = row.installLanguage(),
                         .willLaunch = request.willLaunch ? "true" : "false"}
      .createXmlForCurrentVo(xml);
  return xml;
}

// Marks the desktop notification about the offer as complete, if there is one. Returns the sub-type
// of the new notification.
std::string completeOffer(const ProductSessionData& row, bool freshInstall) {
  using namespace notifications::SendAvailableUpdatesNotificationCommand;
  // `freshInstall` outweighs the update mode but not isProdanAppUpdate(). So a fresh install of a
  // row in update mode still counts as an install, as long as isProdanAppUpdate() is false.
  if ((!freshInstall && row.isProdInUpdateMode()) || row.isProdanAppUpdate()) {
    notify(SEND_UPDATE_COMPLETE_NOTIFICATION, &row);
    return "UPDATE_INSTALL_NOTIFICATIONS";
  }
  // A new version has its own offer to complete, but the user is told of an install, not of an
  // update.
  if (row.isProductaNewVersion()) notify(SEND_APP_UPATE_COMPLATE_NOTIFICATION, &row);
  return "APP_INSTALL_NOTIFICATIONS";
}

}  // namespace

InstallationCompleteNotificationCommand::InstallationCompleteNotificationCommand() {
  on(notifications::InstallationCompleteNotificationCommand::INSTALLATION_COMPLETE_COMMAND,
     &InstallationCompleteNotificationCommand::run);
}

void InstallationCompleteNotificationCommand::run(const InstallCompleteNotificationBody* request) {
  if (request == nullptr) {
    PANEL_LOG(Warning, kComponent, "Invalid notifiVo...");
    return;
  }
  if (request->productSessionData == nullptr) {
    PANEL_LOG(Warning, kComponent, "Invalid product session...");
    return;
  }
  const ProductSessionData& row = *request->productSessionData;
  // Built before completeOffer() sends anything, so that the payload shows the row as it was
  // before a receiver could change it.
  const std::string payload = createPayload(*request);
  // A sub-type in the request is used as it stands. completeOffer() isn't called then, so no
  // earlier offer is marked.
  const std::string subType =
      request->subType.empty() ? completeOffer(row, request->freshInstall) : request->subType;
  NECommunicator::getInstance()->sendNewNotification(makeNotification(subType, "", payload));
}

}  // namespace velto::ProductsPanel
