#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <set>
#include <string>

#include "clients/Analytics.h"
#include "global/ProductsAppConfiguration.h"
#include "platform/Volumes.h"
#include "sessions/SingleProductSession.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "tests/support/Updates.h"
#include "ui/ErrorKinds.h"
#include "ui/ErrorUtilsClass.h"
#include "ui/ProductErrorVo.h"
#include "updates/SingleUpdateSession.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

constexpr auto& FWR = BaseErrorVo::errFatalWithRetryCategory;
constexpr auto& FATAL = BaseErrorVo::errFatalCategory;
constexpr auto& RECOVERABLE = BaseErrorVo::errRecoverableCategory;

enum Kind { DOWNLOAD, EXTRACTION, GLOBAL, INSTALL, UNINSTALL, UPDATE };

class ErrorKindsTest : public testing::Test {
 protected:
  ErrorKindsTest() {
    session.getCurrSessionData()->setTempLocation("/tmp/S");
    test::offerUpdate(panel, *row, "AAAAChannel/1.0.1");
    updateSession.initUpdatesInfo();
    panel.host.answer("getVeltoCodesFromChannelID",
                      "<output><veltoCodes><veltoCode>{GONE}</veltoCode><veltoCode>{AAAA}"
                      "</veltoCode></veltoCodes></output>");
    panel.host.answer("getProductInstalledDirectoryForProduct", [](const auto& message) {
      return message.xmlData.find("{AAAA}") == std::string::npos
                 ? "<result/>"
                 : "<result><installDir>/Volumes/Data/Alpha</installDir></result>";
    });
  }

  // An error as the rows and popups keep it.
  BaseErrorVo fail(Kind kind, const std::string& output) {
    DownloadErrorVo download;
    ExtractionErrorVo extraction;
    GenericFatalErrorVo global;
    InstallationErrorVo installation(&session);
    UpdateInstallErrorVo update(&updateSession);
    switch (kind) {
      case DOWNLOAD:
        download.processGdeErrXml(output);
        return download;
      case EXTRACTION:
        extraction.processErrXml(output, false);
        return extraction;
      case GLOBAL:
        global.initGenericFatalError(output, "GlobalErrorType");
        return global;
      case INSTALL:
        installation.processInstallErrors(output, false);
        return installation;
      case UNINSTALL:
        installation.processUninstallErrors(output);
        return installation;
      case UPDATE:
        update.processInstallErrors(output);
        return update;
    }
    return {};
  }

  // What the interface layer says of a failed step: by its name, or by the installer's exit code.
  static std::string output(const std::string& cause) {
    const bool isExitCode = cause.find_first_not_of("0123456789") == std::string::npos;
    const std::string type = isExitCode ? "DECode" : cause;
    return YELMUtils::buildXml("output", {{"errorType", type},
                                          {"exitCode", isExitCode ? cause : ""},
                                          {"errorCode", "E5"},
                                          {"gdeErrorType", "Engine"},
                                          {"gdeErrorCode", "7"},
                                          {"driveName", "Data"},
                                          {"drivePath", "Data"},
                                          {"filePath", "/locked"}});
  }

  // The texts as the user reads them.
  ProductErrorVo read(const BaseErrorVo& error) {
    YELMUtils::XmlBuilder object("<object/>");
    ErrorUtilsClass::AddErrorVoRelatedXmlNodes(object.root(), &error);
    ProductErrorVo texts(&localization);
    EXPECT_TRUE(texts.initWithXMLParser(object.document()));
    return texts;
  }

  test::Panel panel;
  ProductSessionData* const row = panel.addRow("AAAA", "1.0");
  SingleProductSession session{row, ZV_INSTALL_WORKFLOW};
  SingleUpdateSession updateSession{row};
  // Nobody translates, so that each key stands for its text.
  LocalizationManager localization{nullptr};
  const decltype(platform::volumeOf)::Replacement volume =
      platform::volumeOf.replaceWith([](const std::string& path) {
        return platform::Volume{path.starts_with("/Volumes/Data") ? "Data" : "/", "", false};
      });
};

TEST_F(ErrorKindsTest, EachCauseHasItsTextLinkAndCode) {
  const std::string download = "DownloadErrors/commonDownloadErrTitle";
  const std::string problem = "UpdateErrors/patchModeSyncErrorTitle";
  const std::string install = "ErrorInstallationFailed";
  const std::string update = "ErrorUpdateFailed";
  const std::string client = "Common/ruvDownloadLink";
  const std::string summary = "/tmp/S/Summary.htm";
  const std::string logs = "/Library/Logs/Velto/Installers";
  const struct {
    Kind kind;
    std::string cause;
    std::string title;
    std::string description;  // with the code
    std::string category = FWR;
    std::string link = "";
    std::string parameter = "";
  } cases[] = {
      {DOWNLOAD, "InvalidUrl", download, "DownloadErrors/commonDownloadErr(404)"},
      {DOWNLOAD, "GenericFileError", download, "DownloadErrors/writeError(Engine)"},
      {DOWNLOAD, "writePermissionFailure", download, "DownloadErrors/writeError(Engine)"},
      {DOWNLOAD, "UpdateWritePermissionFailure", download, "UpdateErrors/fileWriteError(Engine)"},
      {DOWNLOAD, "DiskFullError", download, "DownloadErrors/diskSpaceError(Engine)", FWR, "",
       "Data"},
      {DOWNLOAD, "InvalidDownloadFile", download, "DownloadErrors/InvalidFile(Engine)"},
      {DOWNLOAD, "ServerUnresponsive", download, "DownloadErrors/networkUnavailable", RECOVERABLE},
      {DOWNLOAD, "networkDisconnect", download, "DownloadErrors/networkUnavailable", RECOVERABLE},
      {DOWNLOAD, "BadPath", download, "DownloadErrors/pathUnavailableFatal(Engine)"},
      {DOWNLOAD, "LongPathError", download, "DownloadErrors/maxPathErr(Engine)"},
      {DOWNLOAD, "ProxyAuthenticationFailure", download, "DownloadErrors/commonDownloadErr(Engine)",
       "AuthProxyErrCategory"},
      {DOWNLOAD, "UpdateGenericHttpFailure", download, "DownloadErrors/commonDownloadErr(Engine)"},
      {DOWNLOAD, "GenericHttpFailure", download, "DownloadErrors/genericHTTPError(7)"},
      {DOWNLOAD, "InvalidWebfeed", download, "DownloadErrors/InvalidFile(7)"},
      {DOWNLOAD, "UpdaterInvalidFileError", download, "InstallErrors/dxvReinstallErr(7)", FWR,
       client},
      {DOWNLOAD, "UpdaterSubSystemAlreadyRunningError", download,
       "UpdateErrors/ruvuAlreadyRunningErr(7)"},
      {DOWNLOAD, "UpdaterNotRunning", download, "InstallErrors/relaunchRUV(Engine)"},
      {DOWNLOAD, "UCStuckSignalError", download, "UpdateErrors/ruvuAlreadyRunningErr(Engine)"},
      {DOWNLOAD, "GenericCFUError", download, "DownloadErrors/commonDownloadErr(7)"},
      {DOWNLOAD, "UnknownError", download, "DownloadErrors/commonDownloadErr(7)"},
      {DOWNLOAD, "UpdaterUACError", download, "InstallErrors/adminPriviledgeErr(Engine)"},
      {DOWNLOAD, "anythingElse", download, "DownloadErrors/commonDownloadErr(Engine)"},

      {EXTRACTION, "DiskFullError", install, "ExtractionErrors/diskSpaceErr(EX10)", FWR, "",
       "Data"},
      {EXTRACTION, "LongPathError", install, "ExtractionErrors/maxPathErr(EX11)"},
      {EXTRACTION, "anythingElse", install, "ExtractionErrors/genericExtractionErr(EX20)"},

      {GLOBAL, "RUVCorrupt", download, "InstallErrors/dxvReinstallErr", FATAL, client},
      {GLOBAL, "AdminPrivilegeFailed", download, "InstallErrors/adminPriviledgeErr"},
      {GLOBAL, "mediaCorrupt", download, "DownloadErrors/InvalidFile"},
      {GLOBAL, "betaVersionInstalled", download, "InstallErrors/betaVersionErr"},
      {GLOBAL, "UCStuckSignalError", problem, "UpdateErrors/ruvuAlreadyRunningErr"},
      {GLOBAL, "writePermissionFailure", problem, "fileSystemError/writePermissionError", FWR, "",
       "/locked"},
      {GLOBAL, "UpdaterUACError", download, "InstallErrors/adminPriviledgeErr"},
      {GLOBAL, "anythingElse", download, "DownloadErrors/fatalDownloadErr", FATAL},

      {INSTALL, "6", install, "InstallErrors/doneWithError(6)", FWR, summary},
      {INSTALL, "7", install, "InstallErrors/criticalInstallErr(7)", FWR, summary},
      {INSTALL, "9", install, "InstallErrors/systemReqErr(9)", FWR, "Common/sysReqLink"},
      {INSTALL, "10", install, "InstallErrors/installPathErr(10)"},
      {INSTALL, "11", install, "InstallErrors/ruvRunningErr(11)"},
      {INSTALL, "14", install, "InstallErrors/adminPriviledgeErr(14)"},
      {INSTALL, "15", install, "InstallErrors/SyncFailureError(15)", FWR, summary},
      {INSTALL, "20", install, "InstallErrors/installPathErr(20)"},
      {INSTALL, "22", install, "InstallErrors/installPathErr(22)"},
      {INSTALL, "23", install, "InstallErrors/systemReqErr(23)", FWR, "Common/sysReqLink"},
      {INSTALL, "25", install, "PreferenceErrors/maxPathErr(25)"},
      {INSTALL, "26", install, "DownloadErrors/InvalidFile(26)"},
      {INSTALL, "30", install, "InstallErrors/diskSpaceErr(30)"},
      {INSTALL, "31", install, "InstallErrors/diskSpaceErr(31)"},
      {INSTALL, "36", install, "InstallErrors/msiRunningErr(36)"},
      {INSTALL, "37", install, "DownloadErrors/InvalidFile(37)"},
      {INSTALL, "", install, "InstallErrors/criticalInstallErr(0)", FWR, summary},
      {INSTALL, "RUVCorrupt", install, "InstallErrors/dxvReinstallErr", FWR, client},
      {INSTALL, "RUVHelperFailure", install, "InstallErrors/relaunchRUV"},
      {INSTALL, "anythingElse", install, "InstallErrors/InitializeFailed"},

      // Who removes a product sets the title.
      {UNINSTALL, "36", "", "InstallErrors/msiRunningErr", FWR, summary},
      {UNINSTALL, "30", "", "UninstallErrors/criticalUninstallErr", FWR, summary},
      {UNINSTALL, "anythingElse", "", "uninstallError"},

      {UPDATE, "ExtractionError", update, "ExtractionErrors/badPathErr(E5)"},
      {UPDATE, "ValidationFailure", update, "DownloadErrors/InvalidFile(E5)"},
      {UPDATE, "UpdaterNotRunning", update, "UpdateErrors/updaterNotRunning(E5)",
       "FatalWithoutCancelErrCategory"},
      {UPDATE, "writePermissionFailure", update, "UpdateErrors/fileWriteError(E5)"},
      {UPDATE, "MoreDetailsInstallCompleteError", update, "InstallErrors/recommendedInstallErr(E5)",
       FWR, logs},
      {UPDATE, "MoreDetailFatalError", update, "InstallErrors/criticalInstallErr(E5)", FWR, logs},
      {UPDATE, "UpdateNotApplicable", update, "UpdateErrors/appMovedErrTitle(E5)"},
      {UPDATE, "BaseProductMoveError", update, "UpdateErrors/appMovedErrTitle(E5)"},
      {UPDATE, "DiskFullError", update, "DownloadErrors/diskSpaceError(E5)", FWR, "", "Data"},
      {UPDATE, "MSIInstallationInProgress", update, "InstallErrors/msiRunningErr(E5)"},
      {UPDATE, "anythingElse", update, "UpdateErrors/genericInstallFailure(E5)"},
  };
  for (const auto& [kind, cause, title, description, category, link, parameter] : cases) {
    SCOPED_TRACE(std::to_string(kind) + " " + cause);
    const BaseErrorVo error = fail(kind, output(cause));
    const ProductErrorVo shown = read(error);
    EXPECT_EQ(shown.title, title);
    EXPECT_EQ(shown.description, description);
    EXPECT_EQ(shown.link.target, link);
    EXPECT_EQ(shown.link.linkType == linkParameter::FILE_PATH, link.starts_with("/"));
    EXPECT_EQ(shown.isRecoverable, category != FATAL);
    EXPECT_EQ(shown.showScrim, cause == "networkDisconnect");
    EXPECT_EQ(shown.subTitleZstrID, kind == UNINSTALL ? "ErrorUninstalling" : "");
    EXPECT_EQ(error.errCategory, category);
    EXPECT_EQ(error.errDescParameters.empty() ? "" : error.errDescParameters.front().text,
              parameter);
  }
}

TEST_F(ErrorKindsTest, WithoutADocumentTheUserCanRetry) {
  const struct {
    Kind kind;
    const char* title;
    const char* description;
  } cases[] = {
      {DOWNLOAD, "", ""},
      {EXTRACTION, "", ""},
      {GLOBAL, "DownloadErrors/commonDownloadErrTitle", "DownloadErrors/fatalDownloadErr"},
      {INSTALL, "ErrorInstallationFailed", "InstallErrors/InitializeFailed"},
      {UNINSTALL, "", "uninstallError"},
      {UPDATE, "ErrorUpdateFailed", "UpdateErrors/genericInstallFailure"},
  };
  for (const auto& [kind, title, description] : cases) {
    for (const char* broken : {"", "<output>"}) {
      SCOPED_TRACE(std::to_string(kind) + broken);
      const BaseErrorVo error = fail(kind, broken);
      EXPECT_EQ(read(error).title, title);
      EXPECT_EQ(read(error).description, description);
      EXPECT_EQ(error.errCategory, FWR);
    }
  }
}

TEST_F(ErrorKindsTest, MissingRightsAreToldByWhatNeedsThem) {
  const struct {
    const char* kind;
    const char* description;
    const char* subTitle;
  } cases[] = {
      {"UpdateInstallErrorType", "UpdateErrors/adminPriviledgeUpdateErr", ""},
      {"UninstallErrorType", "UninstallErrors/adminPriviledgeErr", "ErrorUninstalling"},
      {"other", "InstallErrors/adminPriviledgeErr", ""},
  };
  for (const auto& [kind, description, subTitle] : cases) {
    GenericFatalErrorVo error;
    error.initGenericFatalError(output("AdminPrivilegeFailed"), kind);
    EXPECT_EQ(error.errDesc, description);
    EXPECT_EQ(error.subTitleZstrID, subTitle);
  }
}

TEST_F(ErrorKindsTest, UpdatesFailUnderATitleOfTheirOwn) {
  ExtractionErrorVo extraction;
  extraction.processErrXml(output("LongPathError"), true);
  EXPECT_EQ(extraction.errTitle, "ErrorUpdateFailed");
  InstallationErrorVo installation(&session);
  installation.processInstallErrors(output("30"), true);
  EXPECT_EQ(installation.errTitle, "ErrorUpdateFailed");
}

TEST_F(ErrorKindsTest, SomeExitCodesBlameTheInstallLocation) {
  const std::set<int> blaming = {10, 20, 22, 25, 30, 31};
  for (int code = 0; code < 40; ++code) {
    if (code == 19) continue;
    InstallationErrorVo error(&session);
    error.processInstallErrors(output(std::to_string(code)), false);
    EXPECT_EQ(error.isInstallLocationError, blaming.contains(code)) << code;
    EXPECT_EQ(error.deCode, code);
  }
}

TEST_F(ErrorKindsTest, ListsTheApplicationsToClose) {
  const std::string conflict =
      "<output><errorType>DECode</errorType><exitCode>19</exitCode><conflicting_process>"
      "block:Alpha{|}warn:Beta{|}{|}other:Gamma{|}block:Delta</conflicting_process></output>";
  for (const Kind kind : {INSTALL, UNINSTALL}) {
    const BaseErrorVo error = fail(kind, conflict);
    EXPECT_EQ(error.errCategory, RECOVERABLE);
    EXPECT_EQ(read(error).description, "InstallErrors/conflictingProcessErr");
    EXPECT_THAT(read(error).descriptionList,
                ElementsAre("", "Hyphen Alpha", "Hyphen Delta", "Hyphen Beta"));
  }
}

TEST_F(ErrorKindsTest, ASimulatedCodeReplacesThatOfInstallsOnly) {
  ProductsAppConfiguration::simulatedDECode = 14;
  EXPECT_EQ(read(fail(INSTALL, output("30"))).description, "InstallErrors/adminPriviledgeErr(14)");
  EXPECT_EQ(read(fail(INSTALL, output("RUVHelperFailure"))).description,
            "InstallErrors/relaunchRUV");
  EXPECT_EQ(read(fail(UNINSTALL, output("36"))).description, "InstallErrors/msiRunningErr");
}

TEST_F(ErrorKindsTest, AFailedRemovalIsReported) {
  std::map<std::string, std::string> attributes;
  test::Command analytics([&](const auto& notification) {
    const auto* event = test::bodyAs<const ETSInfoVO>(notification);
    EXPECT_EQ(event->eventName, "VORQ_APPS_UNINSTALL_ERROR");
    attributes = event->extraAttributes;
  });
  FacadeWrapper::getInstance()->registerCommand("SEND_ANALYTICS_COMMAND", &analytics);
  const auto type = Pair("Error_Type", "Uninstallation Error");

  fail(UNINSTALL, "");
  EXPECT_THAT(attributes, ElementsAre(type));
  fail(UNINSTALL, output("RUVCorrupt"));
  EXPECT_THAT(attributes, ElementsAre(Pair("Error_Code", ""), Pair("Error_Subcode", ""), type));
  session.errorSubCode = "S1";
  session.lastErrorMessageXml = "S2";
  fail(UNINSTALL, output("30"));
  EXPECT_THAT(attributes, ElementsAre(Pair("Error_Code", "30"), Pair("Error_Subcode", "S1"),
                                      Pair("Error_Subcode_Details", "S2"), type));
}

TEST_F(ErrorKindsTest, AnUpdateWithoutAChannelHasNoVolume) {
  updateSession.MovetoNextSingleUpdateForInstall();
  const test::LogCapture log;
  const BaseErrorVo error = fail(UPDATE, output("DiskFullError"));
  ASSERT_EQ(error.errDescParameters.size(), 1u);
  EXPECT_EQ(error.errDescParameters.front().text, "");
  EXPECT_TRUE(log.has(40, "Looks like an invalid update refID: ALL_UPDATES_DONE"));
}

}  // namespace
}  // namespace velto::ProductsPanel
