#pragma once

#include <string>

namespace velto::ProductsPanel {

// A request to install, update or uninstall one product. It came with a launch of the client, or
// from a click in a row that was busy. It waits in `GlobalSessionData` until the panel can start
// it.
struct QZMInputParams {
  std::string sapCode;  // the product code
  // Whether the request waits for the next full run, since the list lacked its product. If the new
  // list lacks the product, too, the request is dropped silently. Only a client that was launched
  // for this install shows an error instead, and keeps the request in case the user tries again.
  bool isUnlisted = false;
  // The wanted language, if the request came in a file. Not used.
  std::string locale;
  std::string productVersion;
  std::string source;    // who has asked for the install; not used
  std::string platform;  // the product's platform, if the request came in a file; not used
  // The path of the file that the request came in. The file is deleted when the request is started.
  // Empty when there was no file.
  std::string inputXmlPath;
  // The install request as an XML document, for the case that the client updates itself first. Then
  // the updated client gets this document in a file, and installs the product. If several requests
  // wait, only the last one is handed over. Empty for a removal and for a click, which can't be
  // handed over.
  std::string document;
  // "Install" or "Uninstall", for a click also "Update". Empty when the request came in a file,
  // which always asks for an install.
  std::string action;
  // The name of a list with what the panel has to do before and after the install, such as
  // launching the product. The container keeps the list.
  std::string actionList;
  // Whether the request is a click of the user. Then it is dropped when the panel's window closes.
  bool isClick = false;
  // The id of the user whose request this is, once he has signed out. The request then waits until
  // he signs in again, and is dropped when somebody else does. Empty before that.
  std::string owner;
};

}  // namespace velto::ProductsPanel
