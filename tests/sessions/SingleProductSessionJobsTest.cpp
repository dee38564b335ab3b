#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <vector>

#include "sessions/DownloadAssets.h"
#include "sessions/SingleProductSession.h"
#include "tests/support/Conflicts.h"
#include "tests/support/Markup.h"
#include "tests/support/Panel.h"

namespace velto::ProductsPanel {
namespace {

using test::conflict;
using test::headlessConflict;
using test::markup;
using Conflict = ConflictingProcessVO::_conflictingProcessData;

class SingleProductSessionJobsTest : public testing::Test {
 protected:
  // With its first asset at hand.
  void installFrom(ProductSessionData* newRow, ZVProductWorkflow workflow = ZV_INSTALL_WORKFLOW) {
    session = std::make_unique<SingleProductSession>(newRow, workflow);
    session->getCurrSessionData()->setSessionId("S");
    session->getCurrSessionData()->setTempLocation(panel.machine.path);
    session->analyticsFilePath = "/codes";
    session->addDownloadAsset("<asset><asset_type>zip</asset_type></asset>");
    session->moveToNextAssetContainer();
    asset = session->getCurrentAsset()->getAssetFile();
  }

  std::string installJob(std::string job = "") const {
    session->getStartInstallationQZMNativeArgumentXml(job);
    return markup(job);
  }
  std::string removalJob() const {
    std::string job;
    session->getStartUninstallationQZMNativeArgumentXml(job);
    return markup(job);
  }

  // The service has named one process for the version.
  void addConflict(const std::string& version, const Conflict& conflict) const {
    ConflictingProcessVO::_singleAppData app;
    app.sapCode = "DRAW";
    app.version = version;
    session->conflictingProcessData.conflictsByApp.push_back({app, {conflict}});
  }

  test::Panel panel;
  ProductSessionData* row = panel.addRow("DRAW", "1.0");
  std::unique_ptr<SingleProductSession> session;
  BaseDownloadAssetFile* asset = nullptr;
};

TEST_F(SingleProductSessionJobsTest, InstallsWithWhatTheMediaSay) {
  row->localizedProduct->deVersion = "9.0";
  installFrom(row);
  asset->mediaPayloadPath = "/media/payloads";
  asset->deploymentXml =
      "<Deployment><Properties><Property name=\"own\">1</Property></Properties><Payloads/>"
      "</Deployment>";
  asset->deployArgsXml = "<deployArgs><arg>--own=1</arg></deployArgs>";
  const std::string end =
      "<DEVersion>9.0</DEVersion><deployArgs><arg>--own=1</arg><arg>--skipSync=1</arg></deployArgs>"
      "</dlmargs>";
  EXPECT_EQ(installJob("<dlmargs><given/></dlmargs>"),
            "<dlmargs><given/><SessionKey>S</SessionKey><operation>startInstallation</operation>"
            "<mediaPayloadPath>/media/payloads</mediaPayloadPath><deploymentXml><Deployment>"
            "<Properties><Property name=\"own\">1</Property>"
            "<Property name=\"prefMigration\">FALSE</Property>"
            "<Property name=\"analyticsFilePath\">/codes</Property></Properties><Payloads/>"
            "</Deployment></deploymentXml>" +
                end);

  session->request.presetOptions = {{DialogOption::IMPORT_PREFERENCES, true}};
  addConflict("1.0", {});
  const std::string job = installJob();
  const std::string path = session->getConflicingProcessInstallParamValue();
  const std::string folder = path.substr(0, path.rfind('/') + 1);
  EXPECT_THAT(job, testing::HasSubstr("<Property name=\"prefMigration\">TRUE</Property>"
                                      "<Property name=\"conflictingProcessInfo\">" +
                                      folder));
}

TEST_F(SingleProductSessionJobsTest, InstallsAPackageOfAnotherInstaller) {
  ProductSessionData* film = panel.addRow("FILM", "1.0", DeploymentType::APPLE_PACKAGE);
  film->localizedProduct->deVersion = "9.0";
  installFrom(film);
  asset->deploymentXml = "no markup";
  EXPECT_EQ(installJob(),
            "<dlmargs><SessionKey>S</SessionKey><operation>startInstallation</operation>"
            "<mediaPayloadPath/><deploymentXml/><deployArgs><arg>--skipSync=1</arg>"
            "<arg>--nonZORBMode=1</arg></deployArgs></dlmargs>");
}

TEST_F(SingleProductSessionJobsTest, RemovesOneDocumentAfterTheOther) {
  const auto addDocuments = [this] {
    for (const char* name : {"first", "second"}) {
      session->uninstallData.addUninstallXmlToList(std::string("<Deployment><Properties/><") +
                                                   name + "/></Deployment>");
    }
  };
  const auto job = [](const std::string& document, const std::string& argument = "") {
    return "<dlmargs><SessionKey>S</SessionKey><operation>startInstallation</operation>"
           "<mode>Uninstall</mode>" +
           document + "<deployArgs><arg>--skipUninstallRUV=1</arg>" + argument +
           "</deployArgs></dlmargs>";
  };
  const std::string first =
      "<deploymentXml><Deployment><Properties/><first/></Deployment>"
      "</deploymentXml>";
  installFrom(row);
  addDocuments();
  EXPECT_EQ(removalJob(), job(first));
  session->currentAssetIndex = 0;
  EXPECT_EQ(removalJob(), "") << "an install has lost its asset";

  installFrom(row, ZV_UNINSTALL_WORKFLOW);
  addDocuments();
  session->currentAssetIndex = 0;
  row->installedPackageCodes = {"package"};
  const std::string otherPackage = "<arg>--nonZORBMode=1</arg>";
  EXPECT_EQ(removalJob(), job(first, otherPackage));
  EXPECT_EQ(removalJob(), job("<deploymentXml><Deployment><Properties/><second/></Deployment>"
                              "</deploymentXml>",
                              otherPackage));
  EXPECT_EQ(removalJob(), job("<deploymentXml/>", otherPackage)) << "none is left";
}

TEST_F(SingleProductSessionJobsTest, TellsTheInstallerWhatIsInTheWay) {
  installFrom(row);
  EXPECT_EQ(session->getConflicingProcessInstallParamValue(), "") << "the service named none";
  const Conflict small = conflict("draw<1>", "Draw");
  Conflict full = headlessConflict("tool", "Tool", "parent", "Parent", "/Tool.app");
  full.forceKillAllowed = true;
  Conflict elsewhere = full;
  elsewhere.relativePath = "/Other.app";
  addConflict("2.0", conflict("other version"));
  EXPECT_EQ(session->getConflicingProcessInstallParamValue(), "");
  for (const Conflict& conflict : {small, full, small, elsewhere}) addConflict("1.0", conflict);

  const std::string path = session->getConflicingProcessInstallParamValue();
  EXPECT_EQ(std::filesystem::path(path).parent_path(), panel.machine.path);
  const std::string tool =
      "<ConflictingProcess headless=\"true\" forceKillAllowed=\"true\" veltoOwned=\"false\">"
      "<RegularExpression>tool</RegularExpression><ProcessDisplayName>Tool</ProcessDisplayName>"
      "<ParentRegularExpression>parent</ParentRegularExpression>"
      "<ParentDisplayName>Parent</ParentDisplayName><RelativePath>/";
  const std::string end = ".app</RelativePath></ConflictingProcess>";
  EXPECT_EQ(markup(test::contentOf(path)),
            "<ConflictingProcesses><ConflictingProcess headless=\"false\" "
            "forceKillAllowed=\"false\" veltoOwned=\"false\"><RegularExpression>draw&lt;1&gt;"
            "</RegularExpression><ProcessDisplayName>Draw</ProcessDisplayName>"
            "</ConflictingProcess>" +
                tool + "Tool" + end + tool + "Other" + end + "</ConflictingProcesses>");

  EXPECT_NE(session->getConflicingProcessInstallParamValue(), path) << "the installer may read it";
  session->getCurrSessionData()->setTempLocation("");
  EXPECT_EQ(session->getConflicingProcessInstallParamValue(), "");
}

TEST_F(SingleProductSessionJobsTest, NamesTheSessionToClose) {
  installFrom(row);
  std::string job = "<dlmargs><operation>closeSession</operation></dlmargs>";
  session->getSessionCloseNativeArgument(job);
  EXPECT_EQ(markup(job),
            "<dlmargs><operation>closeSession</operation><SessionKey>S</SessionKey></dlmargs>");
}

}  // namespace
}  // namespace velto::ProductsPanel
