#include "tests/lives/OtherPrograms.h"

#include "host/Applications.h"
#include "host/Desktop.h"
#include "host/Documents.h"
#include "host/companions/Installed.h"
#include "host/setup/Product.h"
#include "pimdb/PimDbFunctions.h"
#include "tests/lives/World.h"

namespace test {
namespace {

std::string requestFor(const Version& version) {
  return "<ZVSetupMsg><MsgData><DeployInfo><DriverInfo><ProductInfo><SAPCode>" + version.code +
         "</SAPCode><CodexVersion>" + version.number +
         "</CodexVersion><Platform>OSX10-64</Platform><BuildVersion>" + version.number +
         ".0.0</BuildVersion></ProductInfo><RequestInfo><InstallLanguage>en_US</InstallLanguage>"
         "</RequestInfo></DriverInfo></DeployInfo></MsgData></ZVSetupMsg>";
}

// As "Setup" recorded it. Empty when it isn't there.
Application applicationOfSetup(const char* session, const Version& installed) {
  const char* code = installed.code.c_str();
  const char* version = installed.number.c_str();
  char* folder = nullptr;
  char* language = nullptr;
  const int result = pimDbGetProductInstallDir(session, code, version, ZV_PROCESSOR_64BIT, &folder);
  if (result != PIMDB_SUCCESS || folder == nullptr) return {};
  pimDbGetProductMetaInfo(session, code, version, ZV_PROCESSOR_64BIT,
                          ProductMetaInfoKey::InstallLang, &language);
  return {host::applicationIn(folder, installed.code), language};
}

}  // namespace

bool installByOthers(host::Desktop& desktop, const Version& version) {
  if (version.installer == Installer::SETUP) return host::setup::install(requestFor(version)) == 0;
  const std::string application = host::applicationIn(host::productFolder("", version.row()),
                                                      version.code + " " + version.number);
  if (!host::writeApplication(application)) return false;
  return desktop.state.installed.set(version.codes(), application);
}

bool removeByOthers(host::Desktop& desktop, const Version& version) {
  if (version.installer == Installer::SETUP)
    return host::setup::uninstall(requestFor(version)) == 0;
  return host::removeInstalled(desktop, version.codes().front()) == 0;
}

bool isForeign(const host::Desktop& desktop, const Application& application) {
  if (application.language.empty()) return false;
  std::string wanted = "en_US";
  for (const auto& [key, preferences] : desktop.state.user().preferences.all()) {
    const std::string language = host::textAt(preferences, "//installLanguage");
    if (!language.empty()) wanted = language;
  }
  return application.language != wanted;
}

std::map<std::string, Application> installedApplications(const World& world,
                                                         const host::Desktop& desktop) {
  std::map<std::string, Application> applications;
  const char* session = nullptr;
  const bool isOpen = pimDbCreateSession(&session, DB_READ_ONLY) == PIMDB_SUCCESS;
  for (const Version& version : world.versions) {
    Application application;
    if (isOpen && version.installer == Installer::SETUP) {
      application = applicationOfSetup(session, version);
    }
    for (const std::string& code : version.codes()) {
      if (application.path.empty()) application.path = desktop.state.installed.get(code);
    }
    if (!application.path.empty()) applications[version.row()] = application;
  }
  if (isOpen) pimDbCloseSession(session);
  return applications;
}

}  // namespace test
