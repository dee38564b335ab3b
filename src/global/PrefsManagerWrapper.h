#pragma once

#include <map>
#include <string>

#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

class ExternalGatewayBase;

// Tells the preference store who asks, and for which application's preferences.
struct PrefsManagerClientInfo {
  std::string callerAppletId;
  std::string callerAppletVersion;
  std::string callerInstanceId;
  std::string prefsAppletId;
  std::string prefsAppletVersion;
  // The name under which the preference store keeps the preferences, such as "com.velto.vorq.apps".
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

  // Asks the preference store for the key's value; with `isGlobal`, for the one that all users
  // share. The store answers `defaultValue` if it has none. If it doesn't answer, `value` is empty.
  // Always true.
  bool getValue(const std::string& key, const std::string& defaultValue, std::string& value,
                bool isGlobal = false);
  // Sets the key's value in the preference store; with `isGlobal`, for all users. `persist` asks
  // the store to save it at once, so that save() isn't needed. False when the store refuses or
  // doesn't answer.
  [[nodiscard]] bool setValue(const std::string& key, const std::string& value, bool persist,
                              bool isGlobal = false);
  // Has the preference store save the values that were set. False when it refuses or doesn't
  // answer. The panel doesn't call this.
  [[nodiscard]] bool save();
  // Has the preference store drop the user's preferences that it keeps in memory; with `isGlobal`,
  // those that all users share. Always true. The panel doesn't call this.
  bool clearPrefCache(bool isGlobal = false);
  // Asks the preference store where the client's local configuration is. `reply` gets the answer,
  // an XML document with the path in "//output". Always true.
  bool getVORQConfigXmlPath(std::string& reply);

  // Loads the client's local configuration. Returns false and loads nothing if there is none.
  bool initLocalConfig();
  // Returns a setting of the local configuration, or the default if it has none. The value is XML
  // source: unescape it before you use it as an address.
  std::string getNamespaceProperty(const std::string& namespaceName, const std::string& property,
                                   const std::string& defaultValue) const;
  // Returns the address that the local configuration has in place of this one. If it has none,
  // returns the same address. `GlobalDataProxy::getRedirectionUrl` also works without a
  // configuration.
  std::string getRedirectionUrl(const std::string& url) const;
  // Returns the beginning of the address, such as "https://". "http://" when the address doesn't
  // say.
  static std::string getProtocolFromURL(const std::string& url);
  // Returns the server's name in the address, with its port if there is one, such as "host:8080".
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
