/*
 * Turns a failure into the texts and link that the user sees, and into a usage event.
 * populateErrorDetails() chooses the path: a package operation brings an XML message, while other
 * failures bring just a number. Both paths fill the same BaseErrorVo and ETSInfoVO, but they also
 * change the session, for example its error state or whether a retry rereads the install folder.
 * Where a prompt takes the place of an error on the row, isUserAsked is set, and the common event
 * is left out. showError() clears that mark before each call, and reads it afterwards.
 */
#include <algorithm>
#include <iterator>

#include "catalog/LocalizedProduct.h"
#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "sessions/SessionProgressAnalytics.h"
#include "sessions/SingleProductSession.h"
#include "sessions/ZVProductSessionStateManager.h"
#include "ui/BaseErrorVo.h"
#include "ui/ProxyDialogueVo.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

// What the user reads about an error of "Setup", at an install, an update or a removal, and what
// usage events say about it. Errors of the interface layer have their texts in ui/ErrorKinds*.cpp.
namespace velto::ProductsPanel {

using YELMUtils::XmlNode;

namespace {

// setErrorType() compares an error's texts with the first three of these keys. Giving a table
// entry another title or description can therefore change the error type in the event too.
constexpr char kInstallFailed[] = "InstallErrors/installFailed";
constexpr char kDownloadError[] = "DownloadErrors/commonDownloadErrTitle";
constexpr char kExtractionError[] = "ExtractionErrors/genericExtractionErr";
constexpr char kMoreInformation[] = "MoreInformation";

// The texts for the errors of one operation. The last two are for a "Setup" that hasn't started.
struct OperationTexts {
  const char* title = "";
  const char* subtitle = "";
  const char* description = "";
  const char* setupFailed = "";
  const char* noRights = "";
};

// A value outside the three cases gets empty strings rather than null pointers, thanks to the
// defaults in OperationTexts. Callers can assign the fields to strings without a check.
OperationTexts textsOf(ZVProductWorkflow workflow) {
  switch (workflow) {
    case ZV_INSTALL_WORKFLOW:
      return {kInstallFailed, "ErrorInstalling", "InstallErrors/InitializeFailed",
              "InstallErrors/InitializeFailed", "InstallErrors/adminPriviledgeErr"};
    case ZV_UPDATE_WORKFLOW:
      return {"ErrorUpdateFailed", "ErrorUpdating", "UpdateErrors/genericInstallFailure",
              "UpdateErrors/genericInstallFailure", "UpdateErrors/adminPriviledgeUpdateErr"};
    case ZV_UNINSTALL_WORKFLOW:
      return {"UninstallErrors/uninstallFailed", "ErrorUninstalling", "uninstallError",
              "UninstallErrors/criticalUninstallErr", "UninstallErrors/adminPriviledgeErr"};
  }
  return {};
}

// Codes that need more than a text. 118 and 120 are also in the table below, but 124 and 131
// aren't: they lead to a prompt before the table is searched.
enum PimCode {
  NETWORK_UNAVAILABLE = 118,
  DISK_FULL = 120,
  PROXY_REFUSES = 124,
  CONFLICTING_PROCESSES = 131,
};

struct PimError {
  int code;
  const char* title;
  const char* description;
  // True where another folder may help. At an install, setTexts() then notes that the retry has to
  // take over the folder chosen by the user.
  bool isInstallLocationError = false;
};
// Searched from the start for an equal code, so the order is free, but a second entry for a code
// would never be found. A code that isn't listed gets the general texts of the operation: 112 at
// an update gives "ErrorUpdateFailed" and "UpdateErrors/genericInstallFailure".
constexpr PimError kPimErrors[] = {
    {104, kInstallFailed, "DownloadErrors/InvalidFile"},
    {105, kInstallFailed, "InstallErrors/InitializeFailed"},
    {107, kInstallFailed, "DownloadErrors/InvalidFile"},
    {108, kInstallFailed, "InstallErrors/ruvRunningErr"},
    {113, kDownloadError, "DownloadErrors/genericHTTPError"},
    {114, kDownloadError, kExtractionError},
    {115, kDownloadError, "DownloadErrors/InvalidFile"},
    {116, kDownloadError, "DownloadErrors/InvalidFile"},
    {117, kDownloadError, "DownloadErrors/InvalidFile"},
    {NETWORK_UNAVAILABLE, kDownloadError, "DownloadErrors/networkUnavailable"},
    {119, kDownloadError, "DownloadErrors/networkUnavailableRetry"},
    {DISK_FULL, kDownloadError, "InstallErrors/diskSpaceErr", true},
    {121, kDownloadError, "DownloadErrors/writeErrorNew"},
    {122, kDownloadError, "DownloadErrors/genericHTTPError"},
    {123, kDownloadError, "DownloadErrors/genericHTTPError"},
    {125, kDownloadError, "DownloadErrors/genericHTTPError"},
    {126, kDownloadError, "DownloadErrors/InvalidFile"},
    {127, kInstallFailed, kExtractionError},
    {128, kInstallFailed, "DownloadErrors/InvalidFile"},
    {132, kInstallFailed, "InstallErrors/rootPathErr", true},
    {133, kInstallFailed, "InstallErrors/diskSpaceErr", true},
    {135, "UninstallErrors/uninstallFailed", "uninstallError"},
    {138, kInstallFailed, "InstallErrors/NoMemoryError"},
    {139, kInstallFailed, "DownloadErrors/InvalidFile"},
    {140, kInstallFailed, "accessPermissionErrNew", true},
    {143, kInstallFailed, "DownloadErrors/InvalidFile"},
    {145, kInstallFailed, "InstallErrors/FileAlreadyExist"},
    {146, kInstallFailed, "InstallErrors/FileMoveError"},
    {147, kInstallFailed, "InstallErrors/FileCopyError"},
    {149, kInstallFailed, "InstallErrors/FolderDelError"},
    {150, kInstallFailed, "InstallErrors/FileDelError"},
    {151, kInstallFailed, "InstallErrors/SymlinkCreateError"},
    {152, kInstallFailed, "InstallErrors/SymlinkDelError"},
    {156, kInstallFailed, "InstallErrors/SymlinkCreateError"},
    {157, kInstallFailed, "InstallErrors/SymlinkDelError"},
    {160, kInstallFailed, "InstallErrors/RegistryError"},
    {176, kInstallFailed, "InstallErrors/NwPathError", true},
    {177, kInstallFailed, "InstallErrors/LongPathError", true},
    {178, kInstallFailed, "InstallErrors/InvalidCharPathError", true},
    {179, kInstallFailed, "InstallErrors/NotFullPathError", true},
    {180, kInstallFailed, "InstallErrors/InvalidInstallLangError"},
    {181, kInstallFailed, "InstallErrors/NotFullPathError", true},
    {188, kInstallFailed, "InstallErrors/BuildNotSupportedError"},
    {189, kInstallFailed, "InstallErrors/UpdateDiskSpaceError"},
};

void setTexts(SingleProductSession* session, int code, BaseErrorVo& error) {
  const OperationTexts texts = textsOf(session->zvWorkflow);
  const PimError* known = std::ranges::find(kPimErrors, code, &PimError::code);
  // Without a match, known points past the end of the table. Each use below has to test isKnown
  // before it reads through the pointer.
  const bool isKnown = known != std::end(kPimErrors);
  error.errTitle = isKnown ? known->title : texts.title;
  error.errDesc = isKnown ? known->description : texts.description;
  // Only an install can use another folder: an update goes into its product's folder.
  session->reloadInstallLocation =
      isKnown && known->isInstallLocationError && session->zvWorkflow == ZV_INSTALL_WORKFLOW;
  // The table's text for 105 is about an install, so a removal replaces it.
  if (code == 105 && session->zvWorkflow == ZV_UNINSTALL_WORKFLOW) error.errDesc = "uninstallError";
  if (code == NETWORK_UNAVAILABLE) {
    // WAITING lets the session keep its turn: handleRetryableError() then doesn't take it out of
    // the download queue, and restartStateMachine() runs it at once instead of queueing it again.
    session->setErrorState(ProductSessionErrorState::WAITING);
    error.showScrim = true;
  }
  if (code == DISK_FULL) {
    std::string volume;
    YELMUtils::FileUtils::GetVolumeNameOfPath("/tmp", volume);
    error.errDescParameters = {
        BaseErrorVo::createDescriptionParamer(volume, descriptionParameter::TEXT)};
  }
}

void linkSummary(SingleProductSession* session, BaseErrorVo& error) {
  const std::string path = session->getCurrSessionData()->getTempLocation() + "/Summary.htm";
  // A link that is already set wins, and no link is offered to a summary that doesn't exist.
  if (error.errorLink.text.empty() && YELMUtils::FileUtils::PathExists(path)) {
    error.errorLink = {kMoreInformation, path, linkParameter::FILE_PATH};
  }
}

// Sets the event's name. Replaces the texts of the error by those of the operation, where there are
// any.
void setOperation(const SingleProductSession& session, int code, bool hasFailed, BaseErrorVo& error,
                  ETSInfoVO& event) {
  // An install that replaces an older version is an update to the user.
  const bool isUpdate =
      session.zvWorkflow == ZV_UPDATE_WORKFLOW ||
      (session.zvWorkflow == ZV_INSTALL_WORKFLOW && session.isOlderVersionUninstall);
  // The texts follow what the user believes is going on. An install that removes an older version
  // gets the update's title and subtitle, though its zvWorkflow stays ZV_INSTALL_WORKFLOW.
  const OperationTexts texts = textsOf(isUpdate ? ZV_UPDATE_WORKFLOW : session.zvWorkflow);
  error.subTitleZstrID = texts.subtitle;
  if (session.zvWorkflow == ZV_UNINSTALL_WORKFLOW) {
    error.errTitle = texts.title;
    return;
  }
  event.eventName = "VORQ_ERROR";
  if (isUpdate) {
    error.errTitle = texts.title;
    event.eventName = hasFailed ? "VORQ_APPS_UPDATE_FAIL" : "VORQ_APPS_UPDATE_ERROR";
  }
  // Comes last, to replace the name chosen above. A missing network at an update is thus reported
  // as "VORQ_RESOURCE_ERROR", while the title remains that of the update.
  if (code == NETWORK_UNAVAILABLE) event.eventName = "VORQ_RESOURCE_ERROR";
}

// Works from the texts as setOperation() has left them, so the order of the two calls matters. The
// description is tested first: code 114 has a download title but the extraction text, and counts
// as "ExtractionError". Code 113 is a "DownloadError" at a plain install, but a "GenericError" at
// an update, whose title has replaced the download title.
void setErrorType(const SingleProductSession& session, const BaseErrorVo& error, ETSInfoVO& event) {
  if (error.errDesc == kExtractionError) {
    event.errorType = "ExtractionError";
  } else if (error.errTitle == kInstallFailed) {
    event.errorType = "InstallationError";
  } else if (error.errTitle == kDownloadError) {
    event.errorType = "DownloadError";
    const auto& channel = session.row()->localizedProduct->channelInfo;
    // A product without channel information still sends the attribute, but with an empty value.
    event.extraAttributes["Error_Subcode_Download_Detail"] = channel ? channel->secureCdn : "";
  } else {
    event.errorType = "GenericError";
  }
}

void askForProxyCredentials(SingleProductSession* session) {
  // Keeps showError() from putting an error on the row, and populateErrorDetails() from sending
  // its own event. That is why this function sends one itself.
  session->isUserAsked = true;
  requestProxyCredentials(
      {{notifications::ZVProductSessionStateManager::CANCEL_ZV_PRODUCT_OPERATION_COMMAND, session},
       {notifications::ZVProductSessionStateManager::HANDLE_ERROR_RETRY_COMMAND, session},
       session->number});

  ETSInfoVO event;
  event.errorType = "DownloadError";
  if (session->zvWorkflow == ZV_INSTALL_WORKFLOW) event.eventName = "VORQ_ERROR";
  if (session->zvWorkflow == ZV_UPDATE_WORKFLOW) event.eventName = "VORQ_APPS_UPDATE_FAIL";
  sendAnalyticsEvent(event);
}

// Sends one event for each package that has failed.
void sendPackageErrors(SingleProductSession* session, XmlNode data) {
  const std::vector<XmlNode> packages = data.items("packages", "package");
  for (const XmlNode package : packages) {
    const std::string code = package.child("errorCode").text();
    const int number = StringUtils::NativeStringToInt(code);
    // Skips packages without an error, and conflicts, which have their own dialog. The total count
    // in the event still includes them: if one of five packages has failed with 113 and another
    // with 131, one event is sent, with a count of 5.
    if (number == 0 || number == CONFLICTING_PROCESSES) continue;
    sendAnalyticsEvent("VORQ_ZV_PACKAGE_ERROR", session,
                       {{"VORQ_ZV_PACKAGE_SIZE", megabytesOf(package)},
                        {"VORQ_ZV_PACKAGE_NAME_PVALUE", package.child("packageName").text()},
                        {"VORQ_ZV_PACKAGE_ID_PVALUE", package.child("packageID").text()},
                        {"VORQ_ZV_PACKAGE_TOTALCOUNT", std::to_string(packages.size())},
                        {"Error_Code", code},
                        {"Error_Subcode_Details", package.child("genericProgressMessage").text()}});
  }
}

}  // namespace

void ZVProductSessionStateManager::populateErrorDetails(SingleProductSession* session,
                                                        BaseErrorVo& error,
                                                        const std::string& message,
                                                        ZVErrortype type, int code) {
  ETSInfoVO event;
  event.productSession = session;
  if (type == ZVErrortype::PACKAGE_OPERATION) {
    YELMUtils::XMLParser document;
    document.initWithXMLString(message);
    const XmlNode data = XmlNode(document).child("MsgData");
    // Emptied first, so that the text of an earlier error can't remain if the call below writes
    // nothing.
    session->lastErrorMessageXml.clear();
    document.getNodeXMLString(data.child("genericProgressMessage").handle(),
                              session->lastErrorMessageXml);
    populateErrorDetailsForZVPIMError(session, error, data, event);
    // Precedes the return below, so failed packages are reported even when the user is only asked
    // something.
    sendPackageErrors(session, data);
    // The prompt has taken care of its own events by now.
    if (session->isUserAsked) return;
  } else {
    populateErrorDetailsForSetupError(session, error, code, event);
  }
  sendAnalyticsEvent(event);
}

void ZVProductSessionStateManager::populateErrorDetailsForZVPIMError(SingleProductSession* session,
                                                                     BaseErrorVo& error,
                                                                     XmlNode data,
                                                                     ETSInfoVO& event) {
  const XmlNode details = data.child("genericProgressMessage");
  error.errCode = data.child("errorCode").text();
  error.errType = error.errCode;
  event.errorCode = error.errCode;
  const int code = StringUtils::NativeStringToInt(error.errCode);
  // Set before either early return, so that a prompt doesn't leave the answer for an earlier error
  // in place. finalizeSession() reads it when the user retries with a new session.
  session->fallbackOnRetry = checkForFallbackToNextBuild(session, code);

  if (code == PROXY_REFUSES) {
    askForProxyCredentials(session);
    return;
  }
  if (code == CONFLICTING_PROCESSES) {
    std::vector<std::string> names;
    for (const XmlNode process :
         details.child("errorData").items("conflictingProcesses", "process")) {
      names.push_back(process.text());
    }
    // The dialog replaces the error on the row, so no texts are set on this path.
    session->isUserAsked = true;
    session->setErrorState(ProductSessionErrorState::WAITING);
    // No names give an empty string, not a lone space.
    session->lastConflictingProcesses =
        names.empty() ? "" : StringUtils::CombineStrings(names, " ,") + " ";
    showConflictingProcessDialog(session, error, names);
    return;
  }
  // The order of these steps counts: setTexts() fills in the texts for the code, setOperation()
  // may replace the title, and setErrorType() judges the result.
  setTexts(session, code, error);
  linkSummary(session, error);
  const bool hasFailed = progressTypeIn(data) == ZVProgressType::FAILED;
  setOperation(*session, code, hasFailed, error, event);
  setErrorType(*session, error, event);
}

void ZVProductSessionStateManager::populateErrorDetailsForSetupError(SingleProductSession* session,
                                                                     BaseErrorVo& error, int code,
                                                                     ETSInfoVO& event) {
  // No progress message tells how this failure ended, so it is marked as retryable here.
  // handleErrorRetry() then resumes the session, unless its state says that it has to close.
  session->lastProgressType = ZVProgressType::FAILED_RETRYABLE;
  error.errType = error.errCode = event.errorCode = std::to_string(code);
  event.errorType = "GenericError";

  const bool isInstall = session->zvWorkflow == ZV_INSTALL_WORKFLOW;
  const bool isUpdate =
      session->zvWorkflow == ZV_UPDATE_WORKFLOW || (isInstall && session->isUpdateExperienceMode());
  // Title and subtitle treat an install in update experience mode as an update, but the
  // description further down goes by the real workflow. Such an install shows "ErrorUpdateFailed"
  // together with "InstallErrors/InitializeFailed".
  const OperationTexts texts = textsOf(isUpdate ? ZV_UPDATE_WORKFLOW : session->zvWorkflow);
  error.errTitle = texts.title;
  error.subTitleZstrID = texts.subtitle;
  if (isUpdate) {
    event.eventName = "VORQ_APPS_UPDATE_ERROR";
  } else if (isInstall) {
    event.eventName = code == COMPONENT_MISSING ? "VORQ_RESOURCE_ERROR" : "VORQ_ERROR";
  } else if (session->zvWorkflow == ZV_UNINSTALL_WORKFLOW) {
    // A removal sends its event right here, with the codes left empty.
    sendAnalyticsEvent(
        "VORQ_APPS_UNINSTALL_ERROR", session,
        {{"Error_Type", "Uninstallation Error"}, {"Error_Code", ""}, {"Error_Subcode", ""}});
  }

  const OperationTexts ownTexts = textsOf(session->zvWorkflow);
  // Stays in place for any code that the switch doesn't list.
  error.errDesc = ownTexts.setupFailed;
  switch (code) {
    case ZVSetupExecInterface::ADMIN_RIGHTS_REFUSED:
      error.errDesc = ownTexts.noRights;
      break;
    case ZVSetupExecInterface::CHANNEL_FAILED:
      error.errDesc = "InstallErrors/relaunchRUV";
      break;
    case ZVSetupExecInterface::SETUP_CORRUPT:
      error.errDesc = "InstallErrors/dxvReinstallErr";
      error.errorLink = {"InstallErrors/downloadNow", "Common/ruvDownloadLink", linkParameter::URL};
      break;
    case ZVSetupExecInterface::CHANNEL_TERMINATED:
      // Moves the session back before the user can answer, so that a retry has to initialize
      // "Setup" again.
      session->setZVProductState(ZV_INITIALIZE_SETUP);
      break;
    case WEB_ERROR:
      // Only the texts become those of a download error. The event keeps "GenericError", because
      // setErrorType() isn't called on this path.
      error.errTitle = kDownloadError;
      error.errDesc = "DownloadErrors/genericHTTPError";
      break;
    case DEPENDENCY_MISSING:
      error.errDesc = "InstallErrors/ComponentMissingError";
      break;
    case COMPONENT_MISSING:
      error.errDesc = "InstallErrors/OSComponentMissingError";
      error.errorLink = {kMoreInformation, "Common/OSComponentMissingErrorLink",
                         linkParameter::URL};
      break;
    default:
      break;
  }
}

}  // namespace velto::ProductsPanel
