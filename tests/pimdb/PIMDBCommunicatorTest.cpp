/*
 * Runs PIMDBCommunicator against a real SQLite file in a test folder and checks both the status it
 * returns and what then stands in the tables. The fixture supplies the store, its path and a way
 * to run SQL beside it. The first tests open the store themselves, while the later ones start from
 * a store that is already open for writing. Locks come from a second connection to the same file,
 * with an EngineClock that can release them at a set time. The failure tests send two tables of
 * operations, readers and writers, through one helper, so that each operation meets the same
 * fault.
 */
#include "pimdb/PIMDBCommunicator.h"

#include <thread>

#include "tests/pimdb/StoreFixture.h"
#include "tests/support/EngineClock.h"

namespace PIMWrapper {
namespace {

using test::k32;
using test::k64;
using test::kInstalled;
using testing::ElementsAre;
using testing::IsEmpty;

// --- Opening ---

using PIMDBCommunicatorInit = test::StoreFixture;

// A reader fails on a missing file and must leave the folder empty. A second init on an open store
// succeeds without changing its mode, so the reader's request does not take the right to write
// away. Only finalize ends that, and afterwards a write gives PIMDB_GENERAL_ERROR.
TEST_F(PIMDBCommunicatorInit, OnlyAWriterMakesTheFile) {
  EXPECT_EQ(store.init(DB_READ_ONLY), PIMDB_ACCESS_DENIED);
  EXPECT_TRUE(std::filesystem::is_empty(folder));
  EXPECT_EQ(store.init(DB_READ_WRITE), PIMDB_SUCCESS);
  EXPECT_EQ(store.init(DB_READ_ONLY), PIMDB_SUCCESS);
  EXPECT_EQ(store.addProduct("A", "1.0", k64, kInstalled), PIMDB_SUCCESS)
      << "still open for writing";
  EXPECT_EQ(store.finalize(), PIMDB_SUCCESS);
  EXPECT_EQ(store.addProduct("A", "1.0", k64, kInstalled), PIMDB_GENERAL_ERROR);
}

// Each fault is met twice because a failed init must leave the store closed. If it kept a
// half-opened state, the second call could take the store for open and report success.
TEST_F(PIMDBCommunicatorInit, FailsTheSameWayEachTime) {
  // A folder stands where the file should be, so nothing can be opened there.
  std::filesystem::create_directories(path);
  for (int i = 0; i < 2; ++i) EXPECT_EQ(store.init(DB_READ_WRITE), PIMDB_ACCESS_DENIED);
  std::filesystem::remove(path);
  // Here the file can be opened, but its 5000 bytes are no database, which gives a different
  // status from a file that cannot be opened.
  machine.write("Library/Application Support/Velto/caps/zvpim.db", std::string(5000, 'x'));
  for (int i = 0; i < 2; ++i) EXPECT_EQ(store.init(DB_READ_WRITE), PIMDB_IO_ERROR);
}

// The engine would take an empty path for a private file and lose what is written.
TEST_F(PIMDBCommunicatorInit, FailsWithoutAFolder) {
  // The result is held in a named variable so that the replacement lasts to the end of the test.
  const auto noFolder =
      platform::localFolder.replaceWith([](platform::LocalFolder, bool) { return std::string(); });
  EXPECT_EQ(store.init(DB_READ_WRITE), PIMDB_ACCESS_DENIED);
  EXPECT_EQ(store.addProduct("A", "1.0", k64, kInstalled), PIMDB_GENERAL_ERROR);
}

// --- Conversions ---

TEST(PIMDBCommunicator, ConvertsWhatIsStored) {
  // An empty text and numbers outside 0 to 3 become 3: "12" and "-1" both end there. Text without
  // a leading number is read as 0, so "abc" and "" give different results.
  const std::pair<const char*, int> statuses[] = {{"", 3},  {"0", 0},  {"1", 1},  {"2", 2},
                                                  {"3", 3}, {"12", 3}, {"-1", 3}, {"abc", 0}};
  for (const auto& [text, status] : statuses) {
    EXPECT_EQ(PIMDBCommunicator::getInstallStatusFromString(text), status) << text;
  }
  EXPECT_EQ(PIMDBCommunicator::toInstallStatusString(static_cast<ZVInstallStatus>(2)), "2");
  // A status of 4 has no text. The same value is refused by addProduct, so it does not reach the
  // table that way.
  EXPECT_EQ(PIMDBCommunicator::toInstallStatusString(static_cast<ZVInstallStatus>(4)), "");
  EXPECT_EQ(PIMDBCommunicator::toProcessorFamilyEnum("32Bit"), k32);
  EXPECT_EQ(PIMDBCommunicator::toProcessorFamilyEnum("64Bit"), k64);
  // The comparison respects case: "64bit" is not "64Bit" and names no family.
  EXPECT_EQ(PIMDBCommunicator::toProcessorFamilyEnum("64bit"), ZV_PROCESSOR_NONE);
  EXPECT_EQ(PIMDBCommunicator::toProcessorFamilyString(k64), "64Bit");
  EXPECT_EQ(PIMDBCommunicator::toProcessorFamilyString(ZV_PROCESSOR_NONE), "");

  using Key = ProductMetaInfoKey;
  using PackageKey = PackageMetaInfoKey;
  EXPECT_STREQ(PIMDBCommunicator::getStringFromProductMetaInfoKey(Key::BuildVersion),
               "BuildVersion");
  // Keys beyond either end of the enumeration give an empty text and not a null pointer, which
  // EXPECT_STREQ tells apart. Both ends are tried, since a check of the upper end alone would let
  // -1 through.
  EXPECT_STREQ(PIMDBCommunicator::getStringFromProductMetaInfoKey(static_cast<Key>(9)), "");
  EXPECT_STREQ(PIMDBCommunicator::getStringFromProductMetaInfoKey(static_cast<Key>(-1)), "");
  EXPECT_STREQ(PIMDBCommunicator::getStringFromPackageMetaInfoKey(PackageKey::TargetFolderList),
               "TargetFolderList");
  EXPECT_STREQ(PIMDBCommunicator::getStringFromPackageMetaInfoKey(static_cast<PackageKey>(9)), "");
}

// Each entry holds the wrapper's status first and then the SQLite result codes that lead to it.
// The two number ranges overlap, so take care which one is meant: SQLite's 5 (busy) becomes status
// 14, and its 11 (corrupt) becomes status 7, while its own 7 (out of memory) becomes status 5. The
// row and done codes, 100 and 101, count as success.
TEST(PIMDBCommunicator, MapsEngineCodes) {
  const std::pair<int, std::vector<int>> statuses[] = {
      {0, {0, 100, 101}}, {11, {3, 8, 14, 23}}, {14, {5}},     {5, {7}},  {6, {10, 13, 26}},
      {7, {11}},          {10, {12, 16}},       {12, {1, 27}}, {8, {19}},
  };
  for (const auto& [status, codes] : statuses) {
    for (const int code : codes) {
      EXPECT_EQ(PIMDBCommunicator::mapSqliteErrorToPIMDBWrapperStatus(code), status) << code;
    }
  }
}

// --- Single values ---

const ZVInstallStatus kUntouched = static_cast<ZVInstallStatus>(77);

// Base for the tests that need an open store. The tests of failures and of threads build on it
// too.
class PIMDBCommunicatorTest : public test::StoreFixture {
 protected:
  // The assertion is fatal, so a test does not run on a store that failed to open.
  void SetUp() override { ASSERT_EQ(store.init(DB_READ_WRITE), PIMDB_SUCCESS); }
};

// Passes through the life of one record: absent, added, replaced, refused and finally emptied by
// hand. The status variable starts at 77, which is none of the stored values, so a call that
// leaves it alone is noticed.
TEST_F(PIMDBCommunicatorTest, TellsWhetherAProductIsInstalled) {
  ZVInstallStatus status = kUntouched;
  EXPECT_EQ(store.getProductInstallStatus("A", "1.0", k64, &status), PIMDB_NOT_FOUND);
  // The output is written even though the call returns PIMDB_NOT_FOUND.
  EXPECT_EQ(status, ZV_STATUS_NOT_INSTALLED);
  EXPECT_EQ(store.addProduct("A", "1.0", k64, kInstalled), PIMDB_SUCCESS);
  // Adding the same code, version and family again replaces the status. The row count further down
  // proves that no second row appears.
  EXPECT_EQ(store.addProduct("A", "1.0", k64, static_cast<ZVInstallStatus>(2)), PIMDB_SUCCESS);
  // The refused status must leave the stored 2 in place, which the next read confirms.
  EXPECT_EQ(store.addProduct("A", "1.0", k64, static_cast<ZVInstallStatus>(4)),
            PIMDB_INVALID_ARGUMENT);
  EXPECT_EQ(store.getProductInstallStatus("A", "1.0", k64, &status), PIMDB_SUCCESS);
  EXPECT_EQ(status, 2);
  // A null output is allowed here and asks only whether the record exists.
  EXPECT_EQ(store.getProductInstallStatus("A", "1.0", k64, nullptr), PIMDB_SUCCESS);
  EXPECT_EQ(store.getProductInstallStatus("A", "1.0", k32, nullptr), PIMDB_NOT_FOUND);
  EXPECT_THAT(rows("SELECT * FROM product_installation_info"), ElementsAre("A|1.0|64Bit|2"));

  // addProduct does not write an empty status here, so SQL puts it in place. The record still
  // counts as found, but it reads as not installed.
  rows("UPDATE product_installation_info SET Status = ''");
  EXPECT_EQ(store.getProductInstallStatus("A", "1.0", k64, &status), PIMDB_SUCCESS);
  EXPECT_EQ(status, ZV_STATUS_NOT_INSTALLED);
}

// Unlike a product, a package without a record gives PIMDB_SUCCESS and status 0. A caller
// therefore has to look at the status and cannot rely on the return value. addPackageInfo takes no
// status, and the record it makes reads as installed.
TEST_F(PIMDBCommunicatorTest, AMissingPackageIsAnAnswer) {
  ZVInstallStatus status = kUntouched;
  EXPECT_EQ(store.getPackageInstallStatus("A", "1.0", k64, "P", "1", &status), PIMDB_SUCCESS);
  EXPECT_EQ(status, 0);
  EXPECT_EQ(store.addPackageInfo("A", "1.0", k64, "P", "1", false), PIMDB_SUCCESS);
  EXPECT_EQ(store.getPackageInstallStatus("A", "1.0", k64, "P", "1", &status), PIMDB_SUCCESS);
  EXPECT_EQ(status, kInstalled);
  EXPECT_EQ(store.getPackageInstallStatus("A", "1.0", k64, "P", "2", &status), PIMDB_SUCCESS);
  EXPECT_EQ(status, 0);
}

// The text contains both kinds of quotes, a format sequence, brackets and a letter outside ASCII.
// It must come back unchanged, which fails if it is pasted into a statement or used as a format on
// the way.
TEST_F(PIMDBCommunicatorTest, KeepsMetaInformationAsItIs) {
  const char* const text = "it's \"100%s\", [InstallDir]/\u00FC";
  std::string value = "unchanged";
  EXPECT_EQ(store.getProductMetaInfo("A", "1.0", k64, "Name", value), PIMDB_NOT_FOUND);
  // When nothing is found, the caller's string keeps its content.
  EXPECT_EQ(value, "unchanged");
  using Key = ProductMetaInfoKey;
  EXPECT_EQ(store.addProductMetaInfo("A", "1.0", k64, Key::Name, "old", false), PIMDB_SUCCESS);
  // With false as the last argument, the new value replaces "old" instead of joining it.
  EXPECT_EQ(store.addProductMetaInfo("A", "1.0", k64, Key::Name, text, false), PIMDB_SUCCESS);
  EXPECT_EQ(store.getProductMetaInfo("A", "1.0", k64, "Name", value), PIMDB_SUCCESS);
  EXPECT_EQ(value, text);
  EXPECT_EQ(store.getProductMetaInfo("A", "1.0", k64, static_cast<Key>(9), value), PIMDB_NOT_FOUND);

  using PackageKey = PackageMetaInfoKey;
  // The text also serves as the package's name, so it is tried as part of the search key and not
  // only as a value.
  EXPECT_EQ(store.addPackageMetaInfo("A", "1.0", k64, text, "1", PackageKey::Type, text, false),
            PIMDB_SUCCESS);
  value.clear();
  EXPECT_EQ(store.getPackageMetaInfo("A", "1.0", k64, text, "1", "Type", value), PIMDB_SUCCESS);
  EXPECT_EQ(value, text);
}

// With true as the last argument, a value is put before the stored ones, with a comma between.
// After "en_US", adding "fr_FR" gives "fr_FR,en_US", and adding "en_US" again changes nothing.
// Adding "en" changes nothing either, because it already occurs inside "en_US": the search is for
// text and not for whole entries.
TEST_F(PIMDBCommunicatorTest, JoinsNewValuesInFront) {
  const std::pair<const char*, const char*> steps[] = {
      {"en_US", "en_US"},    {"fr_FR", "fr_FR,en_US"},     {"en_US", "fr_FR,en_US"},
      {"en", "fr_FR,en_US"}, {"it's", "it's,fr_FR,en_US"},
  };
  // The product starts with an empty value and the package with no record at all. Both must give
  // "en_US" after the first step, without a stray comma.
  EXPECT_EQ(store.addProductMetaInfo("A", "1.0", k64, "InstallLang", "", false), PIMDB_SUCCESS);
  for (const auto& [value, expected] : steps) {
    std::string product, package;
    EXPECT_EQ(store.addProductMetaInfo("A", "1.0", k64, "InstallLang", value, true), PIMDB_SUCCESS);
    EXPECT_EQ(store.getProductMetaInfo("A", "1.0", k64, "InstallLang", product), PIMDB_SUCCESS);
    EXPECT_EQ(product, expected);
    EXPECT_EQ(store.addPackageMetaInfo("A", "1.0", k64, "P", "1", "Type", value, true),
              PIMDB_SUCCESS);
    EXPECT_EQ(store.getPackageMetaInfo("A", "1.0", k64, "P", "1", "Type", package), PIMDB_SUCCESS);
    EXPECT_EQ(package, expected);
  }
}

// When the lock ends, the join has given up; a late write would lose the stored languages.
TEST_F(PIMDBCommunicatorTest, AFailedJoinKeepsTheStoredValues) {
  // One language is stored before the lock is taken, so that there is something to lose.
  ASSERT_EQ(store.addProductMetaInfo("A", "1.0", k64, "InstallLang", "en_US", false),
            PIMDB_SUCCESS);
  test::Database other(path);
  test::EngineClock clock;
  ASSERT_THAT(other.run("BEGIN EXCLUSIVE"), IsEmpty());
  // The lock would end at 7000, by which time the join has returned PIMDB_BUSY.
  clock.at(7000, [&] { other.run("ROLLBACK"); });
  EXPECT_EQ(store.addProductMetaInfo("A", "1.0", k64, "InstallLang", "fr_FR", true), PIMDB_BUSY);
  // Releases the lock if the clock did not get that far, since the read below needs it gone. The
  // result is not checked because there may be nothing left to roll back.
  other.run("ROLLBACK");
  EXPECT_THAT(rows("SELECT Value FROM product_installation_meta_info"), ElementsAre("en_US"));
}

// A join whose value is already there must succeed in two situations where a write could not:
// while another connection holds the write lock, and in a store opened for reading.
TEST_F(PIMDBCommunicatorTest, JoiningWhatIsStoredNeedsNoWrite) {
  ASSERT_EQ(store.addProductMetaInfo("A", "1.0", k64, "InstallLang", "fr_FR,en_US", false),
            PIMDB_SUCCESS);
  ASSERT_EQ(store.addPackageMetaInfo("A", "1.0", k64, "P", "1", "Type", "core", false),
            PIMDB_SUCCESS);
  const auto expectSuccess = [this] {
    EXPECT_EQ(store.addProductMetaInfo("A", "1.0", k64, "InstallLang", "en_US", true),
              PIMDB_SUCCESS);
    EXPECT_EQ(store.addPackageMetaInfo("A", "1.0", k64, "P", "1", "Type", "core", true),
              PIMDB_SUCCESS);
  };
  test::Database other(path);
  test::EngineClock clock;
  // An immediate transaction keeps other writers out but still lets them read, so success here
  // shows that the join only read.
  ASSERT_THAT(other.run("BEGIN IMMEDIATE"), IsEmpty());
  expectSuccess();

  // A new text waits for the other program, also in a transaction.
  store.beginTransction("Install");
  // This lock ends at 3000, soon enough for the waiting join to go through. The earlier test with
  // 7000 shows the other side of that limit.
  clock.at(3000, [&] { other.run("COMMIT"); });
  EXPECT_EQ(store.addProductMetaInfo("A", "1.0", k64, "InstallLang", "de_DE", true), PIMDB_SUCCESS);
  EXPECT_EQ(store.endTransaction("Install"), PIMDB_SUCCESS);

  // The store has to be closed first, because init on an open store would keep the right to write.
  store.finalize();
  ASSERT_EQ(store.init(DB_READ_ONLY), PIMDB_SUCCESS);
  expectSuccess();
}

// The language is searched as text within the stored list, so "en" finds both "fr_FR,en_US" and
// "en_GB". An empty or null language asks for no language at all and also lists 4.0, which has
// none on record. If the product exists but not in that language, the result is success with an
// empty list. If there is no product for the family, it is PIMDB_NOT_FOUND and the output stays as
// it was.
TEST_F(PIMDBCommunicatorTest, ListsTheVersionsInALanguage) {
  const std::pair<const char*, const char*> languages[] = {
      {"1.0", "fr_FR,en_US"}, {"2.0", "fr_FR"}, {"3.0", "en_GB"}};
  for (const auto& [version, installed] : languages) {
    store.addProduct("A", version, k64, kInstalled);
    store.addProductMetaInfo("A", version, k64, "InstallLang", installed, false);
  }
  store.addProduct("A", "4.0", k64, kInstalled);
  const std::pair<const char*, const char*> cases[] = {{"en_US", "1.0"},
                                                       {"en", "1.0,3.0"},
                                                       {"de_DE", ""},
                                                       {"", "1.0,2.0,3.0,4.0"},
                                                       {nullptr, "1.0,2.0,3.0,4.0"}};
  for (const auto& [language, expected] : cases) {
    std::string versions;
    EXPECT_EQ(store.getProductInstalledVersions("A", k64, language, versions), PIMDB_SUCCESS);
    EXPECT_EQ(versions, expected);
  }
  std::string versions = "unchanged";
  EXPECT_EQ(store.getProductInstalledVersions("A", k32, nullptr, versions), PIMDB_NOT_FOUND);
  EXPECT_EQ(versions, "unchanged");
}

// Whatever others write meanwhile.
TEST_F(PIMDBCommunicatorTest, AnswersTheSameFromProductsThatItKeeps) {
  // SQL makes rows that the store's own methods would not write here: an unknown family and a
  // missing status. "AB" begins like "A" and must not be mixed up with it, and "10.0" next to
  // "2.0" shows whether the order of versions stays the same.
  rows(
      "INSERT INTO product_installation_info VALUES ('A', '2.0', '64Bit', 1), "
      "('A', '10.0', '64Bit', 2), ('A', '1.0', '32Bit', 1), ('A', '1.0', 'other', 1), "
      "('AB', '3.0', '64Bit', 1), ('B', '1.0', '64Bit', NULL)");
  // These rows add a null value, a null key, an empty key and a product that has only meta
  // information. The kept copy must treat each one as the file does.
  rows(
      "INSERT INTO product_installation_meta_info VALUES "
      "('A', '2.0', '64Bit', 'InstallLang', 'en_US'), ('A', '10.0', '64Bit', 'Name', NULL), "
      "('A', '1.0', '32Bit', 'Name', 'Draw'), ('C', '1.0', '64Bit', 'Name', 'No product'), "
      "('C', '1.0', '64Bit', '', 'No name'), ('C', '1.0', '64Bit', NULL, 'No key')");
  // Collects every return value and output as text, so that two whole runs can be compared. Five
  // codes, two families and 3 + 4 * (1 + 3) questions make 190 answers. The outputs start with
  // marker values, which also reveals a difference in whether a call writes them.
  const auto answers = [this] {
    Texts answers;
    const auto add = [&](const char* code, PIMDBWrapperStatus status, const std::string& text) {
      answers.push_back(std::string(code) + ": " + std::to_string(status) + " " + text);
    };
    for (const char* code : {"A", "AB", "B", "C", "D"}) {
      for (const ZVProcessorFamily family : {k32, k64}) {
        for (const char* language : std::initializer_list<const char*>{nullptr, "", "en"}) {
          std::string versions;
          const auto status = store.getProductInstalledVersions(code, family, language, versions);
          add(code, status, versions);
        }
        for (const char* version : {"1.0", "2.0", "3.0", "10.0"}) {
          ZVInstallStatus installed = kUntouched;
          const auto status = store.getProductInstallStatus(code, version, family, &installed);
          add(code, status, std::to_string(installed));
          for (const char* key : {"Name", "InstallLang", ""}) {
            std::string value = "unchanged";
            const auto result = store.getProductMetaInfo(code, version, family, key, value);
            add(code, result, value);
          }
        }
      }
    }
    return answers;
  };
  // These answers must be taken before keepProducts, as they come from the file and are the
  // measure for the later ones.
  const Texts expected = answers();
  store.keepProducts();
  EXPECT_EQ(answers(), expected);
  // Once the tables are empty, equal answers can come only from the kept copy.
  rows("DELETE FROM product_installation_info");
  rows("DELETE FROM product_installation_meta_info");
  EXPECT_EQ(answers(), expected);
  // Calling it again reads the file anew, so the emptied tables now show.
  store.keepProducts();
  EXPECT_NE(answers(), expected);
}

// --- Failures ---

using Operation = PIMDBWrapperStatus (*)(PIMDBCommunicator& store, const char* version);

// Targets for the list functions. They stand outside the functions because the operations are
// lambdas without captures, which alone can turn into plain function pointers. The tests do not
// look at what is stored here.
ZVProdRefStruct** products = nullptr;
ZVProdRefStruct* references = nullptr;
ZVProdStruct* product = nullptr;
std::int32_t* count = nullptr;

// Each operation passes its version on as the argument that may be missing, so a null version
// tests the check for null, and "1.0" makes an ordinary call.
constexpr Operation kReaders[] = {
    [](auto& store, auto version) {
      return store.getProductInstallStatus("A", version, k64, nullptr);
    },
    [](auto& store, auto version) {
      ZVInstallStatus status;
      return store.getPackageInstallStatus("A", version, k64, "P", "1", &status);
    },
    [](auto& store, auto version) {
      std::string value;
      return store.getProductMetaInfo("A", version, k64, "Name", value);
    },
    [](auto& store, auto version) {
      std::string value;
      return store.getPackageMetaInfo("A", version, k64, "P", "1", "Type", value);
    },
    [](auto& store, auto version) {
      std::string versions;
      // The version is used as the product's code here, since this function takes no version.
      return store.getProductInstalledVersions(version, k64, "en_US", versions);
    },
    [](auto& store, auto version) {
      // Without a version to pass on, a null one is turned into a null output pointer.
      return store.getAllProductsList(version ? &products : nullptr, &count);
    },
    [](auto& store, auto version) {
      return store.getAllTopLevelProductsList(version ? &products : nullptr, &count);
    },
    [](auto& store, auto version) {
      return store.getProductDependentProductList("A", version, k64, &products, &count);
    },
    [](auto& store, auto version) {
      return store.getProductReferenceProductList("A", version, k64, &products, &count);
    },
    [](auto& store, auto version) {
      return store.getPackageDependentProductList("P", version, &references, &count);
    },
    [](auto& store, auto version) {
      return store.getInstalledPackagesForProduct("A", version, k64, &product);
    },
};

// Calls that need the right to write. The joining form of addProductMetaInfo has its own entry
// because it reads the stored value before it decides to write.
constexpr Operation kWriters[] = {
    [](auto& store, auto version) { return store.addProduct("A", version, k64, kInstalled); },
    [](auto& store, auto version) {
      return store.addProductMetaInfo("A", version, k64, "Name", "x", false);
    },
    [](auto& store, auto version) {
      return store.addProductMetaInfo("A", version, k64, "Name", "x", true);
    },
    [](auto& store, auto version) {
      return store.addPackageInfo("A", version, k64, "P", "1", true);
    },
    [](auto& store, auto version) {
      return store.addPackageMetaInfo("A", version, k64, "P", "1", "Type", "x", false);
    },
    [](auto& store, auto version) {
      return store.addDependentProduct("A", version, k64, "B", "1.0", k64);
    },
    [](auto& store, auto version) { return store.deleteProductInfo("A", version, k64); },
    [](auto& store, auto version) { return store.deletePackageInfo("A", version, k64, "P", "1"); },
    [](auto& store, auto version) {
      return store.deleteDependentProduct("A", version, k64, "B", "1.0", k64);
    },
    [](auto& store, auto version) { return store.deleteTopLevelProduct("A", version, k64); },
};

class PIMDBCommunicatorFailures : public PIMDBCommunicatorTest {
 protected:
  // Taking the array by reference lets the compiler find its length, so both tables fit. The
  // operations have no names, so a failure gives the index, counted from 0: "operation 2" among
  // the readers is getProductMetaInfo.
  template <std::size_t size>
  void expectAll(const Operation (&operations)[size], const char* version, int status) {
    for (std::size_t i = 0; i < size; ++i) {
      EXPECT_EQ(operations[i](store, version), status) << "operation " << i;
    }
  }
};

// A family of ZV_PROCESSOR_NONE counts as missing, just like a null pointer. The log has to stay
// empty, so these refusals are reported by the return value alone.
TEST_F(PIMDBCommunicatorFailures, AMissingArgumentChangesNothing) {
  store.setLogger(&logger);
  expectAll(kReaders, nullptr, PIMDB_INVALID_ARGUMENT);
  expectAll(kWriters, nullptr, PIMDB_INVALID_ARGUMENT);
  EXPECT_EQ(store.addProduct("A", "1.0", ZV_PROCESSOR_NONE, kInstalled), PIMDB_INVALID_ARGUMENT);
  EXPECT_EQ(store.deleteTopLevelProduct("A", "1.0", ZV_PROCESSOR_NONE), PIMDB_INVALID_ARGUMENT);
  EXPECT_EQ(store.beginTransction(nullptr), PIMDB_INVALID_ARGUMENT);
  EXPECT_THAT(logger.lines, IsEmpty());
}

TEST_F(PIMDBCommunicatorFailures, AReaderCannotWrite) {
  // The writers include deletions of exactly this product, so its row at the end shows that they
  // did nothing.
  store.addProduct("A", "1.0", k64, kInstalled);
  store.finalize();
  ASSERT_EQ(store.init(DB_READ_ONLY), PIMDB_SUCCESS);
  expectAll(kWriters, "1.0", PIMDB_ACCESS_DENIED);
  EXPECT_THAT(rows("SELECT SAPCode FROM product_installation_info"), ElementsAre("A"));
}

TEST_F(PIMDBCommunicatorFailures, ALockedFileIsBusy) {
  // No event is set on this clock, so the lock is not released while the operations run.
  const test::EngineClock clock;
  test::Database other(path);
  // An exclusive lock keeps readers out as well, which an immediate one would not.
  ASSERT_THAT(other.run("BEGIN EXCLUSIVE"), IsEmpty());
  expectAll(kReaders, "1.0", PIMDB_BUSY);
  expectAll(kWriters, "1.0", PIMDB_BUSY);
  char* report = nullptr;
  EXPECT_EQ(store.getProductInfo(nullptr, nullptr, nullptr, &report), PIMDB_BUSY);
  // On failure the report stays null, so there is nothing for the caller to free.
  EXPECT_EQ(report, nullptr);
}

TEST_F(PIMDBCommunicatorFailures, ADamagedFileIsCorrupt) {
  store.addProduct("A", "1.0", k64, kInstalled);
  // The store is closed before the damage is done, so that it must read the pages again and cannot
  // answer from those it holds in memory.
  store.finalize();
  // pim_meta is spared and init still succeeds, so the damage comes to light in the operations
  // themselves.
  test::damagePages(path, "tbl_name != 'pim_meta'");
  ASSERT_EQ(store.init(DB_READ_WRITE), PIMDB_SUCCESS);
  store.setLogger(&logger);
  expectAll(kReaders, "1.0", PIMDB_DATABASE_CORRUPT);
  // The number in the message is the wrapper's status 7 and not SQLite's code 11. The texts are
  // compared whole, including the placing of their quotes.
  EXPECT_THAT(logger.lines,
              testing::Contains("logMessage: Error in getting product install status for "
                                "sapCode='A' and version='1.0'. Error Code: 7"));
  EXPECT_THAT(
      logger.lines,
      testing::Contains("logMessage: Error in getting installed product list for sapCode='A' and "
                        "version='1.0 and processor family='64Bit''. Error Code: 7"));
  expectAll(kWriters, "1.0", PIMDB_DATABASE_CORRUPT);
}

// Ending a transaction that was not begun is an error, and so is beginning a second one. The
// message names the transaction that is already running, "Install", and not the refused "Other".
TEST_F(PIMDBCommunicatorFailures, TransactionsDoNotNest) {
  EXPECT_EQ(store.endTransaction("Install"), PIMDB_GENERAL_ERROR);
  EXPECT_EQ(store.beginTransction("Install"), PIMDB_SUCCESS);
  store.setLogger(&logger);
  EXPECT_EQ(store.beginTransction("Other"), PIMDB_GENERAL_ERROR);
  EXPECT_EQ(logger.lines.back(), "logMessage: error in beginning transaction Install");
  EXPECT_EQ(store.addProduct("A", "1.0", k64, kInstalled), PIMDB_SUCCESS);
  // Closing the store drops the open transaction, even though addProduct inside it had reported
  // success.
  EXPECT_EQ(store.finalize(), PIMDB_SUCCESS);
  EXPECT_THAT(rows("SELECT * FROM product_installation_info"), IsEmpty())
      << "nothing was committed";
}

// --- Several at once ---

using PIMDBCommunicatorThreads = PIMDBCommunicatorTest;

// A join reads the list and writes it back longer. If two writers could both read before either
// wrote, one value would vanish, and fewer than 2 * 25 = 50 would remain.
TEST_F(PIMDBCommunicatorThreads, LoseNothingThatTheyJoin) {
  constexpr int kValues = 25;
  std::vector<std::thread> writers;
  for (const std::string name : {"a", "b"}) {
    // The name is copied into the thread, because the loop's variable is gone before the thread
    // ends.
    writers.emplace_back([name] {
      // Each thread has its own connection, so the file's locks have to keep them apart.
      PIMDBCommunicator writer;
      EXPECT_EQ(writer.init(DB_READ_WRITE), PIMDB_SUCCESS);
      for (int i = 0; i < kValues; ++i) {
        // The dot ends each value, so that none is part of another and taken for already stored.
        // It is also what gets counted at the end.
        const std::string value = name + std::to_string(i) + ".";
        EXPECT_EQ(writer.addProductMetaInfo("A", "1.0", k64, "InstallLang", value.c_str(), true),
                  PIMDB_SUCCESS);
      }
    });
  }
  // Both threads must be finished before the list is read, and a thread destroyed without a join
  // would end the program.
  for (std::thread& writer : writers) writer.join();
  std::string values;
  EXPECT_EQ(store.getProductMetaInfo("A", "1.0", k64, "InstallLang", values), PIMDB_SUCCESS);
  EXPECT_EQ(std::count(values.begin(), values.end(), '.'), 2 * kValues);
}

}  // namespace
}  // namespace PIMWrapper
