#include "stores/SetupManifest.h"

#include "yelmutils/FileUtils.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

using YELMUtils::FileUtils;

std::string SetupManifest::pathOnMedium(const std::string& mediaFolder) {
  const std::string folder = mediaFolder + "/payloads";
  const std::string path = folder + "/Setup.xml";
  if (FileUtils::PathExists(path)) return path;
  std::vector<std::string> files;
  FileUtils::GetFilePathsAtPath(folder, files, false);
  for (const std::string& file : files) {
    if (StringUtils::ToLower(file.substr(folder.size())) == "/setup.xml") return file;
  }
  return path;
}

bool SetupManifest::init(const std::string& path) {
  YELMUtils::XMLParser manifest;
  if (!manifest.initWithXMLPath(path)) return false;

  std::vector<std::string> texts;
  manifest.stringValueListForXQuery("/Setup/Languages/Language", texts, nullptr);
  languages.insert(texts.begin(), texts.end());
  languages.erase("");

  int count = 0;
  void* payloads = manifest.getNodeListForXQuery(
      "/Setup/PayloadsOverrideInfo/DefaultSelectionInfo/Payload[@selectionState='deselected']",
      &count);
  for (int i = 0; i < count; ++i) {
    auto payload = manifest.getAttrsMapOfNode(manifest.getNodeAtIndexFromNodeList(payloads, i));
    deselectedPayloads.insert(payload["name"] + "_" + payload["family"]);
  }
  return true;
}

bool SetupManifest::isPayloadDeselectedByDefault(const std::string& name,
                                                 const std::string& family) const {
  return deselectedPayloads.contains(name + "_" + family);
}

}  // namespace velto::ProductsPanel
