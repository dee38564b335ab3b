#pragma once

#include <exception>

#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

// Runs the body. An exception that it throws is logged and goes no further, so that it neither
// leaves the plug-in nor ends the worker. `what` names the work in the log.
template <typename Body>
void guarded(const char* what, Body&& body) {
  try {
    body();
  } catch (const std::exception& error) {
    PANEL_LOG(Error, "", "Exception while handling %s: %s", what, error.what());
  } catch (...) {
    PANEL_LOG(Error, "", "Exception while handling %s", what);
  }
}

}  // namespace velto::ProductsPanel
