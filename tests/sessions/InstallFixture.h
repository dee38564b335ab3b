/*
 * Puts a session right before its installation, so that tests can send one notification to the
 * command and see which ones it sends in turn. The constructor registers the command, gives the
 * session a folder and one zip asset and sets the state; followersOf() then does the sending and
 * returns the names.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "catalog/LocalizedProduct.h"
#include "sessions/DownloadAssets.h"
#include "sessions/ProductInstallationRelatedCommand.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"
#include "tests/support/Participants.h"
#include "tests/support/Sessions.h"

namespace test {

// A product that was downloaded and extracted, and the command that installs it. Nobody else
// answers.
class InstallFixture : public testing::Test {
 protected:
  InstallFixture() {
    auto* facade = velto::ProductsPanel::FacadeWrapper::getInstance();
    for (const char* name :
         {"FETCH_MEDIA_INFORMATION", "PARSE_MEDIA_INFORMATION", "START_INSTALL_NOTIFICATION",
          "INSTALL_PROGRESS_NOTIFICATION", "CANCEL_CURRENT_INSTALL_FILE",
          "GENERATE_DEPLOYMENT_FILE_NON_ZORB", "RESUME_INSTALL_NOTIFICATION",
          "UPDATE_AFTER_INSTALL_DL_PROGRESS_NOTIFICATION",
          "UPDATE_AFTER_INSTALL_IL_PROGRESS_NOTIFICATION"}) {
      facade->registerCommand(name, &command);
    }
    session->getCurrSessionData()->setTempLocation(panel.machine.path);
    session->addDownloadAsset(
        "<asset><asset_path>/draw.zip</asset_path><asset_type>zip"
        "</asset_type></asset>");
    // The asset has to be added first, since this makes it the current one that asset() reads.
    session->moveToNextAssetContainer();
    // The state is set directly, without running the download and extraction that come before it.
    session->setDLMState(velto::ProductsPanel::ASSET_HANDLING_WORKFLOW,
                         velto::ProductsPanel::INIT_INSTALL_STATE, {});
    row->sessionPreferences->installLanguage.set("en_US");
  }

  velto::ProductsPanel::BaseDownloadAssetFile& asset() const {
    return *session->getCurrentAsset()->getAssetFile();
  }

  // The names of the notifications that follow.
  static std::vector<std::string> followersOf(const char* name, const void* body) {
    // Has to exist before the send, because it records from its construction on.
    const SentNotifications sent;
    test::send(name, body);
    return sent.followers();
  }

  Panel panel;
  velto::ProductsPanel::ProductInstallationRelatedCommand command;
  // Initialised in the order of declaration: the session needs the panel, and the row below comes
  // from the session.
  velto::ProductsPanel::SingleProductSession* session = openSession(panel, "1.0");
  velto::ProductsPanel::ProductSessionData* row = session->row();
};

}  // namespace test
