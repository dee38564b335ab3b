#include "stores/InstalledLocation.h"
#include "stores/MdbFunctions.h"
#include "stores/PdbFunctions.h"
#include "stores/QZAppsLib.h"
#include "tests/stores/StoresFixture.h"
#include "tests/support/Mutations.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {
namespace {

constexpr char kCatalogue[] = R"(<channels><channel>
<custom-data><custom-entry key="UninstallExclusion"><value>PNT</value></custom-entry></custom-data>
<products>
  <product id="DRAW"><platforms><platform id="osx10-64">
    <languageSet productCode="{Draw}"/>
  </platform></platforms></product>
  <product id="EDIT"><platforms><platform id="osx10-64">
    <languageSet productCode="veltoCode_NonZorb" bundleID="org.edit" bundleVersion="2"/>
    <languageSet productCode="veltoCode_NonZorb" packageType="zvPackage" packageCode="{EDIT-1.0}"/>
  </platform></platforms></product>
</products></channel></channels>)";

// One product, recorded in all stores, and its medium.
class StoresMutations : public test::StoresFixture {
 protected:
  StoresMutations() {
    const std::string folder = machine / "Applications/Draw", application = folder + "/Draw.app";
    std::filesystem::create_directories(application);
    std::filesystem::create_directories(machine / "medium");
    StoreSession* session = nullptr;
    EXPECT_EQ(mdbOpenSessionWithPath(&session, (machine / "medium").c_str(), true), 0);
    EXPECT_EQ(mdbCloseSession(session), 0);
    test::Database medium(mediumPath);
    shrinkPages(medium);
    medium.run("INSERT INTO Suites VALUES ('{Draw}', 'Draw', 'Art', 'Draw')");
    medium.run("INSERT INTO Payloads VALUES ('{Draw}', 'Art', 'Draw', '2.0', 'normal')");
    medium.run("INSERT INTO SuitePayloads VALUES ('{Draw}', '{Draw}')");
    medium.run("INSERT INTO PayloadData VALUES ('{Draw}', '0', 'ChannelID', 'updates')");
    medium.run(
        "INSERT INTO PayloadData VALUES ('{Draw}', '0', 'PayloadInfo', "
        "'<PayloadInfo><AppLaunch path=\"[INSTALLDIR]/Draw.app\"/></PayloadInfo>')");
    medium.run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 50) "
        "INSERT INTO Payloads SELECT i, 'Art', 'Brush', '1.0', 'normal' FROM n");
    EXPECT_EQ(merge(), 0);

    std::string alias;
    EXPECT_TRUE(pdbGetAliasDataForFile(application, alias));
    EXPECT_EQ(pdbOpenSession(&session, dbcore::kOpenOrCreate), 0);
    EXPECT_EQ(pdbAddPayload(session, "{Draw}", "Art", "Draw", "2.0", "s", nullptr, nullptr), 0);
    EXPECT_EQ(pdbSetInstallState(session, "{Draw}", 2), 0);
    for (const auto& [key, value] :
         std::map<const char*, std::string>{{"INSTALLDIR", folder},
                                            {"KeyFolder", "[INSTALLDIR]/Draw.app"},
                                            {"KeyFolderAlias", alias}}) {
      EXPECT_EQ(pdbSetPayloadData(session, "{Draw}", 0, key, value.c_str()), 0);
    }
    EXPECT_EQ(pdbCloseSession(session), 0);
    test::Database payloads(pathOf(Store::Payloads));
    shrinkPages(payloads);
    EXPECT_TRUE(QZAppsLib::CacheFFCxml(kCatalogue, true));
  }

  // So that less of the file is empty.
  static void shrinkPages(test::Database& database) {
    database.run("PRAGMA page_size = 512");
    database.run("VACUUM");
  }

  int merge() { return UpdateLocalMediaDB((machine / "medium").c_str(), nullptr); }
  Rows localPayloads() { return rows(Store::Media, "SELECT * FROM Payloads"); }

  // What other programs learn about the product.
  static std::string answers() {
    char path[1024] = "";
    unsigned size = sizeof path;
    pdbGetAppLaunchPath("{Draw}", path, &size);
    StoreSession* session = nullptr;
    bool canApply = false;
    if (pdbOpenSessionNoCreate(&session, dbcore::kOpenOrCreate) == 0) {
      pdbCanApplyUpdateForInventory(session, "updates", &canApply);
    }
    pdbCloseSession(session);
    return path + std::to_string(canApply) + std::to_string(QZAppsLib::CanUninstallZarvik());
  }

  const std::string mediumPath = machine / "medium/Media_db.db";
};

// The damaged one mustn't become the local store.
TEST_F(StoresMutations, AMediumIsMergedAfterADamagedOne) {
  const std::string valid = test::contentOf(mediumPath);
  const Rows payloads = localPayloads();
  ASSERT_THAT(payloads, testing::SizeIs(51));
  test::forEachMutation(valid, 100, [&](const std::string& damaged) {
    std::filesystem::remove(pathOf(Store::Media));
    machine.write("medium/Media_db.db", damaged);
    merge();
    machine.write("medium/Media_db.db", valid);
    EXPECT_EQ(merge(), 0);
    EXPECT_THAT(localPayloads(), testing::IsSupersetOf(payloads));
  });
}

TEST_F(StoresMutations, ADamagedStore) {
  const std::string expected = answers();
  EXPECT_EQ(expected, (machine / "Applications/Draw/Draw.app") + "10");
  for (const Store store : {Store::Payloads, Store::Media}) {
    const std::string path = pathOf(store), valid = test::contentOf(path);
    const auto write = [&](const std::string& content) {
      std::ofstream(path, std::ios::binary) << content;
    };
    test::forEachMutation(valid, 30, [&](const std::string& damaged) {
      write(damaged);
      answers();
      mdbPerformCleanup();
      merge();
    });
    write(valid);
  }
  EXPECT_EQ(answers(), expected);
}

TEST_F(StoresMutations, ADamagedCatalogue) {
  const std::string expected = answers();
  test::forEachMutation(kCatalogue, 200, [](const std::string& damaged) {
    EXPECT_TRUE(QZAppsLib::CacheFFCxml(damaged, true));
    QZAppsLib::ProductInstallationInfo().getInstalledProductList();
  });
  EXPECT_TRUE(QZAppsLib::CacheFFCxml(kCatalogue, true));
  EXPECT_EQ(answers(), expected);
}

// Whatever another program stores comes back as it was, and only that goes again.
TEST_F(StoresMutations, StrangeTexts) {
  const std::string expected = answers();
  StoreSession* session = nullptr;
  ASSERT_EQ(pdbOpenSession(&session, dbcore::kOpenOrCreate), 0);
  test::forEachMutation("{Edit}\nArt\nEdit\n1.0\nNote\nnone", 200, [&](const std::string& texts) {
    std::vector<std::string> lines;
    StringUtils::SplitStrings(lines, texts, "\n");
    lines.resize(6);
    const char *id = lines[0].c_str(), *family = lines[1].c_str(), *name = lines[2].c_str(),
               *version = lines[3].c_str(), *key = lines[4].c_str(), *value = lines[5].c_str();
    const char* conflicts[] = {name, nullptr};
    EXPECT_EQ(pdbAddPayload(session, id, family, name, version, value, conflicts, nullptr), 0);
    EXPECT_EQ(pdbSetPayloadData(session, id, 0, key, value), 0);
    PdbPayloadInfo payload;
    const char* stored = nullptr;
    EXPECT_EQ(pdbGetPayload(session, id, &payload), 0);
    EXPECT_STREQ(payload.payloadID, id);
    EXPECT_STREQ(payload.productFamily, family);
    EXPECT_EQ(pdbGetPayloadData(session, id, 0, key, &stored), 0);
    EXPECT_STREQ(stored, value);
    unsigned size = 0;
    EXPECT_EQ(pdbGetAppLaunchPath(id, nullptr, &size), 8);
    EXPECT_EQ(pdbRemovePayload(session, id), 0);
    EXPECT_EQ(pdbGetPayload(session, id, &payload), 8);
  });
  EXPECT_EQ(pdbCloseSession(session), 0);
  EXPECT_EQ(answers(), expected);
}

}  // namespace
}  // namespace velto::ProductsPanel
