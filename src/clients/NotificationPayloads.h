#pragma once

#include <string>
#include <vector>

namespace velto::ProductsPanel {

struct NotificationEngineObjectVo;

// What desktop notifications say about a product: the documents in `payload` of
// `NotificationEngineObjectVo`.

// The product that a desktop notification is about. Base of the types for notifications about
// updates and about new versions.
struct NotifiedProduct {
  // Reads `productName` and `updateContext` from the XML text of a notification. Changes nothing
  // when the text isn't XML. The panel doesn't call this.
  void deserializeFromXmlStr(const std::string& xml);

  std::string productName;
  // The name of the icon: the context of the row, such as "BBBB_1.0". `iconPath` says where the
  // picture is.
  std::string iconId;
  std::string iconPath;
  std::string updateContext;  // the context of the row, such as "BBBB_1.0"
};

// What a notification about available updates of a product says.
struct ProdUpdateAvailableVo : NotifiedProduct {
  // Sets `xml` to the XML text for the `payload` of a desktop notification about available updates.
  void createXmlForCurrentProdVo(std::string& xml) const;

  std::vector<std::string> updatesInfo;  // what each update of the product brings
  bool rebootRequired = false;
  bool isAppUpdate = false;  // whether a newer version replaces the installed one
  std::string prodInfoURL;
};

// What a notification says about a new version that can be installed beside the installed one.
struct NewAppAvailableVo : NotifiedProduct {
  // Sets `xml` to the XML text for the `payload` of a desktop notification about a new version that
  // can be installed beside the installed one.
  void createXmlForCurrentProdVo(std::string& xml) const;

  // "install" when the version is offered. Empty in the notification with the state "EXPIRED",
  // which takes back the offer.
  std::string mode;
  std::string version;
  std::string prodInfoURL;
};

// What a notification about a product that was installed or updated says.
struct InstallationCompleteVo {
  // Sets `xml` to the XML text for the `payload` of a desktop notification about a product that was
  // installed or updated.
  void createXmlForCurrentVo(std::string& xml) const;

  std::string productName;
  // The name of the icon: the context of the row, such as "BBBB_1.0". `iconPath` says where the
  // picture is.
  std::string iconId;
  std::string iconPath;
  std::string launchPath;
  std::string version;
  std::string prodInfoURL;
  std::string prodTutorialURL;
  std::string productLanguage;
  std::string willLaunch;  // whether the panel launches the product now: "true" or "false"
};

// Makes a notification of the panel. `subType` is its kind, such as "APP_INSTALL_NOTIFICATIONS",
// and `state` is "NEW", "COMPLETE", "EXPIRED" or empty, as `NotificationEngineObjectVo` explains.
// `payload` is an XML text, such as `InstallationCompleteVo` writes.
NotificationEngineObjectVo makeNotification(const std::string& subType, const std::string& state,
                                            const std::string& payload);

}  // namespace velto::ProductsPanel
