#include "host/Catalogue.h"

#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlNode.h"

namespace host {

using YELMUtils::XmlNode;

namespace {

// Returns the installer codes that the build lists in this element.
std::vector<std::string> codesIn(XmlNode build, const char* list) {
  std::vector<std::string> codes;
  for (const XmlNode code : build.items(list, "productCode")) codes.push_back(code.text());
  return codes;
}

std::vector<std::string> languagesOf(XmlNode build) {
  std::vector<std::string> languages;
  for (const XmlNode locale : build.items("locales", "locale")) {
    languages.push_back(locale.attribute("name"));
  }
  return languages;
}

// Returns the build's installer code, which is a GUID in braces. All other builds have the same
// text there.
std::string installerCodeOf(XmlNode build) {
  const std::string code = build.attribute("productCode");
  return code.starts_with('{') ? code : "";
}

}  // namespace

Catalogue::Catalogue(const std::string& text) : document(text) {
  YELMUtils::XMLParser xml;
  xml.initWithXMLString(text);
  for (const XmlNode product : XmlNode(xml).descendants("product")) {
    const std::string channel = product.attribute("id") + "-" + product.attribute("version");
    for (const XmlNode build : product.descendants("languageSet")) {
      const std::string installerCode = installerCodeOf(build);
      const std::vector<std::string> earlierCodes = codesIn(build, "additionalProductCodes");
      if (!installerCode.empty()) channels.emplace(installerCode, channel);
      for (const std::string& code : earlierCodes) channels.emplace(code, channel);
      byChannel.insert({channel,
                        {.product = product.attribute("id"),
                         .name = product.child("displayName").text(),
                         .version = product.attribute("version"),
                         .languages = languagesOf(build),
                         .installerCode = installerCode,
                         .earlierCodes = earlierCodes,
                         .packageCode = build.attribute("packageCode"),
                         .bundleId = build.attribute("bundleId"),
                         .manifest = build.descendant("manifestURL").text(),
                         .isDiskImage = build.attribute("assetType") == "dmg",
                         .excludedCodes = codesIn(build, "excludedProductCodes"),
                         .isProduct = product.child("type").text() == "Desktop"}});
    }
  }
}

std::vector<Build> Catalogue::buildsOf(const std::string& channel) const {
  std::vector<Build> found;
  const auto [begin, end] = byChannel.equal_range(channel);
  for (auto build = begin; build != end; ++build) found.push_back(build->second);
  return found;
}

std::string Catalogue::channelOf(const std::string& installerCode) const {
  const auto found = channels.find(installerCode);
  return found == channels.end() ? "" : found->second;
}

}  // namespace host
