#include "global/SendAnalyticsCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "clients/Analytics.h"
#include "core/base/Notify.h"
#include "core/host/ProcessMessageManager.h"
#include "sessions/SingleProductSession.h"
#include "tests/support/Markup.h"
#include "tests/support/PanelState.h"
#include "tests/support/ScriptedHost.h"
#include "tests/support/Updates.h"
#include "updates/SingleUpdateSession.h"

namespace velto::ProductsPanel {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Key;
using testing::Not;
using testing::Pair;

using Attributes = std::vector<std::pair<std::string, std::string>>;

class SendAnalyticsCommandTest : public testing::Test {
 protected:
  SendAnalyticsCommandTest() {
    FacadeWrapper::getInstance()->registerCommand("SEND_ANALYTICS_COMMAND", &command);
    panel.session.globalSessionData.generalSessionInfo.sessionKey = "G";
  }

  // The attributes that reach the extension, none for an event that is dropped.
  static Attributes send(ETSInfoVO& info, const std::string& name) {
    const test::ScriptedHost host;
    info.eventName = name;
    sendAnalyticsEvent(info);
    Attributes attributes;
    YELMUtils::XMLParser event;
    if (host.messages().empty()) return attributes;
    event.initWithXMLString(host.messages().back().xmlData);
    for (const auto parameter : YELMUtils::XmlNode(event).items("eventParamData", "eventParam")) {
      attributes.emplace_back(parameter.attribute("name"), parameter.text());
    }
    return attributes;
  }

  test::PanelState panel;
  SendAnalyticsCommand command;
};

TEST_F(SendAnalyticsCommandTest, TellsTheExtension) {
  test::ScriptedHost host;
  GetMessageManager()->appletInstanceID = "7";
  ETSInfoVO info;
  info.eventName = "VORQ_APPS_PANEL_REFRESH";
  info.extraAttributes = {{"b", "2"}, {"a", "1"}};
  sendAnalyticsEvent(info);
  const MessageObject message = host.messages().back();
  EXPECT_THAT(
      (std::vector{message.targetType, message.targetID, message.targetVersion, message.sourceID,
                   message.sourceVersion, message.sourceInstanceID, message.message}),
      ElementsAre("Applet", "Analytics_CoreExt", "1.0", "AppdAvuve_DE", "1.0", "7",
                  "vorq.analytics.ets.sendEvent"));
  EXPECT_FALSE(message.isAsync);
  EXPECT_EQ(test::markup(message.xmlData),
            "<event><eventCode>VORQ_APPS_PANEL_REFRESH</eventCode>"
            "<eventSubCode>NULL_SUB_CODE</eventSubCode><eventParamData>"
            "<eventParam name=\"a\">1</eventParam><eventParam name=\"b\">2</eventParam>"
            "<eventParam name=\"Session_ID\">G</eventParam><eventParam name=\"DL_Init\"/>"
            "</eventParamData></event>");
}

// Each field holds its own name.
TEST_F(SendAnalyticsCommandTest, EachEventHasItsAttributes) {
  ETSInfoVO info;
  info.productId = "id";
  info.productLanguage = "language";
  info.acquisitionChannel = "channel";
  info.installLocationOption = "location";
  info.conflictingProcesses = "processes";
  info.errorType = "DownloadError";
  info.errorCode = "code";
  info.errorInfo = "info";
  info.launchSource = "launch";
  info.oldMacMessageAction = "old system";
  info.bannerAction = "banner";
  info.searchAction = "search action";
  info.searchText = "search";
  info.updateAllAction = "update all";
  info.filterValue = "filter";
  info.filterOrigin = "origin";
  info.conflictDialogAction = "dialog";
  panel.data.systemInfo.systemRam = "8 GB";
  panel.data.systemInfo.systemDrive = "1 TB";

  const Attributes error = {
      {"Error_Type", "DownloadError"}, {"Error_Code", "code"}, {"Error_Info", "info"}};
  const Attributes install = {{"YELM_RUV_NON_QZM", "VORQ"},
                              {"YELM_WorkflowContext", "vorqinstall"},
                              {"YELM_InstallSessionID", "G"},
                              {"Acquisition_Channel", "channel"},
                              {"YELM_InstallOptions_Location", "location"},
                              {"YELM_InstallOptions_Lang", "language"},
                              {"YELM_Progress_Conflicting", "processes"},
                              {"User_Device_RAM", "8 GB"},
                              {"User_Device_HDD", "1 TB"}};
  const Attributes update = {{"VORQ_IsUpdateAfterInstall", "No"}};
  const std::pair<const char*, Attributes> cases[] = {
      {"VORQ_ERROR", error},
      {"VORQ_RESOURCE_ERROR", error},
      {"VORQ_APPS_UPDATE_ERROR",
       {{"VORQ_IsUpdateAfterInstall", "No"},
        {"Error_Type", "DownloadError"},
        {"Error_Code", "code"},
        {"Error_Info", "info"}}},
      {"VORQ_APPS_UPDATE_FAIL",
       {{"VORQ_IsUpdateAfterInstall", "No"},
        {"Error_Type", "DownloadError"},
        {"Error_Code", "code"},
        {"Error_Info", "info"},
        {"VORQ_Failure_Scenario", "Download"}}},
      {"VORQ_APPS_INSTALL_PROGRESS", install},
      {"VORQ_APPS_INSTALL_COMPLETE", install},
      {"VORQ_APPS_COUNT_QZM_INSTALLS", install},
      {"VORQ_APPS_UPDATE_DL_START", update},
      {"VORQ_APPS_UPDATE_DL_CANCEL", update},
      {"VORQ_APPS_UPDATE_DL_END", update},
      {"VORQ_APPS_UPDATE_INSTALL_CANCEL", update},
      {"VORQ_APPS_UPDATE_SUCCESS", update},
      {"VORQ_LEARN_TUT", {{"VORQ_LearnTut_Source", "Apps"}}},
      {"VORQ_LAUNCHAPP", {{"VORQ_LAUNCHAPP_SOURCE_PVALUE", "launch"}}},
      {"VORQ_APPS_PANEL_QZBANNER", {{"VORQ_APPS_PANEL_QZBANNER_ACTION_PVALUE", "banner"}}},
      {"VORQ_APPS_PANEL_FOTARABANNER",
       {{"VORQ_APPS_PANEL_FOTARA_SEARCH_PVALUE", "search"},
        {"VORQ_APPS_PANEL_FOTARA_SEARCH_ACTION_PVALUE", "search action"}}},
      {"VORQ_APPS_PANEL_OLDMACMSG", {{"VORQ_APPS_PANEL_OLDMACMSG_ACTION_PVALUE", "old system"}}},
      {"VORQ_APPS_PANEL_QZUPDATEALL",
       {{"VORQ_APPS_PANEL_QZUPDATEALL_ACTION_PVALUE", "update all"}}},
      {"VORQ_APPS_PANEL_FILTER",
       {{"VORQ_APPS_PANEL_FILTER_PVALUE", "filter"},
        {"VORQ_APPS_PANEL_FILTER_ORIGIN_PVALUE", "origin"}}},
      {"VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG",
       {{"VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG_ACTION_PVALUE", "dialog"},
        {"VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG_LIST_PVALUE", "processes"},
        {"VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG_SOURCE_PVALUE", "id"}}},
      {"VORQ_APPS_PANEL_DOWNLOAD_CONFLICTINGPROCESS_DIALOG",
       {{"VORQ_APPS_PANEL_DOWNLOAD_CONFLICTINGPROCESS_DIALOG_SOURCE_PVALUE", "id"}}},
  };
  const Attributes common = send(info, "VORQ_DL_END");
  EXPECT_THAT(common, ElementsAre(Pair("Session_ID", "G"), Pair("DL_Init", "channel"),
                                  Pair("Product_ID", "id"), Pair("Product_Version", ""),
                                  Pair("Product_Language", "language")));
  for (const auto& [event, attributes] : cases) {
    Attributes expected = common;
    expected.insert(expected.end(), attributes.begin(), attributes.end());
    EXPECT_EQ(send(info, event), expected) << event;
  }
}

TEST_F(SendAnalyticsCommandTest, OnlyUninstallsHaveNoChannel) {
  ETSInfoVO info;
  for (const char* event : {"VORQ_APPS_UNINSTALL_START", "VORQ_APPS_UNINSTALL_END",
                            "VORQ_APPS_UNINSTALL_ERROR", "VORQ_APPS_UNINSTALL_CANCEL"}) {
    EXPECT_THAT(send(info, event), ElementsAre(Pair("Session_ID", "G"))) << event;
  }
}

TEST_F(SendAnalyticsCommandTest, CompletesTheEventOfASession) {
  ProductSessionData* row = panel.addRow("A", "2", DeploymentType::ZV_PACKAGE);
  row->requestingClient = "web";
  row->sessionPreferences->installLanguage.set("de_DE");
  row->sessionPreferences->installLocation.set("/Apps");
  SingleProductSession session(row, ZV_INSTALL_WORKFLOW);
  session.getCurrSessionData()->setSessionId("S");
  session.lastConflictingProcesses = "Editor";

  ETSInfoVO info;
  info.productSession = &session;
  info.extraAttributes = {{"VORQ_REQUEST_ORIGINATING_SOURCE_PVALUE", "mine"}};
  EXPECT_THAT(send(info, "VORQ_DL_START"),
              ElementsAre(Pair("VORQ_REQUEST_ORIGINATING_SOURCE_PVALUE", "DXV"),
                          Pair("Session_ID", "G"), Pair("DL_Init", "web"), Pair("Product_ID", "A"),
                          Pair("Product_Version", "2"), Pair("Product_Language", "de_DE"),
                          Pair("Sequence_ID", "S"), Pair("VORQ_TARROW_BUILD_PVALUE", "ZV")));
  EXPECT_EQ(info.installLocationOption, "Modified");
  EXPECT_EQ(info.conflictingProcesses, "Editor");

  session.request.actionLists = {"actions"};
  EXPECT_THAT(send(info, "VORQ_DL_START"),
              Contains(Pair("VORQ_REQUEST_ORIGINATING_SOURCE_PVALUE", "VELTO_COM")));
}

TEST_F(SendAnalyticsCommandTest, CompletesTheEventOfARow) {
  const std::pair<ProductSessionData*, const char*> cases[] = {
      {panel.addRow("A", "1", DeploymentType::ZORB), "ZORB"},
      {panel.addRow("A", "2", DeploymentType::MSI_PACKAGE), "MSI"},
      {panel.addRow("A", "3", DeploymentType::APPLE_PACKAGE), "PKG"},
      {panel.addRow("A", "4", DeploymentType::APPLICATION), "APP"},
      {panel.addRow("A", "5", DeploymentType::ZV_PACKAGE), "ZV"},
      {panel.addStandAloneRow("A", "6"), "ZORB"},
  };
  for (const auto& [row, build] : cases) {
    ETSInfoVO info;
    info.productSessionData = row;
    EXPECT_THAT(send(info, "VORQ_LEARN_TUT"), Contains(Pair("VORQ_TARROW_BUILD_PVALUE", build)));
    EXPECT_EQ(info.productVersion, row->baseProduct->version);
    EXPECT_EQ(info.installLocationOption, "Default");
    for (const char* event :
         {"VORQ_APPS_PANEL_QZBANNER", "VORQ_APPS_PANEL_OLDMACMSG", "VORQ_APPS_PANEL_QZUPDATEALL",
          "VORQ_APPS_PANEL_ViewMobileApps", "VORQ_APPS_PANEL_FILTER",
          "VORQ_APPS_PANEL_AppUpDateToLatest_Dialog"}) {
      EXPECT_THAT(send(info, event), Not(Contains(Key("VORQ_TARROW_BUILD_PVALUE")))) << event;
    }
  }
}

TEST_F(SendAnalyticsCommandTest, TellsHowFarACancelledSessionWas) {
  const auto open = [&](const std::string& version) {
    return panel.productSessions.addProductSessionAndProductProxy(
        version,
        std::make_unique<SingleProductSession>(panel.addRow("A", version), ZV_INSTALL_WORKFLOW));
  };
  SingleProductSession* session = open("1");
  open("2");
  session->lastDownloadPercent = 40;
  session->installPercent = 7;
  session->getCurrProgData()->bytesPerSecond = 1000;
  session->getCurrProgData()->elapsedSeconds = 90;
  ETSInfoVO info;
  info.productSession = session;
  const Attributes common = send(info, "VORQ_DL_END");
  const Attributes download = {
      {"VORQ_installorupdate_progress", "40"},     {"YELM_DownloadRate", "7"},
      {"VORQ_DL_Complete_BefCancel", "40"},        {"VORQ_Install_Upgrade_BtnClickTime", "90"},
      {"VORQ_APPS_DL_Cancel_QueueLst_Count", "2"}, {"VORQ_APPS_DL_Cancel_QueueLst", "A_1,A_2"}};
  const Attributes install = {{"VORQ_installorupdate_progress", "7"}};
  Attributes both = download;
  both.insert(both.end(), install.begin(), install.end());
  for (const auto& [event, attributes] :
       {std::pair("VORQ_APPS_DL_CANCEL", download), std::pair("VORQ_APPS_INSTALL_CANCEL", install),
        std::pair("VORQ_APPS_ZV_CANCEL", both)}) {
    // The build type comes last.
    Attributes expected = common;
    expected.insert(expected.end() - 1, attributes.begin(), attributes.end());
    EXPECT_EQ(send(info, event), expected) << event;
  }
}

TEST_F(SendAnalyticsCommandTest, TellsWhatBecomesOfOldVersions) {
  using enum ETSInfoVO::PreferenceLocation;
  const struct {
    ETSInfoVO::PreferenceLocation location;
    bool retain;
    Attributes attributes;
  } cases[] = {
      {PREFERENCES_VIEW,
       true,
       {{"VORQ_Pref_Upg_Ret_Loc", "Settings"}, {"VORQ_Pref_Upg_Ret", "Retain"}}},
      {PANEL, false, {{"VORQ_Pref_Upg_Ret_Loc", "AppsPanel"}, {"VORQ_Pref_Upg_Ret", "Upgrade"}}},
  };
  for (const auto& [location, retain, attributes] : cases) {
    ETSInfoVO info;
    info.preferenceLocation = location;
    info.retainOldVersions = retain;
    Attributes sent = send(info, "VORQ_APPS_INSTALL_UPDATE_PREFUPGRET");
    sent.erase(sent.begin(), sent.begin() + 2);
    EXPECT_EQ(sent, attributes);
  }
}

class UpdateAnalyticsTest : public SendAnalyticsCommandTest {
 protected:
  UpdateAnalyticsTest() {
    for (const char* id : {"U/1", "U/2"}) test::offerUpdate(panel, *row, id);
    session = std::make_unique<SingleUpdateSession>(row);
    panel.session.productSessionPreferences.installLanguage.set("fr_FR");
  }

  Attributes send(const std::string& name, const std::string& errorType = "") {
    ETSInfoVO info;
    info.updateSession = session.get();
    info.errorType = errorType;
    return SendAnalyticsCommandTest::send(info, name);
  }

  // It has neither a language set nor preferences.
  ProductSessionData* row = panel.addStandAloneRow("A", "1");
  std::unique_ptr<SingleUpdateSession> session;
};

TEST_F(UpdateAnalyticsTest, CompletesTheEvent) {
  session->startRequest.isAfterInstallUpdate = true;
  EXPECT_THAT(
      send("VORQ_APPS_UPDATE_INSTALL_START"),
      ElementsAre(Pair("Session_ID", "G"), Pair("DL_Init", ""), Pair("Product_ID", "A"),
                  Pair("Product_Version", "1"), Pair("Product_Language", "fr_FR"),
                  Pair("Update_ID", "U/1"), Pair("Product_Language", "fr_FR"),
                  Pair("YELM_Update_Type", "Regular"), Pair("VORQ_IsUpdateAfterInstall", "Yes"),
                  Pair("VORQ_Pref_Upg_LstProds", "A_1"), Pair("VORQ_TARROW_BUILD_PVALUE", "ZORB")));
  EXPECT_THAT(send("VORQ_APPS_UPDATE_DL_START"),
              Contains(Pair("VORQ_REQUEST_ORIGINATING_SOURCE_PVALUE", "DXV")));
}

// The second update is downloaded while the first one is installed.
TEST_F(UpdateAnalyticsTest, NamesTheUpdateThatTheEventIsAbout) {
  session->MovetoNextSingleUpdateForDownload();
  const struct {
    const char* event;
    const char* errorType;
    const char* update;
  } cases[] = {
      {"VORQ_APPS_UPDATE_DL_START", "", "U/2"},
      {"VORQ_APPS_UPDATE_DL_CANCEL", "", "U/2"},
      {"VORQ_APPS_UPDATE_DL_END", "", "U/2"},
      {"VORQ_APPS_UPDATE_INSTALL_START", "", "U/1"},
      {"VORQ_APPS_UPDATE_INSTALL_CANCEL", "", "U/1"},
      {"VORQ_APPS_UPDATE_SUCCESS", "", "U/1"},
      {"VORQ_APPS_UPDATE_ERROR", "DownloadError", "U/2"},
      {"VORQ_APPS_UPDATE_FAIL", "DownloadError", "U/2"},
      {"VORQ_APPS_UPDATE_ERROR", "InstallationError", "U/1"},
      {"VORQ_APPS_UPDATE_FAIL", "InstallationError", "U/1"},
      {"VORQ_APPS_UPDATE_FAIL", "GenericError", nullptr},
      {"VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG", "DownloadError", nullptr},
  };
  for (const auto& [event, errorType, update] : cases) {
    const Attributes attributes = send(event, errorType);
    if (update == nullptr) {
      EXPECT_THAT(attributes, Not(Contains(Key("Update_ID")))) << event;
    } else {
      EXPECT_THAT(attributes, Contains(Pair("Update_ID", update))) << event << errorType;
    }
  }
}

TEST_F(UpdateAnalyticsTest, ReportsNoUpdateAgainThatSucceeded) {
  const char* const once[] = {"VORQ_APPS_UPDATE_DL_START", "VORQ_APPS_UPDATE_DL_END",
                              "VORQ_APPS_UPDATE_INSTALL_START", "VORQ_APPS_UPDATE_SUCCESS"};
  for (const char* event : once) EXPECT_THAT(send(event), Not(IsEmpty())) << event;
  for (const char* event : once) EXPECT_THAT(send(event), IsEmpty()) << event;
  for (const char* event : {"VORQ_APPS_UPDATE_DL_CANCEL", "VORQ_APPS_UPDATE_INSTALL_CANCEL",
                            "VORQ_APPS_UPDATE_ERROR", "VORQ_APPS_UPDATE_FAIL"}) {
    EXPECT_THAT(send(event), Not(IsEmpty())) << event;
  }
  ETSInfoVO withoutSession;
  withoutSession.updateId = "U/1";
  EXPECT_THAT(SendAnalyticsCommandTest::send(withoutSession, "VORQ_APPS_UPDATE_SUCCESS"),
              Not(IsEmpty()));
  session->MovetoNextSingleUpdateForInstall();
  EXPECT_THAT(send("VORQ_APPS_UPDATE_INSTALL_START"), Not(IsEmpty())) << "another update";
}

}  // namespace
}  // namespace velto::ProductsPanel
