// client LIBRARY FOLDER: installs a product into the folder, records it, looks it up and removes
// it.

#include <sys/stat.h>
#include <unistd.h>

#include "pimdb/PimDbFunctions.h"
#include "tests/support/PluginClient.h"

// Each of these stands for several arguments: code, version and processor family, or package name
// and version.
#define DRAWER "DRAW", "2.0", ZV_PROCESSOR_64BIT
#define FONTS "FONT", "1.0", ZV_PROCESSOR_32BIT
#define CORE "Core", "2.0.1"

// A missing logger is refused, but the session stays usable. The caller has to close it.
static const char* openSession(DBOpenMode mode) {
  const char* session = NULL;
  EXPECT(CALL(pimDbCreateSession, &session, mode) == PIMDB_SUCCESS);
  EXPECT(CALL(pimDbSetYELMLogger, session, NULL) == PIMDB_INVALID_ARGUMENT);
  return session;
}

static void closeSession(const char* session) {
  EXPECT(CALL(pimDbCloseSession, session) == PIMDB_SUCCESS);
}

static void install(const char* folder) {
  const char* session = openSession(DB_READ_WRITE);
  // Fails if the folder is already there, so the client needs a path that is still free.
  // uninstall() removes it again.
  EXPECT(mkdir(folder, 0755) == 0);
  // The writes up to the end of the transaction belong together, and both ends give the same name.
  // Both products are recorded before the dependency that joins them.
  EXPECT(CALL(pimDbBeginTransaction, session, "Install") == 0);
  EXPECT(CALL(pimDbAddProduct, session, FONTS, ZV_STATUS_INSTALLED) == 0);
  EXPECT(CALL(pimDbAddProduct, session, DRAWER, ZV_STATUS_INSTALLED) == 0);
  EXPECT(CALL(pimDbAddDependentProduct, session, DRAWER, FONTS) == 0);
  EXPECT(CALL(pimDbSetProductInstallDir, session, DRAWER, folder, NULL) == 0);
  EXPECT(CALL(pimDbAddProductMetaInfo, session, DRAWER, AppLaunch, "[InstallDir]/run", false) == 0);
  // The last argument makes the second language join the first instead of replacing it. They come
  // back as "de_DE,en_US", not in the order in which they were added.
  EXPECT(CALL(pimDbAddProductMetaInfoC, session, DRAWER, "InstallLang", "en_US", true) == 0);
  EXPECT(CALL(pimDbAddProductMetaInfoC, session, DRAWER, "InstallLang", "de_DE", true) == 0);
  EXPECT(CALL(pimDbAddPackage, session, DRAWER, CORE, true) == 0);
  // One key is given as a constant and the next as a text. lookUpValues() reads each the other way
  // round, so both forms have to mean the same entry.
  EXPECT(CALL(pimDbAddPackageMetaInfo, session, DRAWER, CORE, InstallSize, "1000", false) == 0);
  EXPECT(CALL(pimDbAddPackageMetaInfoC, session, DRAWER, CORE, "Type", "core", false) == 0);
  EXPECT(CALL(pimDbEndTransaction, session, "Install") == 0);
  closeSession(session);
}

static void lookUpValues(const char* session, const char* folder) {
  ZVInstallStatus status = ZV_STATUS_NOT_INSTALLED;
  EXPECT(CALL(pimDbGetProductInstallStatus, session, DRAWER, &status) == 0);
  EXPECT(status == ZV_STATUS_INSTALLED);
  EXPECT(CALL(pimDbGetPackageInstallStatus, session, DRAWER, CORE, &status) == 0);
  EXPECT(status == ZV_STATUS_INSTALLED);

  // One pointer serves all the lookups, so each text is compared before the next call sets it
  // anew. The client frees none of them.
  char* text = NULL;
  EXPECT(CALL(pimDbGetProductInstallDir, session, DRAWER, &text) == 0);
  EXPECT_TEXT(text, folder);
  EXPECT(CALL(pimDbGetProductLaunchPath, session, DRAWER, &text) == 0);
  // The placeholder comes back as it was stored; the folder is not filled in.
  EXPECT_TEXT(text, "[InstallDir]/run");
  EXPECT(CALL(pimDbGetProductInstalledVersions, session, "DRAW", ZV_PROCESSOR_64BIT, "en_US",
              &text) == 0);
  EXPECT_TEXT(text, "2.0");
  EXPECT(CALL(pimDbGetProductMetaInfo, session, DRAWER, InstallLang, &text) == 0);
  EXPECT_TEXT(text, "de_DE,en_US");
  // The folder was set by a function of its own, yet it can also be read as meta information.
  EXPECT(CALL(pimDbGetProductMetaInfoC, session, DRAWER, "InstallDir", &text) == 0);
  EXPECT_TEXT(text, folder);
  EXPECT(CALL(pimDbGetPackageMetaInfo, session, DRAWER, CORE, Type, &text) == 0);
  EXPECT_TEXT(text, "core");
  EXPECT(CALL(pimDbGetPackageMetaInfoC, session, DRAWER, CORE, "InstallSize", &text) == 0);
  EXPECT_TEXT(text, "1000");
}

static void lookUpLists(const char* session) {
  int* count = NULL;
  ZVProdRefStruct** products = NULL;
  EXPECT(CALL(pimDbGetAllProducts, session, &products, &count) == 0);
  EXPECT(*count == 2);
  // Of the two products only DRAW is at the top level, as FONT was recorded as something it
  // depends on.
  EXPECT(CALL(pimDbGetAllTopLevelProducts, session, &products, &count) == 0);
  EXPECT(*count == 1);
  EXPECT_TEXT(products[0]->sapCode, "DRAW");
  EXPECT_TEXT(products[0]->typeOrStatus, "1");
  EXPECT(CALL(pimDbGetProductDependentProductList, session, DRAWER, &products, &count) == 0);
  EXPECT(*count == 1);
  EXPECT_TEXT(products[0]->sapCode, "FONT");
  EXPECT(products[0]->processorFamily == ZV_PROCESSOR_32BIT);
  // The same dependency seen from the other end: the list before led from DRAW to FONT, this one
  // leads from FONT back to DRAW, known by its version 2.0.
  EXPECT(CALL(pimDbGetProductReferenceProductList, session, FONTS, &products, &count) == 0);
  EXPECT(*count == 1);
  EXPECT_TEXT(products[0]->productVersion, "2.0");

  // Unlike the lists above, this one is an array of the structures themselves, not of pointers to
  // them.
  ZVProdRefStruct* users = NULL;
  EXPECT(CALL(pimDbGetPackageDependentProductList, session, CORE, &users, &count) == 0);
  EXPECT(*count == 1);
  EXPECT_TEXT(users[0].sapCode, "DRAW");

  ZVProdStruct* product = NULL;
  EXPECT(CALL(pimDbGetInstalledPackagesForProduct, session, DRAWER, &product) == 0);
  EXPECT(product->packageCount == 1);
  EXPECT_TEXT(product->packages[0]->packageVersion, "2.0.1");
}

// Takes things away from the outside in: the package, the dependency, then DRAW. FONT has to
// outlive the product that used it and is deleted by itself.
static void uninstall(const char* folder) {
  const char* session = openSession(DB_READ_WRITE);
  EXPECT(CALL(pimDbDeletePackage, session, DRAWER, CORE) == 0);
  EXPECT(CALL(pimDbDeleteDependentProduct, session, DRAWER, FONTS) == 0);
  EXPECT(CALL(pimDbDeleteTopLevelProduct, session, DRAWER) == 0);
  // Works only on an empty folder, so nothing may have been left in it.
  EXPECT(rmdir(folder) == 0);

  int* count = NULL;
  ZVProdRefStruct** products = NULL;
  EXPECT(CALL(pimDbGetAllProducts, session, &products, &count) == 0);
  EXPECT(*count == 1);
  EXPECT_TEXT(products[0]->sapCode, "FONT");
  EXPECT(CALL(pimDbDeleteProduct, session, FONTS) == 0);
  // With no products left the answer is a status of its own, not a list with a count of zero.
  EXPECT(CALL(pimDbGetAllProducts, session, &products, &count) == PIMDB_NOT_FOUND);
  closeSession(session);
}

int main(int count, char** arguments) {
  EXPECT(count == 3);
  load(arguments[1]);
  const char* folder = arguments[2];

  install(folder);
  // Opened only after install() has closed its session, so all that is read here comes from the
  // database and not from the state of the writer.
  const char* session = openSession(DB_READ_ONLY);
  lookUpValues(session, folder);
  lookUpLists(session);
  closeSession(session);
  uninstall(folder);
  return EXIT_SUCCESS;
}
