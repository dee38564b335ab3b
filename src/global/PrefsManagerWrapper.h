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
  std::string appId;
  bool isEncrypted = false;
};

// Asks the client's preference store. It can also load the client's local configuration: settings
// that are grouped in namespaces, and the addresses of servers that replace others.
class PrefsManagerWrapper {
 public:
  // The gateway isn't owned.
  PrefsManagerWrapper(ExternalGatewayBase* gateway, const PrefsManagerClientInfo& clientInfo);

  // Asks the store for the key's value. The store answers `defaultValue` if it has none; if it
  // doesn't answer, the value is empty. Always true.
  bool getValue(const std::string& key, const std::string& defaultValue, std::string& value,
                bool isGlobal = false);
  // Sets a value in the store. False when the store hasn't done it.
  [[nodiscard]] bool setValue(const std::string& key, const std::string& value, bool persist,
                              bool isGlobal = false);
  // Has the store save the values that were set. False when it hasn't done it.
  [[nodiscard]] bool save();
  bool clearPrefCache(bool isGlobal = false);
  bool getVORQConfigXmlPath(std::string& reply);

  // Loads the local configuration. If there is none, returns false and loads nothing.
  bool initLocalConfig();
  // Returns a setting of the local configuration, or the default if it has none. The value is XML
  // source: unescape it before you use it as an address.
  std::string getNamespaceProperty(const std::string& namespaceName, const std::string& property,
                                   const std::string& defaultValue) const;
  // Returns the address that replaces this one in the local configuration, or this one if none
  // does. `GlobalDataProxy::getRedirectionUrl` does the same, and also works without a
  // configuration.
  std::string getRedirectionUrl(const std::string& url) const;
  static std::string getProtocolFromURL(const std::string& url);
  static std::string getHostNameWithPortFromURL(const std::string& url);

 private:
  // Sends a request to the store, and returns its answer. A global one is about the preferences for
  // all users.
  std::string sendMessageFromClient(const std::string& name, const YELMUtils::XmlFields& fields,
                                    bool isGlobal = false);

  ExternalGatewayBase* const gateway;
  const PrefsManagerClientInfo clientInfo;
  std::map<std::string, std::string> hostRedirections;
  std::map<std::string, std::map<std::string, std::string>> namespaceProperties;
};

}  // namespace velto::ProductsPanel
