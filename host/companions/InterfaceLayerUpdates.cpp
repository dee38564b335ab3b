#include <algorithm>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "yelmutils/XMLParser.h"
#include "yelmutils/XmlBuilder.h"
#include "yelmutils/XmlNode.h"

// Which updates are for whom. A product's updates come over the channel that is named after it, as
// the catalogue names it; the interface layer knows an installed product by another code.
namespace host {
namespace {

using YELMUtils::XmlNode;

constexpr char kReceiver[] = "AppsPanel_IL";

struct Product {
  std::string channel;
  std::string name;
  std::vector<std::string> codes;  // one for each of its builds
};

std::vector<Product> productsOnOffer(const Desktop& desktop) {
  std::vector<Product> products;
  YELMUtils::XMLParser catalogue;
  catalogue.initWithXMLString(desktop.state.catalogue);
  for (const XmlNode element : XmlNode(catalogue).descendants("product")) {
    Product product{element.attribute("id"), element.child("displayName").text(), {}};
    for (const XmlNode build : element.descendants("languageSet")) {
      product.codes.push_back(build.attribute("productCode"));
    }
    products.push_back(std::move(product));
  }
  return products;
}

std::string channelOfCode(Desktop& desktop, const Message& message) {
  const std::string code = textAt(message.data, "/dlmargs/veltoCode");
  for (const Product& product : productsOnOffer(desktop)) {
    if (std::ranges::count(product.codes, code) > 0) {
      return YELMUtils::buildXml("output", {{"ChannelID", product.channel}});
    }
  }
  return "<output/>";
}

// Only products that are installed count.
std::string installedProducts(Desktop& desktop, const Message& message) {
  const std::string channel = textAt(message.data, "/dlmargs/recommendingChannel");
  std::string name;
  std::vector<std::string> codes;
  for (const Product& product : productsOnOffer(desktop)) {
    if (product.channel != channel) continue;
    name = product.name;
    std::ranges::copy_if(product.codes, std::back_inserter(codes), [&](const std::string& code) {
      return !desktop.state.installed.get(code).empty();
    });
  }
  return YELMUtils::XmlBuilder("<output/>")
      .add("hasLEIDorIcon", codes.empty() ? "false" : "true")
      .addList("topLevelVeltoCodes", "veltoCode", codes)
      .add("payloadDisplayName", name)
      .text();
}

const Answer kAnswers[] = {
    {kReceiver, "getChannelIDFromVeltoCode", channelOfCode},
    {kReceiver, "getApplicableVeltoCodes", installedProducts},
};

}  // namespace

Answers interfaceLayerUpdatesAnswers() {
  return kAnswers;
}

}  // namespace host
