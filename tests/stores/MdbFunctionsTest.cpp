/*
 * Checks the functions that read a database of installation media: lists of ids, single texts,
 * whole records, licences and the version of the deployment engine. The fixture creates the Media
 * store and fills it with a few rows, and tests add or delete rows where they need others. The
 * helpers list() and text() call a function and pair its result with what it handed out. In these
 * tests 0 means found, 8 nothing found and 10 a missing pointer. GetSetupManifest differs from the
 * rest in that its text comes from a file on the medium.
 */
#include "stores/MdbFunctions.h"

#include "tests/stores/FunctionsFixture.h"

namespace velto::ProductsPanel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::UnorderedElementsAre;

// The rows are chosen to be told apart: {Core} belongs to two products, {Fix} is a patch on the
// same channel, and the key Note has different values in the domains 0 and 1.
class MdbFunctionsTest : public test::FunctionsFixture {
 protected:
  MdbFunctionsTest() : FunctionsFixture(Store::Media) {
    // Two quotes in SQL stand for one, so the second product is called it's. A function that
    // pasted this id into its query unescaped would fail on it.
    for (const char* row : {
             "Suites VALUES ('{Draw}', 'Draw', 'Art', 'Draw 2')",
             "Suites VALUES ('it''s', 'Edit', 'Art', 'Edit')",
             "Payloads VALUES ('{Core}', 'Suite', 'Core', '1.0', 'normal')",
             "Payloads VALUES ('{Fix}', 'Suite', 'Fix', '1.1', 'patch')",
             "SuitePayloads VALUES ('{Draw}', '{Core}')",
             "SuitePayloads VALUES ('{Draw}', '{Fix}')",
             "SuitePayloads VALUES ('it''s', '{Core}')",
             "PayloadData VALUES ('{Core}', '0', 'ChannelID', 'Draw-2')",
             "PayloadData VALUES ('{Fix}', '0', 'ChannelID', 'Draw-2')",
             "PayloadData VALUES ('{Core}', '0', 'Note', 'it''s')",
             "PayloadData VALUES ('{Core}', '1', 'Note', 'other')",
             "DependencyData VALUES ('{Core}', '{Old}', 'upgrade', NULL, NULL, NULL)",
             "DependencyData VALUES ('{Core}', '{Beta}', 'conflict', 'Suite', 'Beta', '0.9')",
             "Branding VALUES ('{Draw}', 'icon', 'picture')",
         }) {
      add(row);
    }
  }
  // The text starts with the table's name, as in "Suites VALUES (...)". An INSERT returns no rows,
  // so the outcome has to be empty.
  void add(const std::string& row) {
    EXPECT_THAT(rows(Store::Media, "INSERT INTO " + row), IsEmpty()) << row;
  }
};

TEST_F(MdbFunctionsTest, ListsProductsAndPayloads) {
  EXPECT_THAT(list(mdbGetProductIDList), Pair(0, UnorderedElementsAre("{Draw}", "it's")));
  EXPECT_THAT(list(mdbGetPayloads), Pair(0, UnorderedElementsAre("{Core}", "{Fix}")));
  EXPECT_THAT(list(mdbGetProductPayloads, "{Draw}"),
              Pair(0, UnorderedElementsAre("{Core}", "{Fix}")));
  EXPECT_THAT(list(mdbGetProductPayloads, "it's"), Pair(0, ElementsAre("{Core}")));
  EXPECT_THAT(list(mdbGetPayloadProducts, "{Core}"),
              Pair(0, UnorderedElementsAre("{Draw}", "it's")));
  // An unknown id gives 8 and an empty list, not 0 with nothing in it.
  EXPECT_THAT(list(mdbGetPayloadProducts, "{Other}"), Pair(8, IsEmpty()));
  // {Fix} has the channel Draw-2 as well and is left out because its type is patch.
  EXPECT_THAT(list(mdbGetPayloadsForInventory, "Draw-2"), Pair(0, ElementsAre("{Core}")))
      << "no patches";
}

TEST_F(MdbFunctionsTest, ReadsPayloadData) {
  EXPECT_THAT(text(mdbGetPayloadData, "{Core}", 0, "Note"), Pair(0, "it's"));
  // Domain 2 has no such key, and the values in 0 and 1 don't stand in for it.
  EXPECT_THAT(text(mdbGetPayloadData, "{Core}", 2, "Note"), Pair(8, "(null)"));
  EXPECT_THAT(list(mdbGetPayloadIDList, 0, "Note", "it's"), Pair(0, ElementsAre("{Core}")));
  // The value it's exists in domain 0, but domain 1 has "other", so the search keeps to the domain
  // it is given.
  EXPECT_THAT(list(mdbGetPayloadIDList, 1, "Note", "it's"), Pair(8, IsEmpty()));
  // The list is flat, with two texts for each dependency: the id of the other payload and the
  // type.
  EXPECT_THAT(list(mdbGetDependencyData, "{Core}"),
              Pair(0, UnorderedElementsAre("{Old}", "upgrade", "{Beta}", "conflict")));
  EXPECT_THAT(list(mdbGetDependencyPayloadListOfType, "{Core}", "upgrade"),
              Pair(0, ElementsAre("{Old}")));
  EXPECT_THAT(text(mdbGetBrandingData, "{Draw}", "icon"), Pair(0, "picture"));
}

// A null ends the list for whoever reads it.
TEST_F(MdbFunctionsTest, DependenciesWithoutAnIdHideNoOthers) {
  // This dependency names its payload by family and name and has no id. Both lists leave it out,
  // the second one together with its type, as a lone type would shift the pairs.
  add("DependencyData VALUES ('{Core}', NULL, 'upgrade', 'Suite', 'Older', NULL)");
  EXPECT_THAT(list(mdbGetDependencyPayloadListOfType, "{Core}", "upgrade"),
              Pair(0, ElementsAre("{Old}")));
  EXPECT_THAT(list(mdbGetDependencyData, "{Core}"),
              Pair(0, UnorderedElementsAre("{Old}", "upgrade", "{Beta}", "conflict")));
}

TEST_F(MdbFunctionsTest, HandsOutRecords) {
  MdbProductInfo product{};
  ASSERT_EQ(mdbGetProduct(session, "{Draw}", &product), 0);
  EXPECT_THAT(
      (Rows{product.ProductID, product.group_name, product.group_family, product.display_name}),
      ElementsAre("{Draw}", "Draw", "Art", "Draw 2"));
  // A search that finds nothing leaves the caller's record as it was, and its texts can still be
  // read.
  EXPECT_EQ(mdbGetProduct(session, "{Core}", &product), 8);
  EXPECT_STREQ(product.ProductID, "{Draw}");

  MdbPayloadInfo payload{};
  ASSERT_EQ(mdbGetPayload(session, "{Fix}", &payload), 0);
  EXPECT_THAT((Rows{payload.PayloadID, payload.payload_name, payload.payload_family,
                    payload.payload_version, payload.payload_type}),
              ElementsAre("{Fix}", "Fix", "Suite", "1.1", "patch"));

  MdbDependencyInfo* dependencies = nullptr;
  ASSERT_EQ(mdbGetDependencyDataEx(session, "{Core}", &dependencies), 0);
  Rows found;
  // The array carries no length; a record without a PayloadID ends it.
  for (auto record = dependencies; record->PayloadID; ++record) {
    // Columns that are NULL arrive as empty texts, as in "{Core}|{Old}|||upgrade|". Appending a
    // null pointer to a string would be undefined.
    found.push_back(std::string(record->PayloadID) + "|" + record->PayloadIDb + "|" +
                    record->product_family + "|" + record->product_name + "|" + record->type + "|" +
                    record->version);
  }
  EXPECT_THAT(found, UnorderedElementsAre("{Core}|{Old}|||upgrade|",
                                          "{Core}|{Beta}|Suite|Beta|conflict|0.9"));
  // Two dependencies fill the places 0 and 1, so this is the closing record.
  EXPECT_EQ(dependencies[2].version, nullptr);
  EXPECT_EQ(mdbGetDependencyDataEx(session, "{Fix}", &dependencies), 8);
}

// Newer media store each text once, by its hash.
TEST_F(MdbFunctionsTest, FindsLicencesOfOldAndNewMedia) {
  // The older table holds the licence itself, and mdbGetEulaData returns it as stored. The raw
  // function finds nothing there.
  add("EULA_Files VALUES ('{Draw}', 'fr', 'b2xk')");
  EXPECT_THAT(list(mdbGetEulaLanguageList, "{Draw}"), Pair(0, ElementsAre("fr")));
  EXPECT_THAT(text(mdbGetEulaData, "{Draw}", "fr"), Pair(0, "b2xk"));
  EXPECT_THAT(text(mdbGetEulaDataRaw, "{Draw}", "fr"), Pair(8, "(null)"));

  add("EULA_Ref VALUES ('{Draw}', 'en', 'hash'), ('{Draw}', 'de', 'lost')");
  add("EULA_Content VALUES ('hash', 'You agree.')");
  // Once EULA_Ref has rows for the product, the language fr of the older table is no longer
  // listed. The language de is, although its hash leads to no text, and so reading it gives 8
  // below.
  EXPECT_THAT(list(mdbGetEulaLanguageList, "{Draw}"), Pair(0, UnorderedElementsAre("en", "de")));
  EXPECT_THAT(text(mdbGetEulaDataRaw, "{Draw}", "en"), Pair(0, "You agree."));
  // The newer tables hold plain text, so this function encodes it as Base64 for its callers, while
  // the raw one hands it out unchanged.
  EXPECT_THAT(text(mdbGetEulaData, "{Draw}", "en"), Pair(0, "WW91IGFncmVlLg=="));
  EXPECT_THAT(text(mdbGetEulaData, "{Draw}", "de"), Pair(8, "(null)"));
}

TEST_F(MdbFunctionsTest, TellsTheDeploymentEngineOfAProduct) {
  const char* version = nullptr;
  EXPECT_EQ(mdbGetDEVersion(session, &version, "{Core}"), 0);
  // Without a DEVersion record the answer is "5"; a record in domain 0 replaces it.
  EXPECT_STREQ(version, "5");
  add("PayloadData VALUES ('{Core}', '0', 'DEVersion', '7')");
  EXPECT_EQ(mdbGetDEVersion(session, &version, "{Core}"), 0);
  EXPECT_STREQ(version, "7");

  rows(Store::Media, "DELETE FROM Suites");
  // With no id given, the product is taken from Suites, which is empty now.
  EXPECT_EQ(mdbGetDEVersion(session, &version, nullptr), 8);
  add("Suites VALUES ('{Core}', 'Core', 'Art', 'Core')");
  // The variable still points to "7", so a call that set nothing would pass unnoticed.
  version = nullptr;
  EXPECT_EQ(mdbGetDEVersion(session, &version, nullptr), 0);
  EXPECT_STREQ(version, "7");
}

TEST_F(MdbFunctionsTest, ReadsTheManifestOfAMedium) {
  const std::string medium = machine / "medium";
  EXPECT_THAT(text(GetSetupManifest, medium.c_str()), Pair(8, "(null)"));
  machine.write("medium/payloads/Setup.xml", "");
  // An empty manifest is still a manifest: the result is 0, whereas a missing file gives 8.
  EXPECT_THAT(text(GetSetupManifest, medium.c_str()), Pair(0, ""));
  machine.write("medium/payloads/Setup.xml", "<Setup/>");
  EXPECT_THAT(text(GetSetupManifest, medium.c_str()), Pair(0, "<Setup/>"));
  // On a file system that distinguishes capitals this is another name, and it has to be found too.
  std::filesystem::rename(medium + "/payloads/Setup.xml", medium + "/payloads/setup.xml");
  EXPECT_THAT(text(GetSetupManifest, medium.c_str()), Pair(0, "<Setup/>"));
}

TEST_F(MdbFunctionsTest, RefusesNullPointers) {
  const char* text = nullptr;
  const char** list = nullptr;
  MdbDependencyInfo* dependencies = nullptr;
  EXPECT_EQ(mdbGetProductIDList(nullptr, &list), 10);
  EXPECT_EQ(mdbGetPayloadData(session, "{Core}", 0, nullptr, &text), 10);
  EXPECT_EQ(mdbGetProduct(session, "{Draw}", nullptr), 10);
  EXPECT_EQ(mdbGetDependencyDataEx(session, nullptr, &dependencies), 10);
  EXPECT_EQ(mdbGetEulaData(session, "{Draw}", "en", nullptr), 10);
  EXPECT_EQ(mdbGetDEVersion(nullptr, &text, nullptr), 10);
  EXPECT_EQ(GetSetupManifest(session, nullptr, &text), 10);
  // The null folder is what is refused. The progress function may be null, as the merge tests do
  // with update(nullptr).
  EXPECT_EQ(UpdateLocalMediaDB(nullptr, nullptr), 10);
}

}  // namespace
}  // namespace velto::ProductsPanel
