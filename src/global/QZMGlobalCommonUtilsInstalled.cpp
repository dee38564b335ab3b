/*
 * Answers what is installed on the machine, and what follows from that for one product. The plain
 * checks go straight to interfaceLayer(), while the text that lists the installed products is
 * built from the rows that installedRows() gets from productsContainer().
 * resolveUpdatesForActiveSession() is the one function here that changes a row: it fills in
 * missing installed codes, has the row look up its updates, and switches it to update mode if any
 * apply.
 */
#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/Notify.h"
#include "global/GlobalSessionProxy.h"
#include "global/QZMGlobalCommonUtils.h"
#include "sessions/SessionRegistries.h"
#include "yelmutils/Log.h"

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
  // Both results come back through references. The folder is needed only for the call, and is
  // dropped.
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
  // A folder counts only together with isInstalled, so a product that isn't installed gives an
  // empty text even if the call has written a folder.
  return isInstalled ? folder : "";
}

// A ZV package gives false without asking interfaceLayer(). `languageSet` must not be null.
bool QZMGlobalCommonUtils::isPatchApplied(const LocalizedProduct* languageSet) {
  return languageSet->packageType != DeploymentType::ZV_PACKAGE &&
         interfaceLayer().isPatchAppliedOnProduct(languageSet->productCode);
}

std::vector<ProductSessionData*> QZMGlobalCommonUtils::installedRows() {
  std::vector<ProductSessionData*> rows;
  productsContainer().getInstalledProdSessions(rows);
  return rows;
}

// Appends to `out` and doesn't clear it, so a caller that wants the list alone passes an empty
// text. Rows ABC 1.0 and XYZ 2.1 add "ABC_1.0,XYZ_2.1".
void QZMGlobalCommonUtils::getCommaSeparatedInstalledProducts(std::string& out) {
  std::vector<std::string> products;
  for (const ProductSessionData* row : installedRows()) {
    products.push_back(row->baseProduct->sapCode + "_" + row->baseProduct->version);
  }
  out += StringUtils::CombineStrings(products, ",");
}

// The version is compared number by number: 2.9 and 3.0 pass, 3.1 doesn't. Neither does 3.0.0,
// since the longer of two otherwise equal versions counts as larger.
bool QZMGlobalCommonUtils::isProductAlwaysInstall(const ProductSessionData* row) {
  return row->baseProduct->sapCode == "PRAV" &&
         CompareUpdateNumericalVersion(row->baseProduct->version, "3.0") <= 0;
}

void QZMGlobalCommonUtils::resolveUpdatesForActiveSession(ProductSessionData* row) {
  const std::string language = row->installLanguage();
  LocalizedProduct* languageSet = row->baseProduct->getLocalizedProductForLocale(language, false);
  // Codes that the row already has are kept. Otherwise both lists are filled by the same call, so
  // old package codes are cleared first and can't mix with the new ones.
  if (languageSet && row->installedCodes.empty()) {
    row->installedPackageCodes.clear();
    languageSet->isProductInstalledOnMachine(language, row->installedCodes,
                                             row->installedPackageCodes);
  }
  row->populateUpdateSessionData(findProxy<GlobalSessionProxy>()->updatesContainer.get());
  // Without an applicable update, the mode and the completed flag aren't touched here.
  if (row->updateData.applicableUpdateCount < 1) return;
  row->productMode = ProductMode::UPDATE;
  row->isUpdateCompleted = false;
}

std::string QZMGlobalCommonUtils::getSessionKeyFromNativeAsyncXml(const std::string& result) {
  JobReply reply(result);
  // A reply that isn't XML is only logged. The key is still asked for, so the caller has to cope
  // with a result that holds no key.
  if (!reply.isXml()) {
    PANEL_LOG(Error, "QZMGlobalCommonUtils", "Failed to init XmlParser with xml : %s",
              result.c_str());
  }
  return reply.value("/output/SessionKey");
}

SingleProductSession* QZMGlobalCommonUtils::getProdSessFromSessId(const std::string& sessionId,
                                                                  ProductsSessionProxy* sessions) {
  return sessions ? sessions->getAppropriateSessionProxyForSessId(sessionId) : nullptr;
}

}  // namespace velto::ProductsPanel
