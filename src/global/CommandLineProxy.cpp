#include "global/CommandLineProxy.h"

#include <utility>

#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

CommandLineProxy::CommandLineProxy() : Proxy(NAME, nullptr) {}

void CommandLineProxy::parseCommandLine(const std::string& xml, bool isNotRelaunch) {
  YELMUtils::XMLParser document;
  void* root = nullptr;
  if (document.initWithXMLString(xml) && document.getRootNode(root)) {
    auto arguments = document.getMapFromNode(root);
    arguments["relaunch"] = isNotRelaunch ? "false" : "true";
    const std::lock_guard lock(mutex);
    commandLineArgs = std::move(arguments);
  }
  if (!isNotRelaunch) clearAppsPanelLaunchMode();
}

std::string CommandLineProxy::getCommandLineValForKey(const std::string& key) const {
  const std::lock_guard lock(mutex);
  const auto found = commandLineArgs.find(key);
  return found == commandLineArgs.end() ? "" : found->second;
}

void CommandLineProxy::clearAppsPanelLaunchMode() {
  const std::lock_guard lock(mutex);
  commandLineArgs[QZM_LAUNCH_MODE].clear();
}

void CommandLineProxy::clearCommandLineKey(const std::string& key) {
  const std::lock_guard lock(mutex);
  commandLineArgs.erase(key);
}

}  // namespace velto::ProductsPanel
