#pragma once

#include <string>

namespace velto::ProductsPanel {

class ProductSessionData;

// What other components of the client are told about installed products.
namespace QZMGlobalCommonUtils {

// `eventType` is "Install", "Update" or "Uninstall".
void sendExternalDeploymentEvents(const ProductSessionData* row, const std::string& eventType);
void sendAppInstalledNotificationToExchangePlugin(const ProductSessionData* row);
// What is installed, when the service that wants to know it is on.
void sendAppStateChangedNotificationDataToKPS();

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
