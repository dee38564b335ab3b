/*
 * Holds the catalogue's names for the deployment types in one table and derives the reverse table
 * from it, so a new type needs only one entry here.
 */
#include "core/base/StringToEnumContainer.h"

namespace velto::ProductsPanel {

namespace {

std::map<DeploymentType, std::string> namesByType(
    const std::map<std::string, DeploymentType>& types) {
  std::map<DeploymentType, std::string> names;
  // If two names had the same type, the alphabetically last one would win.
  for (const auto& [name, type] : types) names[type] = name;
  return names;
}

}  // namespace

// Members are initialised in the order of their declaration, so `deploymentTypeMap` has to stay
// declared before `deploymentTypeNames`, which is built from it.
StringToEnumContainer::StringToEnumContainer()
    : deploymentTypeMap{
          {"ZORB", DeploymentType::ZORB},
          {"msiPackage", DeploymentType::MSI_PACKAGE},
          {"applePackage", DeploymentType::APPLE_PACKAGE},
          {"application", DeploymentType::APPLICATION},
          {"zvPackage", DeploymentType::ZV_PACKAGE},
      },
      deploymentTypeNames(namesByType(deploymentTypeMap)) {}

}  // namespace velto::ProductsPanel
