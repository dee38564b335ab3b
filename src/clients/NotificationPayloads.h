#pragma once

#include <string>
#include <vector>

namespace velto::ProductsPanel {

struct NotificationEngineObjectVo;

// What desktop notifications say about a product: the documents in `payload` of
// `NotificationEngineObjectVo`.

// What the notifications about updates and about new versions have in common.
struct NotifiedProduct {
  // Reads the name and `updateContext` from such a document.
  void deserializeFromXmlStr(const std::string& xml);

  std::string productName;
  std::string iconId;  // the row's context
  std::string iconPath;
  std::string updateContext;  // the row's context
};

// The document of a notification about available updates.
struct ProdUpdateAvailableVo : NotifiedProduct {
  void createXmlForCurrentProdVo(std::string& xml) const;

  std::vector<std::string> updatesInfo;
  bool rebootRequired = false;
  bool isAppUpdate = false;
  std::string prodInfoURL;
};

// The document of a notification about a new version.
struct NewAppAvailableVo : NotifiedProduct {
  void createXmlForCurrentProdVo(std::string& xml) const;

  std::string mode;  // always "install"
  std::string version;
  std::string prodInfoURL;
};

// The document of a notification about a product that was installed or updated.
struct InstallationCompleteVo {
  void createXmlForCurrentVo(std::string& xml) const;

  std::string productName;
  std::string iconId;  // the row's context
  std::string iconPath;
  std::string launchPath;
  std::string version;
  std::string prodInfoURL;
  std::string prodTutorialURL;
  std::string productLanguage;
  std::string willLaunch;  // "true" or "false"
};

// Makes a notification of the panel. `payload` is a document such as `InstallationCompleteVo`
// writes.
NotificationEngineObjectVo makeNotification(const std::string& subType, const std::string& state,
                                            const std::string& payload);

}  // namespace velto::ProductsPanel
