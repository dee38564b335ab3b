#include "host/Catalogue.h"

#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

namespace host {

using YELMUtils::XmlNode;

std::vector<Build> buildsOnOffer(const std::string& catalogue) {
  std::vector<Build> builds;
  YELMUtils::XMLParser document;
  document.initWithXMLString(catalogue);
  for (const XmlNode product : XmlNode(document).descendants("product")) {
    for (const XmlNode build : product.descendants("languageSet")) {
      builds.push_back({.product = product.attribute("id"),
                        .name = product.child("displayName").text(),
                        .version = product.attribute("version"),
                        .language = build.attribute("name"),
                        .installerCode = build.attribute("productCode"),
                        .packageCode = build.attribute("packageCode"),
                        .bundleId = build.attribute("bundleId"),
                        .manifest = build.descendant("manifestURL").text()});
    }
  }
  return builds;
}

}  // namespace host
