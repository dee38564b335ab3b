#include "catalog/ModelLock.h"

namespace velto::ProductsPanel {

PlatformLock& modelLock() {
  static PlatformLock lock;
  [[maybe_unused]] static const bool isReady = lock.init();
  return lock;
}

}  // namespace velto::ProductsPanel
