#pragma once

#include <string>

namespace velto::ProductsPanel {

// A host message on its way through the notifications. Receivers may change the name for those that
// come after them.
struct NotificationDataVO {
  std::string messageName;
  std::string messageData;
};

}  // namespace velto::ProductsPanel
