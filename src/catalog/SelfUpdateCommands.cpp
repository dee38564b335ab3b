#include "catalog/SelfUpdateCommands.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "clients/ContainerClientWrapper.h"
#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/ManagerServices.h"
#include "global/CommandLineProxy.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

using YELMUtils::FileUtils;
using Configuration = ProductsAppConfiguration;

namespace {

std::string versionAddress(const GlobalDataProxy& data) {
  const std::string& configured = Configuration::RUV_VERSION_CHECK_URL;
  const std::string& usual = data.systemInfo.IsWindows() ? Configuration::RUVVersion_URL_WIN
                                                         : Configuration::RUVVersion_URL_MAC;
  return data.getRedirectionUrl(configured.empty() ? usual : configured);
}

GlobalSessionData& sessionData() {
  return findProxy<GlobalSessionProxy>()->globalSessionData;
}

// Writes the last of the waiting install requests to a file, which is handed over to the updated
// client. Returns the request. Leaves out those that belong to another user.
std::optional<QZMInputParams> addDownloadRequest(SelfUpdateData& update) {
  const std::vector<QZMInputParams>& waiting = sessionData().inputDownloadRequests;
  if (waiting.empty()) return {};
  auto* data = findProxy<GlobalDataProxy>();
  const auto isOfAnother = [data](const auto& request) {
    return data->isSomebodyElse(request.owner);
  };
  // While the user's profile is missing, each request with an owner seems to belong to another
  // user.
  if (std::ranges::any_of(waiting, isOfAnother)) data->currentUser.awaitProfile();
  const auto last = std::ranges::find_if(
      waiting.rbegin(), waiting.rend(),
      [&](const auto& request) { return !request.document.empty() && !isOfAnother(request); });
  YELMUtils::XMLParser request;
  if (last == waiting.rend() || !request.initWithXMLString(last->document)) {
    PANEL_LOG(Warning, "TriggerRUVUpdateCommand",
              "Failed to add argument to pass to LBS for ProductDownload request");
    return {};
  }
  std::string path, name;
  FileUtils::GetDirectoryPath(FileUtils::Temporary, path);
  StringUtils::GUIDString(name);
  path += "/" + name;
  if (!request.writeXMLToFilePathInUTF8(path)) {
    PANEL_LOG(Warning, "TriggerRUVUpdateCommand",
              "Could not make file with download request context");
    return {};
  }
  update.arguments[CommandLineProxy::INPUT_XML_PATH] = path;
  return *last;
}

}  // namespace

CheckForRUVUpdateCommand::CheckForRUVUpdateCommand() {
  on(notifications::CheckForRUVUpdateCommand::CHECK_FOR_RUV_UPDATE_COMMAND,
     &CheckForRUVUpdateCommand::run);
}

void CheckForRUVUpdateCommand::run() {
  auto* commandLine = findProxy<CommandLineProxy>();
  const std::string mode =
      commandLine ? commandLine->getCommandLineValForKey(CommandLineProxy::QZM_LAUNCH_MODE) : "";
  const auto* data = findProxy<GlobalDataProxy>();
  const bool isDisabled = data->featureContainer.GetFeatureState(FeatureContainer::SELF_UPDATE) ==
                          FeatureContainer::DISABLED;
  if (!Configuration::SHOULD_CHECK_RUV_VERSION || mode == "LBS" || isDisabled) {
    if (isDisabled) {
      PANEL_LOG(Trace, "CheckForRUVUpdateCommand", "Auto update feature is disable via server");
    }
    const bool hasUpdate = false;
    notify(notifications::StateManager::RUV_UPDATE_CHECK_RESULT_COMMAND, &hasUpdate);
    if (commandLine != nullptr) commandLine->clearAppsPanelLaunchMode();
    return;
  }
  const std::string sessionKey =
      findProxy<GlobalSessionProxy>()->globalSessionData.getGlobalNativeSession().sessionKey;
  interfaceLayer().performSessionJobAsync(JobDocument()
                                              .add("ruvUrl", versionAddress(*data))
                                              .add("operation", "shouldDownloadRUV")
                                              .add("SessionKey", sessionKey)
                                              .text());
}

TriggerRUVUpdateCommand::TriggerRUVUpdateCommand() {
  on(notifications::TriggerRUVUpdateCommand::TRIGGER_RUV_UPDATE_COMMAND,
     &TriggerRUVUpdateCommand::run);
}

void TriggerRUVUpdateCommand::run() {
  PANEL_LOG(Info, "TriggerRUVUpdateCommand",
            "Latest VORQ is not present on the machine. Triggering self-update workflow.");
  SelfUpdateData update;
  const std::optional<QZMInputParams> handedOver = addDownloadRequest(update);
  if (!managerServices().getContainerBL()->doSelfUpdate(update) || !handedOver) return;
  // The updated client installs the product. Without this, the panel would do so, too.
  sessionData().forgetRequests([&](const QZMInputParams& request) {
    return request.document == handedOver->document && request.owner == handedOver->owner;
  });
}

}  // namespace velto::ProductsPanel
