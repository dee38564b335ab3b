#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Forgets everything that the last run has loaded, and shows the spinner in its place.
class ResetAllDataCommand : public BaseCommand {
 public:
  void execute(const INotification&) override;
};

// The view shows itself when it is ready.
class ViewRelatedCommand : public BaseCommand {
 public:
  void execute(const INotification&) override {}
};

}  // namespace velto::ProductsPanel
