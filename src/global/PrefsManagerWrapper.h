#pragma once

#include <map>
#include <string>

#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

class ExternalGatewayBase;

// Tells the preference store which applet asks, and for which application's preferences.
struct PrefsManagerClientInfo {
  std::string callerAppletId;
  std::string callerAppletVersion;
  std::string callerInstanceId;
  std::string prefsAppletId;
  std::string prefsAppletVersion;
  // The name under which the preference store keeps the wanted preferences, such as
  // "com.velto.vorq.apps" for those of the panel.
  std::string appId;
  bool isEncrypted = false;
};

// Reads and writes the client's preference store. It can also load the client's local
// configuration: a file with settings, grouped in namespaces, and with servers to ask in place of
// the usual ones.
class PrefsManagerWrapper {
 public:
  // The requests to the preference store go through the gateway, which isn't owned.
  PrefsManagerWrapper(ExternalGatewayBase* gateway, const PrefsManagerClientInfo& clientInfo);

  // Reads the key's value from the preference store into `value`. With `isGlobal`, reads the one
  // that all users share. If the store has none, `value` becomes `defaultValue`; if the store
  // doesn't answer, it is empty. Always returns true.
  bool getValue(const std::string& key, const std::string& defaultValue, std::string& value,
                bool isGlobal = false);
  // Sets the key's value in the preference store; with `isGlobal`, for all users. Returns false
  // when the store refuses or doesn't answer. With `persist` the store saves the value at once, so
  // that save() isn't needed.
  [[nodiscard]] bool setValue(const std::string& key, const std::string& value, bool persist,
                              bool isGlobal = false);
  // Has the preference store save the values that were set. Returns false when it refuses or
  // doesn't answer. The panel doesn't call this.
  [[nodiscard]] bool save();
  // Has the preference store drop the user's preferences that it keeps in memory; with `isGlobal`,
  // those that all users share. Always returns true. The panel doesn't call this.
  bool clearPrefCache(bool isGlobal = false);
  // Asks the preference store where the client's local configuration is. `reply` gets the answer,
  // an XML document with the path in "//output". Always returns true.
  bool getVORQConfigXmlPath(std::string& reply);

  // Loads the client's local configuration again. Returns false when there is none, or when it
  // can't be read.
  bool initLocalConfig();
  // Returns a setting of the local configuration. The value is XML source: unescape it before you
  // use it as an address. If the setting is missing or empty, returns `defaultValue` as it is.
  std::string getNamespaceProperty(const std::string& namespaceName, const std::string& property,
                                   const std::string& defaultValue) const;
  // Returns the address to use in place of this one. The client's local configuration can redirect
  // a single address, or all addresses of a server. If it doesn't, or wasn't loaded, returns the
  // same address. Commands call `GlobalDataProxy::getRedirectionUrl`, which uses this.
  std::string getRedirectionUrl(const std::string& url) const;
  // Returns the beginning of the address, such as "https://". "http://" when the address doesn't
  // say.
  static std::string getProtocolFromURL(const std::string& url);
  // Returns the server's name in the address, with its port if there is one, such as "host:8080".
  // The address may lack the "https://" before the name.
  static std::string getHostNameWithPortFromURL(const std::string& url);

 private:
  // Sends a request to the preference store, and returns its answer. `name` says what is wanted,
  // such as "GetValue". With `isGlobal` the request is about the preferences that all users share.
  std::string sendMessageFromClient(const std::string& name, const YELMUtils::XmlFields& fields,
                                    bool isGlobal = false);

  ExternalGatewayBase* const gateway;
  const PrefsManagerClientInfo clientInfo;
  std::map<std::string, std::string> hostRedirections;
  std::map<std::string, std::map<std::string, std::string>> namespaceProperties;
};

}  // namespace velto::ProductsPanel
