#pragma once

#include <string>

namespace velto::ProductsPanel {

// The parameters of the container's operations: one plain class for each kind of document. It
// starts with its defaults, is filled field by field, and is written with toXmlString(). One that
// is read back from a text keeps the defaults when the text isn't XML. Nothing reports a failure.

// Which component is told what the user did. The container client fills in this applet.
struct ActionReceiverClientInfo {
  std::string id;
  std::string version;
  std::string instanceId;
};

}  // namespace velto::ProductsPanel
