#include "sessions/ConflictRequest.h"

#include <set>

#include "catalog/InstalledProducts.h"
#include "catalog/ProductSessionData.h"
#include "clients/Analytics.h"
#include "core/base/ManagerServices.h"
#include "sessions/SingleProductSession.h"
#include "ui/BaseErrorVo.h"
#include "ui/PopupBuilder.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

namespace {

using Conflict = ConflictingProcessVO::_conflictingProcessData;

// What is done with a product, as usage events and the dialog's title say it.
struct Operation {
  const char* name = "";
  const char* titleKey = nullptr;
};

Operation operationOf(ZVProductWorkflow workflow) {
  switch (workflow) {
    case ZV_INSTALL_WORKFLOW:
      return {"Install", "$$$/VORQ/AppsPanel/ConflictInstalling"};
    case ZV_UPDATE_WORKFLOW:
      return {"Update", "$$$/VORQ/AppsPanel/ConflictUpdating"};
    case ZV_UNINSTALL_WORKFLOW:
      return {"Uninstall", "$$$/VORQ/AppsPanel/ConflictUninstalling"};
  }
  return {};
}

struct Flag {
  const char* name;
  bool Conflict::*value;
};
constexpr Flag kFlags[] = {
    {"headless", &Conflict::headless},
    {"forceKillAllowed", &Conflict::forceKillAllowed},
    {"veltoOwned", &Conflict::veltoOwned},
};

struct Text {
  const char* name;
  std::string Conflict::*value;
  bool isOptional;
};
constexpr Text kTexts[] = {
    {"RegularExpression", &Conflict::regularExpression, false},
    {"ProcessDisplayName", &Conflict::processDisplayName, false},
    {"ParentRegularExpression", &Conflict::parentRegularExpression, true},
    {"ParentDisplayName", &Conflict::parentDisplayName, true},
    {"RelativePath", &Conflict::relativePath, true},
};

std::string conflictDocument(const std::vector<Conflict>& processes) {
  YELMUtils::XmlBuilder document("<ConflictingProcesses/>");
  for (const Conflict& process : processes) {
    const YELMUtils::XmlElement element = document.addGroup("ConflictingProcess");
    for (const Flag& flag : kFlags) {
      element.setAttribute(flag.name, process.*flag.value ? "true" : "false");
    }
    for (const Text& text : kTexts) {
      const std::string& value = process.*text.value;
      if (!value.empty() || !text.isOptional) element.add(text.name, value);
    }
  }
  return document.text();
}

// Drops what is known about the processes of other products. The maker's service may have answered
// before, for another step. If its answer doesn't cover each product in `appsToCheck`, drops that,
// too, so that the service is asked again.
void keepWhatIsKnown(ConflictingProcessVO& request) {
  auto& known = request.conflictsByApp;
  std::set<ProductKey> wanted;
  for (const auto& app : request.appsToCheck) wanted.insert(app.key());
  std::erase_if(known, [&](const auto& entry) { return !wanted.contains(entry.first.key()); });
  for (const auto& [app, conflicts] : known) wanted.erase(app.key());
  if (!wanted.empty()) known.clear();
}

void setAnswers(ConflictingProcessVO& request, const ConflictAnswers& answers,
                const char* operation) {
  request.successNotification = answers.success;
  request.cancelNotification = answers.cancel;
  request.linkClickNotification = answers.linkClick;
  request.owner = answers.owner;
  request.dialogAnalyticsEvent = std::make_shared<ETSInfoVO>();
  request.dialogAnalyticsEvent->eventSubCode = operation;
  request.dialogAnalyticsEvent->errorType = "InstallationError";
}

}  // namespace

void fillConflictRequest(ConflictingProcessVO& request, const ProductSessionData* row,
                         ZVProductWorkflow workflow, const ConflictAnswers& answers) {
  keepWhatIsKnown(request);
  setAnswers(request, answers, operationOf(workflow).name);
  request.dialogMessage = conflictDialogTitle(row, workflow);
  request.listOnlyBody = false;
}

void fillConflictRequestForAll(ConflictingProcessVO& request, const ConflictAnswers& answers) {
  setAnswers(request, answers, "UpdateAll");
  request.dialogMessage.clear();
  request.listOnlyBody = true;
}

std::string conflictDialogTitle(const ProductSessionData* row, ZVProductWorkflow workflow) {
  const char* key = operationOf(workflow).titleKey;
  if (key == nullptr) return "";
  const BaseProduct& product = workflow == ZV_UNINSTALL_WORKFLOW
                                   ? QZMGlobalCommonUtils::productOnMachine(row)
                                   : *row->baseProduct;
  std::string title = managerServices().getLocalizedString(key);
  StringUtils::ReplaceFirst(title, "{0}", product.displayName);
  return title;
}

void sendConflictCheckEvent(const ConflictingProcessVO& check, const std::string& action) {
  // Keeps the event until it is sent, even if the session with the check ends meanwhile.
  const std::shared_ptr<ETSInfoVO> event = check.dialogAnalyticsEvent;
  if (event == nullptr || event->eventName.empty()) return;
  event->extraAttributes["VORQ_APPS_PANEL_DOWNLOAD_CONFLICTINGPROCESS_DIALOG_ACTION_PVALUE"] =
      action;
  sendAnalyticsEvent(*event);
}

std::unique_ptr<PopupVo> makeInstallerConflictDialog(SingleProductSession* session,
                                                     const BaseErrorVo& error,
                                                     const std::vector<std::string>& processNames) {
  session->conflictingProcessList = StringUtils::CombineStrings(processNames, ",");
  auto dialog =
      makeConflictDialog(conflictDialogTitle(session->row(), session->zvWorkflow), processNames);
  dialog->errorVo = std::make_unique<BaseErrorVo>(error);
  return dialog;
}

void sendInstallerConflictEvent(SingleProductSession* session, const std::string& answer) {
  ETSInfoVO event;
  event.eventName = "VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG";
  event.eventSubCode = operationOf(session->zvWorkflow).name;
  event.conflictDialogAction = answer;
  event.productSession = session;
  event.extraAttributes["VORQ_APPS_PANEL_CONFLICTINGPROCESS_DIALOG_PROCESSNAME_PVALUE"] =
      session->conflictingProcessList;
  sendAnalyticsEvent(event);
}

std::string writeConflictFile(const std::string& folder, const std::vector<Conflict>& processes) {
  std::string name = "conflictingProc";
  StringUtils::GUIDString(name);
  std::string path = folder;
  if (!YELMUtils::FileUtils::AppendPath(path, name)) return "";
  // The path is returned even if the file couldn't be written: then the installer knows of no
  // process.
  static_cast<void>(
      YELMUtils::FileUtils::CreateFileWithContentAtPath(path, conflictDocument(processes)));
  return path;
}

}  // namespace velto::ProductsPanel
