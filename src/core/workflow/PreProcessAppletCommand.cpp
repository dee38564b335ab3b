#include "core/workflow/PreProcessAppletCommand.h"

#include <memory>
#include <string>
#include <utility>

#include "catalog/InstallLanguage.h"
#include "core/host/ProcessMessageManager.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/PrefsManagerWrapper.h"
#include "global/ProductsAppConfiguration.h"
#include "global/UserPreferences.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

namespace velto::ProductsPanel {

using YELMUtils::FileUtils;
using YELMUtils::XmlNode;
using YELMUtils::XMLParser;

namespace {

// Each run opens new global sessions for the catalogue and for general work. The one for the icons
// stays open.
void openGlobalSessions(GlobalSessionProxy& session) {
  const int run = session.runNumber;
  const bool isUpdatesRun = session.isUpdatesRun();
  GlobalSessionData& sessions = session.globalSessionData;
  SessionInfo& icons = sessions.getSessionInfoForIcon();
  for (SessionInfo* info :
       {&sessions.getSessionInfoForFFC(), &icons, &sessions.getGlobalNativeSession()}) {
    if (info == &icons && !icons.sessionKey.empty()) continue;
    if (GlobalSessionData::reopen(*info)) continue;
    notify(notifications::GlobalErrorHandler::HANDLE_GLOBAL_ERROR_NOTIFICATION);
    // The error has ended the run, and the next run may have opened its own sessions.
    if (isUpdatesRun && session.runNumber != run) return;
  }
}

void sortInstallLanguages(GlobalSessionProxy& session, GlobalDataProxy& data) {
  data.installLanguages =
      QZMGlobalCommonUtils::sortLanguagesBasedOnOS(ProductsAppConfiguration::installLangList());
  if (!data.installLanguages.empty()) session.setCurrentOSLocale(data.installLanguages.front());
}

void readLocalConfiguration(GlobalDataProxy& data) {
  PrefsManagerClientInfo client;
  QZMGlobalCommonUtils::populatePrefsManagerClientInfo(&client);
  data.localConfig =
      std::make_unique<PrefsManagerWrapper>(GetMessageManager()->getExternalGateway(), client);
  if (data.localConfig->initLocalConfig()) {
    QZMGlobalCommonUtils::populateFromK7ConfigXml(data.localConfig.get());
  }
}

// Reads a file in which the machine's administrator has set something. Most machines have no such
// file.
bool readAdministratorFile(const char* folder, const char* name, const char* title,
                           XMLParser& file) {
  std::string path;
  FileUtils::GetDirectoryPath(FileUtils::LocalVelto, path);
  for (const char* part : {folder, "1.0", name}) FileUtils::AppendPath(path, part);
  if (!FileUtils::PathExists(path)) return false;
  if (file.initWithXMLPath(path)) return true;
  PANEL_LOG(Warning, "Enterprise Override", "Invalid XML in %s file at %s", title, path.c_str());
  return false;
}

// Empty when the entry names no server.
std::string addressOf(XmlNode entry) {
  std::string address = entry.child("Domain").text();
  const std::string port = entry.child("Port").text();
  if (!port.empty()) address += ":" + port;
  address += entry.child("URL").text();
  const bool lacksScheme = !address.empty() && address.find("://") == std::string::npos;
  return lacksScheme ? "https://" + address : address;
}

void redirectDownloads() {
  static constexpr std::pair<const char*, std::string*> kAddresses[] = {
      {"FFCProducts", &ProductsAppConfiguration::FFC_MASTER_XML_URL},
      {"FFCIcons", &ProductsAppConfiguration::PRODS_ICON_FILE_URL},
  };
  XMLParser file;
  if (!readAdministratorFile("RUVUpdater", "VeltoUpdater.Overrides", "Updates override", file)) {
    return;
  }
  for (const XmlNode entry : XmlNode(file, "Overrides").children("Application")) {
    const std::string address = addressOf(entry);
    for (const auto& [id, setting] : kAddresses) {
      if (entry.attribute("appID") == id && !address.empty()) *setting = address;
    }
  }
}

void suppressUpdates(GlobalDataProxy& data) {
  XMLParser file;
  std::string suppressed;
  if (readAdministratorFile("RUVUpdaterInventory", "VeltoUpdaterAdminPrefs.dat",
                            "Updates Admin preferences", file) &&
      file.stringValueForXQuery("/Preferences/Suppressed", suppressed) && suppressed == "1") {
    data.zvUpdatesSuppressed = true;
  }
}

}  // namespace

PreProcessAppletCommand::PreProcessAppletCommand() {
  on(notifications::PreProcessAppletCommand::PREPROCESS_APPLET, &PreProcessAppletCommand::run);
}

void PreProcessAppletCommand::run() {
  auto& session = *findProxy<GlobalSessionProxy>();
  auto& data = *findProxy<GlobalDataProxy>();
  openGlobalSessions(session);
  sortInstallLanguages(session, data);
  readLocalConfiguration(data);
  redirectDownloads();
  suppressUpdates(data);
}

}  // namespace velto::ProductsPanel
