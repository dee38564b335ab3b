#pragma once

#include "panelmvc/Proxy.h"

namespace velto::ProductsPanel {

// Tells whether the main screen has a high resolution, and so needs larger pictures. Set once, at
// start-up.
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

// A proxy without data. It is never created.
class AppsMainContentProxy : public PanelMVC::Patterns::Proxy {
 public:
  static constexpr char NAME[] = "AppsMainContentProxy";

  AppsMainContentProxy() : Proxy(NAME, nullptr) {}
};

}  // namespace velto::ProductsPanel
