#include <algorithm>

#include "catalog/BaseProduct.h"
#include "catalog/InstalledProducts.h"
#include "catalog/LocalizedProduct.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "global/ProductsAppConfiguration.h"
#include "pimdb/PIMDBInterface.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"

// Whether the language set is installed, and how its application is launched.
namespace velto::ProductsPanel {

using YELMUtils::FileUtils;

namespace {

constexpr char kComponent[] = "LocalizedProduct";

// Appends to `found` the codes that are installed: the main one first, then the additional ones.
template <typename IsThere>
void collect(const std::string& code, const std::vector<std::string>& additionalCodes,
             std::vector<std::string>& found, IsThere isThere) {
  if (isThere(code)) found.push_back(code);
  for (const std::string& additional : additionalCodes) {
    if (isThere(additional)) found.push_back(additional);
  }
}

// Appends to `found` the language set's installer codes under which the product is installed in the
// language, or in any language if that doesn't matter for this product.
void collectInstallerCodes(const LocalizedProduct& set, const std::string& language,
                           std::vector<std::string>& found) {
  const std::string asked = set.baseProduct->ignoreInstalledLang() == "true" ? "" : language;
  collect(set.productCode, set.additionalProductCodes, found, [&](const std::string& code) {
    return QZMGlobalCommonUtils::isProdInstalledInLang(code, asked);
  });
}

}  // namespace

// Whether the interface layer can be asked about the product by an installer code.
bool LocalizedProduct::hasInstallerCode() const {
  return packageType == DeploymentType::ZORB && productCode.starts_with('{');
}

bool LocalizedProduct::isOtherPackage() const {
  switch (packageType) {
    case DeploymentType::ZORB:
    case DeploymentType::MSI_PACKAGE:
    case DeploymentType::APPLE_PACKAGE:
    case DeploymentType::APPLICATION:
      return !(packageCode.empty() && bundleId.empty());
    case DeploymentType::UNKNOWN:
    case DeploymentType::ZV_PACKAGE:
      return false;
  }
  return false;
}

bool LocalizedProduct::isProductInstalledOnMachine(const std::string& language,
                                                   std::vector<std::string>& installedCodes,
                                                   std::vector<std::string>& installedPackageCodes,
                                                   bool* canBeUninstalled) {
  if (baseProduct->ignoreInstalledLang() == "true") {
    PANEL_LOG(Info, kComponent,
              "isProductInstalledOnMachine : Ignoring the installed language for SAP : %s Version: "
              "%s while checking installation \t\t\t\t\tstatus on machine",
              baseProduct->sapCode.c_str(), baseProduct->baseVersion.c_str());
  }
  if (packageType == DeploymentType::ZV_PACKAGE) {
    return isZVPackageInstalled(baseProduct->installedLanguage(language));
  }
  bool isInstalled = false;
  if (hasInstallerCode()) {
    collectInstallerCodes(*this, language, installedCodes);
    isInstalled = !installedCodes.empty();
  }
  if (!isOtherPackage()) return isInstalled;
  collect(packageCode, additionalPackageCodes, installedPackageCodes, [&](const std::string& code) {
    return QZMGlobalCommonUtils::isNonZorbProdInstalled(code, bundleId, bundleVersion, fileType);
  });
  // The ZORB installer doesn't know the product, so it can't remove it.
  if (!isInstalled && canBeUninstalled != nullptr && packageType == DeploymentType::ZORB) {
    *canBeUninstalled = false;
  }
  return isInstalled || !installedPackageCodes.empty();
}

bool LocalizedProduct::isZVPackageInstalled(const std::string& language) {
  const PIMDBInterface database(DB_READ_ONLY);
  const BaseProduct& product = *baseProduct;
  installedVersions = QZMGlobalCommonUtils::installedPackageVersions(product, language);
  const std::string version = QZMGlobalCommonUtils::installedPackage(product, language);
  if (version.empty()) return false;
  // The build number of a later version says nothing about this one's.
  installedBuildVersion =
      version == product.version
          ? database.getInstalledBuildVersion(product.sapCode, version, product.platformId)
          : "";
  return true;
}

bool LocalizedProduct::isProductInstalledOnMachine(std::vector<std::string>& installedCodes) {
  if (packageType == DeploymentType::ZV_PACKAGE) {
    return !QZMGlobalCommonUtils::installedPackage(*baseProduct, "").empty();
  }
  if (hasInstallerCode()) {
    collect(productCode, additionalProductCodes, installedCodes,
            QZMGlobalCommonUtils::isProdInstalled);
    if (!installedCodes.empty()) return true;
  }
  return isOtherPackage() && QZMGlobalCommonUtils::isNonZorbProdInstalled(packageCode, bundleId,
                                                                          bundleVersion, fileType);
}

std::string LocalizedProduct::languageOnMachine(const std::string& language) {
  // Only the installer codes tell the language: a package is found in each.
  const auto isThereIn = [this](const std::string& asked) {
    std::vector<std::string> codes;
    collectInstallerCodes(*this, asked, codes);
    return !codes.empty();
  };
  if (!hasInstallerCode() || !baseProduct->isProductMul()) return language;
  std::vector<std::string> codes;
  collect(productCode, additionalProductCodes, codes, QZMGlobalCommonUtils::isProdInstalled);
  if (codes.empty() || isThereIn(language)) return language;
  const std::vector<std::string> others = ProductsAppConfiguration::installLangList();
  const auto installed = std::ranges::find_if(others, isThereIn);
  return installed == others.end() ? language : *installed;
}

bool LocalizedProduct::isProductPartiallyInstalledOnMachine(
    std::vector<std::string>& partlyInstalledCodes) {
  if (!hasInstallerCode()) return false;
  collect(productCode, additionalProductCodes, partlyInstalledCodes,
          QZMGlobalCommonUtils::isProdPartiallyInstalled);
  return !partlyInstalledCodes.empty();
}

bool LocalizedProduct::isAnyPartOnMachine() {
  std::vector<std::string> codes, partlyInstalledCodes;
  return isProductInstalledOnMachine(codes) ||
         isProductPartiallyInstalledOnMachine(partlyInstalledCodes);
}

std::string LocalizedProduct::getAppLaunchPath(
    const std::string& productCode, const std::vector<std::string>& additionalProductCodes) {
  JobDocument request;
  request.add("productCode", productCode);
  if (!additionalProductCodes.empty()) {
    request.addList("additionalProductCodes", "productCode", additionalProductCodes);
  }
  const std::string reply =
      interfaceLayer().sendMessageSync("getLaunchPathForZORBProductCodes", request.text());
  JobReply answer(reply);
  if (answer.isError()) return "";
  const std::string path = answer.value("/output/launchPath");
  if (path.empty()) {
    PANEL_LOG(Warning, kComponent, "No launch path exist in return xml from InterfaceLayer : %s",
              reply.c_str());
  } else if (!FileUtils::PathExists(path)) {
    PANEL_LOG(Warning, kComponent, "launch path: %s does not exist", path.c_str());
    return "";
  }
  return path;
}

std::string LocalizedProduct::getAppLaunchPath(const std::string& packageCode,
                                               const std::string& bundleId,
                                               const std::string& bundleVersion,
                                               const std::string& fileType) {
  std::map<std::string, std::string> values;
  std::string path = QZMGlobalCommonUtils::getNonZorbProductInstalledDirectory(
      packageCode, bundleId, bundleVersion, fileType, &values);
  if (const auto location = values.find("installLocation"); location != values.end()) {
    path = location->second;
  }
  std::string executable;
  bool isFolder = false;
  const bool isBundle = !path.empty() && FileUtils::GetBundleExecutablePath(path, executable) &&
                        FileUtils::PathExists(executable, isFolder) && !isFolder;
  return isBundle ? executable : path;
}

}  // namespace velto::ProductsPanel
