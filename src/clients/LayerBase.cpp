#include "clients/LayerBase.h"

#include "clients/JobDocument.h"
#include "core/host/CoreHelper.h"
#include "core/host/ProcessMessageManager.h"

namespace velto::ProductsPanel {

LayerBase::LayerBase(const std::string& appletID, const std::string& appletVersion,
                     CoreHelper* loader)
    : appletID(appletID), appletVersion(appletVersion), loader(loader) {}

bool LayerBase::loadLayer() {
  return JobReply(loader->loadNativeApplet(appletID, appletVersion)).has("/instanceID");
}

bool LayerBase::unloadLayer() {
  sendMessageSync("closeApplet", "");
  return JobReply(loader->unloadNativeApplet(appletID, appletVersion)).has("/instanceID");
}

std::string LayerBase::sendMessageSync(const std::string& message, const std::string& payload) {
  return GetMessageManager()->sendSyncMessageToApplet(appletID, appletVersion, message, payload);
}

void LayerBase::sendMessageAsync(const std::string& message, const std::string& payload) {
  GetMessageManager()->sendAsyncMessageToApplet(appletID, appletVersion, message, payload);
}

}  // namespace velto::ProductsPanel
