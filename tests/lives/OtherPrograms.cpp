#include "tests/lives/OtherPrograms.h"

#include "host/Applications.h"
#include "host/Catalogue.h"
#include "host/companions/Installed.h"
#include "host/setup/Product.h"
#include "tests/lives/Offer.h"
#include "yelmutils/StringUtils.h"

namespace test {
namespace {

host::Build buildOf(const std::string& row) {
  const host::Catalogue catalogue(Offer{.edition = Offer::kEditions - 1}.catalogue());
  return catalogue.buildsOf(StringUtils::StringFindAndReplace(row, "_", "-")).front();
}

// "Setup" knows a product by its code and version, the interface layer by codes of the build.
bool isOfSetup(const host::Build& build) {
  return build.installerCode.empty() && build.bundleId.empty();
}

std::string requestFor(const host::Build& build) {
  return "<ZVSetupMsg><MsgData><DeployInfo><DriverInfo><ProductInfo><SAPCode>" + build.product +
         "</SAPCode><CodexVersion>" + build.version +
         "</CodexVersion><Platform>OSX10-64</Platform><BuildVersion>" + build.version +
         ".0.0</BuildVersion></ProductInfo><RequestInfo><InstallLanguage>en_US</InstallLanguage>"
         "</RequestInfo></DriverInfo></DeployInfo></MsgData></ZVSetupMsg>";
}

}  // namespace

bool installByOthers(host::Desktop& desktop, const std::string& row) {
  const host::Build build = buildOf(row);
  if (isOfSetup(build)) return host::setup::install(requestFor(build)) == 0;
  const std::string application = host::applicationIn(host::productFolder("", row), build.name);
  if (!host::writeApplication(application)) return false;
  for (const std::string& code : {build.installerCode, build.packageCode, build.bundleId}) {
    if (!code.empty()) desktop.state.installed.set(code, application);
  }
  return true;
}

bool removeByOthers(host::Desktop& desktop, const std::string& row) {
  const host::Build build = buildOf(row);
  if (isOfSetup(build)) return host::setup::uninstall(requestFor(build)) == 0;
  const std::string code = build.installerCode.empty() ? build.packageCode : build.installerCode;
  return host::removeInstalled(desktop, code) == 0;
}

}  // namespace test
