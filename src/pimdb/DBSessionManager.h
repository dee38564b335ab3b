#pragma once

#include <map>
#include <memory>
#include <mutex>

#include "pimdb/MemoryManager.h"
#include "pimdb/PIMDBCommunicator.h"

namespace PIMWrapper {

// A database connection of its own, for one caller, with all that was handed out to it.
class ZVPIMDBSession {
 public:
  PIMDBWrapperStatus init(DBOpenMode mode) { return communicator.init(mode); }

  PIMDBCommunicator& getPIMDBCommicator() { return communicator; }
  MemoryManager& getMemoryManager() { return memoryManager; }

 private:
  MemoryManager memoryManager;
  PIMDBCommunicator communicator;
};

// The open sessions of the process. An id is a text, but only the very pointer that createSession()
// gave out names the session; it is valid until the session is removed. Any thread may call this,
// and none waits while another's database opens or closes.
class DBSessionManager {
 public:
  static DBSessionManager& getInstance();

  // On a failure `sessionId` stays as it is.
  PIMDBWrapperStatus createSession(DBOpenMode mode, const char** sessionId);
  // Null for an id without an open session.
  ZVPIMDBSession* getSession(const char* sessionId);
  bool isSessionActive(const char* sessionId);
  void removeSession(const char* sessionId);

 private:
  std::mutex mutex;  // of the map only
  std::map<const char*, std::unique_ptr<ZVPIMDBSession>> sessions;
};

}  // namespace PIMWrapper
