#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "stores/Payload.h"

namespace velto::ProductsPanel {

// Owns the payloads of one medium, in lists that say what this system can do with them. A payload
// lives as long as the storage, in whatever list it stands: others link to it.
class PayloadStorage {
 public:
  enum PayloadListType {
    MAIN = 0,                // those that can be installed
    X64_EXCEPTIONS = 1,      // held back on a 32-bit system: 64-bit ones, and what only they need
    X64_VISIBLE_ON_X86 = 2,  // those of them that are shown all the same
  };

  void addPayload(std::unique_ptr<Payload> payload, PayloadListType list);
  // For a payload that is here already.
  void addPayload(Payload* payload, PayloadListType list);
  // False when it isn't in the list.
  bool removePayload(Payload* payload, PayloadListType list);

  const Payload::List& getListOfType(PayloadListType list) const;
  // Null when there is none.
  Payload* getPayloadByVeltoCode(const std::string& code, PayloadListType list) const;
  Payload::List getPayloadByFamilyAndProductName(const std::string& productName,
                                                 const std::string& family,
                                                 PayloadListType list) const;

 private:
  std::vector<std::unique_ptr<Payload>> payloads;
  std::array<Payload::List, 3> lists;
};

}  // namespace velto::ProductsPanel
