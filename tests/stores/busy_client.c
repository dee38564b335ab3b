// One of several programs that use the stores at the same time. Others may keep it waiting, but all
// that it does works in the end.
//
// busy_client LIBRARY install MEDIUM NAME FIRST LAST MILLISECONDS: installs the products of the
// medium that have the name and these numbers, and prints each one that is installed. It is killed
// after that time, unless that is 0.
// busy_client LIBRARY cache USER NAME MILLISECONDS: as that user, writes entries into the cache
// until it is killed, and prints each one that is stored. Now and then its disk is full.
// busy_client LIBRARY TASK FILE: does one of the tasks below again and again until there is a file.

#include <signal.h>
#include <sys/resource.h>
#include <sys/time.h>
#include <unistd.h>

#include "stores/MdbFunctions.h"
#include "stores/PcdFunctions.h"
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

static void dieAfter(int milliseconds) {
  const struct itimerval timer = {.it_value = {milliseconds / 1000, milliseconds % 1000 * 1000}};
  if (milliseconds > 0) EXPECT(setitimer(ITIMER_REAL, &timer, NULL) == 0);
}

static void installAll(char** arguments) {
  const int last = atoi(arguments[3]);
  dieAfter(atoi(arguments[4]));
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

// --- The cache, which everybody may write ---

static void fillDisk(bool isFull) {
  struct rlimit limit;
  EXPECT(getrlimit(RLIMIT_FSIZE, &limit) == 0);
  limit.rlim_cur = isFull ? 10000 : limit.rlim_max;
  EXPECT(setrlimit(RLIMIT_FSIZE, &limit) == 0);
}

static int store(const char* subDomain, const char* key) {
  StoreSession* session = NULL;
  int result = CALL(pcdOpenCacheSession, &session, false);
  if (result != STORE_OK) return result;
  result = CALL(pcdSetDomainData, session, 1, subDomain, key, "value");
  const int closeResult = CALL(pcdCloseSession, session);
  return result == STORE_OK ? closeResult : result;
}

static void writeCache(char** arguments) {
  const uid_t user = (uid_t)atoi(arguments[0]);
  EXPECT(setgid(user) == 0 && setuid(user) == 0);
  signal(SIGXFSZ, SIG_IGN);
  dieAfter(atoi(arguments[2]));
  for (int number = 1;; ++number) {
    char key[100];
    snprintf(key, sizeof key, "%d", number);
    fillDisk(number % 5 == 0);
    const int result = store(arguments[1], key);
    fillDisk(false);
    // Others may have been killed.
    EXPECT(result == STORE_OK || result == STORE_IO_ERROR || result == STORE_ACCESS_DENIED ||
           result == STORE_BUSY);
    if (result != STORE_OK) continue;
    printf("%s|%s\n", arguments[1], key);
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
  EXPECT(count == 4 || count == 6 || count == 8);
  load(arguments[1]);
  alarm(60);  // for the case that somebody locks it out for good
  if (strcmp(arguments[2], "install") == 0) {
    installAll(arguments + 3);
    return EXIT_SUCCESS;
  }
  if (strcmp(arguments[2], "cache") == 0) writeCache(arguments + 3);
  end = arguments[3];
  size_t task = 0;
  while (strcmp(tasks[task].name, arguments[2]) != 0) ++task;
  for (; access(end, F_OK) != 0; usleep(1000)) tasks[task].run();
  return EXIT_SUCCESS;
}
