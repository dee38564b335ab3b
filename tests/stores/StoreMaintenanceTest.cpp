#include <fstream>

#include "stores/MdbFunctions.h"
#include "stores/PdbFunctions.h"
#include "tests/stores/StoresFixture.h"
#include "tests/support/EngineClock.h"
#include "tests/support/KilledWriter.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

// --- Clean-up ---

// Two products, of which only Draw is installed. They share a payload.
class CleanUpTest : public test::StoresFixture,
                    public testing::WithParamInterface<test::FirstComer> {
 protected:
  CleanUpTest() : StoresFixture(GetParam()) {
    create(Store::Media);
    for (const char* row : {
             "Suites VALUES ('{Draw}', 'Draw', 'Art', 'Draw'), ('{Edit}', 'Edit', 'Art', 'Edit')",
             "Payloads VALUES ('{Shared}', 'f', 'Shared', '1', 'normal')",
             "Payloads VALUES ('{DrawCore}', 'f', 'DrawCore', '1', 'normal')",
             "Payloads VALUES ('{EditCore}', 'f', 'EditCore', '1', 'normal')",
             "Payloads VALUES ('{EditHelp}', 'f', 'EditHelp', '1', 'normal')",
             "Payloads VALUES ('{Loose}', 'f', 'Loose', '1', 'normal')",
             "SuitePayloads VALUES ('{Draw}', '{Shared}'), ('{Draw}', '{DrawCore}')",
             "SuitePayloads VALUES ('{Edit}', '{Shared}'), ('{Edit}', '{EditCore}'), "
             "('{Edit}', '{EditHelp}')",
             "PayloadData VALUES ('{DrawCore}', '0', 'Note', 'x'), ('{EditCore}', '0', 'Note', "
             "'x')",
             "EULA_Ref VALUES ('{Draw}', 'en', 'used')",
             "EULA_Content VALUES ('used', 'text'), ('unused', 'text')",
             "EULA_Version VALUES ('used', '1', NULL), ('unused', '1', NULL)",
         }) {
      EXPECT_THAT(rows(Store::Media, std::string("INSERT INTO ") + row), IsEmpty()) << row;
    }
  }

  void makePayloadStore() {
    create(Store::Payloads);
    rows(Store::Payloads, "INSERT INTO payloads (PayloadID) VALUES ('{Draw}'), ('{EditHelp}')");
  }
  Rows media(const std::string& sql) { return rows(Store::Media, sql); }
  Rows products() { return media("SELECT ProductID FROM Suites"); }
  Rows payloads() { return media("SELECT PayloadID FROM Payloads"); }
  void expectNothingRemoved() {
    EXPECT_THAT(products(), UnorderedElementsAre("{Draw}", "{Edit}"));
    EXPECT_THAT(payloads(), testing::SizeIs(5));
    EXPECT_THAT(media("SELECT * FROM EULA_Content"), testing::SizeIs(2));
  }
};

INSTANTIATE_TEST_SUITE_P(, CleanUpTest, test::eachFirstComer, test::nameOf);

TEST_P(CleanUpTest, RemovesWhatNothingInstalledNeeds) {
  makePayloadStore();
  EXPECT_EQ(mdbPerformCleanup(), 0);
  EXPECT_THAT(products(), ElementsAre("{Draw}"));
  EXPECT_THAT(payloads(), UnorderedElementsAre("{Shared}", "{DrawCore}", "{EditHelp}", "{Loose}"));
  EXPECT_THAT(media("SELECT PayloadID FROM PayloadData"), ElementsAre("{DrawCore}"));
  EXPECT_THAT(media("SELECT DISTINCT ProductID FROM SuitePayloads"), ElementsAre("{Draw}"));
  EXPECT_THAT(media("SELECT eula_hash FROM EULA_Content"), ElementsAre("used"));
  EXPECT_THAT(media("SELECT eula_hash FROM EULA_Version"), ElementsAre("used"));
}

TEST_P(CleanUpTest, WithoutAPayloadStoreNothingIsInstalled) {
  EXPECT_EQ(mdbPerformCleanup(), 0);
  EXPECT_THAT(payloads(), ElementsAre("{Loose}"));
  EXPECT_THAT(products(), UnorderedElementsAre("{Draw}", "{Edit}"));
  EXPECT_FALSE(std::filesystem::exists(pathOf(Store::Payloads)));
  std::filesystem::remove(pathOf(Store::Media));
  EXPECT_EQ(mdbPerformCleanup(), 8);
}

// What can't be read may name every payload as installed.
TEST_P(CleanUpTest, AnUnreadablePayloadStoreEndsIt) {
  const test::EngineClock waits;
  const struct {
    const char* what;
    std::function<void()> prepare;
    int result;
  } cases[] = {
      {"has no version",
       [&] { rows(Store::Payloads, "DELETE FROM pcd_meta WHERE key LIKE '%y%'"); }, 8},
      {"is of a newer system", [&] { rows(Store::Payloads, "UPDATE pcd_meta SET value = 9"); }, 13},
      {"has no payloads", [&] { rows(Store::Payloads, "DROP TABLE payloads"); }, 12},
      {"is no database", [&] { std::ofstream(pathOf(Store::Payloads)) << std::string(5000, 'x'); },
       4},
  };
  for (const auto& [what, prepare, result] : cases) {
    SCOPED_TRACE(what);
    std::filesystem::remove(pathOf(Store::Payloads));
    makePayloadStore();
    prepare();
    EXPECT_EQ(mdbPerformCleanup(), result);
    expectNothingRemoved();
  }
}

TEST_P(CleanUpTest, ABusyStoreEndsIt) {
  makePayloadStore();
  const test::EngineClock waits;
  const struct {
    Store store;
    const char* lock;
  } cases[] = {
      {Store::Payloads, "BEGIN EXCLUSIVE"},
      {Store::Payloads, "BEGIN IMMEDIATE"},
      {Store::Media, "BEGIN EXCLUSIVE"},
      {Store::Media, "BEGIN IMMEDIATE"},
  };
  for (const auto& [store, lock] : cases) {
    test::Database other(pathOf(store));
    other.run(lock);
    EXPECT_EQ(mdbPerformCleanup(), 14);
    other.run("ROLLBACK");
    expectNothingRemoved();
  }
  // A reader lets others write, but not commit.
  test::Database reader(pathOf(Store::Media));
  reader.run("BEGIN");
  reader.run("SELECT * FROM Suites");
  EXPECT_EQ(mdbPerformCleanup(), 14);
  reader.run("COMMIT");
  expectNothingRemoved();
  EXPECT_EQ(mdbPerformCleanup(), 0);
}

// What was installed before it waited says nothing about what it finds afterwards.
TEST_P(CleanUpTest, KeepsWhatIsInstalledWhileItWaits) {
  for (const bool isFirst : {false, true}) {
    SCOPED_TRACE(isFirst);
    std::filesystem::remove(pathOf(Store::Payloads));
    if (!isFirst) makePayloadStore();
    test::EngineClock clock;
    test::Database installer(pathOf(Store::Media));
    installer.run("BEGIN IMMEDIATE");
    installer.run("INSERT INTO Payloads VALUES ('{New}', 'f', 'New', '1', 'normal')");
    installer.run("INSERT INTO SuitePayloads VALUES ('{Edit}', '{New}')");
    clock.at(1000, [&] {
      create(Store::Payloads);
      rows(Store::Payloads, "INSERT INTO payloads (PayloadID) VALUES ('{New}')");
      installer.run("COMMIT");
    });
    EXPECT_EQ(mdbPerformCleanup(), 0);
    EXPECT_THAT(payloads(), testing::Contains("{New}"));
    media("DELETE FROM Payloads WHERE PayloadID = '{New}'");
  }
}

// In a user's folder a statement has a limit of steps.
TEST_P(CleanUpTest, RemovesThousands) {
  makePayloadStore();
  media(
      "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 50000) "
      "INSERT INTO Payloads SELECT i, 'f', 'Old', '1', 'normal' FROM n");
  const std::string old = " FROM Payloads WHERE payload_name = 'Old'";
  media("INSERT INTO SuitePayloads SELECT '{Edit}', PayloadID" + old);
  media("INSERT INTO EULA_Ref SELECT PayloadID, 'en', PayloadID" + old);
  media("INSERT INTO EULA_Content SELECT PayloadID, 'text'" + old);
  media("INSERT INTO EULA_Version SELECT PayloadID, '1', NULL" + old);
  const std::string schema = "SELECT name, sql FROM sqlite_master ORDER BY name";
  const Rows before = media(schema);
  EXPECT_EQ(mdbPerformCleanup(), 0);
  EXPECT_THAT(payloads(), testing::SizeIs(4));
  EXPECT_THAT(media("SELECT eula_hash FROM EULA_Content"), ElementsAre("used"));
  EXPECT_THAT(media("SELECT eula_hash FROM EULA_Version"), ElementsAre("used"));
  EXPECT_EQ(media(schema), before);
}

// The first medium may have lacked one.
TEST_P(CleanUpTest, AMissingTableKeepsNothingElse) {
  makePayloadStore();
  media("DROP TABLE EULA_Version");
  EXPECT_EQ(mdbPerformCleanup(), 0);
  EXPECT_THAT(products(), ElementsAre("{Draw}"));
  EXPECT_THAT(payloads(), testing::SizeIs(4));
  EXPECT_THAT(media("SELECT eula_hash FROM EULA_Content"), ElementsAre("used"));

  // A payload that outlived its product would belong to none, and stay for ever.
  rows(Store::Payloads, "DELETE FROM payloads");
  media("DROP TABLE Branding");
  EXPECT_EQ(mdbPerformCleanup(), 0);
  EXPECT_THAT(products(), ElementsAre("{Draw}"));
  EXPECT_THAT(payloads(), testing::SizeIs(4));
}

TEST_P(CleanUpTest, ADamagedDatabaseStaysAsItIs) {
  makePayloadStore();
  test::damagePages(pathOf(Store::Media), "name = 'EULA_Version'");
  EXPECT_EQ(mdbPerformCleanup(), 4);
  expectNothingRemoved();
}

TEST_P(CleanUpTest, AKilledOneRemovesAllOrNothing) {
  makePayloadStore();
  int change = 0;
  while (test::killAtChange(change, [] { mdbPerformCleanup(); })) {
    SCOPED_TRACE(change);
    if (products().size() == 1) break;
    expectNothingRemoved();
    change += 4;  // for a faster test
  }
  EXPECT_GT(change, 10);
  EXPECT_THAT(payloads(), testing::SizeIs(4));
}

// --- Updates ---

class UpdateTest : public test::StoresFixture {
 protected:
  UpdateTest() {
    create(Store::Media);
    EXPECT_EQ(pdbOpenSession(&session, dbcore::kOpenOrCreate), 0);
  }
  ~UpdateTest() { pdbCloseSession(session); }

  // Adds a payload of the channel. Without a folder it isn't installed.
  void addPayload(const std::string& id, const std::string& folder) {
    rows(Store::Media, "INSERT INTO Payloads VALUES ('" + id + "', 'f', 'n', '1', 'normal')");
    rows(Store::Media, "INSERT INTO PayloadData VALUES ('" + id + "', '0', 'ChannelID', 'Draw-2')");
    EXPECT_EQ(pdbAddPayload(session, id.c_str(), "f", "n", "1", "s", nullptr, nullptr), 0);
    if (folder.empty()) return;
    const std::string file = folder + "/settings";
    EXPECT_EQ(pdbSetInstallState(session, id.c_str(), 2), 0);
    EXPECT_EQ(pdbSetPayloadData(session, id.c_str(), 0, "INSTALLDIR", folder.c_str()), 0);
    EXPECT_EQ(pdbSetPayloadData(session, id.c_str(), 0, "QUBConfigPath", file.c_str()), 0);
  }
  std::pair<int, bool> canApply() {
    bool answer = true;
    const int result = pdbCanApplyUpdateForInventory(session, "Draw-2", &answer);
    return {result, answer};
  }

  StoreSession* session = nullptr;
};

TEST_F(UpdateTest, FitsWhenSomethingIsInstalledAndNothingIsLost) {
  EXPECT_EQ(canApply(), std::pair(8, false)) << "an unknown channel";
  addPayload("{1}", "");
  EXPECT_EQ(canApply(), std::pair(0, false));
  machine.write("Applications/Draw/settings", "");
  addPayload("{2}", machine / "Applications/Draw");
  EXPECT_EQ(canApply(), std::pair(0, true));
  addPayload("{3}", "");
  EXPECT_EQ(canApply(), std::pair(0, true));
  addPayload("{4}", machine / "Applications/Gone");
  addPayload("{5}", machine / "Applications/Draw");
  EXPECT_EQ(canApply(), std::pair(0, false));

  std::filesystem::remove(pathOf(Store::Media));
  EXPECT_EQ(canApply(), std::pair(8, false));
  EXPECT_EQ(pdbCanApplyUpdateForInventory(session, "Draw-2", nullptr), 10);
}

}  // namespace
}  // namespace velto::ProductsPanel
