// program LIBRARY TASK NAME MILLISECONDS: does the task over and over, until it is killed after
// that time, whatever it is doing. Writes the name of each product that it recorded, a line each.
// Ends by itself only after a wrong answer.

#include <unistd.h>

#include "pimdb/PimDbFunctions.h"
#include "tests/support/PluginClient.h"

#define ADD_PRODUCT(code) \
  CALL(pimDbAddProduct, session, code, "1.0", ZV_PROCESSOR_64BIT, ZV_STATUS_INSTALLED)
#define GET_PRODUCTS() CALL(pimDbGetAllProducts, session, &products, &count)
#define IS_DONE(status) isDone(status, #status, __LINE__)

typedef char Code[64];

static const char* programName;
static const char* session;
static ZVProdRefStruct** products;
static int* count;

// Only another program's lock may keep this one from what it has the right to do.
static bool isDone(int status, const char* call, int line) {
  if (status == PIMDB_SUCCESS || status == PIMDB_BUSY) return status == PIMDB_SUCCESS;
  fprintf(stderr, "status %d, ", status);
  expect(false, call, line);
  return false;
}

static bool isRefused(int status) {
  return status == PIMDB_ACCESS_DENIED || status == PIMDB_BUSY;
}

static bool opens(void) {
  return IS_DONE(CALL(pimDbCreateSession, &session, DB_READ_WRITE));
}

static void closeSession(void) {
  EXPECT(CALL(pimDbCloseSession, session) == PIMDB_SUCCESS);
}

static void makeCode(Code code) {
  static int number;
  snprintf(code, sizeof(Code), "%s.%d", programName, ++number);
}

static void tell(const char* code) {
  puts(code);
  fflush(stdout);
}

static void install(void) {
  if (!opens()) return;
  for (int i = 0; i < 3; ++i) {
    Code code;
    makeCode(code);
    if (IS_DONE(ADD_PRODUCT(code))) tell(code);
  }
  closeSession();
}

// Asks before it writes, and is refused at once while another program writes.
static void installTwo(void) {
  Code first, second;
  makeCode(first);
  makeCode(second);
  if (!opens()) return;
  EXPECT(CALL(pimDbBeginTransaction, session, "Install") == PIMDB_SUCCESS);
  GET_PRODUCTS();
  if (IS_DONE(ADD_PRODUCT(first)) && IS_DONE(ADD_PRODUCT(second)) &&
      IS_DONE(CALL(pimDbEndTransaction, session, "Install"))) {
    tell(first);
    tell(second);
  }
  closeSession();
}

static void writeNothing(void) {
  if (opens()) closeSession();
}

// The products become more, never less. At first there may be no database.
static void readProducts(void) {
  static int known = -1;
  int status = CALL(pimDbCreateSession, &session, DB_READ_ONLY);
  if ((known < 0 && status == PIMDB_ACCESS_DENIED) || !IS_DONE(status)) return;
  if (known < 0) known = 0;
  for (int i = 0; i < 20; ++i) {
    status = GET_PRODUCTS();
    if (status == PIMDB_NOT_FOUND) {
      EXPECT(known == 0);
    } else if (IS_DONE(status)) {
      EXPECT(*count >= known);
      known = *count;
    }
  }
  closeSession();
}

// Another user may read the file, unless a killed program left it half-written, but not write it.
static void trespass(void) {
  static bool isOtherUser;
  if (!isOtherUser && (setgid(1234) != 0 || setuid(1234) != 0)) pause();  // only root can change
  isOtherUser = true;
  const int status = CALL(pimDbCreateSession, &session, DB_READ_WRITE);
  EXPECT(status == PIMDB_SUCCESS || isRefused(status));
  if (status != PIMDB_SUCCESS) return;
  GET_PRODUCTS();
  EXPECT(isRefused(ADD_PRODUCT(programName)));
  closeSession();
}

int main(int argumentCount, char** arguments) {
  static const struct {
    const char* name;
    void (*run)(void);
  } kTasks[] = {{"install", install},
                {"install two", installTwo},
                {"write nothing", writeNothing},
                {"read", readProducts},
                {"trespass", trespass}};
  EXPECT(argumentCount == 5);
  load(arguments[1]);
  programName = arguments[3];
  ualarm(atoi(arguments[4]) * 1000, 0);
  for (size_t i = 0; i < sizeof kTasks / sizeof *kTasks; ++i) {
    while (strcmp(kTasks[i].name, arguments[2]) == 0) kTasks[i].run();
  }
  return EXIT_FAILURE;
}
