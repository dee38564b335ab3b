#pragma once

#include <map>
#include <string>

namespace velto::ProductsPanel {

// How a product is installed, by its name in the catalogue ("ZORB", "msiPackage", "applePackage",
// "application", "zvPackage").
enum class DeploymentType {
  UNKNOWN = 0,
  ZORB = 1,
  MSI_PACKAGE = 2,
  APPLE_PACKAGE = 3,
  APPLICATION = 4,
  ZV_PACKAGE = 5,
};

// The kinds of installers by name, and their names. A look-up must not add one.
class StringToEnumContainer {
 public:
  StringToEnumContainer();

  const std::map<std::string, DeploymentType> deploymentTypeMap;
  const std::map<DeploymentType, std::string> deploymentTypeNames;
};

}  // namespace velto::ProductsPanel
