#pragma once

#include <string>

namespace velto::ProductsPanel {

// A request to install or uninstall one product, which waits in the global session data until the
// panel is ready. It came with a launch, unless it is the user's own.
struct QZMInputParams {
  std::string sapCode;
  // The list lacked the product. The next full run brings a new one.
  bool isUnlisted = false;
  std::string locale;
  std::string productVersion;
  std::string source;
  std::string platform;
  // The file that it was read from, which is deleted when it runs; empty for launch arguments.
  std::string inputXmlPath;
  // What that file says, or one that asks for the same, to hand on to an updated client. Empty for
  // a removal, which no file can ask for.
  std::string document;
  // "Install" or "Uninstall", or "Update" for a click; empty for a request from a file.
  std::string action;
  // What the product session does around the install.
  std::string actionList;
  // The user has clicked, and wants it no longer than his window is open.
  bool isClick = false;
  // The GUID of the user who has gone since it came. It is for nobody else.
  std::string owner;
};

}  // namespace velto::ProductsPanel
