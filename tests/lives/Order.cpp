/*
 * Turns a message that asks for an install or a removal into an Order, and other messages into
 * nothing. The message's name decides which of two request formats is read. A job for the
 * interface layer identifies its product by codes, which are matched against the world's versions,
 * while a setup request spells out the product and version itself.
 */
#include "tests/lives/Order.h"

#include <algorithm>
#include <vector>

#include "host/Documents.h"
#include "host/Medium.h"
#include "host/setup/Product.h"
#include "tests/lives/World.h"

namespace test {
namespace {

// The first version that shares at least one code wins. The row is empty if none does, or if there
// are no codes.
std::string rowOf(const World& world, const std::vector<std::string>& codes) {
  const auto found = std::ranges::find_if(world.versions, [&](const Version& version) {
    const std::vector<std::string> own = version.codes();
    return std::ranges::find_first_of(own, codes) != own.end();
  });
  return found == world.versions.end() ? "" : found->row();
}

Order orderForInterfaceLayer(const std::string& job, const World& world) {
  const auto property = [&](const std::string& name) {
    return host::textAt(job, "//Deployment/Properties/Property[@name='" + name + "']");
  };
  const bool isRemoval = host::textAt(job, "/dlmargs/mode") == "Uninstall";
  std::vector<std::string> codes = host::textsAt(job, "//Deployment/Payloads/Payload/@veltoCode");
  // The codes of an install are in its medium, and those of a package that is removed in its
  // description.
  if (!isRemoval) codes = host::Medium(property("installSourcePath")).codes;
  // A removal whose job lists payload codes keeps those, so this is read only when nothing was
  // found before, even for an install.
  if (codes.empty()) codes = host::Medium(property("proxyFile")).codes;
  return {.row = rowOf(world, codes),
          .isRemoval = isRemoval,
          .language = property("installLanguage"),
          .folder = property("INSTALLDIR"),
          .importsSettings = property("prefMigration") == "TRUE",
          .deletesSettings = property("removeUserPrefs") == "1"};
}

Order orderForSetup(const std::string& request, bool isRemoval) {
  const auto info = [&](const char* path) { return host::setup::driverInfo(request, path); };
  // Any text here makes an install an update: "false" gives an update that keeps the settings,
  // "true" one that deletes them. A removal is never an update.
  const std::string deletesSettings = info("RequestInfo/DeleteUserPreferences");
  return {.row = info("ProductInfo/SAPCode") + "_" + info("ProductInfo/CodexVersion"),
          .isForSetup = true,
          .isRemoval = isRemoval,
          .isUpdate = !isRemoval && !deletesSettings.empty(),
          .language = info("RequestInfo/InstallLanguage"),
          .folder = info("RequestInfo/InstallDir"),
          .importsSettings = info("RequestInfo/prefMigration") == "TRUE",
          .deletesSettings = deletesSettings == "true"};
}

}  // namespace

std::optional<Order> orderIn(const host::Message& message, const World& world) {
  if (message.name == "startInstallation") return orderForInterfaceLayer(message.data, world);
  if (message.name == "zvpimInstallProduct") return orderForSetup(message.data, false);
  if (message.name == "zvpimUnInstallProduct") return orderForSetup(message.data, true);
  return std::nullopt;
}

}  // namespace test
