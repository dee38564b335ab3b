#include "core/base/StringToEnumContainer.h"

namespace velto::ProductsPanel {

namespace {

std::map<int, std::string> namesByNumber(const std::map<std::string, int>& numbers) {
  std::map<int, std::string> names;
  for (const auto& [name, number] : numbers) names[number] = name;
  return names;
}

}  // namespace

StringToEnumContainer::StringToEnumContainer()
    : deploymentTypeMap{
          {"ZORB", DeploymentType::ZORB},
          {"msiPackage", DeploymentType::MSI_PACKAGE},
          {"applePackage", DeploymentType::APPLE_PACKAGE},
          {"application", DeploymentType::APPLICATION},
          {"zvPackage", DeploymentType::ZV_PACKAGE},
      },
      deploymentTypeNames(namesByNumber(deploymentTypeMap)) {}

}  // namespace velto::ProductsPanel
