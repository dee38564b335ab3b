/*
 * Asks the interface layer about update channels and hands it settings, with one request per call
 * that waits for the reply. The two lookups run in opposite directions: from an installer code to
 * one channel, and from a channel to a list of codes. When a lookup fails, it returns the same
 * empty value as when nothing is found, and only the log tells the cases apart. Adding preferences
 * is the one call that works as a job in a session.
 */
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/ManagerServices.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

std::string ProductsAppIL::getRecommendingChannelForProduct(const std::string& productCode) {
  JobReply reply(sendMessageSync("getChannelIDFromVeltoCode",
                                 JobDocument().add("veltoCode", productCode).text()));
  if (reply.isError()) {
    PANEL_LOG(Warning, "ProductsAppIL_BL", "Error in output xml of getChannelIDFromVeltoCode()");
    return {};
  }
  // A product without a channel is no error reply. It is logged, and the empty id is returned
  // below.
  if (!reply.has("//output/ChannelID")) {
    PANEL_LOG(Warning, "ProductsAppIL_BL", "Could not get channelID for veltoCode = %s",
              productCode.c_str());
  }
  return reply.value("//output/ChannelID");
}

bool ProductsAppIL::addQZMProductsInUpdaterPref(const std::vector<std::string>& channelIDs) {
  PANEL_LOG(Trace, "ProductsAppIL_BL",
            "List of QZM recommending channels to be added in Updater prefs:");
  // The key comes from the panel's session for updates, not from the caller, so that session must
  // be open before this call.
  const std::string sessionKey = managerServices().getUpdatesSessionKey();
  // The request needs a native session: an empty key would stand for every one that isn't open.
  if (sessionKey.empty()) return false;

  JobDocument job(sessionKey, "addQZMUpdatePreferences");
  // All ids go into one list: "A" and "B" become two `ChannelID` elements under the same
  // `QZMChannels`. An empty vector still sends the request, with an empty list.
  const YELMUtils::XmlElement channels = job.addGroup("preferenceXml").add("QZMChannels");
  for (const std::string& channelID : channelIDs) {
    channels.add("ChannelID", channelID);
    PANEL_LOG(Trace, "ProductsAppIL_BL", "%s", channelID.c_str());
  }
  return !JobReply(performSessionJobSync(job.text())).isError();
}

std::vector<std::string> ProductsAppIL::getVeltoCodesFromChannelId(const std::string& channelID) {
  // Kept as text because the log shows the whole reply when it reports an error.
  const std::string text = sendMessageSync("getVeltoCodesFromChannelID",
                                           JobDocument().add("ChannelID", channelID).text());
  JobReply reply(text);
  if (reply.isError()) {
    PANEL_LOG(Warning, "ProductsAppIL_BL", "getVeltoCodeFromChannelID returned error - %s",
              text.c_str());
    return {};
  }
  const std::vector<std::string> codes = reply.values("/output/veltoCodes/veltoCode");
  // An empty list is logged but returned like any other; the caller sees no difference from an
  // error.
  if (codes.empty()) {
    PANEL_LOG(Warning, "ProductsAppIL_BL",
              "No veltoCodes nodes in result of getVeltoCodeFromChannelID() message!");
  }
  return codes;
}

bool ProductsAppIL::setProxyCredentials(const std::string& userName, const std::string& password) {
  JobReply reply(sendMessageSync(
      "setProxyCredentials",
      JobDocument().add("proxyUserName", userName).add("password", password).text()));
  if (!reply.isError()) return true;
  // Neither the user's name, the password nor the reply's text is written to the log.
  PANEL_LOG(Error, "ProductsAppIL_BL", "Failed to set proxy username and password to IL");
  return false;
}

}  // namespace velto::ProductsPanel
