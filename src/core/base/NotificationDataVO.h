#pragma once

#include <string>

namespace velto::ProductsPanel {

// Name and data of a host message, as the body of notifications. Who receives it may change the
// name for those who receive it later.
struct NotificationDataVO {
  std::string messageName;
  std::string messageData;  // usually XML
};

}  // namespace velto::ProductsPanel
