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
  // Of an install.
  bool isRepeated = false;  // the same version in a newer build
  std::string language;
  std::string folder;
  bool importsSettings = false;  // those of an older version
  // Of a removal.
  bool deletesSettings = false;
};

// Nothing for all other messages.
std::optional<Order> orderIn(const host::Message& message, const World& world);

}  // namespace test
