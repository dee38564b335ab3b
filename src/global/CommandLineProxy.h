#pragma once

#include <map>
#include <mutex>
#include <string>

#include "panelmvc/Proxy.h"

namespace velto::ProductsPanel {

// The arguments that the host launched the panel with, by name. The launch mode is one of them.
// They last until the host sends others, unless clearCommandLineKey() removes one earlier. The
// host's thread and the worker use them, so they are handed out as copies.
class CommandLineProxy : public PanelMVC::Patterns::Proxy {
 public:
  static constexpr char NAME[] = "CommandLineProxy";

  // The names of arguments.

  static constexpr char INPUT_XML_PATH[] = "inputXmlPath";
  static constexpr char QZM_LAUNCH_MODE[] = "mode";
  static constexpr char HELPER_BRIDGE_NAME[] = "helperBridgeName";
  static constexpr char RUV_HELPER_PATH[] = "helperPath";
  static constexpr char _LBS_SELF_DELETE_PATH[] = "selfDelete";
  static constexpr char APPLET_MODE[] = "appletMode";
  static constexpr char NO_CFU_MODE[] = "noCFU";
  static constexpr char QZM_STYLE_LOAD_DIR[] = "styleLoadDir";

  CommandLineProxy();

  // Replaces the arguments by those in the XML document, each an element below the root. Keeps them
  // if the text isn't XML. Pass true for `isNotRelaunch` when the client has just started, and
  // false when it was launched again while it was running. With false the launch mode ends in any
  // case, even if the document names one.
  void parseCommandLine(const std::string& xml, bool isNotRelaunch);
  // Returns the value of the argument with this name. Empty when it wasn't given.
  std::string getCommandLineValForKey(const std::string& key) const;
  // Ends the launch mode.
  void clearAppsPanelLaunchMode();
  // Removes the argument with this name.
  void clearCommandLineKey(const std::string& key);

 private:
  mutable std::mutex mutex;
  std::map<std::string, std::string> commandLineArgs;
};

// A proxy without data. Nothing in the panel uses it.
class DLMZStringProxy : public PanelMVC::Patterns::Proxy {
 public:
  static constexpr char NAME[] = "DLMZStringProxy";

  DLMZStringProxy() : Proxy(NAME, nullptr) {}
};

}  // namespace velto::ProductsPanel
