#pragma once

#include <string>
#include <vector>

namespace velto::ProductsPanel {

// What a desktop notification says about its product: the payloads of NotificationEngineObjectVo.

struct ProdUpdateAvailableVo {
  void createXmlForCurrentProdVo(std::string& xml) const;
  // Fills in the name and the context.
  void deserializeFromXmlStr(const std::string& xml);

  std::string productName;
  std::string iconId;  // the row's context
  std::string iconPath;
  std::string updateContext;  // the row's context
  std::vector<std::string> updatesInfo;
  bool rebootRequired = false;
  bool isAppUpdate = false;
  std::string prodInfoURL;
};

struct NewAppAvailableVo {
  void createXmlForCurrentProdVo(std::string& xml) const;
  // Fills in the name and the context.
  void deserializeFromXmlStr(const std::string& xml);

  std::string productName;
  std::string iconId;  // the row's context
  std::string iconPath;
  std::string updateContext;  // the row's context
  std::string mode;           // "install"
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

}  // namespace velto::ProductsPanel
