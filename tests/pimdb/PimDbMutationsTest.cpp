/*
 * Gives the database spoilt input in two ways: a file with changed bytes, and changed texts passed
 * to the functions. Each test notes the panel's answers and the full report beforehand, runs its
 * mutations and expects the same answers at the end. For that, the first writes the valid file
 * back, while the second deletes in each round what it added.
 */
#include "pimdb/PIMDBCommunicator.h"
#include "pimdb/PIMDBInterface.h"
#include "tests/pimdb/PimDbFixture.h"
#include "tests/support/Database.h"
#include "tests/support/Mutations.h"
#include "yelmutils/StringUtils.h"
#include "yelmutils/XMLParser.h"

namespace {

using test::k64;
using test::Session;

class PimDbMutations : public test::PimDbFixture {
 protected:
  PimDbMutations() {
    for (const char* version : {"20.0", "20.1"}) {
      test::installProduct(machine, "DRAW", version,
                           {{ProductMetaInfoKey::InstallLang, "en_US,de_DE"},
                            {ProductMetaInfoKey::Platform, "OSX10-64"},
                            {ProductMetaInfoKey::AppLaunch, "[InstallDir]/Draw.app"},
                            {ProductMetaInfoKey::BuildVersion, "20.1.0.5"}});
    }
    install("CORE", "1.0");
    const Session session;
    EXPECT_EQ(pimDbAddDependentProduct(session, "DRAW", "20.1", k64, "CORE", "1.0", k64), 0);
    EXPECT_EQ(pimDbAddPackage(session, "DRAW", "20.1", k64, "Brushes", "1", true), 0);
    // So that less of the file is empty.
    test::Database database(databasePath);
    // For a database that already has content, SQLite applies a new page size only when VACUUM
    // rebuilds the file, so this has to come first.
    database.run("PRAGMA page_size = 512");
    database.run("VACUUM");
  }

  // What the panel learns.
  static std::string panelAnswers() {
    // Joins all answers into one text, so that two states can be compared at once.
    const velto::ProductsPanel::PIMDBInterface database(DB_READ_ONLY);
    std::string answers;
    for (const std::string& version : database.versionsInstalledInLanguage("DRAW", "en_US", "")) {
      answers += version + " " + database.getInstalledDirectory("DRAW", version, "") + " " +
                 database.getAppLaunchPath("DRAW", version, "") + " " +
                 database.getInstalledBuildVersion("DRAW", version, "") + "\n";
    }
    return answers;
  }
  // A report of everything, which has to be well-formed.
  static std::string report() {
    PIMWrapper::PIMDBCommunicator store;
    char* text = nullptr;
    // Failing is a valid outcome for a damaged file and gives an empty text. But a report that is
    // handed out has to parse.
    if (store.init(DB_READ_ONLY) != 0 || store.getProductInfo(nullptr, nullptr, nullptr, &text)) {
      return "";
    }
    EXPECT_TRUE(YELMUtils::XMLParser().initWithXMLString(text)) << text;
    return text;
  }
  // Other programs ask for all products, and remove them.
  static void removeAll() {
    const char* session = nullptr;
    if (pimDbCreateSession(&session, DB_READ_WRITE) != 0) return;
    int* count = nullptr;
    ZVProdRefStruct** products = nullptr;
    if (pimDbGetAllProducts(session, &products, &count) == 0) {
      for (int i = 0; i < *count; ++i) {
        // The results are ignored, since a damaged database may refuse. The loop still walks
        // through every entry that the count promises.
        pimDbDeleteTopLevelProduct(session, products[i]->sapCode, products[i]->productVersion,
                                   products[i]->processorFamily);
      }
    }
    pimDbCloseSession(session);
  }
};

TEST_F(PimDbMutations, ADamagedFile) {
  const std::string valid = test::contentOf(databasePath);
  const std::string answers = panelAnswers() + report();
  // Both helpers give an empty text when they find nothing, so without this check the comparison
  // at the end could pass on two empty texts.
  EXPECT_THAT(answers, testing::HasSubstr("Draw.app"));
  // What the calls answer doesn't matter here, only that they return and that a report is
  // well-formed. The whole file is written each time, so neither damage nor removals add up.
  test::forEachMutation(valid, 100, [this](const std::string& damaged) {
    machine.write("Library/Application Support/Velto/caps/zvpim.db", damaged);
    panelAnswers();
    report();
    removeAll();
  });
  machine.write("Library/Application Support/Velto/caps/zvpim.db", valid);
  EXPECT_EQ(panelAnswers() + report(), answers);
}

// Whatever another program stores comes back as it was, and only that goes again.
TEST_F(PimDbMutations, StrangeTexts) {
  // A folder that exists, because the look-up below has to answer 0, and a missing one would give
  // 10.
  const std::string folder = machine / "Applications";
  const std::string answers = panelAnswers() + report();
  const Session session;
  test::forEachMutation("EDIT\n1.0\nFonts\n2.0\nNotes\nnone\nInstall", 100, [&](const auto& texts) {
    std::vector<std::string> lines;
    StringUtils::SplitStrings(lines, texts, "\n");
    // A mutation can add or remove line breaks. Missing lines become empty texts and surplus ones
    // are dropped, so the seven pointers below are valid; they must be taken after this, as
    // resizing can move the strings.
    lines.resize(7);
    const char *code = lines[0].c_str(), *version = lines[1].c_str(), *package = lines[2].c_str(),
               *packageVersion = lines[3].c_str(), *key = lines[4].c_str(),
               *value = lines[5].c_str(), *transaction = lines[6].c_str();
    EXPECT_EQ(pimDbBeginTransaction(session, transaction), 0);
    EXPECT_EQ(pimDbAddProduct(session, code, version, k64, ZV_STATUS_INSTALLED), 0);
    EXPECT_EQ(
        pimDbSetProductInstallDir(session, code, version, k64, folder.c_str(), folder.c_str()), 0);
    EXPECT_EQ(pimDbAddPackage(session, code, version, k64, package, packageVersion, true), 0);
    EXPECT_EQ(pimDbAddProductMetaInfoC(session, code, version, k64, key, value, true), 0);
    EXPECT_EQ(pimDbAddPackageMetaInfoC(session, code, version, k64, package, packageVersion, key,
                                       value, false),
              0);
    EXPECT_EQ(pimDbEndTransaction(session, transaction), 0);
    // Asked while the strange texts are stored, since they have to be escaped properly for the
    // report to parse.
    report();

    char* stored = nullptr;
    EXPECT_EQ(pimDbGetProductInstallDir(session, code, version, k64, &stored), 0);
    EXPECT_EQ(stored, folder);
    EXPECT_EQ(pimDbGetProductMetaInfoC(session, code, version, k64, key, &stored), 0);
    EXPECT_STREQ(stored, value);
    EXPECT_EQ(pimDbGetPackageMetaInfoC(session, code, version, k64, package, packageVersion, key,
                                       &stored),
              0);
    EXPECT_STREQ(stored, value);
    EXPECT_EQ(pimDbBeginTransaction(session, transaction), 0);
    EXPECT_EQ(pimDbDeleteTopLevelProduct(session, code, version, k64), 0);
    EXPECT_EQ(pimDbEndTransaction(session, transaction), 0);
  });
  EXPECT_EQ(panelAnswers() + report(), answers);
}

}  // namespace
