#include "stores/PdbFunctions.h"

#include "platform/Clock.h"
#include "tests/stores/FunctionsFixture.h"
#include "tests/support/EngineClock.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::UnorderedElementsAre;

class PdbFunctionsTest : public test::FunctionsFixture,
                         public testing::WithParamInterface<test::FirstComer> {
 protected:
  PdbFunctionsTest() : FunctionsFixture(Store::Payloads, GetParam()) {}

  void addPayload(const char* id, std::vector<const char*> conflicts = {},
                  std::vector<const char*> upgrades = {}) {
    conflicts.push_back(nullptr);
    upgrades.push_back(nullptr);
    EXPECT_EQ(
        pdbAddPayload(session, id, "Suite", id, "1.0", "sign", conflicts.data(), upgrades.data()),
        0);
  }
  // The result, and the state.
  std::pair<int, int> installState(const char* id) {
    int state = -1;
    const int result = pdbGetInstallState(session, id, &state);
    return {result, state};
  }
  List payloads(unsigned state) { return list(pdbGetPayloads, state); }

  std::int64_t seconds = 1000;
  const platform::Replaceable<std::int64_t()>::Replacement clock =
      platform::now.replaceWith([this] { return seconds * 1000; });
};

// --- Payloads ---

INSTANTIATE_TEST_SUITE_P(, PdbFunctionsTest, test::eachFirstComer, test::nameOf);

TEST_P(PdbFunctionsTest, ListsPayloadsByInstallTime) {
  for (const auto& [id, time] : {std::pair{"{Last}", 30}, {"{First}", 10}, {"{Second}", 20}}) {
    seconds = time;
    addPayload(id);
  }
  EXPECT_THAT(payloads(4), Pair(0, ElementsAre("{First}", "{Second}", "{Last}")));
  EXPECT_THAT(payloads(2), Pair(8, IsEmpty()));
  seconds = 40;
  EXPECT_EQ(pdbSetInstallState(session, "{First}", 2), 0);
  EXPECT_THAT(payloads(0), Pair(0, ElementsAre("{Second}", "{Last}")));
  EXPECT_THAT(payloads(2), Pair(0, ElementsAre("{First}")));
  EXPECT_THAT(payloads(4), Pair(0, ElementsAre("{Second}", "{Last}", "{First}")));
  EXPECT_EQ(payloads(5).first, 10);
}

TEST_P(PdbFunctionsTest, ReadsAPayload) {
  EXPECT_EQ(pdbAddPayload(session, "it's", "Suite", "Core", "1.0", "sign", nullptr, nullptr), 0);
  PdbPayloadInfo payload{};
  ASSERT_EQ(pdbGetPayload(session, "it's", &payload), 0);
  EXPECT_THAT((Rows{payload.payloadID, payload.productFamily, payload.productName, payload.version,
                    payload.signature}),
              ElementsAre("it's", "Suite", "Core", "1.0", "sign"));
  EXPECT_EQ(payload.installState, 0);
  EXPECT_EQ(payload.installTime, 1000);
  EXPECT_EQ(pdbGetPayload(session, "{Other}", &payload), 8);
  EXPECT_THAT(installState("{Other}"), Pair(8, 0));

  // Whoever made the table may have let everything be missing.
  EXPECT_EQ(pdbSessionCommit(session), 0);
  rows(Store::Payloads, "DROP TABLE payloads");
  rows(Store::Payloads,
       "CREATE TABLE payloads AS SELECT '{Bare}' PayloadID, NULL productFamily, NULL productName, "
       "NULL version, NULL signature, NULL installState, NULL installTime");
  ASSERT_EQ(pdbGetPayload(session, "{Bare}", &payload), 0);
  EXPECT_STREQ(payload.signature, "");
  EXPECT_EQ(payload.installState, 0);
  EXPECT_EQ(payload.installTime, 0);
}

TEST_P(PdbFunctionsTest, InstallsNoPayloadBesideOneInConflict) {
  addPayload("{Draw}", {"{Paint}", "{Unknown}"});
  addPayload("{Paint}");
  EXPECT_EQ(pdbSetInstallState(session, "{Draw}", 2), 16);
  EXPECT_EQ(pdbSetInstallState(session, "{Paint}", 2), 16) << "the other one says so";
  EXPECT_THAT(payloads(0).second, UnorderedElementsAre("{Draw}", "{Paint}"));

  EXPECT_EQ(pdbRemovePayload(session, "{Paint}"), 0);
  EXPECT_EQ(pdbSetInstallState(session, "{Draw}", 2), 0);
  EXPECT_THAT(installState("{Draw}"), Pair(0, 2));
  EXPECT_EQ(pdbSetInstallState(session, "{Draw}", 1), 10);
  EXPECT_EQ(pdbSetInstallState(session, "{Draw}", 0), 0);
  EXPECT_THAT(installState("{Draw}"), Pair(0, 0));
}

TEST_P(PdbFunctionsTest, SeesAConflictThatAppearsWhileItWaits) {
  addPayload("{Draw}", {"{Paint}"});
  EXPECT_EQ(pdbSessionCommit(session), 0);
  test::EngineClock clock;
  test::Database other(pathOf(Store::Payloads));
  other.run("BEGIN IMMEDIATE");
  other.run("INSERT INTO payloads (PayloadID) VALUES ('{Paint}')");
  clock.at(1000, [&] { other.run("COMMIT"); });
  EXPECT_EQ(pdbSetInstallState(session, "{Draw}", 2), 16);
  EXPECT_THAT(installState("{Draw}"), Pair(0, 0));
  EXPECT_FALSE(isLocked(Store::Payloads));
}

TEST_P(PdbFunctionsTest, APayloadReplacesThoseThatItUpgrades) {
  addPayload("{1}");
  addPayload("{2}", {}, {"{1}", "{0}"});
  addPayload("{3}", {}, {"{2}"});
  addPayload("{4}", {}, {"{2}"});
  EXPECT_EQ(pdbSetInstallState(session, "{1}", 0), 0);
  EXPECT_THAT(list(pdbGetUpgradedPayloadsKeysAndValues), Pair(8, IsEmpty()));
  EXPECT_EQ(pdbSetInstallState(session, "{2}", 2), 0);
  EXPECT_EQ(pdbSessionCommit(session), 0);
  EXPECT_THAT(rows(Store::Payloads, "SELECT * FROM upgraded_payloads"),
              UnorderedElementsAre("{1}|{2}", "{2}|{3}"))
      << "the first that upgrades it, and all known ones that it upgrades";

  EXPECT_EQ(pdbRemovePayload(session, "{2}"), 0);
  EXPECT_THAT(payloads(4).second, UnorderedElementsAre("{3}", "{4}"));
  EXPECT_EQ(pdbRemoveUpgradePayloads(session, "{3}"), 0);
  EXPECT_EQ(pdbRemoveUpgradePayloads(session, "{3}"), 0);
  EXPECT_EQ(pdbAddUpgradedPayloads(session, "{3}", "{4}"), 0);
  EXPECT_THAT(list(pdbGetUpgradedPayloadsKeysAndValues),
              Pair(0, ElementsAre("{1}", "{2}", "{3}", "{4}")));
}

TEST_P(PdbFunctionsTest, ARemovedPayloadLeavesNothingToTheNextOne) {
  addPayload("{Draw}", {"{Paint}"});
  EXPECT_EQ(pdbSetPayloadData(session, "{Draw}", 0, "INSTALLDIR", "/Old"), 0);
  EXPECT_EQ(pdbSessionCommit(session), 0);
  EXPECT_EQ(pdbRemovePayload(session, "{Draw}"), 0);
  addPayload("{Draw}");
  EXPECT_THAT(text(pdbGetPayloadData, "{Draw}", 0, "INSTALLDIR"), Pair(8, "(null)"));
  EXPECT_THAT(list(pdbGetPayloadDependency, "{Draw}", 0), Pair(8, IsEmpty()));
}

// --- Relations, data and user actions ---

TEST_P(PdbFunctionsTest, RelatesPayloads) {
  addPayload("{Draw}", {"{Paint}"});
  EXPECT_EQ(pdbAddPayloadDependency(session, "{Draw}", 4, "{Core}"), 0);
  EXPECT_EQ(pdbAddPayloadDependency(session, "{Draw}", 4, "{Fonts}"), 0);
  EXPECT_EQ(pdbAddPayloadDependency(session, "{Draw}", 2, "{Help}"), 0);
  EXPECT_EQ(pdbAddPayloadDependency(session, "{Unknown}", 4, "{Core}"), 6);
  EXPECT_THAT(list(pdbGetPayloadDependency, "{Draw}", 4),
              Pair(0, UnorderedElementsAre("{Core}", "{Fonts}")));
  EXPECT_THAT(list(pdbGetPayloadDependencyReverse, "{Core}", 4), Pair(0, ElementsAre("{Draw}")));
  EXPECT_THAT(list(pdbGetPayloadDependencyKeysAndValues, 0),
              Pair(0, ElementsAre("{Draw}", "{Paint}")));
  for (const int type : {-1, 2, 8}) {
    EXPECT_EQ(list(pdbGetPayloadDependency, "{Draw}", type).first, 10);
    EXPECT_EQ(list(pdbGetPayloadDependencyReverse, "{Draw}", type).first, 10);
    EXPECT_EQ(list(pdbGetPayloadDependencyKeysAndValues, type).first, 10);
  }
  EXPECT_EQ(pdbAddPayloadDependency(session, "{Draw}", 8, "{Core}"), 10);

  EXPECT_EQ(pdbRemovePayloadDependency(session, "{Draw}", 4, "{Core}"), 0);
  EXPECT_THAT(list(pdbGetPayloadDependency, "{Draw}", 4), Pair(0, ElementsAre("{Fonts}")));
  EXPECT_EQ(pdbRemovePayloadDependency(session, "{Draw}", 4, nullptr), 0);
  EXPECT_THAT(list(pdbGetPayloadDependency, "{Draw}", 4), Pair(8, IsEmpty()));
  EXPECT_THAT(list(pdbGetPayloadDependency, "{Draw}", 0), Pair(0, ElementsAre("{Paint}")));
}

TEST_P(PdbFunctionsTest, KeepsDataByDomain) {
  addPayload("{Draw}");
  EXPECT_EQ(pdbSetPayloadData(session, "{Draw}", 0, "INSTALLDIR", "/Old"), 0);
  EXPECT_EQ(pdbSetPayloadData(session, "{Draw}", 0, "INSTALLDIR", "/It's"), 0);
  EXPECT_EQ(pdbSetPayloadData(session, "{Draw}", 5, "INSTALLDIR", "/Five"), 0);
  EXPECT_EQ(pdbSetPayloadData(session, "{Draw}", 5, "Size", "7"), 0);
  EXPECT_EQ(pdbSetPayloadData(session, "{Unknown}", 0, "Size", "7"), 6);
  EXPECT_THAT(text(pdbGetPayloadData, "{Draw}", 0, "INSTALLDIR"), Pair(0, "/It's"));
  EXPECT_THAT(list(pdbGetPayloadDataKeys, "{Draw}", 5),
              Pair(0, UnorderedElementsAre("INSTALLDIR", "Size")));
  EXPECT_THAT(list(pdbGetPayloadDataKeysAndValues, "{Draw}", 0),
              Pair(0, ElementsAre("INSTALLDIR", "/It's")));

  EXPECT_EQ(pdbSetPayloadData(session, "{Draw}", 0, "INSTALLDIR", nullptr), 0);
  EXPECT_THAT(text(pdbGetPayloadData, "{Draw}", 0, "INSTALLDIR"), Pair(8, "(null)"));
  EXPECT_THAT(text(pdbGetPayloadData, "{Draw}", 5, "INSTALLDIR"), Pair(0, "/Five"));
  EXPECT_EQ(pdbRemovePayloadDomainData(session, "{Draw}", 6), 10);
  EXPECT_EQ(pdbRemovePayloadDomainData(session, "{Draw}", 5), 0);
  EXPECT_THAT(list(pdbGetPayloadDataKeys, "{Draw}", 5), Pair(8, IsEmpty()));
}

TEST_P(PdbFunctionsTest, RecordsUserActions) {
  EXPECT_EQ(pdbSetUserAction(session, "{Draw}", "eva"), 0);
  EXPECT_EQ(pdbSetUserAction(session, "{Draw}", "eva"), 0);
  EXPECT_EQ(pdbSetUserAction(session, "{Edit}", "it's me"), 0);
  EXPECT_THAT(list(pdbGetUserActionForProductID, "{Draw}"),
              Pair(0, ElementsAre("{Draw}", "eva", "1000", "{Draw}", "eva", "1000")));
  EXPECT_EQ(pdbRemoveUserAction(session, "{Draw}"), 0);
  EXPECT_THAT(list(pdbGetUserAction), Pair(0, ElementsAre("{Edit}", "it's me", "1000")));
}

// --- Commits and backups ---

TEST_P(PdbFunctionsTest, ACommitMakesABackupOfTheCapsStore) {
  create(Store::Caps);
  std::string backup;
  ASSERT_TRUE(getBackupPath(Store::Caps, backup));
  EXPECT_EQ(pdbSessionCommit(session), 0);
  EXPECT_TRUE(std::filesystem::exists(backup));

  std::filesystem::remove(backup);
  const test::EngineClock waits;
  addPayload("{Draw}");
  test::Database reader(pathOf(Store::Payloads));
  reader.run("BEGIN");
  reader.run("SELECT * FROM payloads");
  EXPECT_EQ(pdbSessionCommit(session), 14);
  EXPECT_FALSE(std::filesystem::exists(backup));
  reader.run("COMMIT");
  EXPECT_EQ(pdbSessionCommit(session), 0) << "nothing is lost";
  EXPECT_THAT(rows(Store::Payloads, "SELECT PayloadID FROM payloads"), ElementsAre("{Draw}"));
}

TEST_P(PdbFunctionsTest, ABackupLeavesTheOpenTransactionAlone) {
  addPayload("{Draw}");
  EXPECT_EQ(pdbBackup(), 0);
  EXPECT_TRUE(isLocked(Store::Payloads)) << "another program could write into it";
  std::string backup;
  ASSERT_TRUE(getBackupPath(Store::Payloads, backup));
  EXPECT_THAT(test::Database(backup).run("SELECT * FROM payloads"), IsEmpty());
  EXPECT_EQ(pdbSessionCommit(session), 0);
  EXPECT_EQ(pdbBackup(), 0);
  EXPECT_THAT(test::Database(backup).run("SELECT PayloadID FROM payloads"), ElementsAre("{Draw}"));
}

}  // namespace
}  // namespace velto::ProductsPanel
