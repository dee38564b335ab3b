#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "clients/LayerBase.h"

namespace velto::ProductsPanel {

// A native session: the interface layer's key and folder for a piece of work. Whoever has opened it
// has to close it.
struct SessionInfo {
  enum SessionType { INSTALL = 0, UPDATE = 1 };

  std::string sessionKey = {};  // the session's key; empty while none is open
  std::string tempPath = {};    // the session's folder
  SessionType sessionType = INSTALL;
};

// Talks to the interface layer, which downloads, extracts and installs, and knows what is on the
// machine. `CommunicationManager` owns the only object. Requests and replies are written and read
// with JobDocument.h. A `productCode` is an installer code here, a GUID in braces.
class ProductsAppIL : public LayerBase {
 public:
  using LayerBase::LayerBase;

  // Whether the reply, an XML text, reports a failure. False when the reply is empty or doesn't say
  // how the work has ended.
  static bool checkForErrorInNativeOutputResult(const std::string& reply);

  // --- The interface layer, its sessions and their work (ProductsAppIL.cpp) ---

  // Starts the interface layer with what it needs of the launch arguments. Call loadLayer() before.
  // Returns false when the start fails.
  [[nodiscard]] bool startApplet();
  // Opens a native session, and stores its key and its folder in `session`. The caller has to close
  // it. With `launchHelper`, the interface layer also starts its helper with administrator rights.
  // When the session can't be opened, returns false and changes nothing.
  [[nodiscard]] bool createNativeSession(SessionInfo& session, bool launchHelper);
  // Sends a request to the interface layer without waiting. `job` is the text of a `JobDocument`.
  // Progress, results and errors come later, as host messages. Always returns true.
  bool performSessionJobAsync(const std::string& job);
  // Sends the request `job`, which begins an install or a download in the native session with this
  // key. Before that, takes old messages named `progressMessage` of the same session out of the
  // worker's queue: they tell the progress of earlier work, and would be taken for that of the new
  // one.
  void startSessionRun(const std::string& sessionKey, const std::string& progressMessage,
                       const std::string& job);
  // Sends a request to the interface layer, and returns the reply. `job` is the text of a
  // `JobDocument`.
  std::string performSessionJobSync(const std::string& job);
  // Asks the interface layer to close a native session, and doesn't wait. The host message
  // "CloseSessionResult" says that it is closed: only then can the panel's own session end.
  // `document` is the text of a `JobDocument` with the native session's key.
  void closeDLMSessionAsync(const std::string& document);
  // Closes a native session, and waits until it is closed. `document` is the text of a
  // `JobDocument` with the session's key.
  void closeDLMSessionSync(const std::string& document);

  // --- The machine and what is installed (ProductsAppILQueries.cpp) ---

  // Returns how many bytes are free on the disk of this path. -1 when the interface layer doesn't
  // know. The panel doesn't call this.
  std::int64_t getFreeDiskSpace(const std::string& path);
  // Whether the ZORB product with this installer code is installed in this language, such as
  // "de_DE". An empty language stands for any. False also when the interface layer gives no answer.
  bool isProdInstalledInLang(const std::string& productCode, const std::string& language);
  // Whether the ZORB product with this installer code is installed. False also when the interface
  // layer gives no answer.
  bool isProdInstalled(const std::string& productCode);
  // Whether only a part of the ZORB product with this installer code is installed. False also when
  // the interface layer gives no answer.
  bool isProdPartiallyInstalled(const std::string& productCode);
  // Finds out whether a product that is no ZORB package is installed, and sets `installed` to the
  // answer. Returns false, and changes nothing, when the interface layer gives no answer.
  //
  // The product is found by its package code, `msiProductCode`, or by the id, version and extension
  // of its application bundle. Leave empty what you don't know. `installFolder` changes only if the
  // reply names the folder. Everything in the reply is added to `fields`, by element name.
  bool isNonZorbProdInstalled(bool& installed, std::string& installFolder,
                              const std::string& msiProductCode, const std::string& bundleID,
                              const std::string& bundleVersion, const std::string& bundleExtension,
                              std::map<std::string, std::string>* fields = nullptr);
  // Returns the payloads that are installed: a map from the installer code of each to the text "1".
  // Empty also when the interface layer gives no answer.
  //
  // `productCodes` has the installer codes to ask about; when it is empty, all installed payloads
  // are returned. What `includeUninstallState` changes is up to the interface layer, to which it is
  // passed on. The panel always passes no codes and true.
  std::map<std::string, std::string> getInstalledPayloads(
      const std::vector<std::string>& productCodes, bool includeUninstallState);
  // Whether the installed product with the installer code `driverCode` was patched. False also when
  // the interface layer gives no answer.
  bool isPatchAppliedOnProduct(const std::string& driverCode);
  // Returns the folder in which the product with this installer code is installed. Empty when the
  // interface layer doesn't know.
  std::string getProductInstalledDirectoryForProduct(const std::string& productCode);
  // Checks whether products can be installed into the folder at this path. `reply` gets the answer
  // as XML: "//result/browseErrorCode" is "0" if they can. Returns false when the interface layer
  // gives no answer.
  bool checkErrorInInstallLoc(const std::string& path, std::string& reply);
  // Returns the signature of the medium from which the product or payload with this installer code
  // was installed: the id of the product on that medium. Empty when the interface layer doesn't
  // know.
  std::string getMediaSignatureOfInstalledProduct(const std::string& productCode);

  // --- Update channels, network proxy (ProductsAppILChannels.cpp) ---

  // Returns the id of the channel with the updates of the product with this installer code. Empty
  // when the product has none, and when the interface layer gives no answer.
  std::string getRecommendingChannelForProduct(const std::string& productCode);
  // Adds the channels with these ids to those that the user can switch off in the updater's
  // preferences. Returns false when that fails.
  bool addQZMProductsInUpdaterPref(const std::vector<std::string>& channelIDs);
  // Returns the installer codes of the products for which this channel has updates. Not all of them
  // need be installed. Empty also when the interface layer gives no answer.
  std::vector<std::string> getVeltoCodesFromChannelId(const std::string& channelID);
  // Gives the interface layer the user's name and password for the network proxy. Returns false
  // when that fails.
  [[nodiscard]] bool setProxyCredentials(const std::string& userName, const std::string& password);
};

// Returns the object that talks to the interface layer.
ProductsAppIL& interfaceLayer();

}  // namespace velto::ProductsPanel
