#pragma once

#include <string>

namespace velto::ProductsPanel {

// Name and data of a host message, as the body of notifications. A receiver may change the name for
// the receivers after it.
struct NotificationDataVO {
  std::string messageName;
  std::string messageData;
};

}  // namespace velto::ProductsPanel
