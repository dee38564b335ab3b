#include "tests/lives/OtherPrograms.h"

#include "host/Applications.h"
#include "host/Catalogue.h"
#include "host/Documents.h"
#include "host/companions/Installed.h"
#include "host/setup/Product.h"
#include "pimdb/PimDbFunctions.h"
#include "tests/lives/Offer.h"
#include "yelmutils/StringUtils.h"

namespace test {
namespace {

std::vector<host::Build> buildsOf(const std::string& row) {
  static const host::Catalogue catalogue(Offer{.edition = Offer::kEditions - 1}.catalogue());
  return catalogue.buildsOf(StringUtils::StringFindAndReplace(row, "_", "-"));
}

host::Build buildOf(const std::string& row) {
  return buildsOf(row).front();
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

std::vector<std::string> codesOf(const host::Build& build) {
  std::vector<std::string> codes{build.installerCode, build.packageCode, build.bundleId};
  std::erase(codes, "");
  return codes;
}

// As "Setup" recorded it. Empty when it isn't there.
Application applicationOfSetup(const char* session, const host::Build& build) {
  const char* code = build.product.c_str();
  const char* version = build.version.c_str();
  char* folder = nullptr;
  char* language = nullptr;
  const int result = pimDbGetProductInstallDir(session, code, version, ZV_PROCESSOR_64BIT, &folder);
  if (result != PIMDB_SUCCESS || folder == nullptr) return {};
  pimDbGetProductMetaInfo(session, code, version, ZV_PROCESSOR_64BIT,
                          ProductMetaInfoKey::InstallLang, &language);
  return {host::applicationIn(folder, build.product), language};
}

}  // namespace

bool installByOthers(host::Desktop& desktop, const std::string& row) {
  const host::Build build = buildOf(row);
  if (isOfSetup(build)) return host::setup::install(requestFor(build)) == 0;
  const std::string application = host::applicationIn(host::productFolder("", row), build.name);
  if (!host::writeApplication(application)) return false;
  return desktop.state.installed.set(codesOf(build), application);
}

bool removeByOthers(host::Desktop& desktop, const std::string& row) {
  const host::Build build = buildOf(row);
  if (isOfSetup(build)) return host::setup::uninstall(requestFor(build)) == 0;
  const std::string code = build.installerCode.empty() ? build.packageCode : build.installerCode;
  return host::removeInstalled(desktop, code) == 0;
}

bool isForeign(const host::Desktop& desktop, const Application& application) {
  if (application.language.empty()) return false;
  std::string wanted = "en_US";
  for (const auto& [key, preferences] : desktop.state.preferences.all()) {
    const std::string language = host::textAt(preferences, "//installLanguage");
    if (!language.empty()) wanted = language;
  }
  return application.language != wanted;
}

bool isPackage(const std::string& row) {
  return !buildOf(row).bundleId.empty();
}

std::map<std::string, Application> installedApplications(const host::Desktop& desktop) {
  std::map<std::string, Application> applications;
  const char* session = nullptr;
  const bool isOpen = pimDbCreateSession(&session, DB_READ_ONLY) == PIMDB_SUCCESS;
  for (const std::string& row : allRows()) {
    for (const host::Build& build : buildsOf(row)) {
      Application application;
      if (isOpen && isOfSetup(build)) application = applicationOfSetup(session, build);
      for (const std::string& code : codesOf(build)) {
        if (application.path.empty()) application.path = desktop.state.installed.get(code);
      }
      if (!application.path.empty()) applications[row] = application;
    }
  }
  if (isOpen) pimDbCloseSession(session);
  return applications;
}

}  // namespace test
