// client LIBRARY MEDIUM: records the product of the medium as installed, looks it up and removes
// it. The stores exist already.

#include "stores/InstalledLocation.h"
#include "stores/MdbFunctions.h"
#include "stores/NativeProductProbe.h"
#include "stores/PcdFunctions.h"
#include "stores/PdbFunctions.h"
#include "stores/StoreResult.h"
#include "tests/support/PluginClient.h"

#define EXPECT_FIRST(list, expected) EXPECT(list != NULL && strcmp(list[0], expected) == 0)

enum { READ_ONLY = 1, READ_WRITE = 6, INSTALLED = 2, UPGRADES = 1, REQUIRED = 3 };

static const char** list;
static const char* text;

static double percentage;

static int hear(double percent) {
  percentage = percent;
  return 0;
}

static StoreSession* openMedia(int flags) {
  StoreSession* session = NULL;
  EXPECT(CALL(mdbOpenSessionNoCreate, &session, flags) == 0);
  return session;
}

static void lookUpMedium(const char* medium) {
  char folder[1024];
  snprintf(folder, sizeof folder, "%s/payloads", medium);
  StoreSession* session = NULL;
  EXPECT(CALL(mdbOpenSessionWithPath, &session, folder, false) == 0);
  EXPECT(CALL(GetSetupManifest, session, medium, &text) == 0);
  EXPECT_TEXT(text, "<Setup></Setup>");
  EXPECT(CALL(mdbCloseSession, session) == 0);

  EXPECT(CALL(UpdateLocalMediaDB, folder, hear) == 0);
  EXPECT(percentage == 100);
}

static void lookUpProduct(void) {
  StoreSession* session = NULL;
  EXPECT(CALL(mdbOpenSession, &session, READ_ONLY) == 0);
  MdbProductInfo product;
  EXPECT(CALL(mdbGetProductIDList, session, &list) == 0);
  EXPECT(CALL(mdbGetProduct, session, list[0], &product) == 0);
  EXPECT_TEXT(product.display_name, "App");
  EXPECT(CALL(mdbGetProductPayloads, session, "{App}", &list) == 0);
  EXPECT_FIRST(list, "{Core}");
  EXPECT(CALL(mdbGetBrandingData, session, "{App}", "icon", &text) == 0);
  EXPECT_TEXT(text, "picture");
  EXPECT(CALL(mdbGetDEVersion, session, &text, NULL) == 0);
  EXPECT_TEXT(text, "5");
  EXPECT(CALL(mdbGetEulaLanguageList, session, "{App}", &list) == 0);
  EXPECT(CALL(mdbGetEulaDataRaw, session, "{App}", list[0], &text) == 0);
  EXPECT_TEXT(text, "Agree");
  EXPECT(CALL(mdbGetEulaData, session, "{App}", list[0], &text) == 0);
  EXPECT_TEXT(text, "QWdyZWU=");
  EXPECT(CALL(mdbCloseSession, session) == 0);
}

static void lookUpPayload(void) {
  StoreSession* session = openMedia(READ_WRITE);
  MdbPayloadInfo payload;
  EXPECT(CALL(mdbGetPayloads, session, &list) == 0);
  EXPECT(CALL(mdbGetPayload, session, list[0], &payload) == 0);
  EXPECT_TEXT(payload.payload_name, "Core");
  EXPECT(CALL(mdbGetPayloadProducts, session, "{Core}", &list) == 0);
  EXPECT_FIRST(list, "{App}");
  EXPECT(CALL(mdbGetPayloadData, session, "{Core}", 0, "PayloadInfo", &text) == 0);
  EXPECT(CALL(mdbGetPayloadIDList, session, 0, "PayloadInfo", text, &list) == 0);
  EXPECT_FIRST(list, "{Core}");
  EXPECT(CALL(mdbGetPayloadsForInventory, session, "App-1", &list) == 0);
  EXPECT_FIRST(list, "{Core}");

  MdbDependencyInfo* dependencies = NULL;
  EXPECT(CALL(mdbGetDependencyData, session, "{Core}", &list) == 0);
  EXPECT_FIRST(list, "{Old}");
  EXPECT(CALL(mdbGetDependencyPayloadListOfType, session, "{Core}", "upgrade", &list) == 0);
  EXPECT_FIRST(list, "{Old}");
  EXPECT(CALL(mdbGetDependencyDataEx, session, "{Core}", &dependencies) == 0);
  EXPECT_TEXT(dependencies[0].type, "upgrade");
  EXPECT(dependencies[1].type == NULL);
  EXPECT(CALL(mdbSessionCommit, session) == 0);
  EXPECT(CALL(mdbSessionRollback, session) == 0);
  EXPECT(CALL(mdbCloseSession, session) == 0);
}

static void install(void) {
  StoreSession* session = NULL;
  EXPECT(CALL(pdbOpenSession, &session, READ_WRITE) == 0);
  const char* old[] = {"{Old}", NULL};
  EXPECT(CALL(pdbAddPayload, session, "{Old}", "Suite", "Old", "0.9", "sign", NULL, NULL) == 0);
  EXPECT(CALL(pdbAddPayload, session, "{Core}", "Suite", "Core", "1.0", "sign", NULL, old) == 0);
  EXPECT(CALL(pdbSetInstallState, session, "{Core}", INSTALLED) == 0);
  EXPECT(CALL(pdbSetPayloadData, session, "{Core}", 0, "INSTALLDIR", "/App") == 0);
  EXPECT(CALL(pdbSetPayloadData, session, "{Core}", 0, "Size", "7") == 0);
  EXPECT(CALL(pdbSetPayloadData, session, "{Core}", 1, "Size", "7") == 0);
  EXPECT(CALL(pdbAddPayloadDependency, session, "{Core}", REQUIRED, "{Fonts}") == 0);
  EXPECT(CALL(pdbSetUserAction, session, "{App}", "eva") == 0);
  EXPECT(CALL(pdbSessionCommit, session) == 0);
  EXPECT(CALL(pdbCloseSession, session) == 0);
  EXPECT(CALL(pdbBackup) == 0);
  unsigned seconds = 0;
  EXPECT(CALL(pdbGetLastModTime, &seconds) == 0);
  EXPECT(seconds > 0);
}

static void lookUpInstalled(void) {
  StoreSession* session = NULL;
  EXPECT(CALL(pdbOpenSessionNoCreate, &session, READ_ONLY) == 0);
  PdbPayloadInfo payload;
  int state = 0;
  bool canApply = false;
  EXPECT(CALL(pdbGetPayloads, session, INSTALLED, &list) == 0);
  EXPECT(CALL(pdbGetPayload, session, list[0], &payload) == 0);
  EXPECT_TEXT(payload.productName, "Core");
  EXPECT(CALL(pdbGetInstallState, session, "{Core}", &state) == 0);
  EXPECT(state == INSTALLED);
  EXPECT(CALL(pdbCanApplyUpdateForInventory, session, "App-1", &canApply) == 0);
  EXPECT(canApply);

  EXPECT(CALL(pdbGetPayloadDependency, session, "{Core}", REQUIRED, &list) == 0);
  EXPECT_FIRST(list, "{Fonts}");
  EXPECT(CALL(pdbGetPayloadDependencyReverse, session, "{Fonts}", REQUIRED, &list) == 0);
  EXPECT_FIRST(list, "{Core}");
  EXPECT(CALL(pdbGetPayloadDependencyKeysAndValues, session, UPGRADES, &list) == 0);
  EXPECT_TEXT(list[1], "{Old}");
  EXPECT(CALL(pdbGetUpgradedPayloadsKeysAndValues, session, &list) == 0);
  EXPECT_FIRST(list, "{Old}");

  EXPECT(CALL(pdbGetPayloadData, session, "{Core}", 0, "INSTALLDIR", &text) == 0);
  EXPECT_TEXT(text, "/App");
  EXPECT(CALL(pdbGetPayloadDataKeys, session, "{Core}", 1, &list) == 0);
  EXPECT_FIRST(list, "Size");
  EXPECT(CALL(pdbGetPayloadDataKeysAndValues, session, "{Core}", 1, &list) == 0);
  EXPECT_TEXT(list[1], "7");
  EXPECT(CALL(pdbGetUserAction, session, &list) == 0);
  EXPECT_TEXT(list[1], "eva");
  EXPECT(CALL(pdbGetUserActionForProductID, session, "{App}", &list) == 0);
  EXPECT(CALL(pdbCloseSession, session) == 0);
}

static void findInstalled(void) {
  StoreSession* session = NULL;
  int state = 0;
  EXPECT(CALL(pdbOpenSessionNoCreate, &session, READ_ONLY) == 0);
  EXPECT(CALL(pdbGetInstalledPayloadState, session, "{Core}", &state, &text) == 0);
  EXPECT(state == 1);
  EXPECT_TEXT(text, "/App");
  EXPECT(CALL(pdbGetSetInstalledPayloadState, session, "{Core}", &state, &text, true) == 0);
  EXPECT(CALL(pdbCloseSession, session) == 0);

  unsigned size = 0;
  EXPECT(CALL(pdbGetAppLaunchPath, "{Core}", NULL, &size) == STORE_NOT_FOUND);
  NativeProductInfo product = {.bundleIdentifier = "org.none", .version = "1"};
  EXPECT(CALL(nrGetNative_InstallState, &product) == 0);
  EXPECT(!product.isInstalled);
}

static void uninstall(void) {
  StoreSession* session = NULL;
  EXPECT(CALL(pdbOpenSession, &session, READ_WRITE) == 0);
  EXPECT(CALL(pdbRemovePayload, session, "{Core}") == 0);
  EXPECT(CALL(pdbSessionRollback, session) == 0);
  EXPECT(CALL(pdbRemovePayloadData, session, "{Core}", 0, "Size") == 0);
  EXPECT(CALL(pdbRemovePayloadDomainData, session, "{Core}", 1) == 0);
  EXPECT(CALL(pdbRemovePayloadDependency, session, "{Core}", REQUIRED, "{Fonts}") == 0);
  EXPECT(CALL(pdbRemoveUserAction, session, "{App}") == 0);
  EXPECT(CALL(pdbRemovePayload, session, "{Core}") == 0);
  EXPECT(CALL(pdbRemoveUpgradePayloads, session, "{Core}") == 0);
  EXPECT(CALL(pdbAddUpgradedPayloads, session, "{Old}", "{New}") == 0);
  EXPECT(CALL(pdbGetPayloads, session, 4, &list) == STORE_NOT_FOUND);
  EXPECT(CALL(pdbCloseSession, session) == 0);

  EXPECT(CALL(mdbPerformCleanup) == 0);
  session = openMedia(READ_ONLY);
  EXPECT(CALL(mdbGetPayloads, session, &list) == STORE_NOT_FOUND);
  EXPECT(CALL(mdbCloseSession, session) == 0);
}

static void keepDomainData(int (*open)(StoreSession**, bool),
                           int (*openAgain)(StoreSession**, bool), int (*getTime)(unsigned*)) {
  StoreSession* session = NULL;
  EXPECT(open(&session, false) == 0);
  EXPECT(CALL(pcdSetDomainData, session, 1, "{App}", "Code", "x") == 0);
  EXPECT(CALL(pcdSessionCommit, session) == 0);
  EXPECT(CALL(pcdRemoveDomainData, session, 1, "{App}", "Code") == 0);
  EXPECT(CALL(pcdSessionRollback, session) == 0);
  EXPECT(CALL(pcdCloseSession, session) == 0);

  unsigned seconds = 0;
  EXPECT(openAgain(&session, true) == 0);
  EXPECT(CALL(pcdGetDomainDataSubdomains, session, 1, &list) == 0);
  EXPECT(CALL(pcdGetDomainDataKeys, session, 1, list[0], &list) == 0);
  EXPECT(CALL(pcdGetDomainData, session, 1, "{App}", list[0], &text) == 0);
  EXPECT_TEXT(text, "x");
  EXPECT(CALL(pcdCloseSession, session) == 0);
  EXPECT(getTime(&seconds) == 0);
  EXPECT(seconds > 0);
}

static void useCaps(void) {
  StoreSession* session = NULL;
  unsigned seconds = 0;
  EXPECT(CALL(capsOpenSession, &session, false) == 0);
  EXPECT(CALL(capsSessionCommit, session) == 0);
  EXPECT(CALL(capsSessionRollback, session) == 0);
  EXPECT(CALL(capsCloseSession, session) == 0);
  EXPECT(CALL(capsOpenSessionNoCreate, &session, true) == 0);
  EXPECT(CALL(capsCloseSession, session) == 0);
  EXPECT(CALL(capsGetLastModTime, &seconds) == 0);
  EXPECT(CALL(capsBackup) == 0);
  EXPECT(CALL(capsVerifyIntegrity) == 0);
}

int main(int count, char** arguments) {
  EXPECT(count == 3);
  load(arguments[1]);
  lookUpMedium(arguments[2]);
  lookUpProduct();
  lookUpPayload();
  install();
  lookUpInstalled();
  findInstalled();
  uninstall();
  keepDomainData(find("pcdOpenSession"), find("pcdOpenSessionNoCreate"), find("pcdGetLastModTime"));
  keepDomainData(find("pcdOpenCacheSession"), find("pcdOpenCacheSessionNoCreate"),
                 find("pcdCacheGetLastModTime"));
  useCaps();
  return EXIT_SUCCESS;
}
