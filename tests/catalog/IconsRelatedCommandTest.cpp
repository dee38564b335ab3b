/*
 * Follows the product icons from the request for a download to the files kept in the cache folder.
 * A test calls prefetch, which makes the command send a job to the interface layer, then receive
 * or finish, which play the end of that download, and looks at the icon state, the logged errors
 * and the folder. The folder holds the icons, their tag and a hash, and the tag is offered to the
 * server only while these agree. Since receive writes to the file named by the latest job, a
 * prefetch has to come before it.
 */
#include "catalog/IconsRelatedCommand.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>

#include "catalog/IconDimension.h"
#include "core/base/NotificationDataVO.h"
#include "global/PrefsManagerWrapper.h"
#include "global/ProductsAppConfiguration.h"
#include "sessions/DownloadableFile.h"
#include "tests/support/LocalConfiguration.h"
#include "tests/support/Panel.h"
#include "tests/support/WhenMade.h"

namespace velto::ProductsPanel {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::MatchesRegex;
using testing::Pair;
using Configuration = ProductsAppConfiguration;

// The payload turns up unchanged behind "data:image/png;base64," in the icon path, so short texts
// such as "24" are enough to tell icons apart.
std::string icon(const std::string& sapCode, const std::string& version,
                 const std::string& payload) {
  return "<productIcon sapCode=\"" + sapCode + "\" version=\"" + version + "\"><iconPayload>" +
         payload + "</iconPayload></productIcon>";
}

const std::string kIcons =
    "<icons><icon size=\"64x64\">" + icon("DRAW", "15.0", "AAAA") + "</icon></icons>";

constexpr char kCorrupted[] = "Icons seem to be corrupted. Deleting the cached folder...";

class IconsRelatedCommandTest : public testing::Test {
 protected:
  // Two of the tests change the static settings of Configuration, so they are set again before
  // each test.
  IconsRelatedCommandTest() {
    Configuration::initGlobalConfigurations();
    panel.screen.setDPIType(false);
    // The job takes its session key from the first of these and its target folder from the second,
    // so "K" and not "I" is expected in it.
    sessions.ffcSessionInfo = {"K", panel.machine / "catalogue"};
    sessions.iconSessionInfo = {"I", panel.machine / "icons"};
    for (const char* name :
         {"PREFETCH_PRODUCTS_ICONS", "ICONS_PREFETCH_RESULT", "INVALIDATE_ICONS_ETAG_COMMAND"}) {
      FacadeWrapper::getInstance()->registerCommand(name, &command);
    }
  }

  // Returns the job that the interface layer got.
  std::string prefetch() {
    notify(notifications::IconsRelatedCommand::PREFETCH_PRODUCTS_ICONS);
    return panel.host.lastDocument();
  }
  // This runs a whole prefetch, so it also leaves a new job behind that a following receive can
  // complete.
  std::string offeredEtag() {
    prefetch();
    return sessions.getIconDownloadableFile()->GetHeader("If-None-Match");
  }
  // Lets the download end with that file. Returns the notifications that follow.
  std::vector<std::string> receive(const std::string& content, const std::string& etag) {
    // The command reads the file when it hears of the result, so the file has to be in place
    // before finish notifies it.
    panel.machine.write("icons/" + sessions.getIconDownloadableFile()->getLocalFileName(), content);
    return finish(etag);
  }
  // Called directly, this ends a download for which no file was written.
  std::vector<std::string> finish(const std::string& etag) {
    // Set beforehand, so that THERE or MISSING afterwards can only come from the handling of this
    // result.
    panel.data.icons = IconsState::ON_THEIR_WAY;
    const NotificationDataVO result{
        "DownloadProgress",
        "<output><SessionKey>K</SessionKey><isComplete>true</isComplete><ETAG>" + etag +
            "</ETAG></output>"};
    const test::SentNotifications sent;
    notify(notifications::IconsRelatedCommand::ICONS_PREFETCH_RESULT, &result);
    // Holds the errors of the latest result only. Lines of other components and of levels below 40
    // are left out.
    errors.clear();
    for (const auto& line : sent.log.lines()) {
      if (line.component == "IconsRelatedCommand" && line.level >= 40) errors.push_back(line.text);
    }
    return sent.names();
  }
  std::string kept(const std::string& name) const { return test::contentOf(folder + "/" + name); }
  std::string iconOf(const std::string& sapCode, const std::string& version,
                     iconDimension size) const {
    return panel.data.getCachedIconPath(size, sapCode, version);
  }

  // Only the last test hands this to the panel. It is moved from there, so it can't be used a
  // second time.
  PrefsManagerWrapper redirection = test::redirection("https://icons.test", "https://mirror.test");
  test::Panel panel;
  GlobalSessionData& sessions = panel.session.globalSessionData;
  // Needs the panel, so it must stay declared after it.
  const std::string folder = panel.data.getPersistentIconsDBPath();
  IconsRelatedCommand command;
  std::vector<std::string> errors;
};

TEST_F(IconsRelatedCommandTest, AFirstRunGetsAndKeepsTheIcons) {
  EXPECT_THAT(folder, testing::EndsWith(
                          "Library/Application Support/Velto/YELM/com.velto.vorq.apps/Icons"));
  // Building the panel doesn't make the folder; the prefetch does, before any icon has come.
  EXPECT_FALSE(std::filesystem::exists(folder));
  // Has to be scripted before the prefetch, because the reply goes into the job as its x-api-key
  // header.
  panel.host.answer("getQWSClientID", "client");
  const std::string job = prefetch();
  // With nothing in the cache the tag offered is 0, which asks for the icons in any case.
  EXPECT_EQ(
      job,
      "<dlmargs><SessionKey>K</SessionKey><proxyUserName/><proxyPassword/>"
      "<operation>downloadCompleteFile</operation><noRetryRequired>false</noRetryRequired>"
      "<serverFilePath>https://services.invalid/velto-ffc-external/core/v2/icons?clientID="
      "apps_panel_desktop</serverFilePath><localFilePath>" +
          panel.machine / "icons" + "</localFilePath><localFileName>" +
          sessions.getIconDownloadableFile()->getLocalFileName() +
          "</localFileName><skipHeadCall>true</skipHeadCall><validationFilePath/><headerData>"
          "<If-None-Match>0</If-None-Match><x-api-key>client</x-api-key></headerData></dlmargs>");
  EXPECT_TRUE(std::filesystem::is_directory(folder));

  EXPECT_THAT(receive(kIcons, "\"e1\""), ElementsAre("ICONS_PREFETCH_RESULT", "ICONS_PREFETCHED"));
  EXPECT_EQ(panel.data.icons, IconsState::THERE);
  EXPECT_EQ(iconOf("DRAW", "15.0", iconDimension::SIZE_64), "data:image/png;base64,AAAA");
  // The tag is kept with its quotes, as the server sent it. The icons are kept byte for byte, and
  // the metadata is a hash of 40 upper-case hexadecimal digits.
  EXPECT_EQ(kept("cookie"), "\"e1\"");
  EXPECT_EQ(kept("icons"), kIcons);
  EXPECT_THAT(kept("metadata"), MatchesRegex("[0-9A-F]{40}"));
}

// The run that made them has had none.
TEST_F(IconsRelatedCommandTest, IconsThatComeLaterAreShownInTheRows) {
  // The row exists before the icons do, so receiving them has to update rows that are already
  // there.
  const ProductSessionData* row = panel.addRow("DRAW", "15.0");
  prefetch();
  receive(kIcons, "e1");
  EXPECT_EQ(row->baseProduct->iconPath, "data:image/png;base64,AAAA");
}

// Whoever owns the folder of the download may exchange it at any moment.
TEST_F(IconsRelatedCommandTest, KeepsTheIconsThatItHasRead) {
  prefetch();
  const std::string path = sessions.getIconDownloadableFile()->localPath();
  // The download is overwritten at the moment the metadata appears. The kept icons must still be
  // those that were read, and their hash must still match, or the tag would not be offered below.
  const test::WhenMade exchange(folder + "/metadata",
                                [&] { std::ofstream(path) << "another file"; });
  receive(kIcons, "e1");
  EXPECT_EQ(kept("icons"), kIcons);
  EXPECT_EQ(offeredEtag(), "e1");
}

TEST_F(IconsRelatedCommandTest, AnUnchangedFileIsReadFromTheCache) {
  prefetch();
  receive(kIcons, "e1");
  // With the icons in memory gone, those found below can only come from the cache.
  panel.data.iconPathsBySize.clear();
  EXPECT_EQ(offeredEtag(), "e1");
  // An empty download stands for an unchanged file: the command turns to the kept icons, and
  // neither they nor their tag are lost.
  EXPECT_THAT(receive("", "e1"), ElementsAre("ICONS_PREFETCH_RESULT", "ICONS_PREFETCHED"));
  EXPECT_EQ(panel.data.icons, IconsState::THERE);
  EXPECT_EQ(iconOf("DRAW", "15.0", iconDimension::SIZE_64), "data:image/png;base64,AAAA");
  EXPECT_EQ(kept("icons"), kIcons);
  EXPECT_EQ(offeredEtag(), "e1");
}

// The tag is offered only if the tag, the icons and the metadata are there and fit together.
// Otherwise the server could answer that nothing has changed although there is nothing usable to
// fall back on. The damaged metadata has the right length but the wrong digits, and a single added
// space is enough to damage the icons.
TEST_F(IconsRelatedCommandTest, OffersTheTagOnlyOfIconsThatItStored) {
  const auto write = [&](const char* name, const std::string& content) {
    std::ofstream(folder + "/" + name, std::ios::binary) << content;
  };
  const struct {
    const char* what;
    std::function<void()> change;
    const char* etag;
  } cases[] = {
      {"nothing", [] {}, "e1"},
      {"damaged metadata", [&] { write("metadata", std::string(40, 'A')); }, "0"},
      {"no metadata", [&] { std::filesystem::remove(folder + "/metadata"); }, "0"},
      {"damaged icons", [&] { write("icons", kIcons + " "); }, "0"},
      {"empty icons", [&] { write("icons", ""); }, "0"},
      {"no icons", [&] { std::filesystem::remove(folder + "/icons"); }, "0"},
      {"an empty tag", [&] { write("cookie", ""); }, "0"},
      {"an invalid tag",
       [] { notify(notifications::IconsRelatedCommand::INVALIDATE_ICONS_ETAG_COMMAND); }, "0"},
  };
  for (const auto& [what, change, etag] : cases) {
    prefetch();
    // Writes the three files anew, so the damage done by one row doesn't reach the next.
    receive(kIcons, "e1");
    change();
    EXPECT_EQ(offeredEtag(), etag) << what;
  }
  // These two checks look at what the last row left behind, so the invalid tag has to remain the
  // last one.
  EXPECT_FALSE(std::filesystem::exists(folder + "/cookie"));
  EXPECT_EQ(kept("icons"), kIcons) << "only the tag is invalid";
}

// A network may answer with its sign-in page. The run goes on without icons, and the next one asks
// for all of them.
TEST_F(IconsRelatedCommandTest, WhatIsNoIconsTakesTheKeptOnesAlong) {
  // The last one can't be read as a text in any encoding.
  for (const char* content : {"<html/>", "<html><br>Sign in</html>",
                              "<icons><icon size=", "no markup", "<icons>\xC3 </icons>"}) {
    prefetch();
    receive(kIcons, "e1");
    // The cache is filled by now, so this second download shows what a bad file does to good icons
    // that were kept earlier.
    prefetch();
    const std::string path = sessions.getIconDownloadableFile()->localPath();
    EXPECT_THAT(receive(content, "e2"), ElementsAre("ICONS_PREFETCH_RESULT", "ICONS_PREFETCHED"));
    // The error names the downloaded file, but the deletion concerns the cache, and it takes the
    // whole folder.
    EXPECT_THAT(errors, ElementsAre("Icons Xml is invalid at path " + path, kCorrupted));
    EXPECT_EQ(panel.data.icons, IconsState::MISSING) << content;
    EXPECT_FALSE(std::filesystem::exists(folder)) << content;
    EXPECT_EQ(offeredEtag(), "0");
  }
  // Completes the job that the last offeredEtag sent.
  receive(kIcons, "e1");
  std::ofstream(folder + "/icons") << "<html/>";
  // The download is empty, so the kept file is read. It is no longer a list of icons, and the
  // state ends as MISSING although the tag is the expected one.
  receive("", "e1");
  EXPECT_EQ(panel.data.icons, IconsState::MISSING);
  EXPECT_EQ(offeredEtag(), "0");
}

TEST_F(IconsRelatedCommandTest, MissingIconsAreForgotten) {
  prefetch();
  receive(kIcons, "e1");
  prefetch();
  const std::string path = sessions.getIconDownloadableFile()->localPath();
  // No file was written for this job. The command still announces the end of the prefetch, so that
  // whoever waits for it can go on.
  EXPECT_THAT(finish("e2"), ElementsAre("ICONS_PREFETCH_RESULT", "ICONS_PREFETCHED"));
  EXPECT_THAT(errors, ElementsAre("Icons Xml Path doesn't exist " + path, kCorrupted));
  EXPECT_FALSE(std::filesystem::exists(folder));

  // Without a tag in the result, the missing path is not reported, only the deletion.
  finish("");
  EXPECT_THAT(errors, ElementsAre(kCorrupted));
  // As after a reset.
  sessions.setIconDownloadableFile(nullptr);
  // Even without a file object the result must be answered with ICONS_PREFETCHED.
  EXPECT_THAT(finish(""), ElementsAre("ICONS_PREFETCH_RESULT", "ICONS_PREFETCHED"));
  EXPECT_EQ(panel.data.icons, IconsState::MISSING);
}

TEST_F(IconsRelatedCommandTest, SaysWhatItCannotKeep) {
  prefetch();
  // A folder of that name keeps the hash file from being written. The icons are shown all the
  // same, but without a hash their tag can't be offered.
  std::filesystem::create_directory(folder + "/metadata");
  receive(kIcons, "e1");
  EXPECT_THAT(errors, ElementsAre("parseAndSaveIconsFromNewFormatFile: Could not create hash file "
                                  "in icons cache location!"));
  EXPECT_NE(iconOf("DRAW", "15.0", iconDimension::SIZE_64), "");
  EXPECT_EQ(offeredEtag(), "0");

  std::filesystem::remove(folder + "/icons");
  // A folder with something in it can't be replaced by a file, so this time the icons themselves
  // can't be kept, and the cache is deleted.
  std::filesystem::create_directories(folder + "/icons/in the way");
  receive(kIcons, "");
  // Contains, because other errors may be logged beside this one.
  EXPECT_THAT(errors, Contains("parseAndSaveIconsFromNewFormatFile: Could not copy icon file to "
                               "cached location!"));
  EXPECT_FALSE(std::filesystem::exists(folder));
}

// A size without a value of its own, here 48x48, goes to SIZE_OTHER. For the same product and
// version the later icon wins, so "96" replaces "old". Empty codes are kept under an empty key,
// and icons without a size, here those of FILM, are dropped.
TEST_F(IconsRelatedCommandTest, FilesIconsBySizeAndVersion) {
  prefetch();
  receive("<icons><icon size=\"24x24\">" + icon("DRAW", "15.0", "24") +
              "</icon><icon size=\"32x32\">" + icon("DRAW", "15.0", "32") +
              "</icon><icon size=\"48x48\">" + icon("DRAW", "15.0", "48") +
              "</icon><icon size=\"96x96\">" + icon("DRAW", "15.0", "old") +
              icon("DRAW", "15.0", "96") + icon("DRAW", "14.0", "96b") + icon("", "", "") +
              "</icon><icon>" + icon("FILM", "1.0", "none") + "</icon></icons>",
          "e1");
  const auto reference = [](const std::string& payload) {
    return "data:image/png;base64," + payload;
  };
  const auto only = [&](const char* payload) {
    return ElementsAre(Pair(Pair("DRAW", "15.0"), reference(payload)));
  };
  EXPECT_THAT(
      panel.data.iconPathsBySize,
      ElementsAre(
          Pair(iconDimension::SIZE_24, only("24")), Pair(iconDimension::SIZE_32, only("32")),
          Pair(iconDimension::SIZE_OTHER, only("48")),
          Pair(iconDimension::SIZE_96, ElementsAre(Pair(Pair("", ""), reference("")),
                                                   Pair(Pair("DRAW", "14.0"), reference("96b")),
                                                   Pair(Pair("DRAW", "15.0"), reference("96"))))));
}

TEST_F(IconsRelatedCommandTest, TheOldFormHasAPictureForEachProduct) {
  Configuration::parseNewIconUrl = false;
  prefetch();
  // The value for DRAW is decoded and written to a picture file whose content is "PNG". The one
  // for FILM can't be decoded, which is logged but doesn't cost DRAW its picture.
  receive(
      "<Icons><map><entry><key>DRAW</key><value>UE5H</value></entry>"
      "<entry><key>FILM</key><value>no code!</value></entry></map></Icons>",
      "e1");
  EXPECT_EQ(panel.data.icons, IconsState::THERE);
  EXPECT_THAT(errors, ElementsAre(HasSubstr("Could not parse icon xml at path - " +
                                            panel.machine / "icons/")));
  ASSERT_THAT(panel.data.iconPathsBySapCode, ElementsAre(Pair("DRAW", HasSubstr(".png"))));
  EXPECT_EQ(test::contentOf(panel.data.iconPathsBySapCode["DRAW"]), "PNG");
  // The prefetch has made the folder, but in the old form no icons, tag or hash are put there.
  EXPECT_TRUE(std::filesystem::is_empty(folder)) << "nothing is kept";

  // In this form even a file that can't be read counts as icons being there. Only a file that
  // doesn't exist, as in the next download, makes them MISSING.
  receive("no markup", "e1");
  EXPECT_EQ(panel.data.icons, IconsState::THERE);
  prefetch();
  finish("e1");
  EXPECT_EQ(panel.data.icons, IconsState::MISSING);
}

TEST_F(IconsRelatedCommandTest, AsksForWhatTheScreenNeeds) {
  // The address already has a query, so the hidpi parameter must be joined with an ampersand,
  // which the job carries escaped.
  Configuration::PRODS_ICON_FILE_URL = "https://icons.test/all?a=b";
  panel.data.localConfig = std::make_unique<PrefsManagerWrapper>(std::move(redirection));
  panel.screen.setDPIType(true);
  // Makes this a periodic run. The job is expected to say that no retry is required, while the one
  // in the first test says the opposite.
  panel.data.refreshes.add({RefreshScope::ALL, RefreshSource::PERIODIC});
  panel.data.refreshes.beginFullRun();
  // This reply is an error and no key, so the x-api-key header must be missing from the job.
  panel.host.answer("getQWSClientID", "MethodNotFoundError");
  // The setting is only logged: the job is sent nevertheless.
  Configuration::SHOULD_PREFETCH_ICONS = false;
  const test::LogCapture log;
  const std::string job = prefetch();
  EXPECT_THAT(job, HasSubstr("<serverFilePath>https://mirror.test/all?a=b&amp;hidpi=true<"));
  EXPECT_THAT(job, HasSubstr("<noRetryRequired>true<"));
  EXPECT_THAT(job, HasSubstr("<headerData><If-None-Match>0</If-None-Match></headerData>"));
  EXPECT_TRUE(log.has(40, "QZMConfiguration says not to download icons"));
}

}  // namespace
}  // namespace velto::ProductsPanel
