#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "clients/LayerBase.h"

namespace velto::ProductsPanel {

// A native session, which belongs to whoever had it created.
struct SessionInfo {
  enum SessionType { INSTALL = 0, UPDATE = 1 };

  std::string sessionKey = {};  // empty while no session is open
  std::string tempPath = {};
  SessionType sessionType = INSTALL;
};

// The way to the interface layer, which downloads, extracts and installs, and knows what is on the
// machine. The CommunicationManager owns the one there is. Requests and replies are read and
// written with JobDocument.h; a product code is the installer's here, a GUID in braces.
class ProductsAppIL : public LayerBase {
 public:
  using LayerBase::LayerBase;

  // Whether the reply reports a failure. One without a result, or none at all, doesn't.
  static bool checkForErrorInNativeOutputResult(const std::string& reply);

  // --- Applet, sessions and their jobs (ProductsAppIL.cpp) ---

  [[nodiscard]] bool startApplet();
  // Fills in the key and the folder. False, and the key as it was, when there is no session.
  [[nodiscard]] bool createNativeSession(SessionInfo& session, bool launchHelper);
  // Always true: a job that fails says so in its result.
  bool performSessionJobAsync(const std::string& job);
  // The same for one of several runs, whose end the progress message tells without a name. One that
  // still waits to be read is about an earlier run, and must not end this one.
  void startSessionRun(const std::string& sessionKey, const std::string& progressMessage,
                       const std::string& job);
  // The reply.
  std::string performSessionJobSync(const std::string& job);
  // The document names the session.
  void closeDLMSessionAsync(const std::string& document);
  void closeDLMSessionSync(const std::string& document);

  // --- The machine and what is installed (ProductsAppILQueries.cpp) ---

  // In bytes, -1 when it can't be told.
  std::int64_t getFreeDiskSpace(const std::string& path);
  bool isProdInstalledInLang(const std::string& productCode, const std::string& language);
  bool isProdInstalled(const std::string& productCode);
  bool isProdPartiallyInstalled(const std::string& productCode);
  // True for a readable reply; whether the product is installed is `installed`. Empty arguments are
  // left out. `fields` gets everything in the reply.
  bool isNonZorbProdInstalled(bool& installed, std::string& installFolder,
                              const std::string& msiProductCode, const std::string& bundleID,
                              const std::string& bundleVersion, const std::string& bundleExtension,
                              std::map<std::string, std::string>* fields = nullptr);
  // Those of the codes, or of all when there are none, that are installed; each with the value "1".
  std::map<std::string, std::string> getInstalledPayloads(
      const std::vector<std::string>& productCodes, bool includeUninstallState);
  bool isPatchAppliedOnProduct(const std::string& driverCode);
  std::string getProductInstalledDirectoryForProduct(const std::string& productCode);
  // True for a readable reply, which says in "//result/browseErrorCode" what is wrong.
  bool checkErrorInInstallLoc(const std::string& path, std::string& reply);
  std::string getMediaSignatureOfInstalledProduct(const std::string& productCode);

  // --- Update channels, proxy (ProductsAppILChannels.cpp) ---

  // Empty when the product has none.
  std::string getRecommendingChannelForProduct(const std::string& productCode);
  bool addQZMProductsInUpdaterPref(const std::vector<std::string>& channelIDs);
  std::vector<std::string> getVeltoCodesFromChannelId(const std::string& channelID);
  [[nodiscard]] bool setProxyCredentials(const std::string& userName, const std::string& password);
};

// The one there is.
ProductsAppIL& interfaceLayer();

}  // namespace velto::ProductsPanel
