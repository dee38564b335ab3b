#pragma once

#include <bit>
#include <cstdint>

#include "core/host/HostRecords.h"

namespace test {

// A message as it lies in the host's memory. Each field has a value of its own, so that two that
// were swapped show.
struct HostRecord {
  std::uint32_t version = 2;
  const char* texts[9] = {"1", "2", "3", "4", "5", "6", "7", "8", "9"};
  std::uint8_t flags[3] = {0, 0, 0};
  const char* requestID = "10";
  std::uint8_t isMsgExternal = 0;

  MessageStruct toMessage() const { return std::bit_cast<MessageStruct>(*this); }
};

}  // namespace test
