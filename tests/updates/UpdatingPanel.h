/*
 * Sets up a panel on which tests can update products without a real updater. Adding a row offers
 * two updates for its product, and a click or an install's request then opens an update session.
 * From there the test plays the interface layer: it reports each step with the session's key, in
 * the order of downloads, lock and installs. Small helpers at the end read what the row shows.
 */
#pragma once

#include <memory>
#include <string>
#include <utility>

#include "catalog/ProductSessionData.h"
#include "catalog/ProductUpdateSessionData.h"
#include "clients/JobDocument.h"
#include "tests/support/BusinessLayer.h"
#include "tests/support/Updates.h"
#include "ui/BaseProdViewMode.h"
#include "ui/RowActions.h"
#include "updates/SingleUpdateSession.h"

namespace test {

// Ends the download of one update. A session asks for the deployment lock after the second.
constexpr char kDownloaded[] = "<result>success</result><downloadComplete>true</downloadComplete>";

// The panel with products that have two updates each, of 400 and of 600 bytes.
struct UpdatingPanel : BusinessLayer {
  // The channel named in a request is sent back as the reply, so a product called DRAW finds the
  // updates offered for DRAW and no others.
  UpdatingPanel() {
    // Each channel is for the product of its name.
    host.answer("getApplicableVeltoCodes", [](const auto& request) {
      return channelReply(
          velto::ProductsPanel::JobReply(request.xmlData).value("//recommendingChannel"));
    });
  }

  velto::ProductsPanel::ProductSessionData* addUpdatableRow(const std::string& code) {
    const auto size = [](const std::string& bytes) {
      return "<InstallFiles><File><Size>" + bytes + "</Size></File></InstallFiles>";
    };
    // Offered before the row is resolved, or the row would find no updates. DRAW gets "DRAW/1"
    // with 400 bytes and "DRAW/2" with 600.
    offerUpdates(
        *this, update(code + "/1", {code}, size("400")) + update(code + "/2", {code}, size("600")));
    velto::ProductsPanel::ProductSessionData* row = addRow(code, "1.0");
    // The updates apply to this code, so it has to be set before they are resolved.
    row->installedCodes = {code};
    velto::ProductsPanel::QZMGlobalCommonUtils::resolveUpdatesForActiveSession(row);
    return row;
  }

  // Adds a row and clicks its Update.
  velto::ProductsPanel::SingleUpdateSession* startUpdate(const std::string& code) {
    velto::ProductsPanel::ProductSessionData* row = addUpdatableRow(code);
    velto::ProductsPanel::handleUpdateClickAction(row);
    // The click returns nothing, so the session is looked up by the row's view context.
    return updateSessions.getAppropriateSessionProxyForViewVo(row->viewContext);
  }
  // Starts the updates of a product that was just installed. "updatesEnded" tells their end.
  velto::ProductsPanel::SingleUpdateSession* startUpdateAfterInstall(const std::string& code) {
    using namespace velto::ProductsPanel;
    ProductSessionData* row = addUpdatableRow(code);
    const std::string key = "install of " + code;
    auto session = std::make_unique<SingleProductSession>(row, ZV_INSTALL_WORKFLOW);
    // No install runs here: the session is put straight into the state in which it waits for its
    // updates.
    session->resetDLMSession();
    session->dlmState = PRODUCT_APPLY_UPDATES_AFTER_INSTALL_STATE;
    session->getCurrSessionData()->setSessionId(key);
    // The panel's product sessions own the session from here on, and the plain pointer is valid
    // until it closes.
    SingleProductSession* install =
        productSessions.addProductSessionAndProductProxy(key, std::move(session));
    const UpdateStateMachineVo request{row, {"updatesEnded"}, install, 1, {}};
    notify(notifications::InitUpdateSessionCommand::INIT_UPDATE_SESSION, &request);
    return updateSessions.getAppropriateSessionProxyForViewVo(row->viewContext);
  }
  // Up to the install of the first update.
  static velto::ProductsPanel::SingleUpdateSession* download(
      velto::ProductsPanel::SingleUpdateSession* session) {
    // Expects a session that is downloading, as a report in another state has no effect.
    for (int i = 0; i < 2; ++i) report(session, "UpdateDownloadProgress", kDownloaded);
    report(session, "DeploymentLockUpdate");
    return session;
  }

  // What the interface layer says about the session, besides its key.
  static void report(const velto::ProductsPanel::SingleUpdateSession* session,
                     const std::string& name, const std::string& content = "") {
    // The key leads the report to its session. Without content there is no result in it, which
    // tests use as a failure.
    const velto::ProductsPanel::NotificationDataVO result{
        name,
        "<output><SessionKey>" + session->sessionKey + "</SessionKey>" + content + "</output>"};
    velto::ProductsPanel::notify(
        velto::ProductsPanel::notifications::HandleUpdateSessionNativeData::
            HANDLE_UPDATE_SESSION_NATIVE_DATA,
        &result);
  }

  bool isOpen(const velto::ProductsPanel::SingleUpdateSession* session) const {
    return updateSessions.isRegistered(session);
  }
};

inline const velto::ProductsPanel::ProdProgressMode& progressOf(
    const velto::ProductsPanel::ProductSessionData* row) {
  // The cast to a reference throws std::bad_cast when the row shows another view, so a wrong view
  // fails the test instead of being misread.
  return dynamic_cast<const velto::ProductsPanel::ProdProgressMode&>(*row->currentView);
}
inline const velto::ProductsPanel::BaseErrorVo& errorOf(
    const velto::ProductsPanel::ProductSessionData* row) {
  // Throws in the same way if the row shows no error.
  return dynamic_cast<const velto::ProductsPanel::ProdErrorMode&>(*row->currentView).error;
}

}  // namespace test
