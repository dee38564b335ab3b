#include "catalog/IconsRelatedCommand.h"

#include <memory>
#include <utility>

#include "catalog/IconDimension.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/JobDocument.h"
#include "core/base/NotificationDataVO.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "global/ScreenInfoProxy.h"
#include "global/TextUtilities.h"
#include "platform/FileContent.h"
#include "sessions/DownloadableFile.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

using YELMUtils::FileUtils;
using YELMUtils::XmlNode;
using YELMUtils::XMLParser;
using Configuration = ProductsAppConfiguration;

namespace {

constexpr char kComponent[] = "IconsRelatedCommand";
constexpr char kNoEtag[] = "0";

iconDimension iconDimensionOf(const std::string& size) {
  constexpr std::pair<const char*, iconDimension> kSizes[] = {{"24x24", iconDimension::SIZE_24},
                                                              {"32x32", iconDimension::SIZE_32},
                                                              {"64x64", iconDimension::SIZE_64},
                                                              {"96x96", iconDimension::SIZE_96}};
  for (const auto& [text, dimension] : kSizes) {
    if (size == text) return dimension;
  }
  return iconDimension::SIZE_OTHER;
}

// Returns an empty text for a file that doesn't exist.
std::string contentOf(const std::string& path) {
  std::string content;
  platform::readFile(path, content);
  return content;
}

// Returns a hash to store beside the icons file. It shows later whether the file was changed.
std::string integrityTag(const std::string& icons) {
  return QZMGlobalCommonUtils::getSHA1Hash("icons" + icons + "end");
}

std::string keptEtag(const GlobalDataProxy& data) {
  const std::string icons = contentOf(data.getCachedIconsFilePath());
  if (icons.empty() || integrityTag(icons) != contentOf(data.getCachedIconshHashPath())) {
    return kNoEtag;
  }
  const std::string etag = contentOf(data.getIconsEtagFilePath());
  return etag.empty() ? kNoEtag : etag;
}

std::string downloadedPath() {
  const DownloadableFile* file =
      findProxy<GlobalSessionProxy>()->globalSessionData.getIconDownloadableFile();
  return file ? file->localPath() : "";
}

// Replaces the stored icons with the downloaded ones. Returns false when that fails: the old file
// is still there then.
bool keepDownload(const std::string& content, const GlobalDataProxy& data) {
  if (!FileUtils::CreateFileWithContentAtPath(data.getCachedIconshHashPath(),
                                              integrityTag(content))) {
    PANEL_LOG(Warning, kComponent,
              "parseAndSaveIconsFromNewFormatFile: Could not create hash file in icons cache "
              "location!");
  }
  if (FileUtils::CreateFileWithContentAtPath(data.getCachedIconsFilePath(), content)) {
    return true;
  }
  PANEL_LOG(Warning, kComponent,
            "parseAndSaveIconsFromNewFormatFile: Could not copy icon file to cached location!");
  return false;
}

bool readNewFormat(const std::string& result, GlobalDataProxy& data) {
  const std::string etag = JobReply(result).value("//output/ETAG");
  const std::string path = downloadedPath();
  std::string download;
  if (platform::readFile(path, download) != 0) {
    if (!etag.empty()) {
      PANEL_LOG(Error, kComponent, "Icons Xml Path doesn't exist %s", path.c_str());
    }
    return false;
  }
  // An empty download means that the stored icons are still up to date.
  const bool isKept = download.empty() || keepDownload(download, data);
  if (isKept && !etag.empty()) {
    // The tag is written last, so that it never belongs to older icons. If it is missing, the icons
    // are only downloaded again.
    static_cast<void>(FileUtils::CreateFileWithContentAtPath(data.getIconsEtagFilePath(), etag));
  }

  XMLParser document;
  document.initWithFileContent(contentOf(data.getCachedIconsFilePath()));
  const XmlNode icons(document, "icons");
  if (!icons) {  // a network may answer with its sign-in page
    if (!etag.empty()) {
      PANEL_LOG(Error, kComponent, "Icons Xml is invalid at path %s", path.c_str());
    }
    return false;
  }
  for (const XmlNode icon : icons.children("icon")) {
    const std::string size = icon.attribute("size");
    if (size.empty()) continue;
    for (const XmlNode product : icon.children("productIcon")) {
      data.setIconCachedPath(iconDimensionOf(size), product.attribute("sapCode"),
                             product.attribute("version"),
                             "data:image/png;base64," + product.child("iconPayload").text());
    }
  }
  return true;
}

bool savePicture(const std::string& base64, const std::string& path) {
  std::string picture;
  const bool isSaved =
      StringUtils::DecodeBase64Data(base64.c_str(), static_cast<int>(base64.size()), picture) &&
      FileUtils::CreateFileWithContentAtPath(path, picture);
  if (!isSaved) {
    PANEL_LOG(Warning, kComponent, "Could not parse icon xml at path - %s", path.c_str());
  }
  return isSaved;
}

// Reads the document's picture for each product, and writes it to a file.
bool readOldFormat(GlobalDataProxy& data) {
  const std::string path = downloadedPath();
  if (!FileUtils::PathExists(path)) {
    PANEL_LOG(Error, kComponent, "Icons Xml Path doesn't exist %s", path.c_str());
    return false;
  }
  XMLParser icons;
  if (!icons.initWithXMLPath(path)) return true;
  const std::string folder =
      findProxy<GlobalSessionProxy>()->globalSessionData.getSessionInfoForIcon().tempPath;
  for (const XmlNode entry : XmlNode(icons, "Icons").items("map", "entry")) {
    std::string name;
    StringUtils::GUIDString(name);
    const std::string picture = folder + "/" + name + ".png";
    if (savePicture(entry.child("value").text(), picture)) {
      data.iconPathsBySapCode[entry.child("key").text()] = picture;
    }
  }
  return true;
}

// Gives the icons to the rows that exist already. There are some when a full run got no icons, and
// an updates run fetches them later.
void showInRows(const GlobalDataProxy& data) {
  for (const ProductSessionData* row : productsContainer().getAllRows()) {
    for (const auto& product : row->candidateProducts) {
      const std::string icon = product->findIcon(data);
      if (!icon.empty()) product->iconPath = icon;
    }
  }
}

}  // namespace

IconsRelatedCommand::IconsRelatedCommand() {
  using namespace notifications::IconsRelatedCommand;
  on(PREFETCH_PRODUCTS_ICONS, &IconsRelatedCommand::prefetchProductsIcons);
  on(ICONS_PREFETCH_RESULT, &IconsRelatedCommand::readIcons);
  on(INVALIDATE_ICONS_ETAG_COMMAND, &IconsRelatedCommand::invalidateIconsEtagVal);
}

void IconsRelatedCommand::execute(const INotification& notification) {
  if (!Configuration::SHOULD_PREFETCH_ICONS) {
    PANEL_LOG(Warning, kComponent, "QZMConfiguration says not to download icons");
  }
  BaseCommand::execute(notification);
}

void IconsRelatedCommand::prefetchProductsIcons() {
  const auto* data = findProxy<GlobalDataProxy>();
  data->createPersistentIconsDir();

  std::string url = Configuration::PRODS_ICON_FILE_URL;
  if (findProxy<ScreenInfoProxy>()->getDPIType() == ScreenInfoProxy::HIGH_DPI) {
    url += Configuration::hidpiParam;
  }
  GlobalSessionData& sessions = findProxy<GlobalSessionProxy>()->globalSessionData;
  auto file = std::make_unique<DownloadableFile>(sessions.getSessionInfoForIcon().tempPath,
                                                 data->getRedirectionUrl(url), "");
  file->AddHeader("If-None-Match", keptEtag(*data).c_str());
  const std::string clientId = fetchClientId();
  if (!clientId.empty()) file->AddHeader("x-api-key", clientId.c_str());
  sessions.setIconDownloadableFile(std::move(file));
  const bool isPeriodic = data->refreshes.isPeriodic();
  downloadWholeFile(*sessions.getIconDownloadableFile(), {.noRetryRequired = isPeriodic});
}

void IconsRelatedCommand::readIcons(const NotificationDataVO* result) {
  PANEL_LOG(Info, kComponent, "case ICONS_PREFETCH_RESULT Going to Parse now in Separate thread");
  auto* data = findProxy<GlobalDataProxy>();
  const bool isRead = Configuration::parseNewIconUrl
                          ? readNewFormat(result ? result->messageData : "", *data)
                          : readOldFormat(*data);
  data->icons = isRead ? IconsState::THERE : IconsState::MISSING;
  if (isRead) {
    showInRows(*data);
    PANEL_LOG(Info, kComponent,
              "Setting hasIconsPrefetched = true sending notification for "
              "kICONS_PREFETCHED_COMMAND");
  } else {
    PANEL_LOG(Warning, kComponent, "Icons seem to be corrupted. Deleting the cached folder...");
    const std::string folder = data->getPersistentIconsDBPath();
    if (!folder.empty()) FileUtils::DeleteDirectoryAtPath(folder);
  }
  notify(notifications::StateManager::ICONS_PREFETCHED);
}

void IconsRelatedCommand::invalidateIconsEtagVal() {
  FileUtils::DeleteFileAtPath(findProxy<GlobalDataProxy>()->getIconsEtagFilePath());
}

}  // namespace velto::ProductsPanel
