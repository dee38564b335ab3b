/*
 * Turns the interface layer's documents about failed downloads, failed extractions and fatal
 * errors into what the user is told. Each kind of error has a table, in which `findError` looks up
 * the document's `errorType`; `setText` then copies the row's texts into the error object, and the
 * calling method adds the title and, except for fatal errors, the code. The last row of each table
 * also serves causes that the table doesn't name, so it must stay last. A document that can't be
 * parsed never reaches the tables.
 */
#include <string_view>

#include "ui/ErrorKinds.h"
#include "ui/ErrorKindsTable.h"
#include "yelmutils/Log.h"

// Errors of downloads, of their extraction, and those that stop a whole run.
namespace velto::ProductsPanel {

using YELMUtils::XMLParser;

namespace {

constexpr char kDownloadTitle[] = "DownloadErrors/commonDownloadErrTitle";
// Replaces the usual title in two rows of `kFatalErrors`.
constexpr char kProblemTitle[] = "UpdateErrors/patchModeSyncErrorTitle";

// Which code the user is shown with a failed download.
enum class ShownCode { ENGINE_TYPE, ENGINE_CODE, NOT_FOUND, NONE };

// Causes are compared exactly, including upper and lower case. A row that names no category gets
// `errFatalWithRetryCategory` from `ErrorText`, and one that names no `ShownCode` shows the
// document's `gdeErrorType`. The row with the empty cause takes missing and unknown types, so new
// rows belong above it.
constexpr struct {
  std::string_view cause;
  ErrorText text;
  ShownCode code = ShownCode::ENGINE_TYPE;
} kDownloadErrors[] = {
    {"InvalidUrl", {"DownloadErrors/commonDownloadErr"}, ShownCode::NOT_FOUND},
    {"GenericFileError", {"DownloadErrors/writeError"}},
    {"writePermissionFailure", {"DownloadErrors/writeError"}},
    {"UpdateWritePermissionFailure", {"UpdateErrors/fileWriteError"}},
    {"DiskFullError", {.description = "DownloadErrors/diskSpaceError", .parameter = "//driveName"}},
    {"InvalidDownloadFile", {"DownloadErrors/InvalidFile"}},
    {"ServerUnresponsive",
     {"DownloadErrors/networkUnavailable", BaseErrorVo::errRecoverableCategory},
     ShownCode::NONE},
    {"networkDisconnect",
     {"DownloadErrors/networkUnavailable", BaseErrorVo::errRecoverableCategory},
     ShownCode::NONE},
    {"BadPath", {"DownloadErrors/pathUnavailableFatal"}},
    {"LongPathError", {"DownloadErrors/maxPathErr"}},
    {"ProxyAuthenticationFailure",
     {"DownloadErrors/commonDownloadErr", DownloadErrorVo::proxyErrCategory}},
    {"UpdateGenericHttpFailure", {"DownloadErrors/commonDownloadErr"}},
    {"GenericHttpFailure", {"DownloadErrors/genericHTTPError"}, ShownCode::ENGINE_CODE},
    {"InvalidWebfeed", {"DownloadErrors/InvalidFile"}, ShownCode::ENGINE_CODE},
    {"UpdaterInvalidFileError",
     {.description = "InstallErrors/dxvReinstallErr", .link = kClientDownload},
     ShownCode::ENGINE_CODE},
    {"UpdaterSubSystemAlreadyRunningError",
     {"UpdateErrors/ruvuAlreadyRunningErr"},
     ShownCode::ENGINE_CODE},
    {"UpdaterNotRunning", {"InstallErrors/relaunchRUV"}},
    {"UCStuckSignalError", {"UpdateErrors/ruvuAlreadyRunningErr"}},
    {"GenericCFUError", {"DownloadErrors/commonDownloadErr"}, ShownCode::ENGINE_CODE},
    {"UnknownError", {"DownloadErrors/commonDownloadErr"}, ShownCode::ENGINE_CODE},
    {"UpdaterUACError", {"InstallErrors/adminPriviledgeErr"}},
    {"", {"DownloadErrors/commonDownloadErr"}},
};

// The user is shown these codes. The interface layer's own are only logged.
constexpr struct {
  // The last row's cause is a real name and not an empty one, because `processErrXml` copies the
  // cause of the row it finds into `errType`.
  std::string_view cause;
  ErrorText text;
  const char* code;
} kExtractionErrors[] = {
    {"DiskFullError",
     {.description = "ExtractionErrors/diskSpaceErr", .parameter = "//output/drivePath"},
     "EX10"},
    {"LongPathError", {"ExtractionErrors/maxPathErr"}, "EX11"},
    {"GenericExtractionError", {"ExtractionErrors/genericExtractionErr"}, "EX20"},
};

// Only "RUVCorrupt" and the fallback row use `errFatalCategory`. The other rows keep the default,
// which allows a retry.
constexpr struct {
  std::string_view cause;
  ErrorText text;
  const char* title = kDownloadTitle;
} kFatalErrors[] = {
    {"RUVCorrupt",
     {"InstallErrors/dxvReinstallErr", BaseErrorVo::errFatalCategory, kClientDownload}},
    {"AdminPrivilegeFailed", {"InstallErrors/adminPriviledgeErr"}},
    {"mediaCorrupt", {"DownloadErrors/InvalidFile"}},
    {"betaVersionInstalled", {"InstallErrors/betaVersionErr"}},
    {"UCStuckSignalError", {"UpdateErrors/ruvuAlreadyRunningErr"}, kProblemTitle},
    {"writePermissionFailure",
     {.description = "fileSystemError/writePermissionError", .parameter = "//output/filePath"},
     kProblemTitle},
    {"UpdaterUACError", {"InstallErrors/adminPriviledgeErr"}},
    {"", {"DownloadErrors/fatalDownloadErr", BaseErrorVo::errFatalCategory}},
};

}  // namespace

DownloadErrorVo::DownloadErrorVo(bool showCodeSuffix)
    : BaseErrorVo("Common/DownloadErrorLink"), showCodeSuffix(showCodeSuffix) {
  errCategory = errRecoverableCategory;
}

void DownloadErrorVo::resetVO() {
  BaseErrorVo::resetVO();
  errCode.clear();
}

void DownloadErrorVo::processGdeErrXml(const std::string& errorXml) {
  XMLParser output;
  if (!output.initWithXMLString(errorXml)) {
    errCategory = errFatalWithRetryCategory;
    return;
  }
  output.stringValueForXQuery("//output/gdeErrorCode", errCode);
  // This is the code shown by default. The switch below may replace it, depending on the row.
  output.stringValueForXQuery("//output/gdeErrorType", displayCode);
  output.stringValueForXQuery("//output/errorType", errType);
  // `errType` keeps the document's own word even when the fallback row is used.
  const auto& error = findError(kDownloadErrors, errType);
  errTitle = kDownloadTitle;
  setText(*this, error.text, output);
  // "ServerUnresponsive" has the same text and category, but doesn't set `showScrim`.
  if (error.cause == "networkDisconnect") showScrim = true;
  // For "GenericHttpFailure" with the `gdeErrorCode` "503", the description ends with "(503)".
  // "InvalidUrl" gives "(404)" whatever codes the document holds. ServerUnresponsive and
  // networkDisconnect get no suffix, though their code is still logged.
  switch (error.code) {
    case ShownCode::ENGINE_TYPE:
      break;
    case ShownCode::ENGINE_CODE:
      displayCode = errCode;
      break;
    case ShownCode::NOT_FOUND:
      displayCode = "404";
      break;
    case ShownCode::NONE:
      showCodeSuffix = false;
      break;
  }
  // The check for an empty code is needed because `codeSuffix` would return "()".
  if (showCodeSuffix && !displayCode.empty()) errorDescSuffix = codeSuffix(displayCode);
  PANEL_LOG(Warning, "DownloadErrorVo",
            "Error has come from GDE with error type - (%s) and error code - (%s)",
            displayCode.c_str(), errCode.c_str());
}

ExtractionErrorVo::ExtractionErrorVo() : BaseErrorVo("Common/ExtractErrorLink") {}

void ExtractionErrorVo::processErrXml(const std::string& errorXml, bool isUpdate) {
  XMLParser output;
  if (!output.initWithXMLString(errorXml)) {
    // The same code as for a generic extraction error, but without a suffix, since there is no
    // description to end.
    errCode = "EX20";
    errCategory = errFatalWithRetryCategory;
    return;
  }
  // Holds the interface layer's code just long enough to log it. The code from the table replaces
  // it below.
  output.stringValueForXQuery("//output/errorCode", errCode);
  PANEL_LOG(Warning, "ExtractionErrorVo", "Error has come from Extraction with error code - (%s)",
            errCode.c_str());
  output.stringValueForXQuery("//output/errorType", errType);
  const auto& error = findError(kExtractionErrors, errType);
  errTitle = isUpdate ? "ErrorUpdateFailed" : "ErrorInstallationFailed";
  setText(*this, error.text, output);
  // An unknown type is stored as "GenericExtractionError" with the code "EX20", so later readers
  // of these members see only causes and codes from the table. "LongPathError" gives "EX11" and
  // the suffix "(EX11)".
  errType = error.cause;
  errCode = error.code;
  errorDescSuffix = codeSuffix(errCode);
}

GenericFatalErrorVo::GenericFatalErrorVo() : BaseErrorVo("Common/GenericFatalErrorLink") {}

void GenericFatalErrorVo::initGenericFatalError(const std::string& errorXml,
                                                const std::string& errorKind) {
  // Set before parsing, so that an unreadable document has a title too. Otherwise the row's title
  // replaces it.
  errTitle = kDownloadTitle;
  XMLParser output;
  if (!output.initWithXMLString(errorXml)) {
    errDesc = "DownloadErrors/fatalDownloadErr";
    errCategory = errFatalWithRetryCategory;
    return;
  }
  output.stringValueForXQuery("//output/errorType", errType);
  const auto& error = findError(kFatalErrors, errType);
  errTitle = error.title;
  setText(*this, error.text, output);
  // The texts for an update or a removal must be set after `setText`, which would overwrite them.
  // Any other `errorKind` keeps the description from the table. "UpdaterUACError" has that same
  // description, but returns here and so ignores `errorKind`.
  if (error.cause != "AdminPrivilegeFailed") return;
  if (errorKind == "UpdateInstallErrorType") errDesc = "UpdateErrors/adminPriviledgeUpdateErr";
  if (errorKind == "UninstallErrorType") {
    errDesc = "UninstallErrors/adminPriviledgeErr";
    subTitleZstrID = "ErrorUninstalling";
  }
}

}  // namespace velto::ProductsPanel
