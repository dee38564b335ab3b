/*
 * Turns a sender's record into a usage event and passes it to the analytics applet. run() first
 * completes the record from the product session, the row or the update session that it points to,
 * and drops update events that came after a reported success. trackEvent() then builds the
 * attributes, partly from the tables below and partly with functions for single kinds of event,
 * and sends the result as XML. The event's name decides nearly everything, so a new event usually
 * needs an entry in the right lists.
 */
#include "global/SendAnalyticsCommand.h"

#include <algorithm>
#include <initializer_list>
#include <iterator>
#include <string>

#include "catalog/InstalledProducts.h"
#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "core/host/ProcessMessageManager.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "sessions/SessionRegistries.h"
#include "sessions/SingleProductSession.h"
#include "updates/SingleUpdateSession.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

using Analytics::ETSEvent;

namespace {

constexpr char kComponent[] = "SendAnalyticsCommand";

using Events = std::initializer_list<const char*>;

// These events also say whether the update followed directly on an installation.
constexpr Events kUpdateEvents = {
    "VORQ_APPS_UPDATE_DL_START",      "VORQ_APPS_UPDATE_DL_CANCEL",      "VORQ_APPS_UPDATE_DL_END",
    "VORQ_APPS_UPDATE_INSTALL_START", "VORQ_APPS_UPDATE_INSTALL_CANCEL", "VORQ_APPS_UPDATE_SUCCESS",
    "VORQ_APPS_UPDATE_FAIL",          "VORQ_APPS_UPDATE_ERROR"};
// Events that carry the error's type and code. The subcode and the further information are added
// only if there are any.
constexpr Events kErrorEvents = {"VORQ_ERROR", "VORQ_APPS_UPDATE_ERROR", "VORQ_APPS_UPDATE_FAIL",
                                 "VORQ_RESOURCE_ERROR"};
// Used twice: for a group of attributes in kAttributes, and in trackEvent() for the machine's
// memory and disk.
constexpr Events kInstallEvents = {"VORQ_APPS_INSTALL_PROGRESS", "VORQ_APPS_INSTALL_COMPLETE",
                                   "VORQ_APPS_COUNT_QZM_INSTALLS"};
// Uninstallations are sent without "DL_Init".
constexpr Events kEventsWithoutChannel = {"VORQ_APPS_UNINSTALL_START", "VORQ_APPS_UNINSTALL_END",
                                          "VORQ_APPS_UNINSTALL_ERROR",
                                          "VORQ_APPS_UNINSTALL_CANCEL"};
constexpr Events kEventsWithoutBuildType = {
    "VORQ_APPS_PANEL_QZBANNER",    "VORQ_APPS_PANEL_OLDMACMSG",
    "VORQ_APPS_PANEL_QZUPDATEALL", "VORQ_APPS_PANEL_ViewMobileApps",
    "VORQ_APPS_PANEL_FILTER",      "VORQ_APPS_PANEL_AppUpDateToLatest_Dialog"};

// An attribute whose value is a text, or a field of the sender's record.
struct Attribute {
  // Neither constructor is explicit, so that the table below can write its entries as plain pairs
  // in braces.
  constexpr Attribute(const char* name, const char* text) : name(name), text(text) {}
  constexpr Attribute(const char* name, std::string ETSInfoVO::*field, bool isOptional = false)
      : name(name), field(field), isOptional(isOptional) {}

  const char* name;
  const char* text = nullptr;
  // A pointer to a member, which is applied to the record when the event is built. Null means that
  // `text` holds the value; otherwise `text` is null and must not be read.
  std::string ETSInfoVO::*field = nullptr;
  bool isOptional = false;  // left out when it is empty
};

// Which attributes go with which events. addFromTable() looks through all entries, so an event
// that is named in two of them gets the attributes of both.
constexpr struct {
  Events events;
  std::initializer_list<Attribute> attributes;
} kAttributes[] = {
    {kErrorEvents,
     {{"Error_Type", &ETSInfoVO::errorType},
      {"Error_Code", &ETSInfoVO::errorCode},
      {"Error_Subcode", &ETSInfoVO::errorSubcode, true},
      {"Error_Info", &ETSInfoVO::errorInfo, true}}},
    {kInstallEvents,
     {{"YELM_RUV_NON_QZM", "VORQ"},
      {"YELM_WorkflowContext", "vorqinstall"},
      {"YELM_InstallSessionID", &ETSInfoVO::sessionId},
      {"Acquisition_Channel", &ETSInfoVO::acquisitionChannel},
      {"YELM_InstallOptions_Location", &ETSInfoVO::installLocationOption},
      {"YELM_InstallOptions_Lang", &ETSInfoVO::productLanguage},
      {"YELM_Progress_Conflicting", &ETSInfoVO::conflictingProcesses},
      {"YELM_InstallComplete_Status", &ETSInfoVO::installCompleteStatus, true}}},
    {{"VORQ_LEARN_TUT"}, {{"VORQ_LearnTut_Source", "Apps"}}},
    {{"VORQ_LAUNCHAPP"}, {{"VORQ_LAUNCHAPP_SOURCE_PVALUE", &ETSInfoVO::launchSource}}},
    {{"VORQ_APPS_PANEL_QZBANNER"},
     {{"VORQ_APPS_PANEL_QZBANNER_ACTION_PVALUE", &ETSInfoVO::bannerAction}}},
    {{"VORQ_APPS_PANEL_FOTARABANNER"},
     {{"VORQ_APPS_PANEL_FOTARA_SEARCH_PVALUE", &ETSInfoVO::searchText},
      {"VORQ_APPS_PANEL_FOTARA_SEARCH_ACTION_PVALUE", &ETSInfoVO::searchAction}}},
    {{"VORQ_APPS_PANEL_OLDMACMSG"},
     {{"VORQ_APPS_PANEL_OLDMACMSG_ACTION_PVALUE", &ETSInfoVO::oldMacMessageAction}}},
    {{"VORQ_APPS_PANEL_QZUPDATEALL"},
     {{"VORQ_APPS_PANEL_QZUPDATEALL_ACTION_PVALUE", &ETSInfoVO::updateAllAction}}},
    {{"VORQ_APPS_PANEL_FILTER"},
     {{"VORQ_APPS_PANEL_FILTER_PVALUE", &ETSInfoVO::filterValue},
      {"VORQ_APPS_PANEL_FILTER_ORIGIN_PVALUE", &ETSInfoVO::filterOrigin}}},
    {{"VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG"},
     {{"VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG_ACTION_PVALUE", &ETSInfoVO::conflictDialogAction},
      {"VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG_LIST_PVALUE", &ETSInfoVO::conflictingProcesses},
      {"VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG_SOURCE_PVALUE", &ETSInfoVO::productId}}},
    {{"VORQ_APPS_PANEL_DOWNLOAD_CONFLICTINGPROCESS_DIALOG"},
     {{"VORQ_APPS_PANEL_DOWNLOAD_CONFLICTINGPROCESS_DIALOG_SOURCE_PVALUE", &ETSInfoVO::productId}}},
};

// Package types that aren't listed here are reported as "ZORB".
constexpr struct BuildType {
  DeploymentType packageType;
  const char* text;
} kBuildTypes[] = {
    {DeploymentType::MSI_PACKAGE, "MSI"},
    {DeploymentType::APPLE_PACKAGE, "PKG"},
    {DeploymentType::APPLICATION, "APP"},
    {DeploymentType::ZV_PACKAGE, "ZV"},
};

// A function that returns the current update of a session with several: the one that is being
// downloaded, or the one that is being installed.
using Cursor = const UpdateInfo* (SingleUpdateSession::*)() const;
constexpr Cursor kDownload = &SingleUpdateSession::GetCurrentSingleUpdateInfoForDownload;
constexpr Cursor kInstall = &SingleUpdateSession::GetCurrentSingleUpdateInfoForInstall;

// Failures and errors of updates aren't listed, since their name doesn't say whether the download
// or the installation went wrong. findUpdate() takes the cursor for them from kFailures.
constexpr struct {
  const char* event;
  Cursor cursor;
} kCursors[] = {
    {"VORQ_APPS_UPDATE_DL_START", kDownload},      {"VORQ_APPS_UPDATE_DL_CANCEL", kDownload},
    {"VORQ_APPS_UPDATE_DL_END", kDownload},        {"VORQ_APPS_UPDATE_INSTALL_START", kInstall},
    {"VORQ_APPS_UPDATE_INSTALL_CANCEL", kInstall}, {"VORQ_APPS_UPDATE_SUCCESS", kInstall},
};

// Connects an error's type with the scenario that is reported and with the update that was being
// worked on at that time.
constexpr struct Failure {
  const char* errorType;
  const char* scenario;
  Cursor cursor;
} kFailures[] = {
    {"DownloadError", "Download", kDownload},
    {"InstallationError", "Install", kInstall},
};

bool isOneOf(const std::string& event, Events events) {
  // Compares the characters, not the pointers, since `event` is a std::string.
  return std::ranges::find(events, event) != events.end();
}

// Null for an error of another kind.
const Failure* findFailure(const std::string& errorType) {
  const auto* failure = std::ranges::find(kFailures, errorType, &Failure::errorType);
  return failure == std::end(kFailures) ? nullptr : failure;
}

// --- What the record lacks ---

// Adds who has asked for the download that begins.
void addOriginatingSource(ETSInfoVO& info, const InstallRequest& request) {
  // A request without action lists counts as coming from the panel's own side, "DXV". An earlier
  // value with the same name is overwritten.
  info.extraAttributes["VORQ_REQUEST_ORIGINATING_SOURCE_PVALUE"] =
      request.actionLists.empty() ? "DXV" : "VELTO_COM";
}

void fillFromRow(ETSInfoVO& info, const ProductSessionData& row) {
  const AppsProductSessionPreferences* preferences = row.sessionPreferences.get();
  // Missing preferences and an empty location both count as the default folder.
  const bool isDefault = preferences == nullptr || preferences->installLocation.get().empty();
  info.acquisitionChannel = row.requestingClient;
  info.productId = row.baseProduct->sapCode;
  info.productVersion = row.baseProduct->version;
  info.productLanguage = row.installLanguage();
  info.installLocationOption = isDefault ? "Default" : "Modified";
}

void fillFromSession(ETSInfoVO& info, const SingleProductSession& session) {
  fillFromRow(info, *session.row());
  // Must follow fillFromRow(), which has set the version of the row's product. An uninstallation
  // reports the version that was there before or, if that wasn't noted, the installed one.
  if (session.zvWorkflow == ZV_UNINSTALL_WORKFLOW) {
    info.productVersion =
        session.versionBefore ? *session.versionBefore : session.row()->installedVersion();
  }
  if (info.eventName == "VORQ_DL_START") addOriginatingSource(info, session.request);
  info.sequenceId = session.sessionId();
  // A list that the sender has filled in takes precedence over the last one of the session.
  if (info.conflictingProcesses.empty()) {
    info.conflictingProcesses = session.lastConflictingProcesses;
  }
}

// Returns the update that the event is about, or null when it is about none.
const UpdateInfo* findUpdate(const ETSInfoVO& info) {
  // Needs an update session in the record. fillFromUpdateSession() is the only caller, and run()
  // calls that only when there is one.
  const auto updateAt = [&](Cursor cursor) { return (info.updateSession->*cursor)(); };
  for (const auto& [event, cursor] : kCursors) {
    if (info.eventName == event) return updateAt(cursor);
  }
  // For these two events the error's type picks the cursor: "DownloadError" gives the update that
  // is being downloaded, "InstallationError" the one that is being installed. Other types give
  // null.
  if (!isOneOf(info.eventName, {"VORQ_APPS_UPDATE_ERROR", "VORQ_APPS_UPDATE_FAIL"})) return nullptr;
  const Failure* failure = findFailure(info.errorType);
  return failure == nullptr ? nullptr : updateAt(failure->cursor);
}

void fillFromUpdateSession(ETSInfoVO& info, const SingleUpdateSession& session,
                           const GlobalSessionProxy& panel) {
  const ProductSessionData& row = *session.productSessionData;
  info.productVersion = row.baseProduct->version;
  info.productId = row.baseProduct->sapCode;
  // The language comes from the panel's preferences here, while fillFromRow() takes that of the
  // row.
  info.productLanguage = panel.productSessionPreferences.installLanguage.get();
  if (info.conflictingProcesses.empty()) info.conflictingProcesses = session.conflictingProcessList;
  info.isUpdateAfterInstall = session.isAfterInstall();
  // The session may have no current update, or the event may not be about a single one. Then the
  // record keeps the identifier and kind that it came with.
  if (const UpdateInfo* update = findUpdate(info)) {
    info.updateId = update->refID;
    info.updateKind = update->isFeatureUpdate ? "Feature" : "Regular";
  }
  if (info.eventName == "VORQ_APPS_UPDATE_DL_START") {
    addOriginatingSource(info, session.startRequest.installRequest);
  }
}

// Whether the event must not be sent, since the update's success was already reported. Cancels and
// errors are always sent.
bool filterDuplicateUpdateEvents(const ETSInfoVO& info, GlobalSessionProxy& panel) {
  if (info.eventName == "VORQ_APPS_UPDATE_SUCCESS") {
    // insert() says whether the identifier is new, so one call both checks and remembers it. The
    // first success of an update is sent, and a second one with the same identifier is dropped.
    return !panel.reportedUpdateSuccesses.insert(info.updateId).second;
  }
  // The start and the end of a download, and the start of an installation, are dropped once the
  // success is known. They don't add to the set themselves.
  return isOneOf(info.eventName, {"VORQ_APPS_UPDATE_DL_START", "VORQ_APPS_UPDATE_DL_END",
                                  "VORQ_APPS_UPDATE_INSTALL_START"}) &&
         panel.reportedUpdateSuccesses.contains(info.updateId);
}

// --- The event's attributes ---

void add(ETSEvent& event, const std::string& name, const std::string& value) {
  event.addEventAttribute(name.c_str(), value.c_str());
}

void add(ETSEvent& event, const std::string& name, int value) {
  add(event, name, StringUtils::IntToNativeString(value));
}

void addProduct(ETSEvent& event, const ETSInfoVO& info) {
  add(event, "Session_ID", info.sessionId);
  if (!isOneOf(info.eventName, kEventsWithoutChannel)) {
    add(event, "DL_Init", info.acquisitionChannel);
  }
  // The version and language mean nothing without a product, so they are left out together with
  // it.
  if (!info.productId.empty()) {
    add(event, "Product_ID", info.productId);
    add(event, "Product_Version", info.productVersion);
    add(event, "Product_Language", info.productLanguage);
    if (!info.sequenceId.empty()) add(event, "Sequence_ID", info.sequenceId);
  }
  // An event about an update has this group as well as the product's.
  if (!info.updateId.empty()) {
    add(event, "Update_ID", info.updateId);
    add(event, "Product_Language", info.productLanguage);
    add(event, "YELM_Update_Type", info.updateKind);
  }
}

void addUpdate(ETSEvent& event, const ETSInfoVO& info) {
  if (isOneOf(info.eventName, kUpdateEvents)) {
    add(event, "VORQ_IsUpdateAfterInstall", info.isUpdateAfterInstall ? "Yes" : "No");
  }
  // The list of installed products goes only with the start of an update's installation. The
  // function appends, so the text starts out empty.
  if (info.eventName == "VORQ_APPS_UPDATE_INSTALL_START") {
    std::string products;
    QZMGlobalCommonUtils::getCommaSeparatedInstalledProducts(products);
    add(event, "VORQ_Pref_Upg_LstProds", products);
  }
}

void addFromTable(ETSEvent& event, const ETSInfoVO& info) {
  for (const auto& [events, attributes] : kAttributes) {
    if (!isOneOf(info.eventName, events)) continue;
    for (const Attribute& attribute : attributes) {
      const std::string value = attribute.field ? info.*attribute.field : attribute.text;
      // An empty value is still sent when the attribute isn't optional, so that the receiver sees
      // the name with nothing in it.
      if (!value.empty() || !attribute.isOptional) add(event, attribute.name, value);
    }
  }
}

void addFailure(ETSEvent& event, const ETSInfoVO& info) {
  const Failure* failure = findFailure(info.errorType);
  // An error of another type is sent without a scenario.
  if (failure != nullptr) add(event, "VORQ_Failure_Scenario", failure->scenario);
}

void addMachine(ETSEvent& event) {
  const SystemUtilities& system = findProxy<GlobalDataProxy>()->systemInfo;
  add(event, "User_Device_RAM", system.systemRam);
  add(event, "User_Device_HDD", system.systemDrive);
}

// Adds how far the download had come, how fast it was, and what else was waiting. The rate is
// worked out in floating point and then cut off: 1000 bytes per second are 7.8125 kilobits, so 7
// is sent. The session must have progress data, since the pointer isn't checked.
void addDownloadCancel(ETSEvent& event, SingleProductSession& session) {
  const ProgressDataVo& progress = *session.getCurrProgData();
  add(event, "VORQ_installorupdate_progress", session.lastDownloadPercent);
  // In kilobits per second.
  add(event, "YELM_DownloadRate", static_cast<int>(progress.bytesPerSecond * 8.0 / 1024));
  add(event, "VORQ_DL_Complete_BefCancel", session.lastDownloadPercent);
  add(event, "VORQ_Install_Upgrade_BtnClickTime", progress.elapsedSeconds);
  // Without this proxy the two attributes on the queue are left out, and the event is still sent.
  if (const auto* sessions = findProxy<ProductsSessionProxy>()) {
    std::string names;
    // The call returns the number of waiting products and writes their names to `names`, so the
    // names can be added only after it.
    add(event, "VORQ_APPS_DL_Cancel_QueueLst_Count",
        sessions->getAllWaitingToDLProductsName(names));
    add(event, "VORQ_APPS_DL_Cancel_QueueLst", names);
  }
}

void addCancel(ETSEvent& event, const ETSInfoVO& info) {
  // Cancelled updates have no product session, and get nothing from here.
  if (info.productSession == nullptr) return;
  // A cancelled ZV workflow is in both lists, since it covers download and installation: it gets
  // the download's figures and also the percentage of the installation.
  if (isOneOf(info.eventName, {"VORQ_APPS_DL_CANCEL", "VORQ_APPS_ZV_CANCEL"})) {
    addDownloadCancel(event, *info.productSession);
  }
  if (isOneOf(info.eventName, {"VORQ_APPS_INSTALL_CANCEL", "VORQ_APPS_ZV_CANCEL"})) {
    add(event, "VORQ_installorupdate_progress", info.productSession->installPercent);
  }
}

void addOldVersionPreference(ETSEvent& event, const ETSInfoVO& info) {
  const bool isPanel = info.preferenceLocation == ETSInfoVO::PreferenceLocation::PANEL;
  add(event, "VORQ_Pref_Upg_Ret_Loc", isPanel ? "AppsPanel" : "Settings");
  add(event, "VORQ_Pref_Upg_Ret", info.retainOldVersions ? "Retain" : "Upgrade");
}

void populateBuildTypeAttribute(const ETSInfoVO& info, ETSEvent& event) {
  // The product session comes first, then the update session, and the record's own row last. An
  // event without any of them has no build type.
  const ProductSessionData* row = info.productSession  ? info.productSession->row()
                                  : info.updateSession ? info.updateSession->productSessionData
                                                       : info.productSessionData;
  if (row == nullptr || isOneOf(info.eventName, kEventsWithoutBuildType)) return;
  const auto* type = std::ranges::find(kBuildTypes, row->packageType(), &BuildType::packageType);
  add(event, "VORQ_TARROW_BUILD_PVALUE", type == std::end(kBuildTypes) ? "ZORB" : type->text);
}

void sendMessageToJEX(const std::string& name, const std::string& data) {
  PANEL_LOG(Trace, kComponent, "sendMessageToJEX => %s", name.c_str());
  MessageObject message;
  message.targetType = "Applet";
  message.targetID = "Analytics_CoreExt";
  message.targetVersion = "1.0";
  message.sourceID = "AppdAvuve_DE";
  message.sourceVersion = "1.0";
  message.sourceInstanceID = GetMessageManager()->appletInstanceID;
  message.message = name;
  message.xmlData = data;
  PANEL_LOG(Trace, kComponent, "messageObject => %s", message.ConvertToXMLString().c_str());
  // The reply is only logged. The callers don't learn whether the event has arrived.
  const std::string reply = GetMessageManager()->getExternalGateway()->sendMessage(message);
  PANEL_LOG(Trace, kComponent, "response => %s", reply.c_str());
}

void trackEvent(const ETSInfoVO& info) {
  ETSEvent event;
  event.eventCode = info.eventName;
  // An event without a subcode is sent with a fixed text in its place.
  event.eventSubCode = info.eventSubCode.empty() ? "NULL_SUB_CODE" : info.eventSubCode;
  for (const auto& [name, value] : info.extraAttributes) add(event, name, value);
  addProduct(event, info);
  addUpdate(event, info);
  addFromTable(event, info);
  if (info.eventName == "VORQ_APPS_UPDATE_FAIL") addFailure(event, info);
  if (isOneOf(info.eventName, kInstallEvents)) addMachine(event);
  addCancel(event, info);
  if (info.eventName == "VORQ_APPS_INSTALL_UPDATE_PREFUPGRET") addOldVersionPreference(event, info);
  // Comes last among the attributes, but doesn't depend on those before it: the row is taken from
  // the record.
  populateBuildTypeAttribute(info, event);

  std::string document;
  event.toXMLString(document);
  PANEL_LOG(Trace, kComponent, "Sending ETS request for %s ...", info.eventName.c_str());
  sendMessageToJEX("vorq.analytics.ets.sendEvent", document);
}

}  // namespace

SendAnalyticsCommand::SendAnalyticsCommand() {
  on(notifications::SendAnalyticsCommand::SEND_ANALYTICS_COMMAND, &SendAnalyticsCommand::run);
}

// Completes the sender's record in place, so the sender finds the added values in it afterwards.
// `event` must not be null.
void SendAnalyticsCommand::run(ETSInfoVO* event) {
  ETSInfoVO& info = *event;
  GlobalSessionProxy& panel = *findProxy<GlobalSessionProxy>();
  info.sessionId = panel.globalSessionData.getGlobalNativeSession().sessionKey;
  // The order counts if several sources are set, since each step overwrites the product's fields
  // from the one before. The update session has the last word.
  if (info.productSession) fillFromSession(info, *info.productSession);
  if (info.productSessionData) fillFromRow(info, *info.productSessionData);
  if (info.updateSession) {
    fillFromUpdateSession(info, *info.updateSession, panel);
    // Has to follow the step above, which looks up the update's identifier. An event that is
    // dropped here isn't sent at all.
    if (filterDuplicateUpdateEvents(info, panel)) return;
  }
  trackEvent(info);
}

}  // namespace velto::ProductsPanel
