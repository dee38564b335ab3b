#pragma once

#include <map>
#include <string>

namespace velto::ProductsPanel {

// How a build is installed. The catalogue calls the types "ZORB", "msiPackage", "applePackage",
// "application" and "zvPackage".
enum class DeploymentType {
  UNKNOWN = 0,
  ZORB = 1,
  MSI_PACKAGE = 2,
  APPLE_PACKAGE = 3,
  APPLICATION = 4,
  ZV_PACKAGE = 5,
};

// Holds two maps that translate between the deployment types and their names in the catalogue. An
// unknown name isn't in them.
class StringToEnumContainer {
 public:
  StringToEnumContainer();

  // Leads from the catalogue's name for a type, such as "zvPackage", to the type.
  const std::map<std::string, DeploymentType> deploymentTypeMap;
  // Leads from a type to the catalogue's name for it, such as "zvPackage". `UNKNOWN` has none.
  const std::map<DeploymentType, std::string> deploymentTypeNames;
};

}  // namespace velto::ProductsPanel
