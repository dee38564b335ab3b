#include "pimdb/DBSessionManager.h"

#include <string>
#include <utility>

#include "yelmutils/StringUtils.h"

namespace PIMWrapper {

DBSessionManager& DBSessionManager::getInstance() {
  // Never destroyed: threads may still use it while the process exits.
  static DBSessionManager& instance = *new DBSessionManager;
  return instance;
}

PIMDBWrapperStatus DBSessionManager::createSession(DBOpenMode mode, const char** sessionId) {
  auto session = std::make_unique<ZVPIMDBSession>();
  const PIMDBWrapperStatus status = session->init(mode);
  if (status != PIMDB_SUCCESS) return status;

  std::string guid;
  StringUtils::GUIDString(guid);
  const char* id = session->getMemoryManager().copy(guid);
  const std::lock_guard lock(mutex);
  sessions.emplace(id, std::move(session));
  *sessionId = id;
  return PIMDB_SUCCESS;
}

ZVPIMDBSession* DBSessionManager::getSession(const char* sessionId) {
  const std::lock_guard lock(mutex);
  const auto found = sessions.find(sessionId);
  return found == sessions.end() ? nullptr : found->second.get();
}

bool DBSessionManager::isSessionActive(const char* sessionId) {
  return getSession(sessionId) != nullptr;
}

void DBSessionManager::removeSession(const char* sessionId) {
  std::unique_lock lock(mutex);
  const auto removed = sessions.extract(sessionId);
  lock.unlock();  // the session is deleted without the lock
}

}  // namespace PIMWrapper
