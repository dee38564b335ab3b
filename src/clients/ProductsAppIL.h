#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "clients/LayerBase.h"

namespace velto::ProductsPanel {

// A native session. Whoever has opened it has to close it.
struct SessionInfo {
  enum SessionType { INSTALL = 0, UPDATE = 1 };

  std::string sessionKey = {};  // empty while no session is open
  std::string tempPath = {};
  SessionType sessionType = INSTALL;
};

// Talks to the interface layer, which downloads, extracts and installs, and knows what is on the
// machine. `CommunicationManager` owns the only object. Requests and replies are written and read
// with JobDocument.h. A `productCode` is an installer code here, a GUID in braces.
class ProductsAppIL : public LayerBase {
 public:
  using LayerBase::LayerBase;

  // Whether the reply reports a failure. A reply without a result, or an empty one, doesn't.
  static bool checkForErrorInNativeOutputResult(const std::string& reply);

  // --- The interface layer, its sessions and their work (ProductsAppIL.cpp) ---

  // Starts the interface layer with what it needs of the launch arguments. False when that fails.
  [[nodiscard]] bool startApplet();
  // Opens a native session, and stores its key and its folder in `session`. False, and the key
  // stays as it was, when that fails.
  [[nodiscard]] bool createNativeSession(SessionInfo& session, bool launchHelper);
  // Sends the request to the interface layer without waiting. The result, or the failure, comes
  // later as a host message. Always true.
  bool performSessionJobAsync(const std::string& job);
  // Sends a request for one of several installs or downloads in the same native session. Their
  // progress messages look alike, so those named `progressMessage` that still wait are dropped:
  // they are about an earlier request.
  void startSessionRun(const std::string& sessionKey, const std::string& progressMessage,
                       const std::string& job);
  // Sends the request to the interface layer, and returns the reply.
  std::string performSessionJobSync(const std::string& job);
  // Closes the native session that the document names. The result comes later, as a host message.
  void closeDLMSessionAsync(const std::string& document);
  // Closes the native session that the document names, and waits for that.
  void closeDLMSessionSync(const std::string& document);

  // --- The machine and what is installed (ProductsAppILQueries.cpp) ---

  // Returns the free space at the path in bytes. -1 when that can't be told.
  std::int64_t getFreeDiskSpace(const std::string& path);
  bool isProdInstalledInLang(const std::string& productCode, const std::string& language);
  bool isProdInstalled(const std::string& productCode);
  bool isProdPartiallyInstalled(const std::string& productCode);
  // Finds out whether a product is installed that isn't a ZORB package. `installed` and
  // `installFolder` get the answer, and `fields` everything in the reply. Arguments that are empty
  // aren't sent. False when the reply can't be read.
  bool isNonZorbProdInstalled(bool& installed, std::string& installFolder,
                              const std::string& msiProductCode, const std::string& bundleID,
                              const std::string& bundleVersion, const std::string& bundleExtension,
                              std::map<std::string, std::string>* fields = nullptr);
  // Returns those of the codes that are installed, each with the value "1". Without any code, all
  // that are installed.
  std::map<std::string, std::string> getInstalledPayloads(
      const std::vector<std::string>& productCodes, bool includeUninstallState);
  bool isPatchAppliedOnProduct(const std::string& driverCode);
  std::string getProductInstalledDirectoryForProduct(const std::string& productCode);
  // Checks whether products can be installed into this folder. The reply says in
  // "//result/browseErrorCode" what is wrong. False when it can't be read.
  bool checkErrorInInstallLoc(const std::string& path, std::string& reply);
  std::string getMediaSignatureOfInstalledProduct(const std::string& productCode);

  // --- Update channels, network proxy (ProductsAppILChannels.cpp) ---

  // Returns the channel that brings the product's updates. Empty when it has none.
  std::string getRecommendingChannelForProduct(const std::string& productCode);
  // Adds the channels to those that the user can switch off in the updater's preferences. False
  // when that fails.
  bool addQZMProductsInUpdaterPref(const std::vector<std::string>& channelIDs);
  std::vector<std::string> getVeltoCodesFromChannelId(const std::string& channelID);
  [[nodiscard]] bool setProxyCredentials(const std::string& userName, const std::string& password);
};

// Returns the object that talks to the interface layer.
ProductsAppIL& interfaceLayer();

}  // namespace velto::ProductsPanel
