#include "stores/StoreSchemas.h"

// No connection enforces the foreign keys. Instead, triggers refuse rows without a partner, and
// delete what belongs to a deleted row. Rows that "INSERT OR REPLACE" replaces fire no trigger, and
// must not.

// Part of a trigger: refuses the new row when no row of `parent` has the same value in `column`.
#define REQUIRE(trigger, column, parent)      \
  "SELECT RAISE(ABORT, '" trigger ": " column \
  " is invalid.') WHERE NOT EXISTS ("         \
  "SELECT 1 FROM " parent " WHERE " column " = NEW." column "); "

// The triggers that check each new and each changed row. `CHECK` makes the action from the name.
#define CHECK_INSERT(table, CHECK)                       \
  "CREATE TRIGGER cti_" table " BEFORE INSERT ON " table \
  " FOR EACH ROW BEGIN " CHECK("cti_" table) "END"
#define CHECK_UPDATE(table, CHECK)                       \
  "CREATE TRIGGER ctu_" table " BEFORE UPDATE ON " table \
  " FOR EACH ROW BEGIN " CHECK("ctu_" table) "END"
#define CHECK_ROWS(table, CHECK) CHECK_INSERT(table, CHECK), CHECK_UPDATE(table, CHECK)

#define BEFORE_DELETE(table) "CREATE TRIGGER ctd_" table " BEFORE DELETE ON " table " FOR EACH ROW "

#define SET_VERSION(number) "INSERT OR REPLACE INTO pcd_meta VALUES ('schema_version', " number ")"

namespace {

constexpr char kVersionTable[] =
    "CREATE TABLE IF NOT EXISTS pcd_meta (key TEXT NOT NULL PRIMARY KEY, value TEXT NOT NULL)";
constexpr char kCompatibleSince1[] =
    "INSERT OR REPLACE INTO pcd_meta VALUES ('schema_compatibility_version', 1)";

// --- caps.db and pcd.db: the payloads of ZORB products, and their collections ---

constexpr char kCollections[] =
    "CREATE TABLE zorb_collection (collectionID TEXT NOT NULL PRIMARY KEY, collectionPayloadID "
    "TEXT NOT NULL REFERENCES zorb_payload(payloadID) ON DELETE RESTRICT, tsInstalled INT, "
    "tsModified INT)";
constexpr char kCollectionPayloads[] =
    "CREATE TABLE zorb_collection_payload (collectionID TEXT NOT NULL REFERENCES "
    "zorb_collection(collectionID) ON DELETE CASCADE, payloadID TEXT NOT NULL REFERENCES "
    "zorb_payload(payloadID) ON DELETE RESTRICT, installState INT NOT NULL DEFAULT 0, tsInstalled "
    "INTEGER, PRIMARY KEY (collectionID, payloadID))";
constexpr char kPayloadConstraints[] =
    "CREATE TABLE zorb_payload_constraint (payloadID TEXT NOT NULL REFERENCES "
    "zorb_payload(payloadID) ON DELETE CASCADE, payloadIDb TEXT NOT NULL, constraintType INTEGER "
    "NOT NULL, PRIMARY KEY (payloadID, payloadIDb, constraintType))";
constexpr char kCollectionData[] =
    "CREATE TABLE collection_data (collectionID TEXT NOT NULL REFERENCES "
    "zorb_collection(collectionID), domain TEXT NOT NULL, key TEXT NOT NULL, value TEXT, PRIMARY "
    "KEY (collectionID, domain, key))";
constexpr char kPayloadData[] =
    "CREATE TABLE payload_data (payloadID TEXT NOT NULL REFERENCES zorb_payload(payloadID), domain "
    "TEXT NOT NULL, key TEXT NOT NULL, value TEXT, PRIMARY KEY (payloadID, domain, key))";

constexpr char kDomainData[] =
    "CREATE TABLE domain_data (domain TEXT NOT NULL, subDomain TEXT NOT NULL, key TEXT NOT NULL, "
    "value TEXT, PRIMARY KEY (domain, subDomain, key))";

constexpr char kKeepInstalledPayloads[] =
    BEFORE_DELETE("zorb_collection_payload")
    "WHEN OLD.installState != 0 BEGIN SELECT RAISE(ABORT, 'ctd_zorb_collection_payload: Payload "
    "must be marked as uninstalled before removing'); END";

}  // namespace

#define COLLECTION_EXISTS(trigger) REQUIRE(trigger, "collectionID", "zorb_collection")
#define PAYLOAD_EXISTS(trigger) REQUIRE(trigger, "payloadID", "zorb_payload")
#define BOTH_EXIST(trigger) COLLECTION_EXISTS(trigger) PAYLOAD_EXISTS(trigger)

#define DELETE_WHAT_THE_PAYLOAD_HAS                                       \
  "DELETE FROM zorb_collection_payload WHERE payloadID = OLD.payloadID; " \
  "DELETE FROM zorb_payload_constraint WHERE payloadID = OLD.payloadID; " \
  "DELETE FROM payload_data WHERE payloadID = OLD.payloadID; "

const char* const gCapsSchema_v1[] = {
    kVersionTable,
    "CREATE TABLE zorb_payload (payloadID TEXT NOT NULL PRIMARY KEY, productFamily TEXT NOT NULL, "
    "productName TEXT NOT NULL, version TEXT NOT NULL, signature TEXT NOT NULL)",
    kCollections,
    kCollectionPayloads,
    kPayloadConstraints,
    kCollectionData,
    kPayloadData,
    "CREATE TABLE upgraded_payloads (payloadIDOriginal TEXT NOT NULL REFERENCES "
    "zorb_payload(payloadID), payloadIDUpgraded TEXT NOT NULL REFERENCES zorb_payload(payloadID), "
    "PRIMARY KEY (payloadIDOriginal))",
    BEFORE_DELETE("zorb_payload")
    "BEGIN " DELETE_WHAT_THE_PAYLOAD_HAS
    "DELETE FROM upgraded_payloads WHERE payloadIDOriginal = OLD.payloadID; "
    "DELETE FROM upgraded_payloads WHERE payloadIDUpgraded = OLD.payloadID; END",
    CHECK_ROWS("collection_data", COLLECTION_EXISTS),
    CHECK_ROWS("payload_data", PAYLOAD_EXISTS),
    BEFORE_DELETE("zorb_collection")
    "BEGIN DELETE FROM zorb_collection_payload WHERE collectionID = OLD.collectionID; "
    "DELETE FROM collection_data WHERE collectionID = OLD.collectionID; END",
    CHECK_ROWS("zorb_collection_payload", BOTH_EXIST),
    kKeepInstalledPayloads,
    CHECK_ROWS("zorb_payload_constraint", PAYLOAD_EXISTS),
    SET_VERSION("1"),
    kCompatibleSince1,
    nullptr,
};

// For each payload whose replacement was replaced itself, records the newer one. Ten times are
// enough for a chain of eleven replacements.
#define SHORTEN_CHAINS                                                                          \
  "UPDATE upgraded_payloads SET payloadIDUpgraded = (SELECT next.payloadIDUpgraded FROM "       \
  "upgraded_payloads next WHERE next.payloadIDOriginal = upgraded_payloads.payloadIDUpgraded) " \
  "WHERE payloadIDUpgraded IN (SELECT payloadIDOriginal FROM upgraded_payloads)"

#define KEEP_CHAINS_SHORT(trigger, event)                                                    \
  "CREATE TRIGGER " trigger " AFTER " event                                                  \
  " ON upgraded_payloads FOR EACH ROW WHEN "                                                 \
  "NEW.payloadIDUpgraded IN (SELECT payloadIDOriginal FROM upgraded_payloads) BEGIN UPDATE " \
  "upgraded_payloads SET payloadIDUpgraded = (SELECT DISTINCT payloadIDUpgraded FROM "       \
  "upgraded_payloads WHERE payloadIDOriginal = NEW.payloadIDUpgraded) WHERE "                \
  "payloadIDOriginal = NEW.payloadIDOriginal; END"

const char* const gCapsSchema_v2[] = {
    "UPDATE pcd_meta SET value = 2 WHERE key = 'schema_version'",
    SHORTEN_CHAINS,
    SHORTEN_CHAINS,
    SHORTEN_CHAINS,
    SHORTEN_CHAINS,
    SHORTEN_CHAINS,
    SHORTEN_CHAINS,
    SHORTEN_CHAINS,
    SHORTEN_CHAINS,
    SHORTEN_CHAINS,
    SHORTEN_CHAINS,
    KEEP_CHAINS_SHORT("insert_upgraded_payloads", "INSERT"),
    KEEP_CHAINS_SHORT("update_upgraded_payloads", "UPDATE"),
    nullptr,
};

const char* const gPcdSchema_v1[] = {
    kVersionTable,
    "CREATE TABLE zorb_payload (payloadID TEXT NOT NULL PRIMARY KEY, productFamily TEXT NOT NULL, "
    "productName TEXT NOT NULL, version TEXT NOT NULL)",
    kCollections,
    kCollectionPayloads,
    kPayloadConstraints,
    kCollectionData,
    kPayloadData,
    kDomainData,
    BEFORE_DELETE("zorb_payload") "BEGIN " DELETE_WHAT_THE_PAYLOAD_HAS "END",
    CHECK_ROWS("collection_data", COLLECTION_EXISTS),
    CHECK_ROWS("payload_data", PAYLOAD_EXISTS),
    BEFORE_DELETE("zorb_collection")
    "BEGIN DELETE FROM zorb_collection_payload WHERE collectionID = OLD.collectionID; "
    "DELETE FROM zorb_payload WHERE payloadID NOT IN (SELECT payloadID FROM "
    "zorb_collection_payload); "
    "DELETE FROM collection_data WHERE collectionID = OLD.collectionID; END",
    CHECK_ROWS("zorb_collection_payload", BOTH_EXIST),
    kKeepInstalledPayloads,
    CHECK_ROWS("zorb_payload_constraint", PAYLOAD_EXISTS),
    SET_VERSION("1"),
    kCompatibleSince1,
    nullptr,
};

const char* const gPcdSchema_v2[] = {nullptr};

// --- cache.db ---

const char* const gHbSchema_v1[] = {kVersionTable, kDomainData, SET_VERSION("1"), kCompatibleSince1,
                                    nullptr};

const char* const gHbSchema_v2[] = {nullptr};

// --- pdb.db ---

#define KNOWN_PAYLOAD_EXISTS(trigger) REQUIRE(trigger, "PayloadID", "payloads")

const char* const gpdbSchema_v1[] = {
    kVersionTable,
    "CREATE TABLE payloads (PayloadID TEXT NOT NULL PRIMARY KEY, productFamily TEXT, productName "
    "TEXT, version TEXT, signature TEXT, installState INT NOT NULL DEFAULT 0, installTime INT)",
    "CREATE TABLE dependencies (PayloadID TEXT NOT NULL REFERENCES payloads(PayloadID) ON DELETE "
    "CASCADE, PayloadIDb TEXT NOT NULL, type INTEGER NOT NULL REFERENCES dependency_type(type), "
    "PRIMARY KEY (PayloadID, PayloadIDb))",
    "CREATE TABLE dependency_type (type INTEGER NOT NULL PRIMARY KEY, description TEXT NOT NULL)",
    "CREATE TABLE payload_data (PayloadID TEXT NOT NULL REFERENCES payloads(PayloadID), domain "
    "TEXT NOT NULL, key TEXT NOT NULL, value TEXT, PRIMARY KEY (PayloadID, domain, key))",
    "CREATE TABLE upgraded_payloads (payloadIDOriginal TEXT NOT NULL, payloadIDUpgraded TEXT NOT "
    "NULL REFERENCES payloads(PayloadID), PRIMARY KEY (payloadIDOriginal, payloadIDUpgraded))",
    "CREATE TABLE user_actions (product_id TEXT NOT NULL, actor TEXT, time_action TEXT NOT NULL)",
    BEFORE_DELETE("payloads")
    "BEGIN DELETE FROM dependencies WHERE PayloadID = OLD.PayloadID; "
    "DELETE FROM payload_data WHERE PayloadID = OLD.PayloadID; END",
    CHECK_ROWS("dependencies", KNOWN_PAYLOAD_EXISTS),
    CHECK_ROWS("payload_data", KNOWN_PAYLOAD_EXISTS),
    SET_VERSION("1"),
    kCompatibleSince1,
    "INSERT INTO dependency_type VALUES (0, 'Conflicts')",
    "INSERT INTO dependency_type VALUES (1, 'Upgrades')",
    "INSERT INTO dependency_type VALUES (2, 'Requires')",
    "INSERT INTO dependency_type VALUES (3, 'Required')",
    "INSERT INTO dependency_type VALUES (4, 'Critical')",
    "INSERT INTO dependency_type VALUES (5, 'Recommended')",
    "INSERT INTO dependency_type VALUES (6, 'loadPatch')",
    "INSERT INTO dependency_type VALUES (7, 'loadLangPack')",
    nullptr,
};

// --- Media_db.db ---

#define MEDIA_PAYLOAD_EXISTS(trigger) REQUIRE(trigger, "PayloadID", "Payloads")

// Media that were made before versions were recorded have this version too.
const char* const gmediadbSchema_v1[] = {
    "CREATE TABLE Suites (ProductID TEXT NOT NULL, group_name TEXT NOT NULL, group_family TEXT NOT "
    "NULL, display_name TEXT NOT NULL, PRIMARY KEY (ProductID))",
    "CREATE TABLE SuitePayloads (ProductID TEXT NOT NULL REFERENCES Suites(ProductID), PayloadID "
    "TEXT NOT NULL REFERENCES Payloads(PayloadID), PRIMARY KEY (ProductID, PayloadID))",
    "CREATE TABLE Payloads (PayloadID TEXT NOT NULL, payload_family TEXT NOT NULL, payload_name "
    "TEXT NOT NULL, payload_version TEXT NOT NULL, payload_type TEXT NOT NULL, PRIMARY KEY "
    "(PayloadID))",
    "CREATE TABLE Branding (ProductID TEXT NOT NULL REFERENCES Suites(ProductID), resource_type "
    "TEXT NOT NULL, resource_data TEXT NOT NULL, PRIMARY KEY (ProductID, resource_type))",
    "CREATE TABLE PayloadData (PayloadID TEXT NOT NULL REFERENCES Payloads(PayloadID), domain TEXT "
    "NOT NULL, key TEXT NOT NULL, value TEXT NOT NULL, PRIMARY KEY (PayloadID, domain, key))",
    "CREATE TABLE DependencyData (PayloadID TEXT NOT NULL REFERENCES Payloads(PayloadID), "
    "PayloadIDb TEXT, type TEXT NOT NULL, product_family TEXT, product_name TEXT, version TEXT, "
    "PRIMARY KEY (PayloadID, PayloadIDb, type, product_family, product_name, version))",
    "CREATE TABLE EULA_Files (productID TEXT NOT NULL, langCode TEXT NOT NULL, eula TEXT NOT NULL, "
    "PRIMARY KEY (productID, langCode))",
    BEFORE_DELETE("Suites")
    "BEGIN DELETE FROM SuitePayloads WHERE ProductID = OLD.ProductID; END",
    BEFORE_DELETE("Payloads")
    "BEGIN DELETE FROM DependencyData WHERE PayloadID = OLD.PayloadID; "
    "DELETE FROM PayloadData WHERE PayloadID = OLD.PayloadID; "
    "DELETE FROM Branding WHERE ProductID = OLD.PayloadID; "
    "DELETE FROM EULA_Files WHERE productID = OLD.PayloadID; "
    "DELETE FROM SuitePayloads WHERE PayloadID = OLD.PayloadID; END",
    CHECK_ROWS("PayloadData", MEDIA_PAYLOAD_EXISTS),
    CHECK_ROWS("DependencyData", MEDIA_PAYLOAD_EXISTS),
    nullptr,
};

const char* const gmediadbSchema_v2[] = {
    kVersionTable,
    "CREATE TABLE IF NOT EXISTS EULA_Ref (productID TEXT NOT NULL, langCode TEXT NOT NULL, "
    "eula_hash TEXT NOT NULL, PRIMARY KEY (productID, langCode))",
    "CREATE TABLE IF NOT EXISTS EULA_Content (eula_hash TEXT NOT NULL, Content TEXT NOT NULL, "
    "PRIMARY KEY (eula_hash))",
    "CREATE TRIGGER IF NOT EXISTS ctd_Payloads_v2 BEFORE DELETE ON Payloads FOR EACH ROW BEGIN "
    "DELETE FROM EULA_Ref WHERE productID = OLD.PayloadID; END",
    "CREATE TRIGGER IF NOT EXISTS ctd_eula_content AFTER DELETE ON EULA_Ref FOR EACH ROW BEGIN "
    "DELETE FROM EULA_Content WHERE eula_hash NOT IN (SELECT eula_hash FROM EULA_Ref); END",
    SET_VERSION("2"),
    kCompatibleSince1,
    nullptr,
};

const char* const gmediadbSchema_v3[] = {
    "CREATE TABLE IF NOT EXISTS EULA_Version (eula_hash TEXT NOT NULL, Version TEXT NOT NULL, "
    "Reserved TEXT, PRIMARY KEY (eula_hash))",
    "CREATE TRIGGER IF NOT EXISTS ctd_eula_version AFTER DELETE ON EULA_Content FOR EACH ROW BEGIN "
    "DELETE FROM EULA_Version WHERE eula_hash NOT IN (SELECT eula_hash FROM EULA_Content); END",
    SET_VERSION("3"),
    kCompatibleSince1,
    nullptr,
};

// --- The stores ---

const char* const* const gCapsSchemas[] = {gCapsSchema_v1, gCapsSchema_v2, nullptr};
const char* const* const gPdbSchemas[] = {gpdbSchema_v1, nullptr};
const char* const* const gPcdSchemas[] = {gPcdSchema_v1, gPcdSchema_v2, nullptr};
const char* const* const gHbSchemas[] = {gHbSchema_v1, gHbSchema_v2, nullptr};
const char* const* const gMdbSchemas[] = {gmediadbSchema_v1, gmediadbSchema_v2, gmediadbSchema_v3,
                                          nullptr};
