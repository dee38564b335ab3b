// Linked with the plug-in's library, as the client's programs in C++ are: looks for one product in
// a catalogue. Ends with the number of the first wrong answer.

#include <cstring>
#include <string>

#include "stores/PdbFunctions.h"
#include "stores/QZAppsLib.h"
#include "stores/StoreSchemas.h"

int main() {
  using namespace QZAppsLib;
  const std::string catalogue =
      "<channels><channel><products><product id=\"A\"><platforms><platform id=\"osx10-64\">"
      "<languageSet productCode=\"{A}\"/></platform></platforms></product></products></channel>"
      "</channels>";
  if (!CacheFFCxml(catalogue, true)) return 1;
  {
    ProductInstallationInfo info;
    info.setLogger(nullptr);
    const auto products = info.getProductCodes();
    if (products.size() != 1 || products.begin()->first.code != "{A}") return 2;
    if (info.isProductInstalled(products.begin()->first, ZORB_PACKAGE) != 0) return 3;
    if (!info.getInstalledProductList().empty()) return 4;
    if (info.getProductInfo({}).name != "DummyName" || info.getCachedFFCXml() != catalogue) {
      return 5;
    }
    std::string text;
    if (!ProductInstallationInfo::utilGetStringFromNativeString("a", text) || text != "a") return 6;
    if (ProductInstallationInfo::platformToProcessorFamilyEnum("WIN64") != 1) return 7;
  }
  if (!CanUninstallZarvik() || !DeleteCachedFile()) return 8;

  std::string alias;
  if (!pdbGetAliasDataForFile("/", alias) || alias.empty()) return 9;
  if (std::strstr(gPdbSchemas[0][0], "pcd_meta") == nullptr || gPdbSchemas[1] != nullptr) return 10;
  return 0;
}
