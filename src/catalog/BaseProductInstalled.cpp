/*
 * Finds out in two steps where a product's version is launched from. `getInstallQuery` condenses
 * the language sets into a query of codes and packages. `addInstalledProductInfo` then works from
 * that query alone, without reading the product's members, and appends to the caller's list. A ZV
 * package is looked up in the database, other packages through `LocalizedProduct`. A call adds at
 * least one record, even when no launch path is found.
 */
#include <algorithm>

#include "catalog/BaseProduct.h"
#include "catalog/LocalizedProduct.h"
#include "catalog/Versions.h"
#include "pimdb/PIMDBInterface.h"
#include "yelmutils/StringUtils.h"

// What the host learns about the installed versions of a product.
namespace velto::ProductsPanel {

namespace {

using Records = std::vector<BaseProduct::InstalledProdInfo>;

constexpr char kSeparator[] = "{|}";

void addUnlessKnown(const BaseProduct::InstalledProdInfo& record, Records& records) {
  // The search covers the caller's whole list, so a path added by an earlier call counts as known,
  // too.
  const bool isKnown =
      std::ranges::find(records, record.appLaunchPath,
                        &BaseProduct::InstalledProdInfo::appLaunchPath) != records.end();
  if (!record.appLaunchPath.empty() && !isKnown) records.push_back(record);
}

}  // namespace

BaseProduct::InstallQuery BaseProduct::getInstallQuery() const {
  InstallQuery query{
      .sapCode = sapCode, .version = version, .platformId = platformId, .displayName = displayName};
  for (const auto& set : languageSets) {
    if (set->packageType == DeploymentType::ZV_PACKAGE) {
      query.isZVPackage = true;
    } else if (set->packageType == DeploymentType::ZORB) {
      // The first code that isn't empty becomes the main one, and different codes join the further
      // ones: sets with A, B and A give A as the main code and B as a further one.
      if (query.productCode.empty()) query.productCode = set->productCode;
      if (set->productCode != query.productCode) query.furtherProductCodes.insert(set->productCode);
      query.furtherProductCodes.insert(set->additionalProductCodes.begin(),
                                       set->additionalProductCodes.end());
    } else {
      // The order of the four parts must match the order in which `addInstalledProductInfo` passes
      // them on after splitting.
      query.packages.insert(StringUtils::CombineStrings(
          {set->packageCode, set->bundleId, set->bundleVersion, set->fileType}, kSeparator));
    }
  }
  return query;
}

void BaseProduct::addInstalledProductInfo(const InstallQuery& query, Records& records) {
  InstalledProdInfo record{.version = query.version,
                           .additionalInfo = {{"displayName", query.displayName}}};
  if (query.isZVPackage) {
    const PIMDBInterface database(DB_READ_ONLY);
    const std::string installed = QZMGlobalCommonUtils::versionStoodFor(
        database.versionsInstalledInLanguage(query.sapCode, "", query.platformId), query.version,
        query.nextVersion);
    // The database keeps the launch path when the user throws the application away.
    if (!installed.empty()) {
      record.appLaunchPath = database.getAppLaunchPath(query.sapCode, installed, query.platformId);
    }
    // This skips `addUnlessKnown`, so a ZV package gets its one record even with an empty or
    // already known path.
    records.push_back(record);
    return;
  }
  const std::size_t before = records.size();
  if (!query.productCode.empty() || !query.furtherProductCodes.empty()) {
    record.appLaunchPath = LocalizedProduct::getAppLaunchPath(
        query.productCode, {query.furtherProductCodes.begin(), query.furtherProductCodes.end()});
    addUnlessKnown(record, records);
  }
  for (const std::string& package : query.packages) {
    std::vector<std::string> parts;
    // With fewer parts, `parts[3]` would be out of range.
    if (StringUtils::SplitStrings(parts, package, kSeparator) < 4) continue;
    record.appLaunchPath =
        LocalizedProduct::getAppLaunchPath(parts[0], parts[1], parts[2], parts[3]);
    addUnlessKnown(record, records);
  }
  // A version that isn't installed has a record too.
  if (records.size() == before) records.push_back(record);
}

}  // namespace velto::ProductsPanel
