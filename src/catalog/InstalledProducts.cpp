#include "catalog/InstalledProducts.h"

#include <algorithm>

#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "catalog/Versions.h"
#include "clients/ProductsAppIL.h"
#include "pimdb/PIMDBInterface.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

bool QZMGlobalCommonUtils::isProdInstalledInLang(const std::string& code,
                                                 const std::string& language) {
  return interfaceLayer().isProdInstalledInLang(code, language);
}

bool QZMGlobalCommonUtils::isProdInstalled(const std::string& code) {
  return interfaceLayer().isProdInstalled(code);
}

bool QZMGlobalCommonUtils::isProdPartiallyInstalled(const std::string& code) {
  return interfaceLayer().isProdPartiallyInstalled(code);
}

std::string QZMGlobalCommonUtils::getProductInstalledDirectory(const std::string& code) {
  return interfaceLayer().getProductInstalledDirectoryForProduct(code);
}

bool QZMGlobalCommonUtils::isNonZorbProdInstalled(const std::string& packageCode,
                                                  const std::string& bundleId,
                                                  const std::string& bundleVersion,
                                                  const std::string& bundleExtension) {
  bool isInstalled = false;
  std::string folder;
  interfaceLayer().isNonZorbProdInstalled(isInstalled, folder, packageCode, bundleId, bundleVersion,
                                          bundleExtension);
  return isInstalled;
}

std::string QZMGlobalCommonUtils::getNonZorbProductInstalledDirectory(
    const std::string& packageCode, const std::string& bundleId, const std::string& bundleVersion,
    const std::string& bundleExtension, std::map<std::string, std::string>* values) {
  bool isInstalled = false;
  std::string folder;
  interfaceLayer().isNonZorbProdInstalled(isInstalled, folder, packageCode, bundleId, bundleVersion,
                                          bundleExtension, values);
  return isInstalled ? folder : "";
}

bool QZMGlobalCommonUtils::isPatchApplied(const LocalizedProduct* languageSet) {
  return languageSet->packageType != DeploymentType::ZV_PACKAGE &&
         interfaceLayer().isPatchAppliedOnProduct(languageSet->productCode);
}

std::string QZMGlobalCommonUtils::versionOnMachine(const ProductSessionData* row) {
  const BaseProduct& product = *row->baseProduct;
  if (product.deploymentType == DeploymentType::ZV_PACKAGE) return packageOnMachine(product, "");
  return row->isInstalled ? product.version : "";
}

std::string QZMGlobalCommonUtils::packageOnMachine(const BaseProduct& product,
                                                   const std::string& language) {
  const std::string installed = installedPackage(product, language);
  if (!installed.empty()) return installed;
  const std::vector<std::string> versions = installedPackageVersions(product, language);
  const auto patched = std::ranges::find_if(versions, [&](const std::string& version) {
    return compareVersions(product.baseVersion, version) <= 0 &&
           compareVersions(version, product.version) < 0;
  });
  return patched == versions.end() ? "" : *patched;
}

std::string QZMGlobalCommonUtils::installedPackage(const BaseProduct& product,
                                                   const std::string& language) {
  const PIMDBInterface database(DB_READ_ONLY);
  if (database.isProductInstalledInLanguage(product.sapCode, product.version, product.platformId,
                                            language)) {
    return product.version;
  }
  std::vector<std::string> others =
      database.versionsInstalledInLanguage(product.sapCode, "", product.platformId);
  std::erase(others, product.version);  // it is there in another language
  if (others.empty()) return "";
  return versionStoodFor(others, product.version, productsContainer().nextPackageVersion(product));
}

std::vector<std::string> QZMGlobalCommonUtils::installedPackageVersions(
    const BaseProduct& product, const std::string& language) {
  const PIMDBInterface database(DB_READ_ONLY);
  const auto find = [&](const std::string& asked) {
    return database.versionsInstalledInLanguage(product.sapCode, asked, product.platformId);
  };
  std::vector<std::string> versions = find(language);
  // "Setup" has only one of these there at a time.
  const bool isFound = std::ranges::any_of(versions, [&](const std::string& version) {
    return compareVersions(product.baseVersion, version) <= 0 &&
           compareVersions(version, product.version) <= 0;
  });
  const ProductSessionData* row = productsContainer().findRow({product.sapCode, product.version});
  if (isFound || language.empty() || row == nullptr) return versions;
  for (const std::string& version : find("")) {
    const ProductSessionData* other = productsContainer().rowOfInstalled(row, version);
    const bool isUnlisted = other != nullptr && other->baseProduct->version != version;
    if (isUnlisted && std::ranges::find(versions, version) == versions.end()) {
      versions.push_back(version);
    }
  }
  return versions;
}

bool QZMGlobalCommonUtils::isUnlistedPatchInstalled(const ProductSessionData* row) {
  const BaseProduct& product = *row->baseProduct;
  return row->isZVProduct() && compareVersions(product.version, installedPackage(product, "")) < 0;
}

bool QZMGlobalCommonUtils::isLaterInstalled(const ProductSessionData* row,
                                            const std::string& version) {
  return row->isZVProduct() && std::ranges::any_of(row->candidateProducts, [&](const auto& build) {
           return compareVersions(version, installedPackage(*build, "")) < 0;
         });
}

bool QZMGlobalCommonUtils::isVersionGone(const ProductSessionData* row) {
  std::vector<std::string> codes;
  if (!row->isVersionThere() || row->localizedProduct == nullptr ||
      row->localizedProduct->isProductInstalledOnMachine(codes)) {
    return false;
  }
  // A patch through "Setup" only takes the place of what "Setup" has installed.
  return !row->isZVProduct() || productsContainer().patchInstalledForZVProduct(row) == nullptr;
}

bool QZMGlobalCommonUtils::isNewerPatchInstalled(const ProductSessionData* row) {
  if (!row->isZVProduct()) return row->isPatchApplied;
  if (isLaterInstalled(row, row->baseProduct->version)) return true;
  const ProductSessionData* patch = productsContainer().patchInstalledForZVProduct(row);
  // The row of an earlier version may stand for the patch, and be busy with its own version.
  return patch != nullptr && (!patch->isWorkflowActive() || isUnlistedPatchInstalled(patch));
}

const BaseProduct& QZMGlobalCommonUtils::productOnMachine(const ProductSessionData* row) {
  const std::string version = row->installedVersion();
  const ProductSessionData* installed =
      version.empty() ? nullptr : productsContainer().findRow({row->baseProduct->sapCode, version});
  return *(installed ? installed : row)->baseProduct;
}

void QZMGlobalCommonUtils::getCommaSeparatedInstalledProducts(std::string& out) {
  std::vector<ProductSessionData*> rows;
  productsContainer().getInstalledProdSessions(rows);
  std::vector<std::string> products;
  for (const ProductSessionData* row : rows) {
    products.push_back(row->baseProduct->sapCode + "_" + row->installedVersion());
  }
  out += StringUtils::CombineStrings(products, ",");
}

bool QZMGlobalCommonUtils::isProductAlwaysInstall(const ProductSessionData* row) {
  return row->baseProduct->sapCode == "PRAV" &&
         compareVersions(row->baseProduct->version, "3.0") <= 0;
}

}  // namespace velto::ProductsPanel
