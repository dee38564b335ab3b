#include "stores/DeploymentDocument.h"

namespace velto::ProductsPanel {

DeploymentDocument::DeploymentDocument()
    : DeploymentDocument("<Deployment><Properties/><Payloads/></Deployment>") {}

DeploymentDocument::DeploymentDocument(const std::string& text) {
  initWithXMLString(text);
}

bool DeploymentDocument::addProperty(const std::string& name, const std::string& value) {
  void* property = nullptr;
  return addChildToNode("Property", value, getNodeForXQuery("/Deployment/Properties"), property) &&
         addAttributeToNode(property, "name", name);
}

bool DeploymentDocument::addPayload(const std::string& veltoCode, const std::string& action) {
  return addPayload(action) &&
         addAttributeToNode(getNodeForXQuery("/Deployment/Payloads/Payload[last()]"), "veltoCode",
                            veltoCode);
}

bool DeploymentDocument::addPayload(const std::string& action) {
  void* payload = nullptr;
  return addChildToNode("Payload", "", getNodeForXQuery("/Deployment/Payloads"), payload) &&
         addChildToNode("Action", action, payload);
}

}  // namespace velto::ProductsPanel
