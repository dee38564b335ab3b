#pragma once

#include <string>
#include <vector>

namespace velto::ProductsPanel {

struct NotificationEngineObjectVo;

// What a desktop notification says about its product: the payloads of NotificationEngineObjectVo.

// What the two about new versions have in common.
struct NotifiedProduct {
  // Fills in the name and the context.
  void deserializeFromXmlStr(const std::string& xml);

  std::string productName;
  std::string iconId;  // the row's context
  std::string iconPath;
  std::string updateContext;  // the row's context
};

struct ProdUpdateAvailableVo : NotifiedProduct {
  void createXmlForCurrentProdVo(std::string& xml) const;

  std::vector<std::string> updatesInfo;
  bool rebootRequired = false;
  bool isAppUpdate = false;
  std::string prodInfoURL;
};

struct NewAppAvailableVo : NotifiedProduct {
  void createXmlForCurrentProdVo(std::string& xml) const;

  std::string mode;  // "install"
  std::string version;
  std::string prodInfoURL;
};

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

// A notification of the panel with such a payload.
NotificationEngineObjectVo makeNotification(const std::string& subType, const std::string& state,
                                            const std::string& payload);

}  // namespace velto::ProductsPanel
