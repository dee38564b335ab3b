#include "core/host/CoreHelper.h"

#include "core/host/ProcessMessageManager.h"
#include "platform/FileContent.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

namespace {

std::string askCore(const char* message, const std::string& appletID,
                    const std::string& appletVersion) {
  YELMUtils::XMLParser request;
  request.initWithXMLString("<applet/>");
  void* applet = nullptr;
  request.getRootNode(applet);
  request.addAttributeToNode(applet, "appletID", appletID);
  request.addAttributeToNode(applet, "appletVersion", appletVersion);
  std::string payload;
  request.getXMLString(payload);
  return GetMessageManager()->sendSyncMessageToCore(message, payload);
}

}  // namespace

std::string CoreHelper::loadNativeApplet(const std::string& appletID,
                                         const std::string& appletVersion) {
  return askCore("LoadApplet", appletID, appletVersion);
}

std::string CoreHelper::unloadNativeApplet(const std::string& appletID,
                                           const std::string& appletVersion) {
  return askCore("UnloadApplet", appletID, appletVersion);
}

bool utilCreateFileWithData(const void* data, int length, const std::string& path) {
  if (path.empty() || length < 0) return false;
  const std::string content(static_cast<const char*>(data), static_cast<std::size_t>(length));
  return platform::replaceFile(path, content) == 0;
}

}  // namespace velto::ProductsPanel
