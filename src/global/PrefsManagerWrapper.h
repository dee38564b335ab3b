#pragma once

#include <map>
#include <string>

#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

class ExternalGatewayBase;

// Who asks the preference store, and for which application's preferences.
struct PrefsManagerClientInfo {
  std::string callerAppletId;
  std::string callerAppletVersion;
  std::string callerInstanceId;
  std::string prefsAppletId;
  std::string prefsAppletVersion;
  std::string appId;
  bool isEncrypted = false;
};

// A client of the host's preference store. One object also holds the host's local configuration:
// the settings of its namespaces, and the servers that take the place of others.
class PrefsManagerWrapper {
 public:
  // The gateway is borrowed.
  PrefsManagerWrapper(ExternalGatewayBase* gateway, const PrefsManagerClientInfo& clientInfo);

  // True once the store was asked. Without an answer the value is empty, not the default.
  bool getValue(const std::string& key, const std::string& defaultValue, std::string& value,
                bool isGlobal = false);
  // These two are true only when the store did it.
  [[nodiscard]] bool setValue(const std::string& key, const std::string& value, bool persist,
                              bool isGlobal = false);
  [[nodiscard]] bool save();
  bool clearPrefCache(bool isGlobal = false);
  bool getVORQConfigXmlPath(std::string& reply);

  // Loads the local configuration. False, and nothing loaded, when there is none.
  bool initLocalConfig();
  // The value is XML source: unescape it where it is to be an address.
  std::string getNamespaceProperty(const std::string& namespaceName, const std::string& property,
                                   const std::string& defaultValue) const;
  // `GlobalDataProxy::getRedirectionUrl` also works without a configuration.
  std::string getRedirectionUrl(const std::string& url) const;
  static std::string getProtocolFromURL(const std::string& url);
  static std::string getHostNameWithPortFromURL(const std::string& url);

 private:
  // Every request begins with the application's id; one for all users says so at its end.
  std::string sendMessageFromClient(const std::string& name, const YELMUtils::XmlFields& fields,
                                    bool isGlobal = false);

  ExternalGatewayBase* const gateway;
  const PrefsManagerClientInfo clientInfo;
  std::map<std::string, std::string> hostRedirections;
  std::map<std::string, std::map<std::string, std::string>> namespaceProperties;
};

}  // namespace velto::ProductsPanel
