/*
 * Exercises the part of the product database that lists, removes and reports products, packages
 * and the references between them. Each test opens the store, fills it through the store's own
 * calls or with plain SQL, runs one operation and compares rows or results as short texts. Removal
 * is checked in the tables themselves, because its effects on meta data, references and packages
 * go beyond the product that was named. The report is compared as XML without its layout.
 */
#include "tests/pimdb/StoreFixture.h"

namespace PIMWrapper {
namespace {

using test::k32;
using test::k64;
using test::kInstalled;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

// Gives for example "A 1.0 1 1": code, version, number of the processor family, and a last field
// that holds the status in lists of products but the type of the reference in lists of
// dependencies.
std::string textOf(const ZVProdRefStruct& product) {
  return std::string(product.sapCode) + " " + product.productVersion + " " +
         std::to_string(product.processorFamily) + " " + product.typeOrStatus;
}

class PIMDBCommunicatorListsTest : public test::StoreFixture {
 protected:
  // A fatal assertion here keeps the body of the test from running on a store that didn't open.
  void SetUp() override { ASSERT_EQ(store.init(DB_READ_WRITE), PIMDB_SUCCESS); }

  // The products of a list, or the status that it fails with.
  template <typename... Arguments, typename... Given>
  Texts list(PIMDBWrapperStatus (PIMDBCommunicator::*operation)(Arguments...), Given... given) {
    // Both start as null so that a failing call can be seen to have left them alone.
    ZVProdRefStruct** products = nullptr;
    std::int32_t* count = nullptr;
    // The operation's parameters end with the two outputs, so what the caller gives comes first.
    // The given types are deduced apart from the declared ones, which lets literals be passed
    // where the operation expects another type.
    const PIMDBWrapperStatus status = (store.*operation)(given..., &products, &count);
    if (status != PIMDB_SUCCESS) {
      EXPECT_EQ(products, nullptr);
      EXPECT_EQ(count, nullptr);
      // A lone number can't be mistaken for a product, whose text contains blanks.
      return {std::to_string(status)};
    }
    Texts texts;
    for (int i = 0; i < *count; ++i) texts.push_back(textOf(*products[i]));
    return texts;
  }
};

TEST_F(PIMDBCommunicatorListsTest, AnEmptyDatabaseListsNothing) {
  using Store = PIMDBCommunicator;
  // What list() makes of the status for an empty result: finding nothing is a failure and not a
  // list of length zero.
  const Texts notFound{"10"};
  EXPECT_EQ(list(&Store::getAllProductsList), notFound);
  EXPECT_EQ(list(&Store::getAllTopLevelProductsList), notFound);
  EXPECT_EQ(list(&Store::getProductDependentProductList, "A", "1.0", k64), notFound);
  EXPECT_EQ(list(&Store::getProductReferenceProductList, "A", "1.0", k64), notFound);
  // This operation yields one array of structures where the others yield an array of pointers, so
  // list() doesn't fit it.
  ZVProdRefStruct* products = nullptr;
  ZVProdStruct* product = nullptr;
  std::int32_t* count = nullptr;
  EXPECT_EQ(store.getPackageDependentProductList("P", "1", &products, &count), PIMDB_NOT_FOUND);
  EXPECT_EQ(store.getInstalledPackagesForProduct("A", "1.0", k64, &product), PIMDB_NOT_FOUND);
  EXPECT_EQ(products, nullptr);
  EXPECT_EQ(product, nullptr);
}

TEST_F(PIMDBCommunicatorListsTest, ListsProductsAndWhoNeedsWhom) {
  using Store = PIMDBCommunicator;
  store.addProduct("A", "1.0", k64, kInstalled);
  // A status other than installed doesn't keep a product out of the full list.
  store.addProduct("B", "2.0", k32, static_cast<ZVInstallStatus>(0));
  EXPECT_EQ(store.addDependentProduct("A", "1.0", k64, "B", "2.0", k32), PIMDB_SUCCESS);
  // Written with SQL to get a processor family whose text is "other"; it is read back as number 2.
  rows("INSERT INTO product_installation_info VALUES ('C', '3.0', 'other', 1)");
  // Makes the last field of the dependency lists recognizable.
  rows("UPDATE product_reference_info SET Type = 'needs'");

  EXPECT_THAT(list(&Store::getAllProductsList),
              UnorderedElementsAre("A 1.0 1 1", "B 2.0 0 0", "C 3.0 2 1"));
  // B is missing because A needs it. C is missing as well, although nobody needs it, so being
  // unreferenced isn't enough to be listed here.
  EXPECT_THAT(list(&Store::getAllTopLevelProductsList), ElementsAre("A 1.0 1 1"));
  EXPECT_THAT(list(&Store::getProductDependentProductList, "A", "1.0", k64),
              ElementsAre("B 2.0 0 needs"));
  // The same reference seen from the other end: asked about B, it gives A.
  EXPECT_THAT(list(&Store::getProductReferenceProductList, "B", "2.0", k32),
              ElementsAre("A 1.0 1 needs"));
  EXPECT_THAT(list(&Store::getProductReferenceProductList, "A", "1.0", k64), ElementsAre("10"));
}

TEST_F(PIMDBCommunicatorListsTest, ListsPackagesAndWhoNeedsThem) {
  // The last argument decides whether the product is also recorded as needing the package. P gets
  // such references, Q doesn't.
  store.addPackageInfo("A", "1.0", k64, "P", "1", true);
  store.addPackageInfo("B", "2.0", k32, "P", "1", true);
  store.addPackageInfo("A", "1.0", k32, "Q", "2", false);
  ZVProdRefStruct* products = nullptr;
  std::int32_t* count = nullptr;
  ASSERT_EQ(store.getPackageDependentProductList("P", "1", &products, &count), PIMDB_SUCCESS);
  ASSERT_EQ(*count, 2);
  // No type or status is filled in here, which leaves the blank at the end of each text.
  EXPECT_THAT((Texts{textOf(products[0]), textOf(products[1])}),
              UnorderedElementsAre("A 1.0 1 ", "B 2.0 0 "));
  // Q is stored as a package of A, but without a reference nobody counts as depending on it.
  EXPECT_EQ(store.getPackageDependentProductList("Q", "2", &products, &count), PIMDB_NOT_FOUND);

  // With 64 bits only P belongs to A. ZV_PROCESSOR_NONE matches any family and so also finds Q,
  // which was added for 32 bits.
  const std::pair<ZVProcessorFamily, int> families[] = {{k64, 1}, {ZV_PROCESSOR_NONE, 2}};
  for (const auto& [family, packageCount] : families) {
    ZVProdStruct* product = nullptr;
    ASSERT_EQ(store.getInstalledPackagesForProduct("A", "1.0", family, &product), PIMDB_SUCCESS);
    EXPECT_STREQ(product->sapCode, "A");
    EXPECT_STREQ(product->productVersion, "1.0");
    // The result repeats the family that was asked for, even when that is ZV_PROCESSOR_NONE.
    EXPECT_EQ(product->processorFamily, family);
    ASSERT_EQ(product->packageCount, packageCount);
    Texts packages;
    for (int i = 0; i < packageCount; ++i) {
      packages.push_back(std::string(product->packages[i]->packageName) +
                         product->packages[i]->packageVersion);
    }
    EXPECT_THAT(packages, testing::Contains("P1"));
  }
}

// --- Removal ---

class PIMDBCommunicatorRemoval : public PIMDBCommunicatorListsTest {
 protected:
  // Gives a product one row of each kind that a removal has to consider: product, meta data,
  // package and the reference to that package.
  void add(const char* code, const char* version) {
    store.addProduct(code, version, k64, kInstalled);
    store.addProductMetaInfo(code, version, k64, "Name", code, false);
    store.addPackageInfo(code, version, k64, "P", "1", true);
  }

  Texts products() {
    return rows("SELECT SAPCode || ProductVersion FROM product_installation_info ORDER BY 1");
  }
  // "A1>B1" means that version 1 of A needs version 1 of B.
  Texts references() {
    return rows(
        "SELECT ReferencingSAPCode || ReferencingProductVersion || '>' || SAPCode || "
        "ProductVersion FROM product_reference_info ORDER BY 1");
  }
};

TEST_F(PIMDBCommunicatorRemoval, TakesWhatBelongsToAProductOrPackage) {
  add("A", "1");
  add("B", "1");
  // The two need each other, so that the removal of A meets a reference in each direction.
  store.addDependentProduct("A", "1", k64, "B", "1", k64);
  store.addDependentProduct("B", "1", k64, "A", "1", k64);
  store.addPackageMetaInfo("A", "1", k64, "P", "1", "Type", "x", false);
  EXPECT_EQ(store.deleteProductInfo("A", "1", k64), PIMDB_SUCCESS);
  EXPECT_THAT(products(), ElementsAre("B1"));
  // What A needed is forgotten with A, but the reference from B to A stays: it belongs to B.
  EXPECT_THAT(references(), ElementsAre("B1>A1"));
  EXPECT_THAT(rows("SELECT SAPCode FROM product_installation_meta_info"), ElementsAre("B"));

  // The package outlived its product and is removed separately, together with its reference and
  // its meta data.
  EXPECT_EQ(store.deletePackageInfo("A", "1", k64, "P", "1"), PIMDB_SUCCESS);
  EXPECT_THAT(rows("SELECT SAPCode FROM package_installation_info"), ElementsAre("B"));
  EXPECT_THAT(rows("SELECT SAPCode FROM Package_reference_info"), ElementsAre("B"));
  EXPECT_THAT(rows("SELECT * FROM package_installation_meta_info"), IsEmpty());

  EXPECT_EQ(store.deleteDependentProduct("B", "1", k64, "A", "1", k64), PIMDB_SUCCESS);
  EXPECT_THAT(references(), IsEmpty());
  EXPECT_EQ(store.deleteProductInfo("A", "1", k64), PIMDB_SUCCESS) << "no longer there";
}

// B is needed by A alone and was updated since; C is also needed by D.
TEST_F(PIMDBCommunicatorRemoval, TakesDependenciesThatNobodyElseNeeds) {
  for (const char* code : {"A", "B", "C", "D"}) add(code, "1");
  add("B", "2");
  add("A", "0");
  // Ties version 1 of B, which A refers to, to the later version 2. This is the one that will be
  // removed in its place.
  store.addProductMetaInfo("B", "1", k64, "LatestInstalledVersion", "2", false);
  // Ties version 1 of A to version 0, which goes along with it.
  store.addProductMetaInfo("A", "1", k64, "BaseVersion", "0", false);
  for (const char* code : {"B", "C"}) store.addDependentProduct("A", "1", k64, code, "1", k64);
  store.addDependentProduct("D", "1", k64, "C", "1", k64);

  EXPECT_EQ(store.deleteTopLevelProduct("A", "1", k64), PIMDB_SUCCESS);
  // From A1, A0, B1, B2, C1 and D1 the call takes A1, its base A0, and B2 as the latest version of
  // the dependency B. C1 stays because D1 needs it, and B1 stays because B2 went instead.
  EXPECT_THAT(products(), ElementsAre("B1", "C1", "D1"));
  EXPECT_THAT(references(), ElementsAre("D1>C1"));
  // Packages went with A1 and B2. The package of the base version A0 is still there, although its
  // product isn't.
  EXPECT_THAT(rows("SELECT SAPCode || ProductVersion FROM package_installation_info ORDER BY 1"),
              ElementsAre("A0", "B1", "C1", "D1"));
}

TEST_F(PIMDBCommunicatorRemoval, EndsWhenReferencesFormARing) {
  for (const char* code : {"A", "B", "C"}) add(code, "1");
  // A leads to B and B back to A. Following the references must stop at a product already visited,
  // and the mutual need must not keep either of them.
  store.addDependentProduct("A", "1", k64, "B", "1", k64);
  store.addDependentProduct("B", "1", k64, "A", "1", k64);
  EXPECT_EQ(store.deleteTopLevelProduct("A", "1", k64), PIMDB_SUCCESS);
  EXPECT_THAT(products(), ElementsAre("C1"));
  EXPECT_THAT(references(), IsEmpty());
}

// Whatever else stays.
TEST_F(PIMDBCommunicatorRemoval, FailsWhenTheProductStays) {
  // Only a product row of A that can't be deleted makes the whole call fail. Trouble with the
  // dependency B, meta data, packages or the reference is tolerated. In the last row "B" stands
  // for the reference from A to B, as SAPCode names the product that is needed.
  const struct {
    const char* table;
    const char* product;  // whose rows can't be deleted there
    int status;
  } cases[] = {
      {"product_installation_info", "A", PIMDB_CONSTRAINT_FAILED},
      {"product_installation_info", "B", PIMDB_SUCCESS},
      {"product_installation_meta_info", "A", PIMDB_SUCCESS},
      {"package_installation_info", "A", PIMDB_SUCCESS},
      {"product_reference_info", "B", PIMDB_SUCCESS},
  };
  for (const auto& [table, product, status] : cases) {
    // Rows that an earlier round couldn't delete may still exist, so the results of adding them
    // again aren't checked.
    for (const char* code : {"A", "B"}) add(code, "1");
    store.addDependentProduct("A", "1", k64, "B", "1", k64);
    // RAISE(ABORT) makes SQLite fail the DELETE with a constraint error. The WHEN clause limits
    // this to the rows of one product.
    rows("CREATE TRIGGER keep BEFORE DELETE ON " + std::string(table) + " WHEN OLD.SAPCode = '" +
         product + "' BEGIN SELECT RAISE(ABORT, ''); END");
    EXPECT_EQ(store.deleteTopLevelProduct("A", "1", k64), status) << table << " " << product;
    // A1 must still be listed exactly when the call reported a failure.
    EXPECT_EQ(testing::Value(products(), testing::Contains("A1")), status != PIMDB_SUCCESS);
    // The next round creates a trigger of the same name.
    rows("DROP TRIGGER keep");
  }
}

// --- Report ---

TEST_F(PIMDBCommunicatorListsTest, ReportsWhatHasPackages) {
  const auto report = [this](const char* code, const char* version) {
    char* text = nullptr;
    EXPECT_EQ(store.getProductInfo(code, version, nullptr, &text), PIMDB_SUCCESS);
    std::string flat = text;
    // Drops whatever precedes the root element.
    flat.erase(0, flat.find("<ProductsInfo"));
    std::erase(flat, '\n');
    // Removes the indentation, one blank per pass, as long as a blank follows a tag's end. Blanks
    // inside a text such as "A &amp; B" don't follow a ">" and stay.
    for (std::size_t blank; (blank = flat.find("> ")) != flat.npos;) flat.erase(blank + 1, 1);
    return flat;
  };
  // Without products the report is an empty root element and still a success, unlike the lists.
  EXPECT_EQ(report(nullptr, nullptr), "<ProductsInfo/>");

  store.addPackageInfo("B", "1.0", k64, "P", "1", false);
  store.addPackageInfo("A", "2.0", k64, "Q", "1", false);
  store.addPackageInfo("A", "2.0", k64, "P", "10", false);
  // The same package for the other processor family; the report shows it once.
  store.addPackageInfo("A", "2.0", k32, "P", "10", false);
  store.addProductMetaInfo("A", "2.0", k64, "Name", "A & B", false);
  // An element's name can't contain a blank, so this entry is left out of the report.
  store.addProductMetaInfo("A", "2.0", k64, "no name", "x", false);
  store.addProductMetaInfo("A", "1.0", k64, "Name", "without packages", false);
  store.addPackageMetaInfo("A", "2.0", k64, "P", "10", "Type", "core", false);
  // Meta data of a package that isn't installed doesn't make it appear.
  store.addPackageMetaInfo("A", "2.0", k64, "Unknown", "1", "Type", "core", false);
  // A comes before B and P before Q, although both were added the other way round.
  const std::string a =
      "<ProductInfo><SAPCode>A</SAPCode><version>2.0</version><Name>A &amp; B</Name><Packages>"
      "<Package><PackageName>P</PackageName><PackageVersion>10</PackageVersion><Type>core</Type>"
      "</Package>"
      "<Package><PackageName>Q</PackageName><PackageVersion>1</PackageVersion></Package>"
      "</Packages></ProductInfo>";
  const std::string b =
      "<ProductInfo><SAPCode>B</SAPCode><version>1.0</version><Packages><Package>"
      "<PackageName>P</PackageName><PackageVersion>1</PackageVersion></Package></Packages>"
      "</ProductInfo>";
  EXPECT_EQ(report(nullptr, nullptr), "<ProductsInfo>" + a + b + "</ProductsInfo>");
  // A version without a code doesn't filter: B has version 1.0 and is reported nevertheless.
  EXPECT_EQ(report(nullptr, "2.0"), "<ProductsInfo>" + a + b + "</ProductsInfo>");
  EXPECT_EQ(report("A", "2.0"), "<ProductsInfo>" + a + "</ProductsInfo>");
  // This version has meta data but no packages, which isn't enough for an entry.
  EXPECT_EQ(report("A", "1.0"), "<ProductsInfo/>");
  // The output for the text may be null as well.
  EXPECT_EQ(store.getProductInfo(nullptr, nullptr, nullptr, nullptr), PIMDB_SUCCESS);
}

}  // namespace
}  // namespace PIMWrapper
