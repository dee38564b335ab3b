/*
 * Keeps launch arguments in a map that is filled from XML and then read or cleared by key, under
 * one mutex.
 */
#include "global/CommandLineProxy.h"

#include <utility>

#include "yelmutils/XMLParser.h"

namespace velto::ProductsPanel {

CommandLineProxy::CommandLineProxy() : Proxy(NAME, nullptr) {}

void CommandLineProxy::parseCommandLine(const std::string& xml, bool isNotRelaunch) {
  YELMUtils::XMLParser document;
  void* root = nullptr;
  std::map<std::string, std::string> arguments;
  const bool isXml = document.initWithXMLString(xml) && document.getRootNode(root);
  if (isXml) arguments = document.getMapFromNode(root);

  // The parsing is done by now, so readers wait only while the map changes. If the XML couldn't be
  // read, the earlier arguments stay.
  const std::lock_guard lock(mutex);
  if (isXml) {
    commandLineArgs = std::move(arguments);
    // Set after the move, so it replaces a "relaunch" that came with the XML.
    commandLineArgs["relaunch"] = isNotRelaunch ? "false" : "true";
  }
  // A relaunch drops the launch mode even when the XML was unreadable.
  if (!isNotRelaunch) commandLineArgs[QZM_LAUNCH_MODE].clear();
}

std::string CommandLineProxy::getCommandLineValForKey(const std::string& key) const {
  const std::lock_guard lock(mutex);
  const auto found = commandLineArgs.find(key);
  // A missing key and an empty value look the same to the caller.
  return found == commandLineArgs.end() ? "" : found->second;
}

void CommandLineProxy::clearAppsPanelLaunchMode() {
  const std::lock_guard lock(mutex);
  // Leaves the key with an empty text, whereas `clearCommandLineKey` removes the entry.
  commandLineArgs[QZM_LAUNCH_MODE].clear();
}

void CommandLineProxy::clearCommandLineKey(const std::string& key) {
  const std::lock_guard lock(mutex);
  commandLineArgs.erase(key);
}

}  // namespace velto::ProductsPanel
