#include "catalog/UpdaterPreferenceCommands.h"

#include <string>
#include <vector>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductsContainer.h"
#include "catalog/UpdatesContainer.h"
#include "catalog/UpdatesPreference.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/NotificationDataVO.h"
#include "global/GlobalSessionProxy.h"
#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

namespace {

constexpr char kReadComponent[] = "ReadUpdatesPref";
constexpr char kUpdatesSuppressed[] = "23";

}  // namespace

ReadUpdatesPreferenceCommand::ReadUpdatesPreferenceCommand() {
  using namespace notifications::ReadUpdatesPreferenceCommand;
  on(READ_UPDATES_PREFERENCE, &ReadUpdatesPreferenceCommand::askUpdater);
  on(ON_GET_PREFERENCES_COMPLETE, &ReadUpdatesPreferenceCommand::readAnswer);
}

void ReadUpdatesPreferenceCommand::askUpdater() {
  GlobalSessionData& sessions = findProxy<GlobalSessionProxy>()->globalSessionData;
  const std::string key = sessions.createAndGetGlobalSessionInfoForUpdates().sessionKey;
  interfaceLayer().performSessionJobAsync(JobDocument(key, "getPreferences").text());
}

void ReadUpdatesPreferenceCommand::readAnswer(const NotificationDataVO* message) {
  const std::string reply = message->messageData;
  auto* session = findProxy<GlobalSessionProxy>();
  JobReply answer(reply);
  session->isUpdatesPreferenceRead = answer.value("/output/errorCode") == kUpdatesSuppressed;
  if (session->isUpdatesPreferenceRead) {
    PANEL_LOG(Info, kReadComponent, "Updates are suppressed! Removing Updates tab.");
    session->updatesContainer->getXJUTracker().clear();  // what was on offer before
    session->globalSessionData.closeGlobalSessionInfoForUpdates();
  } else if (answer.has("/output/preferenceData")) {
    session->updatesPreference->setPreference(answer.value("/output/preferenceData"));
  } else {
    PANEL_LOG(Error, kReadComponent,
              "Failed to read the updates preferences on the current platform");
    notify(notifications::GlobalErrorHandler::HANDLE_GLOBAL_ERROR_NOTIFICATION, reply.c_str());
    return;
  }
  notify(notifications::StateManager::UPDATES_PREFERENCES_READ_COMPLETE);
}

PopulateUpdaterPrefs::PopulateUpdaterPrefs() {
  on(notifications::PopulateUpdaterPrefs::POPULATE_UPDATER_PREFS, &PopulateUpdaterPrefs::run);
}

void PopulateUpdaterPrefs::run() {
  std::vector<std::string> channelIDs;
  for (const ProductSessionData* row : productsContainer().getAllRows()) {
    if (!row->isOnMachine()) continue;
    for (const std::string& code : row->installedCodes) {
      const std::string channelID = interfaceLayer().getRecommendingChannelForProduct(code);
      if (!channelID.empty()) channelIDs.push_back(channelID);
    }
  }
  if (!interfaceLayer().addQZMProductsInUpdaterPref(channelIDs)) {
    PANEL_LOG(Warning, "PopulateUpdaterPrefs", "addQZMProductsInUpdaterPref failed!");
  }
}

}  // namespace velto::ProductsPanel
