#pragma once

#include <map>
#include <string>
#include <vector>

namespace velto::ProductsPanel {

class BaseProduct;
class LocalizedProduct;
class ProductSessionData;

// In this header: functions that find out what is installed on this machine.
namespace QZMGlobalCommonUtils {

// Whether the interface layer knows an installed product with this installer code in the language.
// An empty language stands for any.
bool isProdInstalledInLang(const std::string& code, const std::string& language);
// Whether the interface layer knows an installed product with this installer code in any language.
bool isProdInstalled(const std::string& code);
// Whether the interface layer reports the product with this installer code as partly installed.
bool isProdPartiallyInstalled(const std::string& code);
// Returns the folder in which the product with this installer code is installed. Empty when it
// isn't installed.
std::string getProductInstalledDirectory(const std::string& code);
// Whether the package with this code or bundle id is installed. In this way a product is found that
// was installed without the ZORB installer. Asks the interface layer. `bundleExtension` is a file
// type, such as "app".
bool isNonZorbProdInstalled(const std::string& packageCode, const std::string& bundleId,
                            const std::string& bundleVersion, const std::string& bundleExtension);
// Returns the folder in which the package with this code or bundle id is installed. Empty when it
// isn't installed. In this way a product is found that was installed without the ZORB installer. If
// `values` isn't null, it gets everything in the interface layer's reply by element name, even when
// the package isn't installed.
std::string getNonZorbProductInstalledDirectory(
    const std::string& packageCode, const std::string& bundleId, const std::string& bundleVersion,
    const std::string& bundleExtension, std::map<std::string, std::string>* values = nullptr);
// Whether the interface layer has patched the installed product of this language set, which mustn't
// be null. Never true for a "zvPackage", whose patches are versions of their own.
bool isPatchApplied(const LocalizedProduct* languageSet);

// Returns the installed version that the row is about: the row's own, a later one that the
// catalogue lacks, or the earlier one that the row would patch. Empty when none is installed. A
// "zvPackage" counts in any language, and is looked up in the database, since "Setup" may have
// changed something after the row was resolved.
std::string versionOnMachine(const ProductSessionData* row);
// Returns the installed version that this "zvPackage" is about: the one that `installedPackage`
// finds, or else the earlier one that it would patch. Empty when neither is installed for its
// platform in this language. An empty language stands for any.
std::string packageOnMachine(const BaseProduct& product, const std::string& language);
// Returns the version because of which this "zvPackage" counts as installed for its platform: its
// own in this language, where an empty one stands for any. Or a later one that the catalogue lacks,
// in whatever language, since an install of this version would take its place. Empty when neither
// is installed.
std::string installedPackage(const BaseProduct& product, const std::string& language);
// Returns the versions of this "zvPackage" that are installed for its platform in this language,
// where an empty one stands for any. If none of them is the product's own version or one that it
// patches, those in other languages are added for which another version's row stands, since the
// catalogue lacks them.
std::vector<std::string> installedPackageVersions(const BaseProduct& product,
                                                  const std::string& language);
// Whether a later version is installed, in any language, for which this row stands, since the
// catalogue lacks that version. An install of the row's version would take its place.
bool isUnlistedPatchInstalled(const ProductSessionData* row);
// Whether the row's version is installed, or one for which the row stands, and that is later than
// `version`. Looks for the platforms of all builds: when another program has just installed it, the
// row may still use a build for another platform.
bool isLaterInstalled(const ProductSessionData* row, const std::string& version);
// Whether the row still shows its version as installed, although that was removed meanwhile. False
// when a newer patch has replaced the version.
bool isVersionGone(const ProductSessionData* row);
// Whether a newer patch of the row's version is installed, which an install of this version would
// undo. For a "zvPackage", asks the database, and doesn't count a patch on which somebody works.
bool isNewerPatchInstalled(const ProductSessionData* row);
// Returns the build that the row uses, even if it isn't installed. But if the row offers a patch,
// returns the build of the installed version that the patch would change, provided that the
// catalogue still has that version.
const BaseProduct& productOnMachine(const ProductSessionData* row);
// Appends to `out` a list of the installed products that have a row, such as "AAAA_1.0,BBBB_2.0".
void getCommaSeparatedInstalledProducts(std::string& out);
// Whether the row is for the product "PRAV" in a version up to 3.0. It tells nothing else, in spite
// of the name. The panel doesn't call this.
bool isProductAlwaysInstall(const ProductSessionData* row);

}  // namespace QZMGlobalCommonUtils

}  // namespace velto::ProductsPanel
