#pragma once

#include <map>
#include <string>

#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

class ProductSessionData;

// What a product session shares with its files.
class DLMSessionData {
 public:
  // The key of the native session, empty while there is none.
  std::string getSessionId() const { return sessionId; }
  void setSessionId(const std::string& id) { sessionId = id; }
  // The native session's working folder.
  std::string getTempLocation() const { return tempLocation; }
  void setTempLocation(const std::string& path) { tempLocation = path; }
  ProductSessionData* getProductSessionDataForSession() const { return productSessionData; }
  void setProductSessionDataForSession(ProductSessionData* row) { productSessionData = row; }

 private:
  std::string sessionId;
  std::string tempLocation;
  ProductSessionData* productSessionData = nullptr;
};

// How a file is downloaded whole. A synchronous download is over when its job returns.
struct DownloadOptions {
  bool synchronous = false;
  bool noRetryRequired = false;
  bool skipHeadCall = true;
};

// One file that the interface layer downloads: where it comes from, where it goes, and the requests
// that say so. It belongs to a product session, or to a global native session.
class DownloadableFile {
 public:
  // A file of a global session. An empty name becomes a new GUID.
  DownloadableFile(const std::string& localFolderPath, const std::string& serverFilePath,
                   const std::string& localFileName);
  // The session's data isn't owned.
  explicit DownloadableFile(DLMSessionData* sessionData) : sessionData(sessionData) {}
  DownloadableFile(const DownloadableFile&) = delete;
  DownloadableFile& operator=(const DownloadableFile&) = delete;

  const std::string& getLocalFileName() const { return localFileName; }
  const std::string& getLocalFolderPath() const { return localFolderPath; }
  const std::string& getServerFilePath() const { return serverFilePath; }
  // The local file that the download is checked against, empty for none.
  const std::string& getValidationFilePath() const { return validationFilePath; }
  // The local file that describes the product's payloads.
  const std::string& getProxyFilePath() const { return proxyFilePath; }
  void setLocalFileName(const std::string& name) { localFileName = name; }
  void setLocalFolderPath(const std::string& path) { localFolderPath = path; }
  void setServerFilePath(const std::string& address) { serverFilePath = address; }
  void setValidationFilePath(const std::string& path) { validationFilePath = path; }
  void setProxyFilePath(const std::string& path) { proxyFilePath = path; }
  // Folder, "/" and name.
  std::string localPath() const { return localFolderPath + "/" + localFileName; }
  // Null for a file of a global session.
  DLMSessionData* getCurrSessionDataForFile() const { return sessionData; }

  // A null value removes the header.
  void AddHeader(const std::string& name, const char* value);
  // Null when it isn't set.
  const char* GetHeader(const std::string& name) const;
  // Those of the catalogue service. False when the user's access token can't be had; the others are
  // set all the same.
  [[nodiscard]] bool AddFFCHeaders();

  // The requests. An empty key stands for the file's own session; a file of a global session needs
  // one. Those with headers hold the access token: never log them.
  std::string getCompleteDownloadXmlData(const std::string& sessionKey,
                                         const DownloadOptions& options) const;
  std::string getPrepareDownloadXmlData(const std::string& sessionKey = "") const;
  std::string getStartDownloadXmlData(const std::string& sessionKey = "") const;
  std::string getResumeDownloadXmlData(const std::string& sessionKey = "") const;
  std::string getCancelDownloadXmlData(const std::string& sessionKey = "") const;
  // Takes the name that the interface layer chose. False when it could not prepare the download.
  bool processPrepareDownloadResult(const std::string& resultXml);

 private:
  std::string keyFor(const std::string& sessionKey) const;
  // With the arguments after the operation, and the headers last.
  std::string downloadRequest(const std::string& sessionKey, const char* operation,
                              const YELMUtils::XmlFields& arguments) const;

  std::string localFileName;
  std::string localFolderPath;
  std::string serverFilePath;
  std::string validationFilePath;
  std::string proxyFilePath;
  DLMSessionData* sessionData = nullptr;
  std::map<std::string, std::string> headers;
};

// Has the file downloaded whole, under the key of the catalogue's global session. Whether that
// succeeded, the file on the disk tells.
void downloadWholeFile(const DownloadableFile& file, const DownloadOptions& options);

namespace QZMGlobalCommonUtils {

// With the query. Empty when the address has no "/".
std::string getDownloadFileNameFromURL(const std::string& url);

}  // namespace QZMGlobalCommonUtils

// The panel's client id at the identity service, as the container knows it; else empty.
std::string fetchClientId();

}  // namespace velto::ProductsPanel
