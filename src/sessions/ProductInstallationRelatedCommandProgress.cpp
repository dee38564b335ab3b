#include "catalog/ProductSessionData.h"
#include "clients/JobDocument.h"
#include "global/ProductsAppConfiguration.h"
#include "sessions/ProductInstallationRelatedCommand.h"
#include "sessions/SessionProgressAnalytics.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

// What the installer reports: its progress and its result.
namespace velto::ProductsPanel {

namespace {

constexpr char kComponent[] = "ProductInstallationRelatedCommand";

enum ExitCode {
  DONE = 0,
  DONE_WITH_ERRORS = 6,
  CONFLICTING_PROCESSES = 19,
  NO_DISK_SPACE = 30,
  REMOVED = 33
};

int readExitCode(JobReply& result) {
  const int simulated = ProductsAppConfiguration::simulatedDECode;
  return simulated >= 0 ? simulated : StringUtils::NativeStringToInt(result.value("//exitCode"));
}

// Returns how far the installer fills the row's bar. The rest is for what follows the install.
int installedPercent(const SingleProductSession& session) {
  return session.isUpdateExperienceMode() ? 70 : 85;
}

// Returns how much is done of the removals and of the install together. The removals, which come
// before the install, are the first half.
int overallPercent(const SingleProductSession& session, int percent) {
  const int removals = session.uninstallData.getUninstallXMLCount();
  if (removals == 0) return percent;
  if (session.dlmState == PRODUCT_INSTALLING_STATE) return (percent + 100) / 2;
  return (session.uninstallData.getCurrentUninstallXMLIndex() * 100 + percent) / (2 * removals);
}

void showProgress(SingleProductSession* session, JobReply& result) {
  const bool isRemoval = session->dlmState == PRODUCT_UNINSTALLING_STATE;
  if ((!isRemoval && session->dlmState != PRODUCT_INSTALLING_STATE) ||
      session->errorState != ProductSessionErrorState::NONE) {
    return;
  }
  // This cuts off the fraction.
  const int reported = StringUtils::NativeStringToInt(result.value("//installationPercent"));
  if (reported <= 0 || reported > 100) return;
  const int percent = overallPercent(*session, reported);
  if (percent > 99) return;
  sendInstallProgressAnalytics(session, percent);
  session->installAnalyticsPercent = percent;

  // The download has filled the first half.
  const int scaled = 50 + percent / 2;
  if (scaled < session->installPercent) {
    PANEL_LOG(Warning, kComponent, "Reverse progress received. Ignoring.");
    return;
  }
  const int shown = installedPercent(*session) * scaled / 100;
  session->row()->updateInstallProgress(shown, {.isCancelEnabled = !isRemoval});
  session->installPercent = shown;
}

}  // namespace

void ProductInstallationRelatedCommand::updateProductInstallProgress(const char* text) {
  JobReply result(text ? text : "");
  if (!result.isXml()) {
    PANEL_LOG(Error, kComponent, "Failed to init parser with xml from Native.");
    return;
  }
  SingleProductSession* session = findSessionOfResult(text);
  if (session == nullptr) {
    PANEL_LOG(Error, kComponent, "recieved NULL in updateProductInstallProgress");
    return;
  }
  if (session->dlmState == CLOSING_QZM_SESSION_STATE || !session->rowClaim.isHeld()) {
    PANEL_LOG(Info, kComponent,
              "Session is getting closed or has been closed. So, ignoring the installer return "
              "code");
    return;
  }
  if (session->machine == SessionMachine::REMOVAL) {
    notify(notifications::ProductSessionUninstallManager::HANDLE_UNINSTALL_PROGRESS_COMMAND, text);
    return;
  }
  if (result.value("/output/isComplete") != "true") {
    if (session->dlmWorkflow == ASSET_HANDLING_WORKFLOW) showProgress(session, result);
    return;
  }

  const int exitCode = readExitCode(result);
  // If a removal has found processes in its way, the user decides, as for an install.
  if (session->dlmState == PRODUCT_UNINSTALLING_STATE && exitCode != CONFLICTING_PROCESSES) {
    if (exitCode == DONE || exitCode == REMOVED ||
        session->uninstallData.isProductGetttingUninstalled()) {
      notify(notifications::ProductSessionStateManager::UNINSTALL_COMPLETE_NOTIFICATION_COMMAND,
             text);
      return;
    }
    PANEL_LOG(Warning, kComponent,
              "handleBetaVersions : Failed to uninstall beta version on the machine");
    fail(session, errorDocument(session->sessionId(), "betaVersionInstalled"));
    return;
  }
  if (exitCode == DONE || exitCode == DONE_WITH_ERRORS || exitCode == NO_DISK_SPACE) {
    sendInstallProgressAnalytics(session, 100);
    session->installPercent = installedPercent(*session);
  }
  notify(exitCode == DONE
             ? notifications::ProductSessionStateManager::INSTALL_COMPLETE_NOTIFICATION_COMMAND
             : notifications::HandleProductErrorCommand::PRODUCT_INSTALL_ERROR_HANDLE_COMMAND,
         text);
}

}  // namespace velto::ProductsPanel
