/*
 * Checks what PIMDBInterface tells about installed products: versions, languages, folders, launch
 * paths and build versions. The fixture records one product, DRAW 2.0, together with its folder.
 * The tests then change the records, the folder or the locks and ask again through a read-only
 * PIMDBInterface. Failures appear as empty answers plus log lines, so the captured log is part of
 * most expectations. A PIMDBPass makes answers last for its scope, and several tests compare
 * questions asked inside and outside one.
 */
#include "pimdb/PIMDBInterface.h"

#include <algorithm>
#include <thread>

#include "tests/pimdb/PimDbFixture.h"
#include "tests/support/Database.h"
#include "tests/support/EngineClock.h"
#include "tests/support/LogCapture.h"

namespace velto::ProductsPanel {
namespace {

using test::k64;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

class PIMDBInterfaceTest : public test::PimDbFixture {
 protected:
  // Changes the record of DRAW 2.0 only, as another program might while a test is running.
  void store(ProductMetaInfoKey key, const char* value) {
    test::addMetaInfo("DRAW", "2.0", {{key, value}});
  }

  // Members are made in the order of their declaration: first the installed product, then the
  // session, and last the log, which therefore does not hold lines from the setup. The blank
  // before fr_FR in the language list is deliberate input for the test of whole languages.
  const std::string folder =
      test::installProduct(machine, "DRAW", "2.0",
                           {{ProductMetaInfoKey::InstallLang, "en_US, fr_FR,de_DE"},
                            {ProductMetaInfoKey::Platform, "OSX10-64"}});
  const test::Session session;
  const test::LogCapture log;
};

// Case does not matter, as "osx10" shows. A platform that is unknown or empty counts as 64-bit.
TEST_F(PIMDBInterfaceTest, PlatformsNameProcessorFamilies) {
  for (const char* platform : {"WIN32", "osx10", "OSX"}) {
    EXPECT_EQ(PIMDBInterface::platformToProcessorFamilyEnum(platform), ZV_PROCESSOR_32BIT)
        << platform;
  }
  for (const char* platform : {"OSX10-64", "WIN64", "other", ""}) {
    EXPECT_EQ(PIMDBInterface::platformToProcessorFamilyEnum(platform), k64) << platform;
  }
}

// The list is "en_US, fr_FR,de_DE" and has to hold the language as an exact entry between commas.
// "fr_FR" fails because its entry begins with a blank, "en" because it is only a part, and "EN_US"
// because of its case. An empty language asks for the product alone.
TEST_F(PIMDBInterfaceTest, IsInstalledInWholeLanguagesOnly) {
  const PIMDBInterface database(DB_READ_ONLY);
  const struct {
    const char* language;
    bool isInstalled;
  } cases[] = {
      {"", true},    {"en_US", true},  {"de_DE", true},
      {"en", false}, {"fr_FR", false}, {"EN_US", false},
  };
  for (const auto& [language, isInstalled] : cases) {
    EXPECT_EQ(database.isProductInstalledInLanguage("DRAW", "2.0", "OSX10-64", language),
              isInstalled)
        << language;
  }
  EXPECT_FALSE(database.isProductInstalledInLanguage("DRAW", "2.0", "OSX10", ""));
  // This search accepts part of an entry, so "en" finds the version although the stricter question
  // above denies it.
  EXPECT_THAT(database.versionsInstalledInLanguage("DRAW", "en", "OSX10-64"), ElementsAre("2.0"));
  EXPECT_THAT(database.versionsInstalledInLanguage("DRAW", "ja_JP", "OSX10-64"), IsEmpty());

  // The record stays, but a product whose folder is gone no longer counts as installed.
  std::filesystem::remove(folder);
  EXPECT_FALSE(database.isProductInstalledInLanguage("DRAW", "2.0", "OSX10-64", ""));
  EXPECT_THAT(log.texts(), IsEmpty()) << "not installed is no failure";
}

// The record of a version that has been patched stays, and names the patch.
TEST_F(PIMDBInterfaceTest, CountsThePatchInPlaceOfWhatItPatches) {
  // Asks the same thing three ways, which must agree: the list without a pass, the list within a
  // pass, and each version singly. The first list is taken before the pass begins, so it cannot
  // come from the pass. Comparing the count with 1 would also expose a version listed twice.
  const auto installed = [] {
    std::vector<std::string> versions =
        PIMDBInterface(DB_READ_ONLY).versionsInstalledInLanguage("DRAW", "", "OSX10-64");
    const PIMDBPass pass;
    const PIMDBInterface database(DB_READ_ONLY);
    EXPECT_EQ(database.versionsInstalledInLanguage("DRAW", "", "OSX10-64"), versions);
    for (const char* version : {"2.0", "2.1", "3.0"}) {
      EXPECT_EQ(database.isProductInstalledInLanguage("DRAW", version, "OSX10-64", ""),
                std::ranges::count(versions, version) == 1)
          << version;
    }
    return versions;
  };
  install("DRAW", "3.0");
  // The record of 2.0 now names 2.1, but a patch without a record hides nothing.
  store(ProductMetaInfoKey::LatestInstalledVersion, "2.1");
  EXPECT_THAT(installed(), UnorderedElementsAre("2.0", "3.0")) << "2.1 has no record";
  const std::string patched = install("DRAW", "2.1");
  EXPECT_THAT(installed(), UnorderedElementsAre("2.1", "3.0"));
  // The patch takes the place of 2.0 only while its own status is installed. The loop ends with
  // 2.1 installed again, which the next step relies on.
  for (const auto& [status, version] :
       {std::pair(ZV_STATUS_NOT_INSTALLED, "2.0"), std::pair(ZV_STATUS_INSTALLED, "2.1")}) {
    ASSERT_EQ(pimDbAddProduct(session, "DRAW", "2.1", k64, status), 0);
    EXPECT_THAT(installed(), UnorderedElementsAre(version, "3.0"));
  }
  std::filesystem::remove(patched);
  EXPECT_THAT(installed(), UnorderedElementsAre("2.0", "3.0")) << "the folder of 2.1 is gone";
  // A version that names itself as the latest has no patch.
  store(ProductMetaInfoKey::LatestInstalledVersion, "2.0");
  EXPECT_THAT(installed(), UnorderedElementsAre("2.0", "3.0")) << "the patch was undone";

  // With 2.1 back but no longer named by 2.0, the two count as separate versions.
  install("DRAW", "2.1");
  EXPECT_THAT(installed(), UnorderedElementsAre("2.0", "2.1", "3.0"));
  // The link also works from the other end: 2.1 names 2.0 as its base, and 2.0 disappears from the
  // list.
  test::addMetaInfo("DRAW", "2.1", {{ProductMetaInfoKey::BaseVersion, "2.0"}});
  EXPECT_THAT(installed(), UnorderedElementsAre("2.1", "3.0")) << "only the patch names the other";
}

TEST_F(PIMDBInterfaceTest, ResolvesTheLaunchPath) {
  const PIMDBInterface database(DB_READ_ONLY);
  const auto launchPath = [&] { return database.getAppLaunchPath("DRAW", "2.0", "OSX10-64"); };
  // The placeholder is written in small letters here and as "[InstallDir]" below, and both must be
  // replaced.
  store(ProductMetaInfoKey::AppLaunch, "[installdir]/Drawer.app");
  EXPECT_EQ(launchPath(), folder + "/Drawer.app");
  // The folder is moved without telling the database, and the path must follow it.
  std::filesystem::rename(folder, folder + " moved");
  EXPECT_EQ(launchPath(), folder + " moved/Drawer.app");
  // The placeholder is replaced wherever it stands, not only at the beginning.
  store(ProductMetaInfoKey::AppLaunch, "open:[InstallDir]");
  EXPECT_EQ(launchPath(), "open:" + folder + " moved");
  EXPECT_THAT(log.texts(), IsEmpty());

  // Without a folder the placeholder becomes empty while the rest of the text stays, and the
  // failure is logged once.
  std::filesystem::remove(folder + " moved");
  EXPECT_EQ(launchPath(), "open:");
  EXPECT_THAT(log.texts(), ElementsAre("pimDbGetProductInstallDir returned error = 10"));
}

// TOOL has a folder on record, yet an empty platform gives no launch path. The failed lookup is
// logged with error 10.
TEST_F(PIMDBInterfaceTest, ALaunchPathNeedsAPlatform) {
  const std::string tool = install("TOOL", "1.0");
  EXPECT_EQ(pimDbSetProductInstallDir(session, "TOOL", "1.0", k64, tool.c_str(), tool.c_str()), 0);
  const PIMDBInterface database(DB_READ_ONLY);
  EXPECT_EQ(database.getAppLaunchPath("TOOL", "1.0", ""), "");
  EXPECT_TRUE(log.has(50, "pimDbGetProductMetaInfo returned error = 10"));
}

TEST_F(PIMDBInterfaceTest, LogsWhatCannotBeRead) {
  // Opened before the lock is taken, so that each question fails by itself and not the opening.
  const PIMDBInterface database(DB_READ_ONLY);
  store(ProductMetaInfoKey::BuildVersion, "2.0.0.77");
  EXPECT_EQ(database.getInstalledBuildVersion("DRAW", "2.0", "OSX10-64"), "2.0.0.77");

  test::Database other(databasePath);
  other.run("BEGIN EXCLUSIVE");
  const test::EngineClock clock;
  EXPECT_FALSE(database.isProductInstalledInLanguage("DRAW", "2.0", "OSX10-64", "en_US"));
  EXPECT_THAT(database.versionsInstalledInLanguage("DRAW", "en_US", "OSX10-64"), IsEmpty());
  EXPECT_EQ(database.getInstalledDirectory("DRAW", "2.0", "OSX10-64"), "");
  EXPECT_EQ(database.getAppLaunchPath("DRAW", "2.0", "OSX10-64"), "");
  EXPECT_EQ(database.getInstalledBuildVersion("DRAW", "2.0", "OSX10-64"), "");
  // Each of the five questions logs one line, in the order they were asked. The 14 is the status
  // for a locked database.
  EXPECT_THAT(log.texts(), ElementsAre("pimDbGetProductInstallStatus returned error = 14",
                                       "pimDbGetProductInstalledVersions returned error = 14",
                                       "pimDbGetProductInstallDir returned error = 14",
                                       "pimDbGetProductLaunchPath returned error = 14",
                                       "pimDbGetProductMetaInfo returned error = 14"));
  EXPECT_THAT(
      log.lines(),
      Each(testing::AllOf(testing::Field(&test::LogCapture::Line::level, 50),
                          testing::Field(&test::LogCapture::Line::component, "PIMDBInterface"))));
}

// The pass begins while the file is locked and cannot read it. That failure must not stick: once
// the lock is gone, questions within the same pass are answered. The empty platform stands for
// 64-bit, which is what DRAW is recorded as.
TEST_F(PIMDBInterfaceTest, ALockDuringTheOpeningDoesNotSpoilAPass) {
  test::Database other(databasePath);
  other.run("BEGIN EXCLUSIVE");
  const test::EngineClock clock;
  const PIMDBPass pass;
  other.run("ROLLBACK");
  EXPECT_TRUE(PIMDBInterface(DB_READ_ONLY).isProductInstalledInLanguage("DRAW", "2.0", "", ""));
}

// Other programs change the database at any time.
TEST_F(PIMDBInterfaceTest, KnowsOnlyForOnePassWhatItWasTold) {
  // Asks both for the version and for the list, which must agree: the list has one entry if the
  // product is there and none if not.
  const auto isInstalled = [] {
    const PIMDBInterface database(DB_READ_ONLY);
    const bool isThere = database.isProductInstalledInLanguage("DRAW", "2.0", "OSX10-64", "en_US");
    EXPECT_EQ(database.versionsInstalledInLanguage("DRAW", "", "OSX10-64").size(), isThere);
    return isThere;
  };
  {
    const PIMDBPass pass;
    EXPECT_TRUE(isInstalled());
    // This write succeeds during the pass, so a pass must not hold a lock on the file.
    store(ProductMetaInfoKey::Name, "Others may write meanwhile");
    std::filesystem::remove(folder);
    // The folder is gone, but the pass keeps to its earlier answer.
    EXPECT_TRUE(isInstalled());
    {
      // An inner pass starts afresh and sees the change. When it ends, the outer one answers as
      // before.
      const PIMDBPass next;
      EXPECT_FALSE(isInstalled());
    }
    EXPECT_TRUE(isInstalled());
    // A pass belongs to the thread that made it, so another thread gets the present state.
    std::thread([&] { EXPECT_FALSE(isInstalled()) << "the pass is another thread's"; }).join();
  }
  EXPECT_FALSE(isInstalled());
}

// There is no database on this machine. The failed opening is logged once, and the questions after
// it return empty answers without adding a line of their own.
TEST(PIMDBInterface, IsSilentAfterAFailedOpen) {
  const test::Machine machine;
  const test::LogCapture log;
  const PIMDBInterface database(DB_READ_ONLY);
  EXPECT_FALSE(database.isProductInstalledInLanguage("DRAW", "2.0", "OSX10-64", ""));
  EXPECT_THAT(database.versionsInstalledInLanguage("DRAW", "", "OSX10-64"), IsEmpty());
  EXPECT_EQ(database.getInstalledDirectory("DRAW", "2.0", "OSX10-64"), "");
  EXPECT_EQ(database.getAppLaunchPath("DRAW", "2.0", "OSX10-64"), "");
  EXPECT_EQ(database.getInstalledBuildVersion("DRAW", "2.0", "OSX10-64"), "");
  EXPECT_THAT(log.texts(), ElementsAre("pimDbCreateSession returned error = 11"));
}

}  // namespace
}  // namespace velto::ProductsPanel
