#include "core/base/StringToEnumContainer.h"

namespace velto::ProductsPanel {

namespace {

std::map<int, std::string> namesByNumber(const std::map<std::string, int>& numbers) {
  std::map<int, std::string> names;
  for (const auto& [name, number] : numbers) names[number] = name;
  return names;
}

}  // namespace

// Several of the notifications exist in this table only.
StringToEnumContainer::StringToEnumContainer()
    : commandMap{
          {"RUV_UPDATE_CHECK_RESULT_COMMAND", 0},
          {"INIT_INTERFACE_LAYER", 1},
          {"INIT_BUSINESS_LAYER", 2},
          {"INIT_SESSIONS", 3},
          {"PARSE_AVAILABLE_UPDATES", 4},
          {"FETCH_AVAILABLE_UPDATES", 5},
          {"UPDATES_FETCH_RESULT", 6},
          {"PREFETCH_PRODUCTS_ICONS", 7},
          {"ICONS_PREFETCH_RESULT", 8},
          {"AVAILABLE_PRODUCTS_FETCHED", 11},
          {"AVAILABLE_UPDATES_FETCHED", 12},
          {"PRODUCTS_INFO_PARSED", 13},
          {"ICONS_PREFETCHED", 14},
          {"UPDATES_PREFERENCES_READ_COMPLETE", 17},
          {"DOWNLOAD_COMPLETE_NOTIFICATION", 18},
          {"ADD_PRODUCT_IN_DOWNLOAD_QUEUE", 19},
          {"REMOVE_PRODUCT_IN_DOWNLOAD_QUEUE", 20},
          {"EXTRACT_COMPLETE_NOTIFICATION", 21},
          {"ADD_PRODUCT_IN_EXTRACTION_QUEUE", 22},
          {"REMOVE_PRODUCT_IN_EXTRACTION_QUEUE", 23},
          {"PRODUCT_INSTALL_COMPLETE_NOTIFICATION", 24},
          {"ADD_PRODUCT_IN_UPDATE_QUEUE", 25},
          {"REMOVE_PRODUCT_FROM_UPDATE_QUEUE", 26},
          {"UPDATE_COMPLETE_NOTIFICATION", 27},
          {"SIGN_OUT_COMPLETE_NOTIFICATION", 30},
          {"RESOLVE_INSTALL_LANGUAGE", 31},
          {"EXECUTE_WORKFLOW_MANAGER", 32},
          {"EXECUTE_WORKFLOW", 33},
          {"INITIAL_VIEW_SHOW", 34},
          {"INVALIDATE_ICONS_ETAG_COMMAND", 35},
      },
      deploymentTypeMap{
          {"ZORB", DeploymentType::ZORB},
          {"msiPackage", DeploymentType::MSI_PACKAGE},
          {"applePackage", DeploymentType::APPLE_PACKAGE},
          {"application", DeploymentType::APPLICATION},
          {"zvPackage", DeploymentType::ZV_PACKAGE},
      },
      deploymentTypeNames(namesByNumber(deploymentTypeMap)) {}

}  // namespace velto::ProductsPanel
