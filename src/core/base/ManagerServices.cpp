#include "core/base/ManagerServices.h"

#include <utility>

namespace velto::ProductsPanel {

namespace {

// The manager puts itself here when it is made, before any second thread runs.
ManagerServices* current = nullptr;

}  // namespace

ManagerServices& managerServices() {
  return *current;
}

ManagerServicesReplacement::ManagerServicesReplacement(ManagerServices& services)
    : previous(std::exchange(current, &services)) {}

ManagerServicesReplacement::~ManagerServicesReplacement() {
  current = previous;
}

}  // namespace velto::ProductsPanel
