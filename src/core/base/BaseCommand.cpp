#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

int BaseCommand::ENUM_FROM_COMMAND(const std::string& name) const {
  const auto found = numbers.find(name);
  return found == numbers.end() ? UNKNOWN_COMMAND : found->second;
}

}  // namespace velto::ProductsPanel
