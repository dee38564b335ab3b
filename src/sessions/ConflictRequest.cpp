#include "sessions/ConflictRequest.h"

#include "yelmutils/FileUtils.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XmlBuilder.h"

namespace velto::ProductsPanel {

namespace {

using Conflict = ConflictingProcessVO::_conflictingProcessData;

struct Flag {
  const char* name;
  bool Conflict::*value;
};
constexpr Flag kFlags[] = {
    {"headless", &Conflict::headless},
    {"forceKillAllowed", &Conflict::forceKillAllowed},
    {"veltoOwned", &Conflict::veltoOwned},
};

struct Text {
  const char* name;
  std::string Conflict::*value;
  bool isOptional;
};
constexpr Text kTexts[] = {
    {"RegularExpression", &Conflict::regularExpression, false},
    {"ProcessDisplayName", &Conflict::processDisplayName, false},
    {"ParentRegularExpression", &Conflict::parentRegularExpression, true},
    {"ParentDisplayName", &Conflict::parentDisplayName, true},
    {"RelativePath", &Conflict::relativePath, true},
};

std::string conflictDocument(const std::vector<Conflict>& processes) {
  YELMUtils::XmlBuilder document("<ConflictingProcesses/>");
  YELMUtils::XMLParser& xml = document.document();
  for (const Conflict& process : processes) {
    void* const element = document.addGroup("ConflictingProcess");
    for (const Flag& flag : kFlags) {
      xml.addAttributeToNode(element, flag.name, process.*flag.value ? "true" : "false");
    }
    for (const Text& text : kTexts) {
      const std::string& value = process.*text.value;
      if (!value.empty() || !text.isOptional) xml.addChildToNode(text.name, value, element);
    }
  }
  return document.text();
}

}  // namespace

std::string writeConflictFile(const std::string& folder, const std::vector<Conflict>& processes) {
  std::string name = "conflictingProc";
  StringUtils::GUIDString(name);
  std::string path = folder;
  if (!YELMUtils::FileUtils::AppendPath(path, name)) return "";
  YELMUtils::FileUtils::CreateFileWithContentAtPath(path, conflictDocument(processes));
  // The path counts even when that failed: the installer then knows of no process.
  return path;
}

}  // namespace velto::ProductsPanel
