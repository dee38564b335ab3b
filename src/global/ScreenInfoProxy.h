#pragma once

#include "panelmvc/Proxy.h"

namespace velto::ProductsPanel {

// Whether the main screen wants the assets of high resolution. Set once, at start-up.
class ScreenInfoProxy : public PanelMVC::Patterns::Proxy {
 public:
  static constexpr char NAME[] = "ScreenInfoProxy";

  enum DPIType { NORMAL_DPI = 1, HIGH_DPI = 2 };

  ScreenInfoProxy() : Proxy(NAME, nullptr) {}

  void setDPIType(bool isHigh) { isHighDPI = isHigh; }
  DPIType getDPIType() const { return isHighDPI ? HIGH_DPI : NORMAL_DPI; }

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
