#include <algorithm>

#include "clients/JobDocument.h"
#include "global/PrefsManagerWrapper.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {

using YELMUtils::XMLParser;

namespace {

using Texts = std::map<std::string, std::string>;

// If a namespace has a property twice, the first value counts.
std::map<std::string, Texts> readNamespaces(XMLParser& document) {
  std::map<std::string, Texts> namespaces;
  int count = 0;
  void* list = document.getNodeListForXQuery("//K7Config/config/namespace", &count);
  for (int i = 0; i < count; ++i) {
    void* node = document.getNodeAtIndexFromNodeList(list, i);
    Texts attributes = document.getAttrsMapOfNode(node);
    if (!attributes.contains("name")) continue;
    Texts& properties = namespaces[attributes["name"]];
    int childCount = 0;
    void* children = document.getChildrenNodeList(node, &childCount);
    for (int k = 0; k < childCount; ++k) {
      void* property = document.getNodeAtIndexFromNodeList(children, k);
      std::string value;
      document.getNodeXMLString(property, value);
      if (value.empty()) continue;
      properties.try_emplace(document.getAttrsMapOfNode(property)["name"], value);
    }
  }
  return namespaces;
}

// If an address is redirected twice, the first redirection counts.
Texts readRedirections(XMLParser& document) {
  Texts redirections;
  int count = 0;
  void* links =
      document.getNodeListForXQuery("//K7Config/redirections/hostRedirections/link", &count);
  for (int i = 0; i < count; ++i) {
    Texts link = document.getMapFromNode(document.getNodeAtIndexFromNodeList(links, i));
    if (link["from"].empty() || link["to"].empty()) continue;
    redirections.try_emplace(link["from"], link["to"]);
  }
  return redirections;
}

}  // namespace

bool PrefsManagerWrapper::initLocalConfig() {
  std::string reply;
  getVORQConfigXmlPath(reply);
  const std::string path = JobReply(reply).value("//output");
  XMLParser document;
  if (path.empty() || !document.initWithXMLPath(path)) return false;
  namespaceProperties = readNamespaces(document);
  hostRedirections = readRedirections(document);
  return true;
}

std::string PrefsManagerWrapper::getNamespaceProperty(const std::string& namespaceName,
                                                      const std::string& property,
                                                      const std::string& defaultValue) const {
  const auto properties = namespaceProperties.find(namespaceName);
  if (properties == namespaceProperties.end()) return defaultValue;
  const auto found = properties->second.find(property);
  return found == properties->second.end() ? defaultValue : found->second;
}

std::string PrefsManagerWrapper::getRedirectionUrl(const std::string& url) const {
  const std::size_t baseEnd = std::min(url.find('?'), url.size());
  if (const auto found = hostRedirections.find(url.substr(0, baseEnd));
      found != hostRedirections.end()) {
    return found->second + url.substr(baseEnd);
  }
  const std::string host = getHostNameWithPortFromURL(url);
  for (const std::string& server : {getProtocolFromURL(url) + host, host}) {
    if (const auto found = hostRedirections.find(server); found != hostRedirections.end()) {
      return StringUtils::StringFindAndReplace(url, server, found->second);
    }
  }
  return url;
}

std::string PrefsManagerWrapper::getProtocolFromURL(const std::string& url) {
  if (url.empty()) return "";
  const std::size_t end = url.find("://");
  return end == std::string::npos ? "http://" : url.substr(0, end + 3);
}

std::string PrefsManagerWrapper::getHostNameWithPortFromURL(const std::string& url) {
  const std::size_t protocolEnd = url.find("://");
  const std::size_t begin = protocolEnd == std::string::npos ? 0 : protocolEnd + 3;
  return url.substr(begin, url.find('/', begin) - begin);
}

}  // namespace velto::ProductsPanel
