#include <gmock/gmock.h>

#include <functional>
#include <string>

#include "tests/stores/Medium.h"
#include "tests/support/InstallingPanel.h"
#include "tests/support/Mutations.h"

namespace velto::ProductsPanel {
namespace {

using testing::IsEmpty;

constexpr char kManifest[] =
    "<manifest><asset_list><asset><asset_size>8</asset_size><asset_type>7z</asset_type>"
    "<asset_path>/draw/a.7z</asset_path><validation_data>/draw/a.val</validation_data>"
    "<proxy_data>/draw/proxy.xml</proxy_data></asset></asset_list></manifest>";
constexpr char kProxyFile[] = "<PayloadInfo><AppLaunch path='[INSTALLDIR]/Draw'/></PayloadInfo>";

// One product, which is installed again and again. A beta version makes way for it each time.
class DownloadedInstallMutations : public InstallingPanel {
 protected:
  DownloadedInstallMutations() {
    files = {{"manifest.xml", kManifest}, {"proxy.xml", kProxyFile}};
    medium.writeManifest(test::Medium::kEnglish);
    medium.add("App", "normal", test::Medium::kEnglish);
    medium.relateToCode("App", "conflict", "{Beta}");
    mediaInformation = "<output><result>success</result><mediaPayloadPath>" + medium.path +
                       "</mediaPayloadPath></output>";
    panel.host.answer("getInstalledPayloads",
                      "<result><installedVeltoCode>{Beta}</installedVeltoCode></result>");
    row->localizedProduct->productCode = "{App}";
    row->localizedProduct->downloadBaseURL = "https://server";
    row->baseProduct->removeConflicts = true;
  }

  // The session has the key "1".
  void beginInstall() {
    installedCodes.clear();
    row->isInstalled = row->isInstalledInSession = false;
    panel.sessionCount = 0;
    notify(notifications::InitializeProductSessionCommand::INIT_DOWNLOAD_WORKFLOW_COMMAND, row);
  }

  // Neither has the session ended nor does the user learn that it can't go on.
  bool isStuck() const {
    return panel.find("1") != nullptr && !row->isErrorShown() && panel.dialog() == nullptr;
  }

  // In the place of a result of that name, after so many earlier ones.
  void installWith(const std::string& damaged, const std::string& name, int earlier) {
    beginInstall();
    for (int left = earlier; !results.empty(); deliverResult()) {
      if (results.front().messageName == name && left-- == 0) break;
    }
    ASSERT_FALSE(results.empty());
    const NotificationDataVO original = results.front();
    results.front().messageData = damaged;
    while (deliverResult()) continue;
    // It said nothing, so the session still waits.
    if (isStuck()) results.push_back(original);
    while (deliverResult()) continue;
  }

  // Whatever came of it, the user can end it.
  void endInstall() {
    EXPECT_FALSE(isStuck());
    if (SingleProductSession* session = panel.find("1"))
      notify(notifications::ProductSessionStateManager::PRODUCT_CANCEL_CLICKED_COMMAND, session);
    while (deliverResult()) continue;
    ASSERT_THAT(panel.productSessions.getAllSessions(), IsEmpty());
    ASSERT_FALSE(row->isWorkflowActive());
  }
  void expectStillInstalls() {
    beginInstall();
    while (deliverResult()) continue;
    ASSERT_TRUE(row->isInstalledInSession);
    ASSERT_THAT(panel.productSessions.getAllSessions(), IsEmpty());
  }

  // Installs from damaged copies of the document.
  void damage(const std::string document, const std::function<void(const std::string&)>& store) {
    test::forEachMutation(document, 12, [&](const std::string& damaged) {
      store(damaged);
      beginInstall();
      while (deliverResult()) continue;
      endInstall();
    });
    store(document);
    expectStillInstalls();
  }

  ProductSessionData* row = addProduct("DRAW", "1.0", DeploymentType::ZORB);
  test::Medium medium;
};

TEST_F(DownloadedInstallMutations, OfResultsEndOrShowAnErrorOrGoOn) {
  const struct {
    const char* name;
    const char* elements;
    int earlier = 0;  // of that name
  } kinds[] = {
      {"DowloadPrepared", "<fileSize>8</fileSize><localFileName>a.zip</localFileName>"},
      {"DownloadProgress", "<bytesDownloaded>4</bytesDownloaded>", 3},
      {"DownloadProgress", "<isComplete>true</isComplete>"},
      {"ExtractionProgress", "<isComplete>true</isComplete><extractedPath>/draw</extractedPath>"},
      {"DeploymentLockUpdate", ""},
      {"InstallProgress", "<installationPercent>50.5</installationPercent>"},
      {"InstallProgress", "<isComplete>true</isComplete><exitCode>0</exitCode>"},
      {"InstallProgress", "<installationPercent>50.5</installationPercent>", 1},
      {"InstallProgress", "<isComplete>true</isComplete><exitCode>0</exitCode>", 1},
      {"CloseSessionResult", ""},
  };
  for (const auto& [name, elements, earlier] : kinds) {
    SCOPED_TRACE(name + std::string(elements));
    const std::string valid =
        std::string("<output><SessionKey>1</SessionKey>") + elements + "</output>";
    test::forEachMutation(valid, 6, [&, name = name, earlier = earlier](const auto& damaged) {
      installWith(damaged, name, earlier);
      endInstall();
    });
    expectStillInstalls();
  }
}

TEST_F(DownloadedInstallMutations, OfWhatToInstallEndOrShowAnError) {
  damage(kManifest, [this](const std::string& text) { files["manifest.xml"] = text; });
  damage(kProxyFile, [this](const std::string& text) { files["proxy.xml"] = text; });
  damage(mediaInformation, [this](const std::string& text) { mediaInformation = text; });
}

}  // namespace
}  // namespace velto::ProductsPanel
