/*
 * Checks how the files of a download session are read and how what it holds is released. The
 * fixture points the session's temporary folder and its manifest at the folder of the test
 * machine, so a test writes a file there and then sends the notification that reads it. Results
 * show up in two places: in the fields of the session and its assets, and in the messages that
 * requests() cuts out for one notification. Tests about single assets have to call readManifest
 * first, because that fills assetContainers.
 */
#include <gmock/gmock.h>

#include "sessions/DownloadAssets.h"
#include "tests/operations/ProductUtilities.h"
#include "tests/support/Markup.h"
#include "tests/support/Participants.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class SessionFilesTest : public test::ProductUtilitiesTest {
 protected:
  SessionFilesTest() {
    answer({"PARSE_MANIFEST_NOTIFICATION", "PARSE_PROXY_FILE_NOTIFICATION",
            "PARSE_VALIDATION_FILE_WORKFLOW", "ACQUIRE_DEPLOYMENT_LOCK", "RELEASE_DEPLOYEMENT_LOCK",
            "CLOSE_DLM_SESSION_NOTIFICATION", "CLEAN_EXTRACTED_MEDIA_FOLDER"});
    session->getCurrSessionData()->setTempLocation(panel.machine.path);
    session->getManifest()->setLocalFolderPath(panel.machine.path);
    session->getManifest()->setLocalFileName("manifest.xml");
  }

  // The media name also names its two companions: "one.zip" gives "/one.zip.check" and
  // "/one.zip.xml". The leading slash does not survive the parse, since the local file name is
  // read back as "one.zip".
  static std::string asset(const std::string& type, const std::string& name) {
    return "<asset><asset_type>" + type + "</asset_type><asset_path>/" + name +
           "</asset_path><validation_data>/" + name + ".check</validation_data><proxy_data>/" +
           name + ".xml</proxy_data></asset>";
  }
  void readManifest(const std::string& assets) {
    panel.machine.write("manifest.xml",
                        "<manifest><asset_list>" + assets + "</asset_list></manifest>");
    notify(notifications::ProductUtilitiesCommand::PARSE_MANIFEST_NOTIFICATION_COMMAND, session);
  }
  // What the interface layer got meanwhile.
  std::vector<std::pair<std::string, std::string>> requests(const char* notification) {
    // Counting first keeps out whatever the host had received before, so the result holds only
    // what this one notification caused.
    const std::size_t before = panel.host.messages().size();
    test::send(notification, session);
    std::vector<std::pair<std::string, std::string>> requests;
    const auto messages = panel.host.messages();
    for (std::size_t i = before; i < messages.size(); ++i) {
      requests.emplace_back(messages[i].message, test::markup(messages[i].xmlData));
    }
    return requests;
  }
};

TEST_F(SessionFilesTest, AnAssetThatNothingCanOpenIsLeftOut) {
  // Of the three types only "tape" is dropped. The other two keep the order of the manifest.
  readManifest(asset("zip", "one.zip") + asset("tape", "two.tape") + asset("dmg", "three.dmg"));
  std::vector<std::string> names;
  for (const auto& asset : session->assetContainers) {
    names.push_back(asset->getAssetFile()->getLocalFileName());
  }
  EXPECT_THAT(names, ElementsAre("one.zip", "three.dmg"));

  // The assets of the first read are removed, so that an empty list at the end shows that the
  // broken manifest added none.
  session->assetContainers.clear();
  panel.machine.write("manifest.xml", "<manifest>");
  const test::LogCapture log;
  notify(notifications::ProductUtilitiesCommand::PARSE_MANIFEST_NOTIFICATION_COMMAND, session);
  EXPECT_THAT(session->assetContainers, IsEmpty());
  EXPECT_TRUE(log.has(
      50, "Failed to init xmlParser with data in manifest from " + panel.machine / "manifest.xml"));
}

TEST_F(SessionFilesTest, TheAssetsFilesSayHowItIsCheckedAndLaunched) {
  readManifest(asset("zip", "one.zip"));
  // The index counts from 1, so this makes the only asset the current one. PARSE_PROXY_FILE and
  // the calls of getCurrentAsset() below depend on it.
  session->currentAssetIndex = 1;
  const BaseDownloadAssetFile& file = *session->getCurrentAsset()->getAssetFile();
  const struct {
    const char* proxy;
    const char* launchPath;
  } cases[] = {
      {"<PayloadInfo><AppLaunch path=\"[INSTALLDIR]/Draw.app/Draw\"/></PayloadInfo>",
       "[INSTALLDIR]/Draw.app/Draw"},
      {"no document", "[INSTALLDIR]/Draw.app/Draw"},
      {"<PayloadInfo><AppLaunch/></PayloadInfo>", ""},
  };
  // The order of the cases matters, because they share one session. An unreadable proxy file
  // leaves launchPath alone, so the second case still expects the path that the first one set. A
  // readable file without a path empties it.
  for (const auto& [proxy, launchPath] : cases) {
    panel.machine.write("one.zip.xml", proxy);
    notify(notifications::ProductUtilitiesCommand::PARSE_PROXY_FILE_NOTIFICATION_COMMAND, session);
    EXPECT_EQ(session->launchPath, launchPath) << proxy;
  }
  EXPECT_EQ(file.getProxyFilePath(), panel.machine / "one.zip.xml");
  // This command takes the asset as its body, where the two parse commands before it take the
  // session.
  notify(notifications::ProductUtilitiesCommand::PARSE_VALIDATION_FILE_WORKFLOW_COMMAND,
         session->getCurrentAsset());
  EXPECT_EQ(file.getValidationFilePath(), panel.machine / "one.zip.check");
}

TEST_F(SessionFilesTest, TheDeploymentLockIsTakenAndGivenBack) {
  // Matches a list of exactly one message, so a second request to the host would fail the test
  // too.
  const auto job = [](const std::string& operation) {
    return ElementsAre(Pair("PerformSessionJob", "<dlmargs><SessionKey>1</SessionKey><operation>" +
                                                     operation + "</operation></dlmargs>"));
  };
  EXPECT_THAT(requests("ACQUIRE_DEPLOYMENT_LOCK"), job("acquireDeployementLock"));
  EXPECT_TRUE(panel.host.messages().back().isAsync);

  // The release is sent synchronously, so the failed result is at hand when the command goes on,
  // and the error is in the log as soon as requests() returns.
  panel.host.answer("PerformSessionJob", "<output><result>failed</result></output>");
  const test::LogCapture log;
  EXPECT_THAT(requests("RELEASE_DEPLOYEMENT_LOCK"), job("releaseCurrentDeploymentLock"));
  EXPECT_FALSE(panel.host.messages().back().isAsync);
  EXPECT_TRUE(log.has(50, "Error received from interface layer while releasing deployment lock"));
}

TEST_F(SessionFilesTest, WhatWasExtractedGoesWithTheSession) {
  readManifest(asset("zip", "one.zip") + asset("dmg", "two.dmg") + asset("zip", "three.zip"));
  // Unmounting goes up to the current asset: with index 2 of three, containers 0 and 1 are
  // unmounted and the third is not. Neither the asset type nor an empty location leaves one out,
  // and the session is closed after the unmounts.
  session->currentAssetIndex = 2;
  session->assetContainers[0]->getAssetFile()->extractedMediaLocation = "/one";
  session->assetContainers[1]->getAssetFile()->extractedMediaLocation.clear();
  EXPECT_THAT(
      requests("CLOSE_DLM_SESSION_NOTIFICATION"),
      ElementsAre(Pair("unmountDmg", "<dlmargs><dirPath>/one</dirPath></dlmargs>"),
                  Pair("unmountDmg", "<dlmargs><dirPath/></dlmargs>"),
                  Pair("closeSessionAsync", "<dlmargs><SessionKey>1</SessionKey></dlmargs>")));
}

}  // namespace
}  // namespace velto::ProductsPanel
