#include "updates/UpdateDescriptions.h"

#include <memory>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "core/base/Notify.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "sessions/DownloadableFile.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/LocalizationUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

using YELMUtils::FileUtils;

namespace {

std::string descriptionAddress(const BaseProduct& product) {
  std::string locale;
  YELMUtils::LocalizationUtils::GetOSLocale(locale);
  return findProxy<GlobalDataProxy>()->getRedirectionUrl(
      ProductsAppConfiguration::UPDATE_DESCRIPTION_SERVICE_URL + "?name=" + product.sapCode +
      "&version=" + product.version + "&platform=" + product.platformId + "&language=" + locale);
}

// Downloads the file and returns its path. Nobody reports a failed download: look whether the file
// exists. Nothing when the user's profile is missing, which may still come.
std::optional<std::string> download(const std::string& address) {
  GlobalSessionData& sessions = findProxy<GlobalSessionProxy>()->globalSessionData;
  auto file =
      std::make_unique<DownloadableFile>(sessions.getGlobalNativeSession().tempPath, address, "");
  if (!file->AddFFCHeaders() && !findProxy<GlobalDataProxy>()->currentUser.hasProfile()) return {};
  std::string path = file->localPath();
  sessions.setFFCDownloadableFile(std::move(file));
  downloadWholeFile(*sessions.getFFCDownloadableFile(), {.synchronous = true});
  return path;
}

}  // namespace

bool QZMGlobalCommonUtils::downloadZVUpdateDescriptions(const DescriptionOptions& options) {
  std::vector<ProductSessionData*> rows;
  productsContainer().getUpdateModeProdSessions(rows, true);
  UserInfo& user = findProxy<GlobalDataProxy>()->currentUser;
  bool hasAsked = false;
  for (ProductSessionData* row : rows) {
    if (!row->isZVProduct() || row->zvUpdateDescription ||
        productsContainer().updateAvailableForZVProduct(row)) {
      continue;
    }
    if (!options.awaitsProfile && !user.lookForProfile()) break;
    row->zvUpdateDescription = getUpdateDescriptionForProduct(row);
    // The user's profile is missing. The request for the next row would wait for it just as long.
    if (!row->zvUpdateDescription) break;
    hasAsked = true;
  }
  return hasAsked;
}

void QZMGlobalCommonUtils::forgetEmptyDescriptions() {
  for (ProductSessionData* row : productsContainer().getAllRows()) {
    if (row->zvUpdateDescription == "") row->zvUpdateDescription.reset();
  }
}

std::optional<std::string> QZMGlobalCommonUtils::getUpdateDescriptionForProduct(
    const ProductSessionData* row) {
  const std::optional<std::string> path = download(descriptionAddress(*row->baseProduct));
  if (!path) return {};
  if (!FileUtils::PathExists(*path)) {
    PANEL_LOG(Error, "WorkflowManager", "Error in downloading Update descriptions!");
    return "";
  }
  YELMUtils::XMLParser response;
  if (!response.initWithXMLPath(*path)) {
    PANEL_LOG(Warning, "WorkflowManager", "Invalid XML from Update Description service!");
    return "";
  }
  std::string description;
  response.stringValueForXQuery("//UpdateDescriptionResponse/UpdateDescription", description);
  return description;
}

}  // namespace velto::ProductsPanel
