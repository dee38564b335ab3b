#include "catalog/LocalizedProduct.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "catalog/BaseProduct.h"
#include "catalog/CatalogueXml.h"
#include "global/GlobalDataProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "yelmutils/Log.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

using YELMUtils::XmlNode;

namespace {

constexpr char kComponent[] = "LocalizedProduct";

void readAttribute(XmlNode element, const char* name, std::string& text) {
  std::string value = element.attribute(name);
  if (!value.empty()) text = std::move(value);
}

// Reads the version of the ZORB installer from the payload parameters, which are a document.
std::string readInstallerVersion(const std::string& parameters) {
  YELMUtils::XMLParser document;
  if (parameters.empty() || !document.initWithXMLString(parameters)) return "";
  return XmlNode(document, "PAYLOADPARAMS").child("deVersion").text();
}

}  // namespace

LocalizedProduct::LocalizedProduct(const std::string& suiteType, BaseProduct* product)
    : suiteType(suiteType), baseProduct(product) {}

void LocalizedProduct::initLocalizedProdInfo(XmlNode languageSet,
                                             std::map<std::string, LocalizedProduct*>& setsByLocale,
                                             std::shared_ptr<const channelSpecificInfo> channel,
                                             const GlobalDataProxy& data) {
  channelInfo = std::move(channel);
  name = languageSet.attribute("name");
  productCode = languageSet.attribute("productCode");
  installSize = languageSet.attribute("installSize");
  packageType = packageTypeOf(languageSet, data);
  readAttribute(languageSet, "packageCode", packageCode);
  readAttribute(languageSet, "bundleId", bundleId);
  readAttribute(languageSet, "bundleVersion", bundleVersion);
  readAttribute(languageSet, "fileType", fileType);
  readCodes(languageSet);
  readAddresses(languageSet, data);
  for (const XmlNode element : languageSet.items("locales", "locale")) {
    const std::string locale = element.attribute("name");
    localeInfo[locale] = {locale};
    setsByLocale[locale] = this;
  }
  for (const XmlNode dependency : languageSet.items("dependencies", "dependency")) {
    dependencies.emplace_back(dependency.child("sapCode").text(),
                              dependency.child("baseVersion").text());
  }
}

void LocalizedProduct::readCodes(XmlNode languageSet) {
  for (const XmlNode code : languageSet.items("additionalProductCodes", "productCode")) {
    additionalProductCodes.push_back(code.text());
  }
  PANEL_LOG(Detail, kComponent, " Total %d  velto codes found  for %s",
            static_cast<int>(additionalProductCodes.size()), productCode.c_str());
  for (CustomEntry& entry : readCustomData(languageSet)) {
    if (entry.key != "additionalPackageCodes") continue;
    std::ranges::move(entry.values, std::back_inserter(additionalPackageCodes));
    PANEL_LOG(Detail, kComponent, " Total %d  additional pacakge codes found for %s",
              static_cast<int>(additionalPackageCodes.size()), productCode.c_str());
  }
  for (const XmlNode code : languageSet.items("upgradeProductCodes", "productCode")) {
    upgradeProductCodes.push_back(code.text());
  }
}

void LocalizedProduct::readAddresses(XmlNode languageSet, const GlobalDataProxy& data) {
  const XmlNode urls = languageSet.child("urls");
  downloadBaseURL =
      data.getRedirectionUrl(channelInfo->secureCdn.empty() ? ProductsAppConfiguration::SERVICE_HOST
                                                            : channelInfo->secureCdn);
  manifestURL = data.getRedirectionUrl(urls.child("manifestURL").text());
  lbsURL = data.getRedirectionUrl(urls.child("lbsURL").text());
  deVersion = readInstallerVersion(urls.child("payloadParam").text());

  const std::size_t slash = manifestURL.rfind('/');
  if (slash == std::string::npos) return;
  manifestName = manifestURL.substr(slash + 1);
  if (manifestURL.starts_with('/')) {
    manifestURL.insert(0, downloadBaseURL);
  } else {
    downloadBaseURL = manifestURL.substr(0, slash);
  }
}

LocaleSpecificProdInfoVo LocalizedProduct::getAppropriateLocaleSpecificProdInfo(
    const std::string& locale, bool exactOnly) const {
  auto info = exactOnly ? localeInfo.end() : localeInfo.find("mul");
  if (info == localeInfo.end()) info = localeInfo.find(locale);
  return info == localeInfo.end() ? LocaleSpecificProdInfoVo() : info->second;
}

std::string LocalizedProduct::getProdCodeIdentifier() const {
  switch (packageType) {
    case DeploymentType::MSI_PACKAGE:
    case DeploymentType::ZV_PACKAGE:
      return packageCode;
    case DeploymentType::APPLE_PACKAGE:
    case DeploymentType::APPLICATION:
      return bundleId;
    default:
      return productCode;
  }
}

}  // namespace velto::ProductsPanel
