#pragma once

#include "panelmvc/Proxy.h"

namespace velto::ProductsPanel {

// Whether the main screen wants the assets of high resolution. Set once, at start-up.
class ScreenInfoProxy : public PanelMVC::Patterns::Proxy {
 public:
  static constexpr char NAME[] = "ScreenInfoProxy";

  ScreenInfoProxy() : Proxy(NAME, nullptr) {}

  void setDPIType(bool isHigh) { isHighDPI = isHigh; }
  // 2 for high resolution, else 1.
  int getDPIType() const { return isHighDPI ? 2 : 1; }

 private:
  bool isHighDPI = true;
};

// Holds nothing.
class AppsMainContentProxy : public PanelMVC::Patterns::Proxy {
 public:
  static constexpr char NAME[] = "AppsMainContentProxy";

  AppsMainContentProxy() : Proxy(NAME, nullptr) {}
};

}  // namespace velto::ProductsPanel
