#pragma once

#include <string>

namespace velto::ProductsPanel {

// A request to install or uninstall one product. It waits in `GlobalSessionData` until the panel
// can start it. It came with a launch of the client, or from a click in a row that wasn't free.
struct QZMInputParams {
  std::string sapCode;
  // Whether the list lacked the product. The request then waits for the next full run, which brings
  // a new list.
  bool isUnlisted = false;
  std::string locale;
  std::string productVersion;
  std::string source;
  std::string platform;
  // The file that the request came in. It is deleted when the request is started. Empty when there
  // was no file.
  std::string inputXmlPath;
  // The request as a file would say it, so that it can be handed to the updated client when the
  // client updates itself. Empty for a removal, which no file can ask for.
  std::string document;
  // "Install" or "Uninstall", for a click also "Update". Empty when the request came in a file,
  // which always asks for an install.
  std::string action;
  // What to do besides, before and after the install, such as launching the product.
  std::string actionList;
  // Whether the request is a click of the user. Then it is dropped when the panel's window closes.
  bool isClick = false;
  // The GUID of the user who has signed out since the request came. The request waits for him, and
  // isn't started for anybody else.
  std::string owner;
};

}  // namespace velto::ProductsPanel
