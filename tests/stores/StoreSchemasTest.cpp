#include "stores/StoreSchemas.h"

#include "tests/stores/StoresFixture.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

const testing::Matcher<std::vector<std::string>> isRefused = ElementsAre("error 19");

class StoreSchemasTest : public test::StoresFixture {
 protected:
  void run(Store store, const std::string& sql) { EXPECT_THAT(rows(store, sql), IsEmpty()) << sql; }
};

TEST_F(StoreSchemasTest, ANewStoreHasAllItsTables) {
  const std::string collectionTables =
      "zorb_collection(collectionID*!,collectionPayloadID!,tsInstalled,tsModified) "
      "zorb_collection_payload(collectionID*!,payloadID*!,installState!,tsInstalled) "
      "zorb_payload_constraint(payloadID*!,payloadIDb*!,constraintType*!) "
      "collection_data(collectionID*!,domain*!,key*!,value) "
      "payload_data(payloadID*!,domain*!,key*!,value) ";
  const std::string domainTable = "domain_data(domain*!,subDomain*!,key*!,value)";
  const struct {
    Store store;
    std::string tables;  // "*" marks the key, "!" what can't be NULL
    std::string version;
  } cases[] = {
      {Store::Caps,
       "pcd_meta(key*!,value!) "
       "zorb_payload(payloadID*!,productFamily!,productName!,version!,signature!) " +
           collectionTables + "upgraded_payloads(payloadIDOriginal*!,payloadIDUpgraded!)",
       "2"},
      {Store::DomainData,
       "pcd_meta(key*!,value!) zorb_payload(payloadID*!,productFamily!,productName!,version!) " +
           collectionTables + domainTable,
       "1"},
      {Store::DomainCache, "pcd_meta(key*!,value!) " + domainTable, "1"},
      {Store::Payloads,
       "pcd_meta(key*!,value!) "
       "payloads(PayloadID*!,productFamily,productName,version,signature,installState!,"
       "installTime) "
       "dependencies(PayloadID*!,PayloadIDb*!,type!) "
       "dependency_type(type*!,description!) "
       "payload_data(PayloadID*!,domain*!,key*!,value) "
       "upgraded_payloads(payloadIDOriginal*!,payloadIDUpgraded*!) "
       "user_actions(product_id!,actor,time_action!)",
       "1"},
      {Store::Media,
       "Suites(ProductID*!,group_name!,group_family!,display_name!) "
       "SuitePayloads(ProductID*!,PayloadID*!) "
       "Payloads(PayloadID*!,payload_family!,payload_name!,payload_version!,payload_type!) "
       "Branding(ProductID*!,resource_type*!,resource_data!) "
       "PayloadData(PayloadID*!,domain*!,key*!,value!) "
       "DependencyData(PayloadID*!,PayloadIDb*,type*!,product_family*,product_name*,version*) "
       "EULA_Files(productID*!,langCode*!,eula!) "
       "pcd_meta(key*!,value!) "
       "EULA_Ref(productID*!,langCode*!,eula_hash!) "
       "EULA_Content(eula_hash*!,Content!) "
       "EULA_Version(eula_hash*!,Version!,Reserved)",
       "3"},
  };
  for (const auto& [store, tables, version] : cases) {
    create(store);
    EXPECT_THAT(rows(store,
                     "SELECT group_concat(t, ' ') FROM (SELECT m.name || '(' || group_concat("
                     "c.name || iif(c.pk, '*', '') || iif(c.\"notnull\", '!', '')) || ')' t FROM "
                     "sqlite_master m, pragma_table_info(m.name) c WHERE m.type = 'table' "
                     "GROUP BY m.rowid ORDER BY m.rowid)"),
                ElementsAre(tables));
    EXPECT_THAT(rows(store, "SELECT * FROM pcd_meta"),
                UnorderedElementsAre("schema_version|" + version, "schema_compatibility_version|1"))
        << tables;
  }
  EXPECT_THAT(rows(Store::Payloads, "SELECT * FROM dependency_type"),
              ElementsAre("0|Conflicts", "1|Upgrades", "2|Requires", "3|Required", "4|Critical",
                          "5|Recommended", "6|loadPatch", "7|loadLangPack"));
}

TEST_F(StoreSchemasTest, EachRowBelongsToOneThatExists) {
  const struct {
    Store store;
    const char* setUp;
    const char* table;
    const char* good;
    const char* bad;
    const char* change;
  } cases[] = {
      {Store::Payloads, "payloads (PayloadID) VALUES ('P')", "dependencies", "'P', 'Q', 0",
       "'X', 'Q', 0", "PayloadID = 'X'"},
      {Store::Payloads, "user_actions VALUES ('P', NULL, '1')", "payload_data",
       "'P', '0', 'k', 'v'", "'X', '0', 'k', 'v'", "PayloadID = 'X'"},
      {Store::Media, "Payloads VALUES ('P', 'f', 'n', '1', 'normal')", "PayloadData",
       "'P', '0', 'k', 'v'", "'X', '0', 'k', 'v'", "PayloadID = 'X'"},
      {Store::Media, "Suites VALUES ('S', 'g', 'f', 'd')", "DependencyData",
       "'P', NULL, 'required', 'f', 'n', NULL", "'X', NULL, 'required', 'f', 'n', NULL",
       "PayloadID = 'X'"},
      {Store::Caps, "zorb_payload VALUES ('P', 'f', 'n', '1', 's')", "payload_data",
       "'P', '0', 'k', 'v'", "'X', '0', 'k', 'v'", "payloadID = 'X'"},
      {Store::Caps, "zorb_collection VALUES ('C', 'P', 1, 1)", "collection_data",
       "'C', '0', 'k', 'v'", "'X', '0', 'k', 'v'", "collectionID = 'X'"},
      {Store::Caps, "upgraded_payloads VALUES ('P', 'P')", "zorb_payload_constraint", "'P', 'Q', 0",
       "'X', 'Q', 0", "payloadID = 'X'"},
      {Store::DomainData, "zorb_payload VALUES ('P', 'f', 'n', '1')", "payload_data",
       "'P', '0', 'k', 'v'", "'X', '0', 'k', 'v'", "payloadID = 'X'"},
      {Store::DomainData, "zorb_collection VALUES ('C', 'P', 1, 1)", "zorb_collection_payload",
       "'C', 'P', 0, 1", "'X', 'P', 0, 1", "payloadID = 'X'"},
  };
  for (const auto& [store, setUp, table, good, bad, change] : cases) {
    SCOPED_TRACE(table);
    create(store);
    const std::string insert = std::string("INSERT INTO ") + table + " VALUES (";
    run(store, std::string("INSERT INTO ") + setUp);
    run(store, insert + good + ")");
    EXPECT_THAT(rows(store, insert + bad + ")"), isRefused);
    EXPECT_THAT(rows(store, std::string("UPDATE ") + table + " SET " + change), isRefused);
  }
}

// Other programs show these texts.
TEST_F(StoreSchemasTest, TheReasonOfARefusalNamesTheTrigger) {
  create(Store::Payloads);
  create(Store::Caps);
  const struct {
    Store store;
    const char* sql;
    const char* reason;
  } cases[] = {
      {Store::Payloads, "INSERT INTO payload_data VALUES ('X', '0', 'k', 'v')",
       "cti_payload_data: PayloadID is invalid."},
      {Store::Caps, "INSERT INTO zorb_collection_payload VALUES ('X', 'Y', 0, 0)",
       "cti_zorb_collection_payload: collectionID is invalid."},
  };
  for (const auto& [store, sql, reason] : cases) {
    dbcore::Connection connection;
    ASSERT_EQ(connection.open(pathOf(store), dbcore::kOpenOrCreate, 0), 0);
    dbcore::Statement(connection, sql).step();
    EXPECT_EQ(connection.errorText(), reason);
  }
}

TEST_F(StoreSchemasTest, APayloadTakesItsRowsAlong) {
  create(Store::Payloads);
  for (const char* payload : {"'P'", "'Q'"}) {
    const std::string id = payload;
    run(Store::Payloads, "INSERT INTO payloads (PayloadID) VALUES (" + id + ")");
    run(Store::Payloads, "INSERT INTO dependencies VALUES (" + id + ", 'B', 0)");
    run(Store::Payloads, "INSERT INTO payload_data VALUES (" + id + ", '0', 'k', 'v')");
    run(Store::Payloads, "INSERT INTO upgraded_payloads VALUES ('O', " + id + ")");
  }
  // Replacing a row isn't deleting it.
  run(Store::Payloads, "INSERT OR REPLACE INTO payloads (PayloadID, version) VALUES ('Q', '2')");
  run(Store::Payloads, "DELETE FROM payloads WHERE PayloadID = 'P'");
  EXPECT_THAT(rows(Store::Payloads, "SELECT PayloadID FROM dependencies"), ElementsAre("Q"));
  EXPECT_THAT(rows(Store::Payloads, "SELECT PayloadID FROM payload_data"), ElementsAre("Q"));
  EXPECT_THAT(rows(Store::Payloads, "SELECT payloadIDUpgraded FROM upgraded_payloads"),
              UnorderedElementsAre("P", "Q"));
}

TEST_F(StoreSchemasTest, AMediumsPayloadTakesItsLicencesAlong) {
  create(Store::Media);
  for (const char* statement : {
           "Suites VALUES ('S', 'g', 'f', 'd')",
           "Payloads VALUES ('P', 'f', 'n', '1', 'normal')",
           "Payloads VALUES ('Q', 'f', 'n', '1', 'normal')",
           "SuitePayloads VALUES ('S', 'P')",
           "SuitePayloads VALUES ('S', 'Q')",
           "Branding VALUES ('P', 'icon', 'x')",
           "EULA_Files VALUES ('P', 'en', 'text')",
           "EULA_Ref VALUES ('P', 'en', 'only P')",
           "EULA_Ref VALUES ('P', 'de', 'both')",
           "EULA_Ref VALUES ('Q', 'de', 'both')",
           "EULA_Content VALUES ('only P', 'text')",
           "EULA_Content VALUES ('both', 'text')",
           "EULA_Version VALUES ('only P', '1', NULL)",
           "EULA_Version VALUES ('both', '1', NULL)",
       }) {
    run(Store::Media, std::string("INSERT INTO ") + statement);
  }
  run(Store::Media, "DELETE FROM Payloads WHERE PayloadID = 'P'");
  EXPECT_THAT(rows(Store::Media, "SELECT PayloadID FROM SuitePayloads"), ElementsAre("Q"));
  EXPECT_THAT(rows(Store::Media, "SELECT * FROM Branding"), IsEmpty());
  EXPECT_THAT(rows(Store::Media, "SELECT * FROM EULA_Files"), IsEmpty());
  EXPECT_THAT(rows(Store::Media, "SELECT productID FROM EULA_Ref"), ElementsAre("Q"));
  EXPECT_THAT(rows(Store::Media, "SELECT eula_hash FROM EULA_Content"), ElementsAre("both"));
  EXPECT_THAT(rows(Store::Media, "SELECT eula_hash FROM EULA_Version"), ElementsAre("both"));
  run(Store::Media, "DELETE FROM Suites");
  EXPECT_THAT(rows(Store::Media, "SELECT * FROM SuitePayloads"), IsEmpty());
}

TEST_F(StoreSchemasTest, ACollectionGoesOnlyWhenItsPayloadsAreUninstalled) {
  for (const Store store : {Store::Caps, Store::DomainData}) {
    const std::string signature = store == Store::Caps ? ", 's'" : "";
    create(store);
    for (const char* payload : {"'P'", "'Q'"}) {
      run(store, std::string("INSERT INTO zorb_payload VALUES (") + payload + ", 'f', 'n', '1'" +
                     signature + ")");
    }
    run(store, "INSERT INTO zorb_collection VALUES ('C', 'P', 1, 1)");
    run(store, "INSERT INTO zorb_collection VALUES ('D', 'Q', 1, 1)");
    run(store, "INSERT INTO zorb_collection_payload VALUES ('C', 'P', 1, 1)");
    run(store, "INSERT INTO zorb_collection_payload VALUES ('D', 'Q', 1, 1)");
    run(store, "INSERT INTO collection_data VALUES ('C', '0', 'k', 'v')");

    EXPECT_THAT(rows(store, "DELETE FROM zorb_collection WHERE collectionID = 'C'"), isRefused);
    EXPECT_THAT(rows(store, "DELETE FROM zorb_payload WHERE payloadID = 'P'"), isRefused);
    EXPECT_THAT(rows(store, "SELECT * FROM collection_data"), testing::SizeIs(1));

    run(store, "UPDATE zorb_collection_payload SET installState = 0 WHERE collectionID = 'C'");
    run(store, "DELETE FROM zorb_collection WHERE collectionID = 'C'");
    EXPECT_THAT(rows(store, "SELECT payloadID FROM zorb_collection_payload"), ElementsAre("Q"));
    EXPECT_THAT(rows(store, "SELECT * FROM collection_data"), IsEmpty());
    const Rows payloads = rows(store, "SELECT payloadID FROM zorb_payload");
    if (store == Store::Caps) {
      EXPECT_THAT(payloads, UnorderedElementsAre("P", "Q"));
    } else {
      EXPECT_THAT(payloads, ElementsAre("Q")) << "P belongs to no collection any more";
    }
  }
}

TEST_F(StoreSchemasTest, AnUpgradedPayloadPointsToTheLatest) {
  create(Store::Caps);
  run(Store::Caps, "DROP TRIGGER insert_upgraded_payloads");
  run(Store::Caps, "DROP TRIGGER update_upgraded_payloads");
  run(Store::Caps, "UPDATE pcd_meta SET value = 1");
  // A chain of eleven links, and one that is in order.
  for (const char* link :
       {"AB", "BC", "CD", "DE", "EF", "FG", "GH", "HI", "IJ", "JK", "KL", "YZ"}) {
    run(Store::Caps,
        std::string("INSERT INTO upgraded_payloads VALUES ('") + link[0] + "', '" + link[1] + "')");
  }
  create(Store::Caps);  // brings it up to date
  EXPECT_THAT(rows(Store::Caps, "SELECT DISTINCT payloadIDUpgraded FROM upgraded_payloads"),
              UnorderedElementsAre("L", "Z"));
  EXPECT_THAT(rows(Store::Caps, "SELECT * FROM upgraded_payloads"), testing::SizeIs(12));

  run(Store::Caps, "INSERT INTO upgraded_payloads VALUES ('new', 'A')");
  run(Store::Caps,
      "UPDATE upgraded_payloads SET payloadIDUpgraded = 'A' WHERE payloadIDOriginal = 'Y'");
  EXPECT_THAT(rows(Store::Caps, "SELECT DISTINCT payloadIDUpgraded FROM upgraded_payloads"),
              ElementsAre("L"));
}

}  // namespace
}  // namespace velto::ProductsPanel
