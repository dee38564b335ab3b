/*
 * Turns the interface layer's documents about failed installs, removals and updates into texts,
 * links and codes. For installs and removals, the type "DECode" means that there is an exit code
 * to look up by number in a table for that operation; other types are handled without one. Updates
 * are looked up by name alone. The session adds what the document lacks, such as the folder of the
 * summary file and further codes, so it must still exist when a document is processed. A removal
 * also sends a usage event once its members are filled in.
 */
#include <string_view>
#include <vector>

#include "clients/Analytics.h"
#include "clients/ProductsAppIL.h"
#include "global/ProductsAppConfiguration.h"
#include "sessions/SingleProductSession.h"
#include "ui/ErrorKinds.h"
#include "ui/ErrorKindsTable.h"
#include "ui/PopupBuilder.h"
#include "updates/SingleUpdateSession.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

// Texts for the errors of installs, removals and updates that the interface layer does. Those of
// "Setup" stand in sessions/ZVProductSessionStateManagerErrorDetails.cpp.
namespace velto::ProductsPanel {

using YELMUtils::XMLParser;

namespace {

// Serves both as the value of `deCode` when there is no exit code and as the cause of the last row
// in the exit code tables. That row also takes every code that its table doesn't list.
constexpr int kNoCode = -1;
constexpr int kConflictingProcesses = 19;

// The only text in the two exit code tables with the recoverable category. The other rows there
// keep `errFatalWithRetryCategory`.
constexpr ErrorText kConflict{"InstallErrors/conflictingProcessErr",
                              BaseErrorVo::errRecoverableCategory};
// A file in the native session's folder, which showExitCode() adds to the path.
constexpr ErrorLink kSummary{"MoreInformation", "Summary.htm", linkParameter::FILE_PATH};
// A web address, so its target is a localisation key, and showExitCode() leaves it as it is.
constexpr ErrorLink kRequirements{"MoreInformation", "Common/sysReqLink"};
// A complete path. Update errors don't go through showExitCode(), so no folder is put in front of
// it.
constexpr ErrorLink kUpdateLogs{"InstallErrors/moreDetails", "/Library/Logs/Velto/Installers",
                                linkParameter::FILE_PATH};

struct ExitCodeError {
  int cause;
  ErrorText text;
  bool isInstallLocationError = false;
};

// `true` marks the causes that another folder may cure: a bad path, one that is too long, or a
// full disk. The row for `kNoCode` must stay last.
constexpr ExitCodeError kInstallErrors[] = {
    {6, {.description = "InstallErrors/doneWithError", .link = kSummary}},
    {9, {.description = "InstallErrors/systemReqErr", .link = kRequirements}},
    {10, {"InstallErrors/installPathErr"}, true},
    {11, {"InstallErrors/ruvRunningErr"}},
    {14, {"InstallErrors/adminPriviledgeErr"}},
    {15, {.description = "InstallErrors/SyncFailureError", .link = kSummary}},
    {kConflictingProcesses, kConflict},
    {20, {"InstallErrors/installPathErr"}, true},
    {22, {"InstallErrors/installPathErr"}, true},
    {23, {.description = "InstallErrors/systemReqErr", .link = kRequirements}},
    {25, {"PreferenceErrors/maxPathErr"}, true},
    {26, {"DownloadErrors/InvalidFile"}},
    {30, {"InstallErrors/diskSpaceErr"}, true},
    {31, {"InstallErrors/diskSpaceErr"}, true},
    {36, {"InstallErrors/msiRunningErr"}},
    {37, {"DownloadErrors/InvalidFile"}},
    {kNoCode, {.description = "InstallErrors/criticalInstallErr", .link = kSummary}},
};

// Codes that matter only to an install are missing here. A removal that ends with 14, for example,
// gets the general text of the last row.
constexpr ExitCodeError kUninstallErrors[] = {
    {kConflictingProcesses, kConflict},
    {36, {.description = "InstallErrors/msiRunningErr", .link = kSummary}},
    {kNoCode, {.description = "UninstallErrors/criticalUninstallErr", .link = kSummary}},
};

struct NamedError {
  std::string_view cause;
  ErrorText text;
};

// Errors that come before the installer is started.
constexpr NamedError kClientErrors[] = {
    {"RUVCorrupt", {.description = "InstallErrors/dxvReinstallErr", .link = kClientDownload}},
    {"RUVHelperFailure", {"InstallErrors/relaunchRUV"}},
    {"GenericInstallError", {"InstallErrors/InitializeFailed"}},
};

// "DiskFullError" has no query for its placeholder, because `processInstallErrors` finds the
// volume through the session. The row with the empty cause takes all unknown types, and must stay
// last.
constexpr NamedError kUpdateErrors[] = {
    {"ExtractionError", {"ExtractionErrors/badPathErr"}},
    {"ValidationFailure", {"DownloadErrors/InvalidFile"}},
    {"UpdaterNotRunning",
     {"UpdateErrors/updaterNotRunning", BaseErrorVo::errFatalWithoutCancelCategory}},
    {"writePermissionFailure", {"UpdateErrors/fileWriteError"}},
    {"MoreDetailsInstallCompleteError",
     {.description = "InstallErrors/recommendedInstallErr", .link = kUpdateLogs}},
    {"MoreDetailFatalError",
     {.description = "InstallErrors/criticalInstallErr", .link = kUpdateLogs}},
    {"UpdateNotApplicable", {"UpdateErrors/appMovedErrTitle"}},
    {"BaseProductMoveError", {"UpdateErrors/appMovedErrTitle"}},
    {"DiskFullError", {"DownloadErrors/diskSpaceError"}},
    {"MSIInstallationInProgress", {"InstallErrors/msiRunningErr"}},
    {"", {"UpdateErrors/genericInstallFailure"}},
};

// Applies a row of an exit code table to the error, then adds what only the session or the
// document knows. Needs a session that isn't null.
void showExitCode(InstallationErrorVo& error, const ExitCodeError& row, XMLParser& output) {
  setText(error, row.text, output);
  error.isInstallLocationError = row.isInstallLocationError;
  // `setText` has just stored the bare file name, which is replaced by the full path: the folder
  // "/tmp/a" gives "/tmp/a/Summary.htm". Rows without a link have the default type, URL, and skip
  // this.
  if (row.text.link.type == linkParameter::FILE_PATH) {
    const std::string folder = error.session->getCurrSessionData()->getTempLocation();
    error.errorLink.target = folder + "/" + row.text.link.target;
  }
  if (row.cause == kConflictingProcesses) {
    std::string processes;
    std::vector<std::string> blocking, warning;
    output.stringValueForXQuery("//output/conflicting_process", processes);
    fetchProcessNames(processes, blocking, warning);
    QZMGlobalCommonUtils::setConflictingProcessList(blocking, warning, &error);
  }
  // An empty code in the session doesn't erase one that the error already has.
  if (!error.session->errorSubCode.empty()) error.errorSubCode = error.session->errorSubCode;
}

// Returns 0 for a text without a number. No table has an entry for 0.
int readExitCode(const std::string& text) {
  const int code = StringUtils::NativeStringToInt(text);
  PANEL_LOG(Warning, "InstallationErrorVo", "Error has come from DE with error code -  - (%d)",
            code);
  return code;
}

// Returns the volume of the product whose update has failed. Empty when nobody knows it.
std::string volumeOfProduct(const SingleUpdateSession& session) {
  // The reference must have exactly two parts divided by "/", with the channel's id first:
  // "abc/12" gives "abc".
  const std::string refId = session.GetCurrentSingleUpdateForInstall();
  std::vector<std::string> parts;
  if (StringUtils::SplitStrings(parts, refId, "/") != 2 || parts[0].empty()) {
    PANEL_LOG(Warning, "UpdateInstallErrorVo", "Looks like an invalid update refID: %s",
              refId.c_str());
    return "";
  }
  std::string folder, volume;
  // A channel can stand for several product codes. The first one with an installed folder decides
  // the volume.
  for (const std::string& code : interfaceLayer().getVeltoCodesFromChannelId(parts[0])) {
    folder = interfaceLayer().getProductInstalledDirectoryForProduct(code);
    if (!folder.empty()) break;
  }
  YELMUtils::FileUtils::GetVolumeNameOfPath(folder, volume);
  return volume;
}

}  // namespace

InstallationErrorVo::InstallationErrorVo(SingleProductSession* session)
    : BaseErrorVo("Common/InstallErrorLink"), session(session) {}

void InstallationErrorVo::processInstallErrors(const std::string& xml, bool isUpdate) {
  errorXml = xml;
  errTitle = isUpdate ? "ErrorUpdateFailed" : "ErrorInstallationFailed";
  deCode = kNoCode;
  XMLParser output;
  output.initWithXMLString(xml);
  output.stringValueForXQuery("//output/errorType", errType);
  // Without an exit code, `deCode` stays -1, and neither the session's codes nor a suffix are
  // added. An unknown type becomes "GenericInstallError", the last row of the table.
  if (errType != "DECode") {
    const auto& error = findError(kClientErrors, errType);
    errType = error.cause;
    setText(*this, error.text, output);
    return;
  }
  output.stringValueForXQuery("//output/exitCode", errCode);
  deCode = readExitCode(errCode);
  // Any value from 0 up replaces the real exit code, and a negative one turns the simulation off.
  // The log and `errCode` still have the code from the document.
  if (ProductsAppConfiguration::simulatedDECode >= 0) {
    deCode = ProductsAppConfiguration::simulatedDECode;
  }
  showExitCode(*this, findError(kInstallErrors, deCode), output);
  // Code 30 gives the text about disk space and "(30)". An unlisted code such as 12 gets the text
  // of the last row, but still shows its own number, "(12)", because `deCode` isn't changed to the
  // row's cause.
  if (showCodeSuffix && deCode != kNoCode && deCode != kConflictingProcesses) {
    errorDescSuffix = codeSuffix(std::to_string(deCode));
  }
}

void InstallationErrorVo::processUninstallErrors(const std::string& xml) {
  errorXml = xml;
  // Only the subtitle is set here. `errTitle` keeps its value.
  subTitleZstrID = "ErrorUninstalling";
  deCode = kNoCode;
  ETSInfoVO event;
  event.eventName = "VORQ_APPS_UNINSTALL_ERROR";
  event.extraAttributes["Error_Type"] = "Uninstallation Error";

  XMLParser output;
  // Remembered for the event: a document that isn't XML still leads to an event, but to one
  // without codes.
  const bool isXml = output.initWithXMLString(xml);
  std::string exitCode;
  output.stringValueForXQuery("//output/errorType", errType);
  if (errType == "DECode") {
    // Read into a local variable, so `errCode` keeps its value, unlike after a failed install.
    output.stringValueForXQuery("//output/exitCode", exitCode);
    deCode = readExitCode(exitCode);
    showExitCode(*this, findError(kUninstallErrors, deCode), output);
  } else {
    setText(*this, {"uninstallError"}, output);
  }
  // Must come after showExitCode(), which copies the session's `errorSubCode` into this error. The
  // exit code is empty here when the type wasn't "DECode".
  if (isXml) {
    event.extraAttributes["Error_Code"] = exitCode;
    event.extraAttributes["Error_Subcode"] = errorSubCode;
    if (!session->lastErrorMessageXml.empty()) {
      event.extraAttributes["Error_Subcode_Details"] = session->lastErrorMessageXml;
    }
  }
  sendAnalyticsEvent(event);
}

UpdateInstallErrorVo::UpdateInstallErrorVo(SingleUpdateSession* updateSession)
    : BaseErrorVo("Common/UpdateErrorLink"), updateSession(updateSession) {}

void UpdateInstallErrorVo::processInstallErrors(const std::string& errorXml) {
  XMLParser output;
  output.initWithXMLString(errorXml);
  output.stringValueForXQuery("//output/errorType", errType);
  output.stringValueForXQuery("//output/errorCode", errorCode);
  PANEL_LOG(Warning, "UpdateInstallErrorVo", "Installation Error has come with error code - %s",
            errorCode.c_str());
  errTitle = "ErrorUpdateFailed";
  // `errType` isn't changed to the row's cause, so the check below sees the document's own word.
  setText(*this, findError(kUpdateErrors, errType).text, output);
  // Fills the placeholder in the description, and must follow `setText`, which sets that
  // description. A value is added even when the volume is unknown; it is then empty.
  if (errType == "DiskFullError") {
    errDescParameters.emplace_back(volumeOfProduct(*updateSession), descriptionParameter::TEXT);
  }
  if (!errorCode.empty()) errorDescSuffix = codeSuffix(errorCode);
}

}  // namespace velto::ProductsPanel
