#include "host/Desktop.h"
#include "host/Documents.h"
#include "yelmutils/XmlBuilder.h"

// What the interface layer says about installed products.
namespace host {
namespace {

constexpr char kReceiver[] = "AppsPanel_IL";

// The product goes by one code or, as a package, by either of two.
std::string installFolder(const Desktop& desktop, const Message& message) {
  for (const char* path : {"/dlmargs/veltoCode", "/dlmargs/msiProductCode", "/dlmargs/bundleID"}) {
    const std::string folder = desktop.state.installed.get(textAt(message.data, path));
    if (!folder.empty()) return folder;
  }
  return "";
}

std::string isInstalled(Desktop& desktop, const Message& message) {
  const std::string folder = installFolder(desktop, message);
  return YELMUtils::buildXml(
      "result", {{"installed", folder.empty() ? "false" : "true"}, {"installDir", folder}});
}

std::string installedCodes(Desktop& desktop, const Message&) {
  YELMUtils::XmlFields fields;
  for (const auto& [code, folder] : desktop.state.installed.all()) {
    fields.emplace_back("installedVeltoCode", code);
  }
  return YELMUtils::buildXml("result", fields);
}

const Answer kAnswers[] = {
    {kReceiver, "getIfProdInstalled", isInstalled},
    {kReceiver, "getIfProdInstalledInLang", isInstalled},
    {kReceiver, "getIfProdPartiallyInstalled", isInstalled},
    {kReceiver, "getIfNonZorbProdInstalled", isInstalled},
    {kReceiver, "getProductInstalledDirectoryForProduct", isInstalled},
    {kReceiver, "getInstalledPayloads", installedCodes},
    {kReceiver, "isPatchApplied", "<result><patchApplied>false</patchApplied></result>"},
};

}  // namespace

Answers interfaceLayerInstalledAnswers() {
  return kAnswers;
}

}  // namespace host
