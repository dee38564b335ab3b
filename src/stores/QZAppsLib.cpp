#include "stores/QZAppsLib.h"

#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <exception>
#include <set>

#include "pimdb/PIMDBCommunicator.h"
#include "pimdb/PIMDBInterface.h"
#include "pimdb/PimDbFunctions.h"
#include "platform/Bundles.h"
#include "platform/FileContent.h"
#include "platform/Folders.h"
#include "stores/NativeProductProbe.h"
#include "stores/PdbFunctions.h"
#include "stores/StoreFiles.h"
#include "stores/StoreSession.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"

using YELMUtils::FileUtils;
using YELMUtils::XMLParser;
using YELMUtils::YELMLogger;

namespace StoreResult = velto::ProductsPanel::StoreResult;

// Other programs call these functions, even where no panel runs. So their lines don't go to the
// panel's log, but are written like those of `yelmutils/`.
#define LOG(logger, level, ...) \
  YELM_LOG_FROM(__func__, static_cast<YELMLogger*>(logger), level, kComponent, __VA_ARGS__)

namespace QZAppsLib {
namespace {

constexpr char kComponent[] = "QZAppsLib";

// The install states of a product. Only other installers set kInstalledOtherwise. Such a product
// isn't listed as installed, but the desktop client can't be removed as long as it is there.
constexpr int kNotInstalled = 0;
constexpr int kInstalledOtherwise = 1;
constexpr int kInstalled = 2;

// Whether a database couldn't be read, but may list products all the same: it is busy, or this user
// or program may not read it. A damaged one counts as empty.
bool isClosed(int result) {
  return result == StoreResult::BUSY || result == StoreResult::ACCESS_DENIED ||
         result == StoreResult::NEWER_SCHEMA;
}
static_assert(PIMDB_BUSY == StoreResult::BUSY && PIMDB_ACCESS_DENIED == StoreResult::ACCESS_DENIED);

// Whether the file may contain something. An empty one can't be opened by a user who may only read
// it. One in a folder that is closed to him may contain anything.
bool mayHaveContent(const std::string& path) {
  struct stat attributes;
  return ::stat(path.c_str(), &attributes) == 0 ? attributes.st_size > 0 : errno == EACCES;
}

std::string cacheFolder() {
  std::string path;
  FileUtils::GetDirectoryPath(FileUtils::SharedYelm, path);
  return path;
}

// Makes the folder for the copy of the catalogue. Every user's panel replaces that copy by its own.
bool createCacheFolder() {
  const std::string folder = cacheFolder();
  std::string above = folder;
  // `true` gives a new folder the owner of its parent, and access rights that don't depend on this
  // process's mask.
  if (!FileUtils::GetParentDirectory(above) || !FileUtils::CreateDirectoryAtPath(above, true)) {
    return false;
  }
  platform::makeFolder(folder, {0777, platform::Mask::Ignored});
  return platform::isFolder(folder);
}

std::string cachePath() {
  std::string path = cacheFolder();
  FileUtils::AppendPath(path, "ffc");
  return path;
}

// Any user's panel may have made the copy, so its owner doesn't show whether it is genuine. And any
// user may put a file there that keeps a program of root busy for hours. So the copy isn't read
// when no panel would have written it: when it is a link, or larger than any catalogue of the
// maker.
constexpr std::size_t kLargestCatalogue = 16 << 20;
constexpr int kMostAttributes = 1000;
constexpr int kMostNamespaces = 10000;

bool isCopyAcceptable() {
  struct stat copy;
  return ::lstat(cachePath().c_str(), &copy) == 0 && !S_ISLNK(copy.st_mode) &&
         static_cast<std::size_t>(copy.st_size) <= kLargestCatalogue;
}

int countOf(std::string_view word, std::string_view text) {
  int count = 0;
  for (std::size_t at = 0; (at = text.find(word, at)) != text.npos; at += word.size()) ++count;
  return count;
}

// The parts of a document that may contain any characters.
constexpr std::pair<std::string_view, std::string_view> kFreeTexts[] = {
    {"<!--", "-->"}, {"<![CDATA[", "]]>"}, {"<?", "?>"}};

// Returns where the tag ends that begins at `at`. Returns 0 when it has too many attributes, or
// declares a document type, which can hide some.
std::size_t endOfTag(std::string_view text, std::size_t at) {
  for (const auto& [begin, end] : kFreeTexts) {
    if (text.substr(at).starts_with(begin)) return text.find(end, at + begin.size());
  }
  if (text.substr(at).starts_with("<!")) return 0;
  int attributes = 0;
  for (; at < text.size() && text[at] != '>'; ++at) {
    if (text[at] == '=' && ++attributes > kMostAttributes) return 0;
    const bool isQuoted = text[at] == '"' || text[at] == '\'';
    if (isQuoted && (at = text.find(text[at], at + 1)) == text.npos) return at;
  }
  return at;
}

// Whether the parser can read the text in a reasonable time. It compares each attribute with all
// others of its element, and each name with all namespaces. The size is checked again, since the
// file may have changed after isCopyAcceptable().
bool isCatalogue(std::string_view text) {
  if (text.size() > kLargestCatalogue || countOf("xmlns", text) > kMostNamespaces) return false;
  for (std::size_t at = 0; (at = text.find('<', at)) != text.npos;) {
    at = endOfTag(text, at);
    if (at == 0) return false;
  }
  return true;
}

// Removes the products that the catalogue itself excludes here.
void dropExcludedProducts(XMLParser& catalogue) {
  int count = 0;
  std::vector<std::string> excluded;
  catalogue.stringValueListForXQuery(
      "/channels/channel/custom-data/custom-entry[@key=\"UninstallExclusion\"]/value", excluded,
      &count);
  if (excluded.empty()) return;
  std::ranges::sort(excluded);
  void* products = catalogue.getNodeListForXQuery("/channels/channel/products/product", &count);
  for (int i = 0; i < count; ++i) {
    void* product = catalogue.getNodeAtIndexFromNodeList(products, i);
    const auto attributes = catalogue.getAttrsMapOfNode(product);
    const auto id = attributes.find("id");
    if (id == attributes.end() || std::ranges::binary_search(excluded, id->second)) {
      catalogue.deleteNode(product);
    }
  }
}

// Adds the version of a product that a language set of the platform stands for.
void addVersion(std::map<std::string, std::string> languageSet, const std::string& platform,
                std::vector<std::pair<ProductID, ProductPackageType>>& versions) {
  const std::string& code = languageSet["productCode"];
  if (code.empty()) return;
  if (code != "veltoCode_NonZorb") {
    versions.push_back({{code, "", ""}, ZORB_PACKAGE});
    return;
  }
  if (languageSet["packageType"] != "zvPackage") {
    const std::string& identifier = languageSet["bundleId"];
    versions.push_back({{identifier.empty() ? languageSet["bundleID"] : identifier,
                         languageSet["bundleVersion"], ""},
                        NATIVE_PACKAGE});
    return;
  }
  // A package code is like "{DRAW-1.0-osx10-64}".
  const std::string& package = languageSet["packageCode"];
  std::vector<std::string> parts;
  if (package.size() > 2) {
    StringUtils::SplitStrings(parts, package.substr(1, package.size() - 2), "-");
  }
  if (parts.size() < 2) return;
  versions.push_back({{parts[0], parts[1], parts.size() == 4 ? parts[2] : platform}, ZV_PACKAGE});
}

// Removes the products whose applications aren't installed. All applications are read once, since a
// search for a single one would read them all, too.
template <typename Products>
void dropMissingApplications(Products& products) {
  std::set<std::string> identifiers;
  for (const std::string& bundle : platform::findBundles("", "")) {
    identifiers.insert(platform::bundleInfo(bundle)["CFBundleIdentifier"]);
  }
  std::erase_if(products, [&](const auto& product) {
    return product.second == NATIVE_PACKAGE && !identifiers.contains(product.first.code);
  });
}

}  // namespace

// --- The catalogue's copy ---

bool CacheFFCxml(const std::string& text, bool isContent, void* logger) try {
  if (!createCacheFolder()) {
    LOG(logger, Error, "unable to create Velto/YELM/ folder at all user location");
    return false;
  }
  // The file may be a private one. So its access rights aren't copied.
  std::string copy;
  const bool isRead = isContent || platform::readFile(platform::openToCopy(text), copy) == 0;
  if (isRead && platform::replaceFile(cachePath(), isContent ? text : copy, 0644) == 0) return true;
  LOG(logger, Error, "%s to copy ffcxml to Program Data/Velto/YELM/ folder",
      isContent ? "Unable" : "unable");
  return false;
} catch (const std::exception& error) {
  LOG(logger, Error, "%s", error.what());
  return false;
}

bool DeleteCachedFile(void* logger) try {
  LOG(logger, Detail, "Inside DeleteCachedFile");
  if (!FileUtils::PathExists(cachePath())) {
    LOG(logger, Detail, "ffc file is not cached yet.");
    return true;
  }
  const bool isDeleted = FileUtils::DeleteFileAtPath(cachePath());
  if (!FileUtils::isDirectoryEmpty(cacheFolder())) return isDeleted;
  // Deletes the folder only if nothing else is in it. It may be a new one by now.
  return FileUtils::DeleteFileAtPath(cacheFolder() + "/.DS_Store") &&
         FileUtils::DeleteDirectoryAtPath(cacheFolder(), false) && isDeleted;
} catch (const std::exception& error) {
  LOG(logger, Error, "%s", error.what());
  return false;
}

std::string ProductInstallationInfo::getCachedFFCXml() try {
  if (!catalogue.empty()) return catalogue;
  if (!isCopyAcceptable()) {
    LOG(logger.get(), Error, "cached ffcXml doest not exists");
  } else if (!FileUtils::LoadContentOfFileAtPath(cachePath(), catalogue)) {
    LOG(logger.get(), Error, "unable to read ffc xml from the shared location");
  }
  return catalogue;
} catch (const std::exception& error) {
  LOG(logger.get(), Error, "%s", error.what());
  return {};
}

// --- What is installed ---

ProductInstallationInfo::ProductInstallationInfo() : ProductInstallationInfo(nullptr) {}

ProductInstallationInfo::ProductInstallationInfo(bool* isAnyClosed) {
  const int result = pdbOpenSessionNoCreate(&payloads, dbcore::kOpenOrCreate);
  if (result == StoreResult::NOT_FOUND) {
    LOG(nullptr, Error, "Product_PDB_NOT_FOUND");
  } else if (result != StoreResult::OK) {
    LOG(nullptr, Error, "Product_OPEN_PDB_FAILED");
  }
  const int status = pimDbCreateSession(&pimDbSession, DB_READ_ONLY);
  if (status != PIMDB_SUCCESS) {
    LOG(nullptr, Error, "pimDbCreateSession returned error = %d", status);
  }
  if (isAnyClosed == nullptr) return;
  std::string payloadStore;
  velto::ProductsPanel::getStorePath(velto::ProductsPanel::Store::Payloads, payloadStore);
  // This general status is all that there is for the database of a newer client.
  const bool isClosedToUs = isClosed(status) || status == PIMDB_GENERAL_ERROR;
  *isAnyClosed = (isClosed(result) && mayHaveContent(payloadStore)) ||
                 (isClosedToUs && mayHaveContent(PIMWrapper::PIMDBCommunicator::databasePath()));
}

ProductInstallationInfo::~ProductInstallationInfo() {
  if (payloads && pdbCloseSession(payloads) != StoreResult::OK) {
    LOG(logger.get(), Error, "Failed to close the pdb session.");
  }
  if (pimDbSession && pimDbCloseSession(pimDbSession) != PIMDB_SUCCESS) {
    LOG(logger.get(), Error, "Failed to close the pimdb session.");
  }
}

void ProductInstallationInfo::setLogger(void* newLogger) {
  static_cast<void>(logger.release());
  logger.reset(static_cast<YELMLogger*>(newLogger));
}

ProductInstallationInfo::ProductCodes ProductInstallationInfo::getProductCodes() {
  Versions versions;
  readVersions(versions);
  ProductCodes codes;
  for (const auto& [product, type] : versions) codes[product] = type;
  return codes;
}

bool ProductInstallationInfo::readVersions(Versions& versions) {
  XMLParser parser;
  const std::string text = getCachedFFCXml();
  if (!isCatalogue(text) || !parser.initWithXMLString(text)) {
    YELM_LOG_FROM("getProductCodes", logger.get(), Error, kComponent,
                  "failed to initialize xmlparser using the ffc xml");
    return !velto::ProductsPanel::capsiPathExists(cachePath());
  }
  dropExcludedProducts(parser);
  int platformCount = 0, count = 0;
  void* platforms = parser.getNodeListForXQuery(
      "/channels/channel/products/product/platforms/platform", &platformCount);
  for (int i = 0; i < platformCount; ++i) {
    void* platform = parser.getNodeAtIndexFromNodeList(platforms, i);
    const std::string id = parser.getAttrsMapOfNode(platform)["id"];
    void* languageSets = parser.getChildrenNodeList(platform, &count);
    for (int j = 0; j < count; ++j) {
      void* languageSet = parser.getNodeAtIndexFromNodeList(languageSets, j);
      addVersion(parser.getAttrsMapOfNode(languageSet), id, versions);
    }
  }
  // The language sets of a build mostly stand for the same version.
  const auto repeated = std::ranges::unique(versions);
  versions.erase(repeated.begin(), repeated.end());
  return true;
}

int ProductInstallationInfo::isProductInstalled(const ProductID& product, ProductPackageType type) {
  int state = kNotInstalled;
  return isProductInstalled(product, type, state) ? state : kNotInstalled;
}

bool ProductInstallationInfo::isProductInstalled(const ProductID& product, ProductPackageType type,
                                                 int& state) {
  state = kNotInstalled;
  if (type == NATIVE_PACKAGE) {
    NativeProductInfo native{};
    native.bundleIdentifier = product.code.c_str();
    native.version = product.version.c_str();
    nrGetNative_InstallState(&native);
    if (native.isInstalled) state = kInstalled;
  } else if (type == ZORB_PACKAGE && payloads) {
    const int result = pdbGetInstallState(payloads, product.code.c_str(), &state);
    return !isClosed(result);
  } else if (type == ZV_PACKAGE && pimDbSession) {
    const auto family =
        static_cast<ZVProcessorFamily>(platformToProcessorFamilyEnum(product.platform));
    ZVInstallStatus status{};
    const int result = pimDbGetProductInstallStatus(pimDbSession, product.code.c_str(),
                                                    product.version.c_str(), family, &status);
    if (result == PIMDB_NOT_FOUND) return true;
    if (result != PIMDB_SUCCESS) {
      LOG(logger.get(), Error, "pimDbGetProductInstallStatus returned error = %d", result);
      return !isClosed(result);
    }
    if (status == 1 || status == 2) state = kInstalled;
  }
  return true;
}

std::vector<ProductInfo> ProductInstallationInfo::getInstalledProductList() {
  std::vector<ProductInfo> installed;
  ProductCodes products = getProductCodes();
  dropMissingApplications(products);
  for (const auto& [product, type] : products) {
    if (isProductInstalled(product, type) == kInstalled) {
      installed.push_back(getProductInfo(product));
    }
  }
  return installed;
}

ProductInfo ProductInstallationInfo::getProductInfo(const ProductID&) {
  return {"DummyName"};
}

const char* ProductInstallationInfo::getPimDbSession() {
  return pimDbSession;
}

bool ProductInstallationInfo::utilGetStringFromNativeString(const char* text, std::string& out) {
  return StringUtils::NativeToUTF8(text, out);
}

int ProductInstallationInfo::platformToProcessorFamilyEnum(std::string platform) {
  using velto::ProductsPanel::PIMDBInterface;
  return platform == "32" ? ZV_PROCESSOR_32BIT
                          : PIMDBInterface::platformToProcessorFamilyEnum(platform);
}

bool CanUninstallZarvik(void* loggerObject) try {
  auto* const logger = static_cast<YELMLogger*>(loggerObject);
  YELM_LOG(logger, Detail, kComponent, "Inside CanUninstallZarvik");
  bool isAnyClosed = false;
  ProductInstallationInfo info(&isAnyClosed);
  ProductInstallationInfo::Versions versions;
  if (isAnyClosed || !info.readVersions(versions)) return false;
  dropMissingApplications(versions);
  for (const auto& [product, type] : versions) {
    int state;
    const bool isKnown = info.isProductInstalled(product, type, state);
    if (!isKnown || state == kInstalledOtherwise || state == kInstalled) return false;
  }
  YELM_LOG(logger, Detail, kComponent, "No FFC products installed.");

  ZVProdRefStruct** list = nullptr;
  int* count = nullptr;
  if (info.pimDbSession) {
    const int status = pimDbGetAllProducts(info.pimDbSession, &list, &count);
    if (status == PIMDB_SUCCESS || isClosed(status)) return false;
  }
  YELM_LOG(logger, Detail, kComponent, "Uninstallation can proceed.");
  return true;
} catch (const std::exception& error) {
  YELM_LOG(static_cast<YELMLogger*>(loggerObject), Error, kComponent, "%s", error.what());
  return false;
}

}  // namespace QZAppsLib
