#pragma once

#include <string>

namespace host {

// A message between the plug-in and another component of the client.
struct Message {
  std::string name;
  std::string data;
  std::string receiver = {};  // the id of an applet, or "Core", "Container" or "CmdCtr"
  bool isAsync = false;       // the sender doesn't wait for the reply
};

}  // namespace host
