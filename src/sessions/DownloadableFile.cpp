/*
 * Writes the XML requests with which the interface layer downloads a file, either as a whole or in
 * steps: prepare, start, and if needed resume or cancel. Only the whole-file and prepare requests
 * carry the HTTP headers, so add these before writing either. The answer to the preparation may
 * rename the local file, so process it before using the local path. A file of a product session
 * can supply the session's key itself; for a file of a global session the caller must pass one.
 */
#include "sessions/DownloadableFile.h"

#include "clients/JobDocument.h"
#include "clients/ProductsAppIL.h"
#include "core/base/ManagerServices.h"
#include "core/base/Notify.h"
#include "core/host/ProcessMessageManager.h"
#include "global/GlobalDataProxy.h"
#include "global/GlobalSessionProxy.h"
#include "global/ProductsAppConfiguration.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

namespace {

// Returns the name by which the catalogue's server knows the panel.
std::string applicationId(const SystemUtilities& system) {
  // A name given on the command line wins over the built-in ones. In install mode, only 64-bit
  // Windows gets the name with the suffix.
  const std::string givenId = managerServices().getCommandLineValForKey("ffcAppId");
  if (!givenId.empty()) return givenId;
  if (!isProductInstallMode()) return "vorq-apps-panel-desktop";
  return system.IsWindows() && system.IsSystem64Bit() ? "LumoraInstaller_win64" : "LumoraInstaller";
}

}  // namespace

DownloadableFile::DownloadableFile(const std::string& localFolderPath,
                                   const std::string& serverFilePath,
                                   const std::string& localFileName)
    : localFileName(localFileName),
      localFolderPath(localFolderPath),
      serverFilePath(serverFilePath) {
  // The parameter hides the member of the same name, so `this->` is needed to fill the member.
  if (localFileName.empty()) StringUtils::GUIDString(this->localFileName);
}

void DownloadableFile::AddHeader(const std::string& name, const char* value) {
  if (value != nullptr) {
    // Replaces an earlier value. The map compares names with their case, so two spellings of a
    // name would be two headers.
    headers[name] = value;
  } else {
    headers.erase(name);
  }
}

const char* DownloadableFile::GetHeader(const std::string& name) const {
  const auto header = headers.find(name);
  return header == headers.end() ? nullptr : header->second.c_str();
}

// The headers are set even when this returns false, so the caller must look at the result before
// sending a request. A missing client id or token leaves an earlier value of its header in place.
bool DownloadableFile::AddFFCHeaders() {
  auto* globalData = findProxy<GlobalDataProxy>();
  headers["x-velto-app-id"] = applicationId(globalData->systemInfo);
  headers["x-velto-app-version"] = "3.7.0.270";
  const std::string clientId = fetchClientId();
  if (!clientId.empty()) headers["x-api-key"] = clientId;
  const std::string token = globalData->currentUser.fetchAccessToken();
  if (!token.empty()) headers["Authorization"] = "Bearer " + token;
  return !token.empty() || managerServices().getCommandLineValForKey("anonymousMode") == "true";
}

// Looks up the session's key at each call, so a file may be made before the native session is
// opened. Without a key from either side the result is empty.
std::string DownloadableFile::keyFor(const std::string& sessionKey) const {
  return sessionKey.empty() && sessionData != nullptr ? sessionData->getSessionId() : sessionKey;
}

std::string DownloadableFile::downloadRequest(const std::string& sessionKey, const char* operation,
                                              const YELMUtils::XmlFields& arguments) const {
  JobDocument job;
  // The interface layer already knows the user's name and password for the network proxy.
  job.add("SessionKey", keyFor(sessionKey)).add("proxyUserName", "").add("proxyPassword", "");
  job.add("operation", operation);
  for (const auto& [name, value] : arguments) job.add(name, value);
  if (!headers.empty()) {
    job.addGroup("headerData", {headers.begin(), headers.end()});
  }
  return job.text();
}

std::string DownloadableFile::getCompleteDownloadXmlData(const std::string& sessionKey,
                                                         const DownloadOptions& options) const {
  // The operation's name must fit the way the request is sent; downloadWholeFile() takes both from
  // the same option.
  return downloadRequest(sessionKey,
                         options.synchronous ? "downloadCompleteFileSync" : "downloadCompleteFile",
                         {{"noRetryRequired", options.noRetryRequired ? "true" : "false"},
                          {"serverFilePath", serverFilePath},
                          {"localFilePath", localFolderPath},
                          {"localFileName", localFileName},
                          {"skipHeadCall", options.skipHeadCall ? "true" : "false"},
                          {"validationFilePath", validationFilePath}});
}

std::string DownloadableFile::getPrepareDownloadXmlData(const std::string& sessionKey) const {
  YELMUtils::XmlFields arguments = {{"serverFilePath", serverFilePath},
                                    {"localFilePath", localFolderPath},
                                    {"localFileName", localFileName}};
  // Without validators the field is left out altogether, while the whole-file request sends it
  // even when empty.
  if (ProductsAppConfiguration::shouldUseValidators) {
    arguments.emplace_back("validationFilePath", validationFilePath);
  }
  return downloadRequest(sessionKey, "prepareNewDownload", arguments);
}

std::string DownloadableFile::getStartDownloadXmlData(const std::string& sessionKey) const {
  // Names no file, only the session, so the download must have been prepared under the same key.
  return JobDocument(keyFor(sessionKey), "startDownload").text();
}

std::string DownloadableFile::getResumeDownloadXmlData(const std::string& sessionKey) const {
  return JobDocument(keyFor(sessionKey), "resumeCurrentDownload").text();
}

std::string DownloadableFile::getCancelDownloadXmlData(const std::string& sessionKey) const {
  return JobDocument(keyFor(sessionKey), "cancelCurrentDownload").text();
}

bool DownloadableFile::processPrepareDownloadResult(const std::string& resultXml) {
  JobReply result(resultXml);
  // The size is the sign of success, but only its presence counts: "0" passes too. On failure the
  // local name stays unchanged.
  if (result.value("/output/fileSize").empty()) return false;
  const std::string name = result.value("/output/localFileName");
  if (!name.empty()) localFileName = name;
  return true;
}

void downloadWholeFile(const DownloadableFile& file, const DownloadOptions& options) {
  // Passes the global session's key even for a file of a product session, whose own key would be
  // used only if this one were empty.
  const std::string job = file.getCompleteDownloadXmlData(
      findProxy<GlobalSessionProxy>()->globalSessionData.getSessionInfoForFFC().sessionKey,
      options);
  if (options.synchronous) {
    interfaceLayer().performSessionJobSync(job);
  } else {
    interfaceLayer().performSessionJobAsync(job);
  }
}

std::string QZMGlobalCommonUtils::getDownloadFileNameFromURL(const std::string& url) {
  // An address that ends with "/" also gives an empty name.
  const std::size_t slash = url.rfind('/');
  return slash == std::string::npos ? "" : url.substr(slash + 1);
}

std::string fetchClientId() {
  const std::string reply = GetMessageManager()->sendSyncMessageToContainer("getQWSClientID", "");
  // This reply is an error text, not an id. Passed on, it would end up in the "x-api-key" header
  // of AddFFCHeaders(), which leaves out only an empty id.
  return reply == "MethodNotFoundError" ? "" : reply;
}

}  // namespace velto::ProductsPanel
