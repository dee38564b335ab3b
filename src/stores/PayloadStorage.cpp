#include "stores/PayloadStorage.h"

#include <algorithm>

namespace velto::ProductsPanel {

void PayloadStorage::addPayload(std::unique_ptr<Payload> payload, PayloadListType list) {
  addPayload(payload.get(), list);
  payloads.push_back(std::move(payload));
}

void PayloadStorage::addPayload(Payload* payload, PayloadListType list) {
  lists[list].push_back(payload);
}

bool PayloadStorage::removePayload(Payload* payload, PayloadListType list) {
  const auto position = std::ranges::find(lists[list], payload);
  if (position == lists[list].end()) return false;
  lists[list].erase(position);
  return true;
}

const Payload::List& PayloadStorage::getListOfType(PayloadListType list) const {
  return lists[list];
}

Payload* PayloadStorage::getPayloadByVeltoCode(const std::string& code,
                                               PayloadListType list) const {
  const auto payload = std::ranges::find(lists[list], code, &Payload::payloadId);
  return payload == lists[list].end() ? nullptr : *payload;
}

Payload::List PayloadStorage::getPayloadByFamilyAndProductName(const std::string& productName,
                                                               const std::string& family,
                                                               PayloadListType list) const {
  Payload::List found;
  std::ranges::copy_if(lists[list], std::back_inserter(found), [&](const Payload* payload) {
    return payload->name == productName && payload->family == family;
  });
  return found;
}

}  // namespace velto::ProductsPanel
