/*
 * A fixture that takes an installed product through its removal. addProduct() makes the row and
 * tells the host that the product is there, uninstall() opens the session and answers its dialog,
 * and startRemoval() goes on until the document runs. A test then ends the session its own way and
 * calls expectClosed(). The set installedCodes is shared with the host's answers, so changing it
 * changes what counts as installed.
 */
#pragma once

#include <gtest/gtest.h>

#include <set>
#include <string>

#include "catalog/LocalizedProduct.h"
#include "tests/support/BusinessLayer.h"
#include "tests/support/InterfaceLayer.h"

namespace velto::ProductsPanel {

// Removals of products that the interface layer installed, from the click to the end.
class Removals : public testing::Test {
 protected:
  static constexpr auto kSessions = QueueNotificationVo::PRODUCT_SESSIONS;

  Removals() { test::answerInstalled(panel.host, installedCodes); }

  // An installed product, which its own installer knows by "{code}".
  ProductSessionData* addProduct(const std::string& sapCode,
                                 DeploymentType packageType = DeploymentType::ZORB) {
    ProductSessionData* row = panel.addRow(sapCode, "1.0", packageType);
    const std::string code = "{" + sapCode + "}";
    // The two package types are recognised by different codes. Each has to be set both on the
    // product and in the row's list of installed codes.
    if (packageType == DeploymentType::ZORB) {
      row->localizedProduct->productCode = code;
      row->installedCodes = {code};
    } else {
      row->localizedProduct->packageCode = code;
      row->installedPackageCodes = {code};
    }
    row->sessionPreferences->installLanguage.set("en_US");
    row->isInstalled = true;
    row->setCurrentProdViewMode(ProductViewMode::INSTALLED);
    installedCodes.insert(code);
    return row;
  }

  // Uninstall is clicked, and the preferences are kept.
  SingleProductSession* uninstall(ProductSessionData* row) {
    notify(notifications::InitializeProductSessionCommand::INIT_UNINSTALL_WORKFLOW_COMMAND, row);
    panel.answerDialog("primary");
    return panel.productSessions.getAppropriateSessionProxyForViewVo(row->viewContext);
  }
  // The document runs when this returns.
  SingleProductSession* startRemoval(ProductSessionData* row) {
    SingleProductSession* session = uninstall(row);
    // After the dialog the session waits for the deployment lock, and this message grants it.
    panel.deliver(session->sessionId(), "DeploymentLockUpdate");
    EXPECT_EQ(session->uninstallStep, UninstallStep::DOCUMENT_RUNNING);
    panel.takeJobs();
    return session;
  }
  // Cancel is clicked, or all have to end.
  static void cancel(SingleProductSession* session) {
    notify(notifications::ProductSessionUninstallManager::END_UNINSTALL_WORKFLOW_COMMAND, session);
  }
  void expectClosed(SingleProductSession* session) {
    // Copied first, because the session is gone once the result has been delivered.
    const std::string key = session->sessionId();
    panel.deliver(key, "CloseSessionResult");
    EXPECT_EQ(panel.find(key), nullptr);
    // These checks look at the whole panel, so no other session may be open when this is called.
    EXPECT_TRUE(panel.allSessions.areAllSessionsClosed());
    EXPECT_TRUE(panel.manager.isQuitEnabled);
    EXPECT_EQ(queues.getCurrentActiveSessionJobQueueElement(kSessions), nullptr);
  }

  // Declared before panel and so destroyed after it, because the host answers from this set.
  std::set<std::string> installedCodes;
  test::BusinessLayer panel;
  // Bound to a part of panel, so it has to be declared after it.
  GlobalSessionData& queues = panel.session.globalSessionData;
};

}  // namespace velto::ProductsPanel
