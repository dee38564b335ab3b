#include "catalog/FFCRelatedCommand.h"

#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "catalog/CatalogueXml.h"
#include "catalog/ProductsContainer.h"
#include "core/host/ProcessMessageManager.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "global/ScreenInfoProxy.h"
#include "platform/FileContent.h"
#include "sessions/DownloadableFile.h"
#include "sessions/SessionRegistries.h"
#include "stores/QZAppsLib.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlNode;
using YELMUtils::XMLParser;
using Configuration = ProductsAppConfiguration;

namespace {

constexpr char kComponent[] = "FFCRelatedCommand";

void showGlobalError() {
  notify(notifications::GlobalErrorHandler::HANDLE_GLOBAL_ERROR_NOTIFICATION);
}

const char* platformParameter(const SystemUtilities& system) {
  if (system.IsWindows()) {
    return system.IsSystem64Bit() ? Configuration::win64Platform : Configuration::win32Platform;
  }
  return system.IsSystem64Bit() ? Configuration::osx64Platform : Configuration::osxPlatform;
}

// Returns the catalogue's address, with parameters for this machine, its screen and the user.
std::string getCatalogueRequestUrl() {
  const auto* data = findProxy<GlobalDataProxy>();
  std::string url = Configuration::FFC_MASTER_XML_URL;
  if (url.find('?') == std::string::npos) url += '?';
  if (Configuration::sendExtraParamToFFC) {
    url += platformParameter(data->systemInfo);
    url += Configuration::ffcResultType;
    url += Configuration::productType;
    url += Configuration::personGuidPrefix + data->currentUser.getProfile().userId;
  }
  url += Configuration::payloadParam;
  if (findProxy<ScreenInfoProxy>()->getDPIType() == ScreenInfoProxy::HIGH_DPI) {
    url += Configuration::hidpiParam;
  }
  return data->getRedirectionUrl(url);
}

XmlNode::Children channelsOf(XMLParser& catalogue) {
  return XmlNode(catalogue, "channels").children("channel");
}

bool hasProducts(XMLParser& catalogue) {
  for (const XmlNode channel : channelsOf(catalogue)) {
    if (!channel.items("products", "product").empty()) return true;
  }
  PANEL_LOG(Error, kComponent, "Product List is empty");
  return false;
}

// Returns the host's copy of the catalogue. Without one, the host answers with an empty text or
// with an error document.
std::string askForHostCatalogue() {
  return GetMessageManager()->sendSyncMessageToContainer("getDataforService",
                                                         "<Service><name>product</name></Service>");
}

// Reads the host's copy of the catalogue. Returns false when there is none, or when it is outdated.
bool readHostCatalogue() {
  const std::string reply = askForHostCatalogue();
  const auto& outdated = findProxy<GlobalDataProxy>()->outdatedCatalogues;
  if (reply.empty() || outdated.contains(std::hash<std::string>()(reply))) return false;
  XMLParser catalogue;
  if (!catalogue.initWithXMLString(reply)) return false;
  if (!XmlNode(catalogue, "channels")) return false;
  readCatalogue(catalogue);
  return true;
}

}  // namespace

FFCRelatedCommand::FFCRelatedCommand() {
  using namespace notifications::FFCRelatedCommand;
  on(PARSE_AVAILABLE_PRODUCTS_COMMAND, &FFCRelatedCommand::parseAvailableProducts);
  on(FETCH_AVAILABLE_PRODUCTS_COMMAND, &FFCRelatedCommand::fetchAvailableProducts);
}

void FFCRelatedCommand::fetchAvailableProducts() {
  const auto* data = findProxy<GlobalDataProxy>();
  auto* session = findProxy<GlobalSessionProxy>();
  session->parsePrimaryFFCChannel(Configuration::FFC_MASTER_XML_URL);
  if (!data->refreshes.needsNewCatalogue() && readHostCatalogue()) {
    notify(notifications::StateManager::PRODUCTS_INFO_PARSED);
    return;
  }
  if (isUserLeaving()) return;
  GlobalSessionData& sessions = session->globalSessionData;
  auto file = std::make_unique<DownloadableFile>(sessions.getSessionInfoForFFC().tempPath, "", "");
  if (!file->AddFFCHeaders()) {
    showGlobalError();
    PANEL_LOG(Error, kComponent, "Unable to add auth headers");
    return;
  }
  // The address contains the user's id. AddFFCHeaders() has fetched the profile with it.
  session->catalogueRequestUrl = getCatalogueRequestUrl();
  file->setServerFilePath(session->catalogueRequestUrl);
  sessions.setFFCDownloadableFile(std::move(file));
  const bool isPeriodic = data->refreshes.isPeriodic();
  downloadWholeFile(*sessions.getFFCDownloadableFile(), {.noRetryRequired = isPeriodic});
}

void FFCRelatedCommand::parseAvailableProducts() {
  const DownloadableFile* file =
      findProxy<GlobalSessionProxy>()->globalSessionData.getFFCDownloadableFile();
  const std::string path = file ? file->localPath() : "";
  if (!YELMUtils::FileUtils::PathExists(path)) {
    showGlobalError();
    PANEL_LOG(Info, kComponent, "FFC Path does not exist %s", path.c_str());
    return;
  }
  std::string content;
  platform::readFile(path, content);
  {
    XMLParser catalogue;
    if (!catalogue.initWithFileContent(content) || !hasProducts(catalogue)) {
      PANEL_LOG(Error, kComponent, "The FFC xml is invalid, Call Global Error Handler");
      showGlobalError();
      return;
    }
    readCatalogue(catalogue);
  }
  // If the host's copy is the same, it lacks nothing but what was announced during the download.
  auto* data = findProxy<GlobalDataProxy>();
  if (!data->refreshes.isNewCatalogueDue()) {
    data->outdatedCatalogues.erase(std::hash<std::string>()(content));
  }
  // The rest of the run happens inside this call, and may replace the downloaded file. So `content`
  // is cached afterwards, and not the file.
  notify(notifications::StateManager::PRODUCTS_INFO_PARSED);
  if (!QZAppsLib::CacheFFCxml(content, true)) {
    PANEL_LOG(Info, kComponent, "failed to cache ffc xml");
  }
}

void outdateHostCatalogue() {
  const std::string copy = askForHostCatalogue();
  findProxy<GlobalDataProxy>()->outdatedCatalogues.insert(std::hash<std::string>()(copy));
}

void readCatalogue(XMLParser& catalogue) {
  const auto* data = findProxy<GlobalDataProxy>();
  auto* session = findProxy<GlobalSessionProxy>();
  for (const XmlNode element : channelsOf(catalogue)) {
    const auto channel = std::make_shared<const channelSpecificInfo>(readChannel(element));
    session->catalogueChannels[channel->channelName] = *channel;
    for (const XmlNode product : element.items("products", "product")) {
      session->productsContainer->initProductInformation(product, data, channel);
    }
  }
  session->productsContainer->FillDependentVersionsforAppUpdate();
  session->productsContainer->FillDependentVersionsforNewVersion();
}

}  // namespace velto::ProductsPanel
