#pragma once

#include <map>
#include <string>

#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

class ProductSessionData;

// The data of a product session that its files use, too.
class DLMSessionData {
 public:
  // Returns the key of the native session. Empty while there is none.
  std::string getSessionId() const { return sessionId; }
  void setSessionId(const std::string& id) { sessionId = id; }
  // Returns the folder of the native session, for all files that it needs.
  std::string getTempLocation() const { return tempLocation; }
  void setTempLocation(const std::string& path) { tempLocation = path; }
  ProductSessionData* getProductSessionDataForSession() const { return productSessionData; }
  void setProductSessionDataForSession(ProductSessionData* row) { productSessionData = row; }

 private:
  std::string sessionId;
  std::string tempLocation;
  ProductSessionData* productSessionData = nullptr;
};

// How a whole file is downloaded. A synchronous download has ended when the request for it returns.
struct DownloadOptions {
  bool synchronous = false;
  bool noRetryRequired = false;
  bool skipHeadCall = true;
};

// One file that the interface layer downloads. It knows where the file comes from and where it
// goes, and writes the requests for the download. It belongs to a product session or to a global
// session. Some functions have no caller in the panel.
class DownloadableFile {
 public:
  // Makes a file of a global session. If the name is empty, the local file gets a new GUID as its
  // name.
  DownloadableFile(const std::string& localFolderPath, const std::string& serverFilePath,
                   const std::string& localFileName);
  // Makes a file of a product session. The session's data isn't owned.
  explicit DownloadableFile(DLMSessionData* sessionData) : sessionData(sessionData) {}
  DownloadableFile(const DownloadableFile&) = delete;
  DownloadableFile& operator=(const DownloadableFile&) = delete;

  const std::string& getLocalFileName() const { return localFileName; }
  const std::string& getLocalFolderPath() const { return localFolderPath; }
  const std::string& getServerFilePath() const { return serverFilePath; }
  // Returns the local file that the download is checked against. Empty when it isn't checked.
  const std::string& getValidationFilePath() const { return validationFilePath; }
  // Returns the local file that describes the product's package. Empty when there is none.
  const std::string& getProxyFilePath() const { return proxyFilePath; }
  void setLocalFileName(const std::string& name) { localFileName = name; }
  void setLocalFolderPath(const std::string& path) { localFolderPath = path; }
  void setServerFilePath(const std::string& address) { serverFilePath = address; }
  void setValidationFilePath(const std::string& path) { validationFilePath = path; }
  void setProxyFilePath(const std::string& path) { proxyFilePath = path; }
  // Returns the path of the local file: its folder and its name.
  std::string localPath() const { return localFolderPath + "/" + localFileName; }
  // Returns the data of the file's product session. Null for a file of a global session.
  DLMSessionData* getCurrSessionDataForFile() const { return sessionData; }

  // Sets a header for the requests to the server. A null value removes the header.
  void AddHeader(const std::string& name, const char* value);
  // Returns the header's value. Null when it isn't set.
  const char* GetHeader(const std::string& name) const;
  // Adds the headers that the catalogue's server needs. False when there is no access token for the
  // user; the other headers are added all the same.
  [[nodiscard]] bool AddFFCHeaders();

  // Requests to the interface layer. With an empty key they are for the file's own product session.
  // A file of a global session needs a key.

  // Returns the request to download the whole file at once. It contains the access token, so never
  // log it.
  std::string getCompleteDownloadXmlData(const std::string& sessionKey,
                                         const DownloadOptions& options) const;
  // Returns the request to prepare the download. It contains the access token, so never log it.
  std::string getPrepareDownloadXmlData(const std::string& sessionKey = "") const;
  std::string getStartDownloadXmlData(const std::string& sessionKey = "") const;
  std::string getResumeDownloadXmlData(const std::string& sessionKey = "") const;
  std::string getCancelDownloadXmlData(const std::string& sessionKey = "") const;
  // Reads the result of preparing the download, and takes the local file's name from it. False when
  // the interface layer could not prepare the download.
  bool processPrepareDownloadResult(const std::string& resultXml);

 private:
  std::string keyFor(const std::string& sessionKey) const;
  // Writes a request to download something: first the operation, then its arguments, and the
  // headers last.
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

// Has the interface layer download the whole file in the global session for the catalogue. To learn
// whether it has succeeded, look whether the local file exists.
void downloadWholeFile(const DownloadableFile& file, const DownloadOptions& options);

namespace QZMGlobalCommonUtils {

// Returns what follows the last "/" of the address, with the query. Empty without a "/".
std::string getDownloadFileNameFromURL(const std::string& url);

}  // namespace QZMGlobalCommonUtils

// Asks the container for the panel's client id at the identity service. Empty when it has none.
std::string fetchClientId();

}  // namespace velto::ProductsPanel
