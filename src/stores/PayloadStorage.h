#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "stores/Payload.h"

namespace velto::ProductsPanel {

// Owns the payloads of one medium, and has them in lists that say whether this system can install
// them. A payload that leaves its list lives on as long as the storage, since others link to it.
class PayloadStorage {
 public:
  // Names one of the storage's lists of payloads: `MAIN` has those that this system can install,
  // the others those that it can't.
  enum PayloadListType {
    MAIN = 0,  // the list of the payloads that this system can install
    // Payloads that this system can't install because it is a 32-bit one: those made for 64 bits,
    // and components that only they need. Empty on a 64-bit system.
    X64_EXCEPTIONS = 1,
    // Meant for payloads that can't be installed but are shown. Always empty.
    X64_VISIBLE_ON_X86 = 2,
  };

  // Becomes the owner of the payload, and puts it into the list. Choose `MAIN` for a payload that
  // this system can install.
  void addPayload(std::unique_ptr<Payload> payload, PayloadListType list);
  // Puts a payload that the storage owns already into the list.
  void addPayload(Payload* payload, PayloadListType list);
  // Takes the payload out of the list, such as `MAIN`, which has what this system can install. The
  // storage still owns the payload, since others link to it. Returns false when the payload isn't
  // in the list.
  bool removePayload(Payload* payload, PayloadListType list);

  // Returns the payloads in this list. The storage owns them.
  const Payload::List& getListOfType(PayloadListType list) const;
  // Returns the payload with this id, if it is in the list. Null otherwise. The storage owns it.
  Payload* getPayloadByVeltoCode(const std::string& code, PayloadListType list) const;
  // Returns the payloads in the list that have this name and family. The storage owns them.
  Payload::List getPayloadByFamilyAndProductName(const std::string& productName,
                                                 const std::string& family,
                                                 PayloadListType list) const;

 private:
  std::vector<std::unique_ptr<Payload>> payloads;
  std::array<Payload::List, 3> lists;
};

}  // namespace velto::ProductsPanel
