/*
 * Asks the host to load or unload applets by sending it a small XML request through the message
 * manager, and passes the reply back unchanged; a separate function writes raw bytes into a file.
 */
#include "core/host/CoreHelper.h"

#include "core/host/ProcessMessageManager.h"
#include "platform/FileContent.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

std::string CoreHelper::loadNativeApplet(const std::string& appletID,
                                         const std::string& appletVersion) {
  return GetMessageManager()->sendSyncMessageToCore(
      "LoadApplet", createLoadUnloadXMLData(appletID, appletVersion));
}

std::string CoreHelper::unloadNativeApplet(const std::string& appletID,
                                           const std::string& appletVersion) {
  return GetMessageManager()->sendSyncMessageToCore(
      "UnloadApplet", createLoadUnloadXMLData(appletID, appletVersion));
}

std::string CoreHelper::createLoadUnloadXMLData(const std::string& appletID,
                                                const std::string& appletVersion) {
  YELMUtils::XmlBuilder request("<applet/>");
  request.root().setAttribute("appletID", appletID);
  request.root().setAttribute("appletVersion", appletVersion);
  return request.text();
}

bool utilCreateFileWithData(const void* data, int length, const std::string& path) {
  // A length of 0 passes and gives an empty file. A negative one has to stop here, since the cast
  // below would turn it into a huge size.
  if (path.empty() || length < 0) return false;
  // The explicit length keeps zero bytes within the data.
  const std::string content(static_cast<const char*>(data), static_cast<std::size_t>(length));
  return platform::replaceFile(path, content) == 0;
}

}  // namespace velto::ProductsPanel
