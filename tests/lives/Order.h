#pragma once

#include <optional>
#include <string>

#include "host/Message.h"

namespace test {

struct World;

// What the panel has an installer do, be it the interface layer's or "Setup".
struct Order {
  std::string row;
  bool isForSetup = false;
  bool isRemoval = false;
  // An update through "Setup": to a patch, or to a newer build of the same version.
  bool isUpdate = false;
  std::string language;
  std::string folder;
  bool importsSettings = false;  // an install takes over those of an older version
  bool deletesSettings = false;  // a removal deletes the user's
};

// Returns what the message has an installer do. Nothing when the message isn't for an installer.
std::optional<Order> orderIn(const host::Message& message, const World& world);

}  // namespace test
