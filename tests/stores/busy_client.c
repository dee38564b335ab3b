// One of several programs that use the stores at the same time. Others may keep it waiting, but all
// that it does works in the end.
//
// busy_client LIBRARY install MEDIUM NAME FIRST LAST MILLISECONDS: installs the products of the
// medium that have the name and these numbers, and prints each one that is installed. It is killed
// after that time, unless that is 0.
// busy_client LIBRARY TASK FILE: does one of the tasks below again and again until there is a file.

#include <sys/time.h>
#include <unistd.h>

#include "stores/MdbFunctions.h"
#include "stores/PdbFunctions.h"
#include "stores/StoreResult.h"
#include "tests/support/PluginClient.h"

enum { READ_ONLY = 1, READ_WRITE = 6, INSTALLED = 2, ANY_STATE = 4 };

// Whether it needn't be tried again.
static bool isDone(int result, int expected) {
  if (result != expected && result != STORE_BUSY) fprintf(stderr, "result %d\n", result);
  EXPECT(result == expected || result == STORE_BUSY);
  return result == expected;
}

static StoreSession* openPayloads(void) {
  StoreSession* session = NULL;
  while (!isDone(CALL(pdbOpenSession, &session, READ_WRITE), STORE_OK)) continue;
  return session;
}

// --- Installing ---

static bool install(StoreSession* session, const char* id, const char* medium) {
  return isDone(CALL(pdbAddPayload, session, id, "f", "n", "1", "s", NULL, NULL), STORE_OK) &&
         isDone(CALL(UpdateLocalMediaDB, medium, NULL), STORE_OK) &&
         isDone(CALL(pdbSetInstallState, session, id, INSTALLED), STORE_OK) &&
         isDone(CALL(pdbSessionCommit, session), STORE_OK);
}

static void installAll(char** arguments) {
  const int last = atoi(arguments[3]), milliseconds = atoi(arguments[4]);
  const struct itimerval timer = {.it_value = {milliseconds / 1000, milliseconds % 1000 * 1000}};
  if (milliseconds > 0) EXPECT(setitimer(ITIMER_REAL, &timer, NULL) == 0);
  for (int number = atoi(arguments[2]); number <= last; ++number) {
    char id[100];
    snprintf(id, sizeof id, "%s%d", arguments[1], number);
    StoreSession* session = openPayloads();
    while (!install(session, id, arguments[0])) EXPECT(CALL(pdbSessionRollback, session) == 0);
    EXPECT(CALL(pdbCloseSession, session) == 0);
    puts(id);
    fflush(stdout);
  }
}

// --- What others do meanwhile ---

static const char* end;  // the file that ends it
static const char** list;

static void cleanUp(void) {
  const int result = CALL(mdbPerformCleanup);
  if (result != STORE_NOT_FOUND) isDone(result, STORE_OK);
}

static void look(void) {
  StoreSession* session = NULL;
  const int result = CALL(mdbOpenSessionNoCreate, &session, READ_ONLY);
  if (result == STORE_NOT_FOUND || !isDone(result, STORE_OK)) return;
  CALL(mdbGetPayloads, session, &list);
  EXPECT(CALL(mdbCloseSession, session) == 0);
}

static void changeNothing(void) {
  StoreSession* session = openPayloads();
  isDone(CALL(pdbRemoveUserAction, session, "{Unknown}"), STORE_OK);
  CALL(pdbGetPayloads, session, ANY_STATE, &list);
  EXPECT(CALL(pdbCloseSession, session) == 0);
}

static void beRefused(void) {
  StoreSession* session = openPayloads();
  while (!isDone(CALL(pdbSetPayloadData, session, "{Unknown}", 0, "key", "value"),
                 STORE_CONSTRAINT_FAILED)) {
  }
  while (access(end, F_OK) != 0) {
    CALL(pdbGetPayloads, session, ANY_STATE, &list);
    usleep(1000);
  }
  EXPECT(CALL(pdbCloseSession, session) == 0);
}

static const struct {
  const char* name;
  void (*run)(void);
} tasks[] = {{"clean", cleanUp},
             {"look", look},
             {"change nothing", changeNothing},
             {"be refused", beRefused}};

int main(int count, char** arguments) {
  EXPECT(count == 4 || count == 8);
  load(arguments[1]);
  alarm(60);  // for the case that somebody locks it out for good
  if (strcmp(arguments[2], "install") == 0) {
    installAll(arguments + 3);
    return EXIT_SUCCESS;
  }
  end = arguments[3];
  size_t task = 0;
  while (strcmp(tasks[task].name, arguments[2]) != 0) ++task;
  for (; access(end, F_OK) != 0; usleep(1000)) tasks[task].run();
  return EXIT_SUCCESS;
}
