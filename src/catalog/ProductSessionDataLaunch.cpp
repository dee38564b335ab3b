/*
 * Fills in a row's launch path and its flag canBeUninstalled, both chosen by package type. For
 * MSI, Apple and application packages the flag depends on a proxy file: one that exists at
 * proxyFilePath is read, otherwise one is built from the catalogue's text in a temporary folder.
 * So initNonZorbProxyFilePath() has to run before populateUninstallInfo(), and building the file
 * also needs the installedPackageCodes that getInstalledVeltoCodesForLocale() collects.
 */
#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/ProductsAppIL.h"
#include "pimdb/PIMDBInterface.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"

// How an installed product is launched, and whether and how it can be removed. To remove a package
// that isn't a ZORB product, the uninstaller needs a file that describes it, "proxy.xml".
namespace velto::ProductsPanel {

using YELMUtils::FileUtils;

namespace {

constexpr char kComponent[] = "ProductSessionData";
constexpr char kProxyFile[] = "proxy.xml";

// An empty flag counts as yes, so a proxy file has to rule the uninstall out explicitly: "0" gives
// false, "1" gives true.
bool isUninstallable(YELMUtils::XMLParser& proxy) {
  std::string flag;
  proxy.stringValueForXQuery(
      "/PayloadInfo/ThirdPartyComponent/Capabilities/Uninstall/@isUninstallable", flag);
  return flag.empty() || StringUtils::NativeStringToInt(flag) != 0;
}

}  // namespace

// Needs a language set, since localizedProduct is dereferenced for ZORB, Apple and application
// packages. An MSI package ends up without a path, while UNKNOWN keeps the one that the row had.
void ProductSessionData::populateLaunchAppInfo() {
  const LocalizedProduct* const set = localizedProduct;
  switch (packageType()) {
    case DeploymentType::ZORB:
      launchPath =
          LocalizedProduct::getAppLaunchPath(set->productCode, set->additionalProductCodes);
      break;
    case DeploymentType::MSI_PACKAGE:
      launchPath.clear();
      break;
    case DeploymentType::APPLE_PACKAGE:
    case DeploymentType::APPLICATION:
      launchPath = LocalizedProduct::getAppLaunchPath(set->packageCode, set->bundleId,
                                                      set->bundleVersion, set->fileType);
      break;
    case DeploymentType::ZV_PACKAGE:
      // The lookup uses the installed version, which can differ from the row's own:
      // initPatchMode() calls this for patch rows too.
      launchPath =
          PIMDBInterface(DB_READ_ONLY)
              .getAppLaunchPath(baseProduct->sapCode, installedVersion(), baseProduct->platformId);
      break;
    case DeploymentType::UNKNOWN:
      break;
  }
  if (launchPath.empty()) {
    PANEL_LOG(Info, kComponent,
              "populateLaunchAppInfo: No launch path could be found for product %s",
              baseProduct->displayName.c_str());
  }
}

// For ZV and ZORB packages this can only take the permission away, so canBeUninstalled needs its
// starting value before the call. Only readProxyFile() may also set it to true.
void ProductSessionData::populateUninstallInfo() {
  switch (packageType()) {
    case DeploymentType::MSI_PACKAGE:
    case DeploymentType::APPLE_PACKAGE:
    case DeploymentType::APPLICATION:
      readProxyFile();
      break;
    case DeploymentType::ZV_PACKAGE:
      if (isExternalSharedComponent()) canBeUninstalled = false;
      break;
    case DeploymentType::ZORB:
      if (isInstalledByOtherPackage()) canBeUninstalled = false;
      break;
    case DeploymentType::UNKNOWN:
      break;
  }
}

// A file on disk has precedence. The catalogue's text isn't looked at then, even if the file can't
// be read.
void ProductSessionData::readProxyFile() {
  if (!proxyFilePath.empty() && FileUtils::PathExists(proxyFilePath)) {
    YELMUtils::XMLParser proxy;
    const bool isRead = proxy.initWithXMLPath(proxyFilePath);
    if (!isRead) {
      PANEL_LOG(Warning, kComponent, "populateUninstallInfo: Proxy xml init failed for product %s",
                baseProduct->displayName.c_str());
    }
    // The parser is queried only after a successful read. A file that says yes leaves the flag as
    // it was.
    if (!isRead || !isUninstallable(proxy)) canBeUninstalled = false;
    return;
  }
  const std::string& text = baseProduct->getCustomData("proxyXml");
  // The second test is a precondition of createNonZorbProxyFileFromCustomData(), which takes the
  // first package code without looking whether there is one.
  if (text.empty() || installedPackageCodes.empty()) {
    canBeUninstalled = false;
    return;
  }
  std::string path;
  if (!createNonZorbProxyFileFromCustomData(text, path)) return;
  setNonZorbProxyFilePath(path);
  // With this flag, initNonZorbProxyFilePath() keeps the temporary path once an uninstall has
  // started.
  isProxyFileCreated = true;
  canBeUninstalled = true;
}

// Whether the product was installed from another package than that of the language set. Asks the
// interface layer. If that doesn't know, the answer is no.
bool ProductSessionData::isInstalledByOtherPackage() const {
  if (installedCodes.empty()) return false;
  ProductsAppIL& layer = interfaceLayer();
  // The first signature that isn't empty decides. Say the set has code P and the installed codes
  // are A and B: if P and A yield nothing and B yields Q, the result is true, as Q differs from P.
  std::string signature = layer.getMediaSignatureOfInstalledProduct(localizedProduct->productCode);
  for (auto code = installedCodes.begin(); signature.empty() && code != installedCodes.end();
       ++code) {
    signature = layer.getMediaSignatureOfInstalledProduct(*code);
  }
  return !signature.empty() && signature != localizedProduct->productCode;
}

// Sets the path at which the installer leaves its file. Product code and version come from the
// catalogue. With a slash in them the path could lead anywhere, and is left empty.
void ProductSessionData::initNonZorbProxyFilePath() {
  // The uninstaller still reads the file that the row has created.
  if (isProxyFileCreated && isUninstallStarted()) return;
  // For "ABC" and "2.1" the path ends in Velto/Uninstall/ABC_2.1/proxy.xml.
  const std::string product = baseProduct->sapCode + "_" + baseProduct->version;
  std::string path;
  if (product.find('/') == std::string::npos &&
      FileUtils::GetDirectoryPath(FileUtils::LocalApplicationSupport, path)) {
    for (const std::string& part :
         {std::string("Velto"), std::string("Uninstall"), product, std::string(kProxyFile)}) {
      FileUtils::AppendPath(path, part);
    }
  }
  // An empty path is passed on too, so that an earlier path isn't kept for a product that has
  // none.
  if (path != proxyFilePath) setNonZorbProxyFilePath(path);
}

// Takes the text by value, because the placeholders are replaced in it. The argument path is
// written only after the file has been created, so it is unchanged on failure.
bool ProductSessionData::createNonZorbProxyFileFromCustomData(std::string document,
                                                              std::string& path) const {
  for (const auto& [placeholder, value] :
       {std::pair("[ProductCode]", installedPackageCodes.front()),
        std::pair("[BundleID]", localizedProduct->bundleId),
        std::pair("[BundleVersion]", localizedProduct->bundleVersion)}) {
    // The values land inside XML. Unescaped, an ampersand in a bundle ID would make the document
    // malformed.
    StringUtils::ReplaceFirst(document, placeholder, YELMUtils::escapeXml(value));
  }
  YELMUtils::XMLParser proxy;
  // Parsing checks that the text is still well-formed with the values in it. What gets written is
  // the text as the parser returns it.
  if (!proxy.initWithXMLString(document) || !proxy.getXMLString(document)) return false;

  std::string folder, name;
  if (!FileUtils::GetDirectoryPath(FileUtils::Temporary, folder) ||
      !FileUtils::PathExists(folder)) {
    PANEL_LOG(Warning, kComponent, "Could not find user temp path for creating proxy xml!");
    return false;
  }
  // The file name is fixed, so a uniquely named folder keeps the files of different rows apart.
  StringUtils::GUIDString(name);
  FileUtils::AppendPath(folder, name);
  if (!FileUtils::CreateDirectoryAtPath(folder)) {
    PANEL_LOG(Warning, kComponent, "Could not create directory in user temp for proxy xml!");
    return false;
  }
  FileUtils::AppendPath(folder, kProxyFile);
  if (!FileUtils::CreateFileWithContentAtPath(folder, document)) {
    PANEL_LOG(Warning, kComponent, "Unable to create proxy xml at user temp location!");
    return false;
  }
  path = folder;
  return true;
}

// Looks the product up in the given language, or in the install language if locale is empty. The
// caller gets the product codes, while the package codes stay in the row. The result is false both
// without a language set and when the set isn't installed.
bool ProductSessionData::getInstalledVeltoCodesForLocale(std::vector<std::string>& codes,
                                                         const std::string& locale) {
  const std::string language = locale.empty() ? installLanguage() : locale;
  LocalizedProduct* const set = baseProduct->getLocalizedProductForLocale(language, false);
  if (set == nullptr) {
    PANEL_LOG(Warning, kComponent,
              "No LocalizedProduct available for SAP: %s and Version: %s and language: %s",
              baseProduct->sapCode.c_str(), baseProduct->version.c_str(), locale.c_str());
    return false;
  }
  // Codes from an earlier call must not remain, as readProxyFile() would put the first of them
  // into the proxy file.
  installedPackageCodes.clear();
  if (set->isProductInstalledOnMachine(language, codes, installedPackageCodes)) return true;
  PANEL_LOG(Warning, kComponent,
            "Product is not installed for SAP: %s and Version: %s and language: %s",
            baseProduct->sapCode.c_str(), baseProduct->version.c_str(), locale.c_str());
  return false;
}

}  // namespace velto::ProductsPanel
