#include <memory>
#include <string>
#include <utility>

#include "catalog/ConflictingProcessVO.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "operations/ConflictingProcessRelatedCommand.h"
#include "sessions/DownloadableFile.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"
#include "yelmutils/XmlNode.h"

// The request to the maker's service that knows which processes are in the way, and its answer.
namespace velto::ProductsPanel {

using YELMUtils::XmlNode;

namespace {

constexpr char kComponent[] = "ConflictingProcessRelatedCommand";

using App = ConflictingProcessVO::_singleAppData;
using Conflict = ConflictingProcessVO::_conflictingProcessData;

// The elements that describe an application, both in the request and in the answer.
constexpr std::pair<const char*, std::string App::*> kAppFields[] = {
    {"SAPCode", &App::sapCode},     {"Version", &App::version},
    {"Platform", &App::platform},   {"LanguageSet", &App::languageSet},
    {"BuildType", &App::buildType},
};

std::string prepareConflictingProcessURL(const ConflictingProcessVO& check) {
  YELMUtils::XmlBuilder request("<ConflictingProcessRequest/>");
  for (const App& app : check.appsToCheck) {
    const YELMUtils::XmlElement build = request.addGroup("BuildId");
    for (const auto& [name, value] : kAppFields) build.add(name, app.*value);
  }
  std::string query = request.text();
  StringUtils::GetURLEncodedString(query);
  return ProductsAppConfiguration::CONFLICTING_PROCESS_SERVICE_URL +
         ProductsAppConfiguration::conflictingAppsParam + query;
}

Conflict readConflict(XmlNode process) {
  Conflict conflict;
  conflict.headless = process.attribute("headless") == "true";
  conflict.forceKillAllowed = process.attribute("forceKillAllowed") == "true";
  conflict.veltoOwned = process.attribute("veltoOwned") == "true";
  conflict.regularExpression = process.child("RegularExpression").text();
  conflict.processDisplayName = process.child("ProcessDisplayName").text();
  conflict.parentRegularExpression = process.child("ParentRegularExpression").text();
  conflict.parentDisplayName = process.child("ParentDisplayName").text();
  conflict.relativePath = process.child("RelativePath").text();
  // A beginning in brackets names a folder of another platform.
  const std::size_t end = conflict.relativePath.find(']');
  if (conflict.relativePath.starts_with('[') && end != std::string::npos) {
    conflict.relativePath.erase(0, end + 1);
  }
  return conflict;
}

// Reads the service's answer. Returns false when it isn't a valid document. An answer without
// applications is valid, too.
bool parseConflictingProcessXML(const std::string& path, ConflictingProcessVO& check) {
  if (!YELMUtils::FileUtils::PathExists(path)) {
    PANEL_LOG(Error, kComponent, "Error in downloading Conflicting Process XML!");
    return false;
  }
  YELMUtils::XMLParser response;
  if (!response.initWithXMLPath(path)) {
    PANEL_LOG(Warning, kComponent, "Invalid XML from Conflicting Process service!");
    return false;
  }
  for (const XmlNode build : XmlNode(response, "ConflictingProcessResponse").children("Build")) {
    App app;
    for (const auto& [name, value] : kAppFields) {
      app.*value = build.child("BuildId").child(name).text();
    }
    std::vector<Conflict> conflicts;
    for (const XmlNode process : build.children("ConflictingProcess")) {
      conflicts.push_back(readConflict(process));
    }
    if (conflicts.empty()) PANEL_LOG(Info, kComponent, "No Conflicting Processes Found");
    check.conflictsByApp.emplace_back(std::move(app), std::move(conflicts));
  }
  return true;
}

}  // namespace

bool ConflictingProcessRelatedCommand::fetchConflicts(ConflictingProcessVO& check) {
  GlobalSessionData& global = findProxy<GlobalSessionProxy>()->globalSessionData;
  auto file = std::make_unique<DownloadableFile>(global.getSessionInfoForFFC().tempPath,
                                                 prepareConflictingProcessURL(check), "");
  if (!file->AddFFCHeaders()) {
    PANEL_LOG(Error, kComponent, "Unable to add authorization for Conflicting Process Call");
    return false;
  }
  file->AddHeader("Accept", "application/xml");
  const std::string path = file->localPath();
  downloadWholeFile(*file, {.synchronous = true});
  global.setFFCDownloadableFile(std::move(file));

  const bool isRead = parseConflictingProcessXML(path, check);
  YELMUtils::FileUtils::DeleteFileAtPath(path);
  if (!isRead) {
    PANEL_LOG(Warning, kComponent,
              "Failed to Parse XML, Returning as no conflicting process found");
  }
  return isRead;
}

}  // namespace velto::ProductsPanel
