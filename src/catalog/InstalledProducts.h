#pragma once

#include <map>
#include <string>

namespace velto::ProductsPanel {

class BaseProduct;
class LocalizedProduct;
class ProductSessionData;

// What is installed.
namespace QZMGlobalCommonUtils {

// These ask the interface layer. Codes are the installer's, not the catalogue's.
bool isProdInstalledInLang(const std::string& code, const std::string& language);
bool isProdInstalled(const std::string& code);
bool isProdPartiallyInstalled(const std::string& code);
// Empty when it isn't installed.
std::string getProductInstalledDirectory(const std::string& code);
bool isNonZorbProdInstalled(const std::string& packageCode, const std::string& bundleId,
                            const std::string& bundleVersion, const std::string& bundleExtension);
// Empty when it isn't installed. `values` gets what else the reply tells, by element name.
std::string getNonZorbProductInstalledDirectory(
    const std::string& packageCode, const std::string& bundleId, const std::string& bundleVersion,
    const std::string& bundleExtension, std::map<std::string, std::string>* values = nullptr);
bool isPatchApplied(const LocalizedProduct* languageSet);

// The version that the row stands for on the machine, in whatever language: its own, or the earlier
// one that a patch is for. Empty for none. "Setup" may have changed it since the row was resolved.
std::string versionOnMachine(const ProductSessionData* row);
// The row's own version was there when the row was resolved, and is gone since, with no patch in
// its place.
bool isVersionGone(const ProductSessionData* row);
// A newer patch of the version is there, and nobody works on it.
bool isNewerPatchInstalled(const ProductSessionData* row);
// What the catalogue says of the installed version. Of one that it no longer has, the row's own.
const BaseProduct& productOnMachine(const ProductSessionData* row);
// Code and version of each installed product, joined by commas, behind what `out` holds.
void getCommaSeparatedInstalledProducts(std::string& out);
bool isProductAlwaysInstall(const ProductSessionData* row);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
