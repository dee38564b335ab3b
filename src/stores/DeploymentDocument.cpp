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
  return addAttributeToNode(appendPayload(action), "veltoCode", veltoCode);
}

bool DeploymentDocument::addPayload(const std::string& action) {
  return appendPayload(action) != nullptr;
}

void* DeploymentDocument::appendPayload(const std::string& action) {
  void* payload = nullptr;
  addChildToNode("Payload", "", getNodeForXQuery("/Deployment/Payloads"), payload);
  addChildToNode("Action", action, payload);
  return payload;
}

}  // namespace velto::ProductsPanel
