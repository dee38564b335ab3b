#pragma once

#include <exception>

#include "yelmutils/Log.h"

namespace velto::ProductsPanel {

// Runs the body and keeps what it throws from leaving the plug-in, or from ending its worker.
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
