#include "core/base/ManagerServices.h"

#include <utility>

#include "core/host/ProcessMessageManager.h"

namespace velto::ProductsPanel {

namespace {

ManagerServices* replacement = nullptr;  // only tests set it, while no other thread runs

}  // namespace

ManagerServices& managerServices() {
  return replacement ? *replacement : dynamic_cast<ManagerServices&>(*GetMessageManager());
}

bool isProductInstallMode() {
  return managerServices().getCommandLineValForKey("mode") == "wamProductInstall";
}

ManagerServicesReplacement::ManagerServicesReplacement(ManagerServices& services)
    : previous(std::exchange(replacement, &services)) {}

ManagerServicesReplacement::~ManagerServicesReplacement() {
  replacement = previous;
}

}  // namespace velto::ProductsPanel
