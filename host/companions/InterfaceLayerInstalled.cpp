/*
 * Tells whether products are installed, where, in which language and with which patches. A
 * request's codes go through applicationOf to installedApplication, which accepts a recorded
 * application only while its executable is on disk, and the handlers turn the path into XML.
 * Records of extras map a payload's code to its product's code and aren't compared with the disk.
 * The handlers only read these records; installing and removing products changes them.
 */
#include <algorithm>
#include <filesystem>

#include "host/Applications.h"
#include "host/Desktop.h"
#include "host/Documents.h"
#include "host/companions/Installed.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/XmlBuilder.h"

// What the interface layer says about installed products.
namespace host {
namespace {

constexpr char kReceiver[] = "AppsPanel_IL";
constexpr char kNotInstalled[] = "<result><installed>false</installed></result>";

// The request names the product by one or more installer codes, or by a package code and a bundle
// id.
std::string applicationOf(const Desktop& desktop, const Message& message) {
  // The fields are tried in this order, and the first code with an application on disk wins. A
  // code that isn't installed only moves the search on, so a request with an old and a current
  // code still finds the product.
  for (const char* path :
       {"/dlmargs/veltoCode", "/dlmargs/productCode", "/dlmargs/additionalProductCodes/productCode",
        "/dlmargs/msiProductCode", "/dlmargs/bundleID"}) {
    for (const std::string& code : textsAt(message.data, path)) {
      const std::string application = installedApplication(desktop, code);
      if (!application.empty()) return application;
    }
  }
  return "";
}

std::string isInstalled(Desktop& desktop, const Message& message) {
  const std::string application = applicationOf(desktop, message);
  if (application.empty()) return kNotInstalled;
  // For "/Applications/Sample/Sample.app", installDir is "/Applications/Sample" and
  // installLocation is the whole path.
  const std::string folder = std::filesystem::path(application).parent_path();
  return YELMUtils::buildXml(
      "result", {{"installed", "true"}, {"installDir", folder}, {"installLocation", application}});
}

std::string isPartlyInstalled(Desktop& desktop, const Message& message) {
  const std::string product = textAt(message.data, "/dlmargs/veltoCode");
  // Extras count even when the product itself is gone, and that answer names no folder. Without
  // extras, the full check decides.
  const bool hasExtras = std::ranges::any_of(
      desktop.state.extras.all(), [&](const auto& extras) { return extras.second == product; });
  return hasExtras ? "<result><installed>true</installed></result>" : isInstalled(desktop, message);
}

std::string isInstalledInLanguage(Desktop& desktop, const Message& message) {
  const State& state = desktop.state;
  const std::string asked = textAt(message.data, "/dlmargs/langCode");
  // The asked language is also the fallback. A product from a medium for all languages has no
  // recorded language, so it matches whichever one is asked for.
  const std::string own = state.languages.get(textAt(message.data, "/dlmargs/veltoCode"), asked);
  const bool isOther = state.isLanguageHeeded && !asked.empty() && own != asked;
  return isOther ? kNotInstalled : isInstalled(desktop, message);
}

std::string isPatched(Desktop& desktop, const Message& message) {
  const std::string code = textAt(message.data, "/dlmargs/driverVeltoCode");
  // The patch mark outlives an application that was removed by hand, so the application must be
  // there as well.
  const bool isPatched =
      !desktop.state.patched.get(code).empty() && !installedApplication(desktop, code).empty();
  return YELMUtils::buildXml("result", {{"patchApplied", isPatched ? "true" : "false"}});
}

std::string launchPath(Desktop& desktop, const Message& message) {
  const std::string application = applicationOf(desktop, message);
  if (application.empty()) return "<output/>";
  return YELMUtils::buildXml("output", {{"launchPath", executableOf(application)}});
}

// The signature of a medium is the installer code of the product on it.
std::string mediaSignature(Desktop& desktop, const Message& message) {
  const std::string code = textAt(message.data, "/dlmargs/veltoCode");
  // A payload of extras leads to its product. Another code stands for itself, but only if the
  // request's product is installed: with extras P recorded for A, both P and an installed A give
  // A.
  const std::string product =
      desktop.state.extras.get(code, applicationOf(desktop, message).empty() ? "" : code);
  if (product.empty()) return "<output/>";
  return YELMUtils::buildXml("output", {{"mediaSignature", product}});
}

std::string installedPayloads(Desktop& desktop, const Message&) {
  YELMUtils::XmlFields fields;
  for (const std::string& code : allInstalledCodes(desktop)) {
    fields.emplace_back("installedVeltoCode", code);
  }
  for (const auto& [code, product] : desktop.state.extras.all()) {
    fields.emplace_back("installedVeltoCode", code);
  }
  return YELMUtils::buildXml("result", fields);
}

const Answer kAnswers[] = {
    {kReceiver, "getIfProdInstalled", isInstalled},
    {kReceiver, "getIfProdInstalledInLang", isInstalledInLanguage},
    {kReceiver, "getIfProdPartiallyInstalled", isPartlyInstalled},
    {kReceiver, "getIfNonZorbProdInstalled", isInstalled},
    {kReceiver, "getProductInstalledDirectoryForProduct", isInstalled},
    {kReceiver, "getInstalledPayloads", installedPayloads},
    {kReceiver, "getLaunchPathForZORBProductCodes", launchPath},
    {kReceiver, "getMediaSignatureOfInstalledPayload", mediaSignature},
    {kReceiver, "isPatchApplied", isPatched},
};

}  // namespace

std::string installedApplication(const Desktop& desktop, const std::string& code) {
  // An unknown code gives an empty path, and so an empty result whatever the check says. A record
  // whose executable is missing stays in the state but doesn't count.
  const std::string application = desktop.state.installed.get(code);
  return YELMUtils::FileUtils::PathExists(executableOf(application)) ? application : "";
}

std::vector<std::string> allInstalledCodes(const Desktop& desktop) {
  std::vector<std::string> codes;
  for (const auto& [code, application] : desktop.state.installed.all()) {
    if (!installedApplication(desktop, code).empty()) codes.push_back(code);
  }
  return codes;
}

Answers interfaceLayerInstalledAnswers() {
  return kAnswers;
}

}  // namespace host
