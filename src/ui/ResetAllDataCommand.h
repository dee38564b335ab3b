#pragma once

#include "core/base/BaseCommand.h"

namespace velto::ProductsPanel {

// Forgets everything that the last run has loaded, and shows the spinner in its place.
class ResetAllDataCommand : public BaseCommand {
 public:
  ResetAllDataCommand();

 private:
  void run();
};

// The view shows itself when it is ready.
class ViewRelatedCommand : public BaseCommand {
 public:
  ViewRelatedCommand();
};

}  // namespace velto::ProductsPanel
