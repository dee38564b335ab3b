#include "host/Catalogue.h"
#include "host/Desktop.h"
#include "host/Documents.h"
#include "yelmutils/XmlBuilder.h"

// Which updates are for whom. A product's updates come over the channel that is named after it, as
// the catalogue names it; the interface layer knows an installed product by another code.
namespace host {
namespace {

constexpr char kReceiver[] = "AppsPanel_IL";

std::string channelOfCode(Desktop& desktop, const Message& message) {
  const std::string code = textAt(message.data, "/dlmargs/veltoCode");
  for (const Build& build : buildsOnOffer(desktop.state.catalogue)) {
    if (build.installerCode == code) {
      return YELMUtils::buildXml("output", {{"ChannelID", build.product}});
    }
  }
  return "<output/>";
}

// Only products that are installed count.
std::string installedProducts(Desktop& desktop, const Message& message) {
  const std::string channel = textAt(message.data, "/dlmargs/recommendingChannel");
  std::string name;
  std::vector<std::string> codes;
  for (const Build& build : buildsOnOffer(desktop.state.catalogue)) {
    if (build.product != channel) continue;
    name = build.name;
    if (!desktop.state.installed.get(build.installerCode).empty()) {
      codes.push_back(build.installerCode);
    }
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
