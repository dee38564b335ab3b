/*
 * Pulls texts out of XML by their path, and locates files in the host's folder or beside the
 * running program.
 */
#include "host/Documents.h"

#include <filesystem>

#include "platform/FileContent.h"
#include "yelmutils/XMLParser.h"

namespace host {

std::string textAt(const std::string& xml, const std::string& path) {
  const std::vector<std::string> texts = textsAt(xml, path);
  return texts.empty() ? std::string() : texts.front();
}

std::vector<std::string> textsAt(const std::string& xml, const std::string& path) {
  YELMUtils::XMLParser document;
  std::vector<std::string> texts;
  if (document.initWithXMLString(xml)) document.stringValueListForXQuery(path, texts, nullptr);
  return texts;
}

std::string hostFile(const std::string& name) {
  return std::string(HOST_FOLDER) + "/" + name;
}

std::string sampleText(const std::string& name) {
  std::string text;
  platform::readFile(hostFile("samples/" + name), text);
  return text;
}

std::string builtFile(const std::string& name) {
  std::error_code ignored;
  // The link leads to the running program, so the working directory doesn't matter. If it can't be
  // read, the bare name remains, such as "Setup".
  return std::filesystem::read_symlink("/proc/self/exe", ignored).parent_path() / name;
}

}  // namespace host
