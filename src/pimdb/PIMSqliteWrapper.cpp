#include "pimdb/PIMSqliteWrapper.h"

#include "dbcore/EngineCodes.h"
#include "dbcore/Statement.h"
#include "platform/Clock.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace {

constexpr int kBusyTimeoutMs = 1000;
constexpr int kAttempts = 6;  // tries while another connection has a lock
constexpr int kClosePauseMs = 500;

int runOnce(dbcore::Connection& connection, const std::string& sql,
            const std::vector<std::string>& values, PIMSqliteWrapper::RowHandler handler,
            void* context) {
  dbcore::Statement statement(connection, sql, values);
  std::vector<const char*> texts, names;
  while (statement.step()) {
    if (handler == nullptr) continue;
    texts.clear();
    names.clear();
    for (int column = 0; column < statement.columnCount(); ++column) {
      texts.push_back(statement.text(column));
      names.push_back(statement.name(column));
    }
    if (handler(context, statement.columnCount(), texts.data(), names.data()) != 0) {
      return dbcore::kEngineAbort;
    }
  }
  return statement.finalize();
}

}  // namespace

PIMSqliteWrapper::~PIMSqliteWrapper() {
  closeDB();
}

void PIMSqliteWrapper::setYELMLogger(YELMUtils::YELMLogger* newLogger) {
  logger = newLogger;
}

bool PIMSqliteWrapper::initWithDBPath(const char* path, PIMDBOpenMode mode) {
  if (path == nullptr) {
    if (logger) logger->logMessage("", "PIMSqlite::initWithDBPath NULL parameter");
    return false;
  }
  if (isInitialized()) {
    if (logger) {
      logger->logWarning("", "PIMSqlite is already initialized, Could not reInitialize");
    }
    return false;
  }

  databaseFilePath = path;
  lastSqliteError = databaseHandle.open(
      databaseFilePath,
      mode == PIMDBOpenMode::ReadOnly ? dbcore::kOpenReadOnly : dbcore::kOpenOrCreate,
      kBusyTimeoutMs);
  if (lastSqliteError != dbcore::kEngineOk) {
    if (logger) {
      logger->logMessage("", "Error unable to open Sqlite Data base from the path: %s", path);
    }
    return false;
  }
  if (logger) logger->logMessage("", "Success sqlite3_open from the path: %s", path);

  if (!createOrUpdatePIMDbSchema() && !(mode == PIMDBOpenMode::ReadOnly && viewAsLatestVersion())) {
    if (logger) logger->logMessage("", "Could not createOrUpdatePIMDbSchema.");
    return false;
  }
  // Otherwise a large transaction would lock readers out long before its end, as soon as its
  // changes no longer fit into the engine's cache.
  if (mode == PIMDBOpenMode::ReadWrite) executeGeneralSQLQuery("PRAGMA cache_spill = OFF");
  if (logger) logger->logInfo("PIM Database is Up To Date");
  return true;
}

bool PIMSqliteWrapper::openDB(PIMDBOpenMode mode) {
  if (!isInitialized() && databaseFilePath.empty()) {
    if (logger) {
      logger->logWarning("",
                         "PIMSqlite is not even initialized once with initWithDBPath, "
                         "DatabaseFilePath is empty, Could not reInitialize");
    }
    return false;
  }
  const std::string path = databaseFilePath;
  return initWithDBPath(path.c_str(), mode);
}

bool PIMSqliteWrapper::isInitialized() const {
  return databaseHandle.isOpen();
}

bool PIMSqliteWrapper::closeDB() {
  if (!isInitialized()) return true;
  lastSqliteError = databaseHandle.close();
  for (int attempt = 1; lastSqliteError == dbcore::kEngineBusy && attempt < kAttempts; ++attempt) {
    platform::sleepMs(kClosePauseMs);
    lastSqliteError = databaseHandle.close();
  }
  if (logger) logger->logInfo("PIMSqlite closeDB status %d", lastSqliteError);
  if (lastSqliteError == dbcore::kEngineOk) return true;
  if (logger) logger->logMessage("", "Failed to close PIMSqlite DB");
  return false;
}

int PIMSqliteWrapper::getLastSqliteError() const {
  return lastSqliteError;
}

void PIMSqliteWrapper::setLastSqliteError(int code) {
  lastSqliteError = code;
}

bool PIMSqliteWrapper::executeGeneralSQLQueryWithCallbackAndContext(
    const std::string& statement, RowHandler handler, void* context,
    const std::vector<std::string>& values) {
  if (!isInitialized()) {
    if (logger) {
      logger->logWarning("", "PIMSqlite not initialized. Not executing the SQL Query");
    }
    return false;
  }
  for (int attempt = 0; attempt < kAttempts; ++attempt) {
    lastSqliteError = runOnce(databaseHandle, statement, values, handler, context);
    if (lastSqliteError != dbcore::kEngineBusy) break;
  }
  if (lastSqliteError == dbcore::kEngineOk) return true;
  const std::string error = databaseHandle.errorText();
  if (logger && !error.empty()) logger->logMessage("", "error : %s", error.c_str());
  return false;
}

bool PIMSqliteWrapper::executeGeneralSQLQuery(const std::string& statement) {
  return executeGeneralSQLQueryWithCallbackAndContext(statement, nullptr, nullptr);
}

bool PIMSqliteWrapper::executeGeneralSQLQueryWithLog(const std::string& statement) {
  return executeGeneralSQLQuery(statement);
}

bool PIMSqliteWrapper::beginTransction(const std::string& name) {
  return executeTransactionStatement("BEGIN", name, "ERROR Faild to beginTransction %s");
}

bool PIMSqliteWrapper::endTransaction(const std::string& name) {
  return executeTransactionStatement("END", name, "ERROR Faild to endTransaction %s");
}

bool PIMSqliteWrapper::rolebackTransaction(const std::string& name) {
  return executeTransactionStatement("ROLLBACK", name, "ERROR Faild to rolebackTransaction %s");
}

bool PIMSqliteWrapper::executeTransactionStatement(const std::string& verb, const std::string& name,
                                                   const char* failure) {
  const std::string statement =
      verb + " TRANSACTION \"" + StringUtils::StringFindAndReplace(name, "\"", "\"\"") + "\"";
  if (executeGeneralSQLQuery(statement)) return true;
  if (logger) logger->logError("", failure, statement.c_str());
  return false;
}
