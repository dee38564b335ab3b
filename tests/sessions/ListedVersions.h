/*
 * Fills the panel with two products in an old and a new version, plus one with a notice, and turns
 * clicks into the notifications that the panel handles. Tests call showList() first, then click()
 * with a row's context and the mode of its button.
 */
#pragma once

#include <string>

#include "tests/catalog/Catalogue.h"
#include "tests/global/PreferenceStore.h"
#include "tests/global/UserAction.h"
#include "tests/support/InstallingPanel.h"
#include "ui/ResetAllDataCommand.h"

namespace velto::ProductsPanel {

// A list in which the versions 2.0 take the place of those that are installed, and a user who
// clicks there.
class ListedVersions : public InstallingPanel {
 protected:
  ListedVersions() {
    FacadeWrapper::getInstance()->registerCommand("RESET_ALL_DATA_COMMAND", &reset);
  }

  // The order matters: old data goes first, the installed codes must be known before the products
  // are resolved, and the visible list is refreshed last.
  void showList() {
    notify(notifications::ResetAllDataCommand::RESET_ALL_DATA_COMMAND);
    // These match the package codes that application() puts together from code and version, so
    // both 1.0 builds count as installed.
    installedCodes = {"DRAW-1.0", "PLAN-1.0"};
    const YELMUtils::XmlFields replaces = {{"updateVersion", "1.0"},
                                           {"uninstallVersions", "1.0,true"}};
    test::readCatalogue(
        panel, test::channel(
                   "qzm", application("NOTE", "1.0", {{"showNotice", "true"}}) +
                              application("DRAW", "1.0") + application("DRAW", "2.0", replaces) +
                              application("PLAN", "1.0") + application("PLAN", "2.0", replaces)));
    notify(notifications::ResolveAllProductsInTheListCommand::RESOLVE_ALL_PRODUCTS_IN_LIST_COMMAND);
    notify(notifications::RefreshProductsArrayListCommand::REFRESH_PRODUCTS_ARRAY_LIST_COMMAND);
  }

  static void click(const std::string& row, const std::string& mode) {
    // Only "Uninstall" is sent as an action of managing apps; other modes go out as property
    // actions.
    const NotificationDataVO action =
        test::userAction("<context>" + row + "</context><event>click</event><componentMode>" +
                             mode + "</componentMode>",
                         mode == "Uninstall" ? "userActionManageApp" : "userActionProperty");
    notify(notifications::ProductSessionUIEventsHandler::HANDLE_SESSION_RELATED_UI_EVENTS_COMMAND,
           &action);
  }

 private:
  // The entries are taken by value, as one is added here and the caller passes the same list for
  // two products.
  static std::string application(const std::string& sapCode, const std::string& version,
                                 YELMUtils::XmlFields entries = {}) {
    entries.emplace_back("proxyXml", "<PayloadInfo/>");
    const std::string build =
        test::languageSet("packageType='application' packageCode='" + sapCode + "-" + version + "'",
                          "en_US", "<urls><manifestURL>/manifest.xml</manifestURL></urls>");
    return test::product(sapCode, version, entries, test::platform("OSX10", build));
  }

  ResetAllDataCommand reset;
  // Works on the host of the panel in the base class, which is built before this member.
  const test::PreferenceStore store{panel.host};
};

}  // namespace velto::ProductsPanel
