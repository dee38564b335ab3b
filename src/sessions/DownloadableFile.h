#pragma once

#include <map>
#include <string>

#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

class ProductSessionData;

// What a product session and the files that it downloads share: the native session and the row.
// Every product session has this data, also one that "Setup" works for.
class DLMSessionData {
 public:
  // Returns the native session's key. Empty until that is opened, and unchanged when it closes.
  std::string getSessionId() const { return sessionId; }
  void setSessionId(const std::string& id) { sessionId = id; }

  // Returns the path of the native session's folder, which holds all files of the session.
  std::string getTempLocation() const { return tempLocation; }
  void setTempLocation(const std::string& path) { tempLocation = path; }

  // Returns the row that the session works on. Only the session's constructor sets it: a session
  // never changes to another row.
  ProductSessionData* getProductSessionDataForSession() const { return productSessionData; }
  void setProductSessionDataForSession(ProductSessionData* row) { productSessionData = row; }

 private:
  std::string sessionId;
  std::string tempLocation;
  ProductSessionData* productSessionData = nullptr;
};

// Options for the download of a whole file.
struct DownloadOptions {
  // Whether the request returns only when the download has ended.
  bool synchronous = false;
  // Tells the interface layer that it needn't try again after a failure.
  bool noRetryRequired = false;
  // Tells the interface layer to leave out the HTTP request "HEAD" before the download.
  bool skipHeadCall = true;
};

// One file that the interface layer downloads. It knows where the file comes from and where it
// goes, and writes the requests for the download. It belongs to a product session or to a global
// session.
class DownloadableFile {
 public:
  // Makes a file of a global session. It will be downloaded from the address `serverFilePath` into
  // the folder `localFolderPath`. If `localFileName` is empty, the file gets a new GUID as its
  // name.
  DownloadableFile(const std::string& localFolderPath, const std::string& serverFilePath,
                   const std::string& localFileName);
  // Makes a file of a product session. The session's data isn't owned.
  explicit DownloadableFile(DLMSessionData* sessionData) : sessionData(sessionData) {}
  DownloadableFile(const DownloadableFile&) = delete;
  DownloadableFile& operator=(const DownloadableFile&) = delete;

  const std::string& getLocalFileName() const { return localFileName; }
  // Returns the path of the folder that the file is downloaded into. The panel doesn't call this.
  const std::string& getLocalFolderPath() const { return localFolderPath; }
  // Returns the address that the file is downloaded from.
  const std::string& getServerFilePath() const { return serverFilePath; }

  // Returns the path of the local file with which the interface layer checks the download. Empty
  // when it isn't checked. The panel doesn't call this.
  const std::string& getValidationFilePath() const { return validationFilePath; }

  // Returns the path of the local file that describes the product's package. Empty without one.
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

  // Sets an HTTP header for the requests to the server. A null `value` removes the header.
  void AddHeader(const std::string& name, const char* value);
  // Returns the value of an HTTP header for the requests to the server. The text is valid until the
  // header changes. Null when it isn't set. The panel doesn't call this.
  const char* GetHeader(const std::string& name) const;
  // Adds the HTTP headers that the catalogue's server needs. One of them has the user's access
  // token, which the container may take 25 seconds to tell. Returns false when the token is
  // missing, and true otherwise. In the client's anonymous mode, without a user, returns true even
  // without a token.
  [[nodiscard]] bool AddFFCHeaders();

  // Requests to the interface layer. A file of a global session needs a key for them.

  // Returns the XML text that asks the interface layer to download the whole file at once.
  // `sessionKey` is the key of a native session; an empty one stands for that of the file's product
  // session. The text contains the HTTP headers, which may have the access token, so never log it.
  std::string getCompleteDownloadXmlData(const std::string& sessionKey,
                                         const DownloadOptions& options) const;
  // Returns the XML text that asks the interface layer to prepare the download. `sessionKey` is the
  // key of a native session; an empty one stands for that of the file's product session. The text
  // contains the HTTP headers, which may have the access token, so never log it.
  std::string getPrepareDownloadXmlData(const std::string& sessionKey = "") const;
  // Returns the XML text that asks the interface layer to start a download that was prepared. It
  // doesn't repeat the HTTP headers of getPrepareDownloadXmlData(). `sessionKey` is the key of a
  // native session; an empty one stands for that of the file's product session.
  std::string getStartDownloadXmlData(const std::string& sessionKey = "") const;
  // Returns the XML text that asks the interface layer to go on with a download that has stopped.
  // It doesn't repeat the HTTP headers of getPrepareDownloadXmlData(). `sessionKey` is the key of a
  // native session; an empty one stands for that of the file's product session.
  std::string getResumeDownloadXmlData(const std::string& sessionKey = "") const;
  // Returns the XML text that asks the interface layer to cancel the download. `sessionKey` is the
  // key of a native session; an empty one stands for that of the file's product session. The panel
  // doesn't call this.
  std::string getCancelDownloadXmlData(const std::string& sessionKey = "") const;
  // Reads the interface layer's answer to the request of getPrepareDownloadXmlData(), and takes the
  // local file's name from it. Returns true when the download is prepared and can be started.
  bool processPrepareDownloadResult(const std::string& resultXml);

 private:
  // Returns the native session's key for a request to the interface layer: `sessionKey`, or the key
  // of the file's product session if `sessionKey` is empty.
  std::string keyFor(const std::string& sessionKey) const;
  // Returns the XML text that asks the interface layer to prepare a download, or to download a
  // whole file. It contains the native session's key, the operation with its arguments, and the
  // HTTP headers.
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

// Has the interface layer download the whole file, in the global session for the catalogue. With
// `options.synchronous`, returns when the download has ended: look then whether the local file
// exists, since nothing else tells whether that has succeeded. Without it, returns at once, and the
// interface layer reports the end or a failure later.
void downloadWholeFile(const DownloadableFile& file, const DownloadOptions& options);

namespace QZMGlobalCommonUtils {

// Returns what follows the last "/" of the address, such as "a.zip?x=1" for
// "https://host/a.zip?x=1". Empty without a "/".
std::string getDownloadFileNameFromURL(const std::string& url);

}  // namespace QZMGlobalCommonUtils

// Asks the container for the id by which the identity service knows the panel. Empty when the
// container has none.
std::string fetchClientId();

}  // namespace velto::ProductsPanel
