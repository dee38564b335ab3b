#pragma once

#include <map>
#include <memory>
#include <mutex>

#include "pimdb/MemoryManager.h"
#include "pimdb/PIMDBCommunicator.h"

namespace PIMWrapper {

// A database session: one caller's connection to the database of installed products, and the memory
// that was handed out to the caller.
class ZVPIMDBSession {
 public:
  PIMDBWrapperStatus init(DBOpenMode mode) { return communicator.init(mode); }

  PIMDBCommunicator& getPIMDBCommicator() { return communicator; }
  MemoryManager& getMemoryManager() { return memoryManager; }

 private:
  MemoryManager memoryManager;
  PIMDBCommunicator communicator;
};

// Keeps the database sessions that are open in this process. A session's id is the pointer that
// `createSession` has handed out, not the text to which it points, so a copy of the text doesn't
// work. The id is valid until the session is removed. Any thread may call this, and none waits
// while another thread opens or closes its database.
class DBSessionManager {
 public:
  static DBSessionManager& getInstance();

  // Opens the database in a new session, and hands out the session's id. `removeSession` closes it.
  // On a failure `sessionId` stays as it is.
  PIMDBWrapperStatus createSession(DBOpenMode mode, const char** sessionId);
  // Returns the open session with this id, or null when there is none. This object owns the
  // session. The id is the pointer that `createSession` has handed out: a copy of the text to which
  // it points finds nothing.
  ZVPIMDBSession* getSession(const char* sessionId);
  bool isSessionActive(const char* sessionId);
  // Closes the session and frees all that it has handed out.
  void removeSession(const char* sessionId);

 private:
  std::mutex mutex;  // guards `sessions`, not the sessions in it: each is for one thread at a time
  std::map<const char*, std::unique_ptr<ZVPIMDBSession>> sessions;
};

}  // namespace PIMWrapper
