#include "pimdb/PIMSqliteWrapper.h"

#include <algorithm>
#include <iterator>

#include "dbcore/EngineCodes.h"
#include "dbcore/Statement.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace {

// Programs with an older library refuse a file with a higher version. So raise it only when you
// must: a new key in a table with "Key" and "Value" doesn't need it.
//
// A new version needs an entry in `kUpgrades`, with the steps that lead to it from the version
// before. Earlier entries go on making the tables of their own versions, so keep those definitions
// for them.
constexpr int kSchemaVersion = 2;
constexpr int kCompatibilityVersion = 1;

struct Table {
  const char* name;
  const char* definition;  // its blanks are part of the schema that the file stores
  const char* oldColumns;  // those that version 1 had
};

constexpr Table kDataTables[] = {
    {"product_installation_info",
     "SAPCode varchar(36), ProductVersion varchar(36), ProcessorFamily varchar(36), Status INT, "
     "constraint pk PRIMARY KEY (SAPCode, ProductVersion, ProcessorFamily)",
     "SAPCode, ProductVersion, Status"},
    {"package_installation_info",
     "SAPCode varchar(36), ProductVersion varchar(36), ProcessorFamily varchar(36), "
     "PackageName varchar(36), PackageVersion varchar(36), constraint pk PRIMARY KEY "
     "(SAPCode, ProductVersion, ProcessorFamily, PackageName, PackageVersion)",
     "SAPCode, ProductVersion, PackageName, PackageVersion"},
    {"product_installation_meta_info",
     "SAPCode varchar(36), ProductVersion varchar(36), ProcessorFamily varchar(36), Key TEXT, "
     "Value TEXT, constraint pk PRIMARY KEY (SAPCode, ProductVersion, ProcessorFamily, Key)",
     "SAPCode, ProductVersion, Key, Value"},
    {"package_installation_meta_info",
     "SAPCode varchar(36), ProductVersion varchar(36), ProcessorFamily varchar(36), "
     "PackageName  varchar(36), PackageVersion varchar(36), Key TEXT, Value TEXT, "
     "constraint pk PRIMARY KEY "
     "(SAPCode, ProductVersion, ProcessorFamily, PackageName, PackageVersion, Key)",
     "SAPCode, ProductVersion, PackageName, PackageVersion, Key, Value"},
    {"product_reference_info",
     "SAPCode varchar(36), ProductVersion varchar(36), ProcessorFamily varchar(36), "
     "ReferencingSAPCode varchar(36), ReferencingProductVersion varchar(36), "
     "ReferencingProcessorFamily varchar(36), Type varchar, constraint pk PRIMARY KEY "
     "(SAPCode, ProductVersion, ProcessorFamily, ReferencingSAPCode, ReferencingProductVersion, "
     "ReferencingProcessorFamily)",
     "SAPCode, ProductVersion, ReferencingSAPCode, ReferencingProductVersion, Type"},
    {"Package_reference_info",
     "PackageName varchar(36), PackageVersion varchar(36), SAPCode varchar(36), "
     "ProductVersion varchar(36), ProcessorFamily varchar(36), Type TEXT,  constraint pk PRIMARY "
     "KEY (PackageName, PackageVersion, SAPCode, ProductVersion, ProcessorFamily)",
     "PackageName, PackageVersion, SAPCode, ProductVersion, Type"},
    {"user_action_info",
     "SAPCode varchar(36), ProductVersion varchar(36) , ProcessorFamily varchar(36), Action TEXT, "
     "TimeOfAction TEXT, constraint pk PRIMARY KEY "
     "(SAPCode, ProductVersion, ProcessorFamily, Action, TimeOfAction)",
     "SAPCode, ProductVersion, Action, TimeOfAction"},
};
constexpr Table kMetaTable = {"pim_meta", "Key TEXT, Value TEXT, constraint pk PRIMARY KEY ( Key)",
                              nullptr};

// The tables of products are rebuilt first, then those of packages.
constexpr int kRebuildOrder[] = {0, 2, 1, 3, 4, 5, 6};

// A file that lacks one of these indexes isn't of version 1. The statement that removes the index
// then fails, and keeps the file from being rebuilt.
constexpr const char* kOldIndexes[] = {
    "PackageInstallationInfo_index_all", "PackageInstallationMetaInfo_index_all",
    "ProductInstallationInfo_index_all", "ProductInstallationMetaInfo_index_all"};

std::string createStatement(const Table& table, const std::string& suffix = {}) {
  return "CREATE TABLE " + (table.name + suffix) + " ( " + table.definition + " )";
}

// Version 1 didn't know processor families: all it had was for 64 bits.
std::vector<std::string> stepsFromVersion1() {
  std::vector<std::string> steps;
  for (const std::string index : kOldIndexes) steps.push_back("DROP INDEX " + index + " ");
  for (const int i : kRebuildOrder) {
    const Table& table = kDataTables[i];
    const std::string name = table.name, columns = table.oldColumns, rebuilt = name + "_new";
    steps.push_back(createStatement(table, "_new"));
    steps.push_back("INSERT INTO " + rebuilt + " ( " + columns + " ) SELECT " + columns + " FROM " +
                    name);
    steps.push_back("UPDATE " + rebuilt + " SET ProcessorFamily = '64Bit'");
    if (columns.find("ReferencingSAPCode") != std::string::npos) {
      steps.push_back("UPDATE " + rebuilt + " SET ReferencingProcessorFamily = '64Bit'");
    }
    steps.push_back("DROP TABLE " + name);
    steps.push_back("ALTER TABLE " + rebuilt + " RENAME TO " + name);
  }
  return steps;
}

// The steps from each version to the next.
constexpr std::vector<std::string> (*kUpgrades[])() = {stepsFromVersion1};
static_assert(std::size(kUpgrades) == kSchemaVersion - 1);

}  // namespace

// A transaction and how its failures are logged.
struct PIMSqliteWrapper::SchemaTransaction {
  const char* name;
  void (YELMUtils::YELMLogger::*log)(const char* component, const char* format, ...);
  const char* beginFailed;
  const char* endFailed;
  const char* rollbackFailed;
};

// Undoes all steps when one fails. The last error is then that of the failed step.
bool PIMSqliteWrapper::runInTransaction(const SchemaTransaction& transaction,
                                        const std::function<bool()>& steps) {
  const auto execute = [&](const std::string& verb, const char* failure) {
    const std::string statement = verb + " TRANSACTION " + transaction.name;
    if (executeGeneralSQLQuery(statement)) return true;
    if (logger) (logger->*transaction.log)("", failure, statement.c_str());
    return false;
  };
  if (!execute("BEGIN", transaction.beginFailed)) return false;
  if (steps() && execute("END", transaction.endFailed)) return true;
  const int error = lastSqliteError;
  execute("ROLLBACK", transaction.rollbackFailed);
  lastSqliteError = error;
  return false;
}

bool PIMSqliteWrapper::createOrUpdatePIMDbSchema() {
  int count = -1;
  if (!getTableCount(count)) return false;
  if (count == 0 ? createCompletePIMDataBase() : updatePIMDbSchema()) return true;
  // Another connection may have made or upgraded the tables meanwhile.
  const int error = lastSqliteError;
  int version = 0, compatibilityVersion = 0;
  const bool isCurrent =
      getPIMDbSchemaVersion(version, compatibilityVersion) && version == kSchemaVersion;
  if (!isCurrent) lastSqliteError = error;
  return isCurrent;
}

bool PIMSqliteWrapper::createCompletePIMDataBase() {
  static constexpr SchemaTransaction kCreation = {
      "\"CREATE DB\"", &YELMUtils::YELMLogger::logError, "ERROR Failed to begin transaction %s",
      "ERROR Failed to END transaction %s", "ERROR Failed to ROLEBACK transaction %s"};
  const bool isCreated = runInTransaction(kCreation, [this] {
    for (const Table& table : kDataTables) {
      if (!executeGeneralSQLQuery(createStatement(table))) return false;
    }
    return executeGeneralSQLQuery(createStatement(kMetaTable)) && updateCurrentVersion();
  });
  if (isCreated && logger) logger->logInfo("successfully created the PIM table schemas");
  return isCreated;
}

bool PIMSqliteWrapper::updatePIMDbSchema() {
  int version = 0, compatibilityVersion = 0;
  if (!getPIMDbSchemaVersion(version, compatibilityVersion)) {
    if (logger) logger->logMessage("", "Failed to get the database schema version");
    return false;
  }
  if (version == kSchemaVersion) {
    if (logger) {
      logger->logInfo("PIM DB Schema is up to date. Current schema version is %d", version);
    }
    return true;
  }
  if (version < 0 || version > kSchemaVersion) {
    lastSqliteError = dbcore::kEngineError;
    return false;
  }

  static constexpr SchemaTransaction kUpdate = {
      "\"CREATE DB\"", &YELMUtils::YELMLogger::logMessage, "ERROR Faild to begin transaction %s",
      "ERROR Faild to END transaction %s", "ERROR Faild to ROLEBACK transaction %s"};
  bool isMetaTableRefused = false;  // such as when it exists without a version
  const bool isCommitted = runInTransaction(kUpdate, [&] {
    isMetaTableRefused = version == 0 && !executeGeneralSQLQuery(createStatement(kMetaTable));
    return !isMetaTableRefused;
  });
  if (!isCommitted && !isMetaTableRefused) return false;
  if (!upgradeSchemaToLatestVersion(std::max(version, 1))) return false;
  if (logger) logger->logInfo("SUCCESS Created Tables");
  return true;
}

bool PIMSqliteWrapper::upgradeSchemaToLatestVersion(int fromVersion) {
  static constexpr SchemaTransaction kUpgrade = {
      "", &YELMUtils::YELMLogger::logMessage, "ERROR Failed to begin transaction %s",
      "ERROR Faild to END transaction %s", "ERROR Faild to ROLLBACK transaction %s"};
  return runInTransaction(kUpgrade, [this, fromVersion] {
    for (int version = fromVersion; version < kSchemaVersion; ++version) {
      for (const std::string& statement : kUpgrades[version - 1]()) {
        if (executeGeneralSQLQuery(statement)) continue;
        if (logger) logger->logMessage("", "ERROR Faild to execute %s", statement.c_str());
        return false;
      }
    }
    if (updateCurrentVersion()) return true;
    if (logger) logger->logMessage("", "ERROR Faild to update current version");
    return false;
  });
}

// A connection that may only read can't upgrade the file. SQL views show it the tables as the
// upgrade would leave them. If another connection upgrades the file later, the tables' own columns
// come first in the views, and count.
bool PIMSqliteWrapper::viewAsLatestVersion() {
  const int error = lastSqliteError;
  if (dbcore::engineResult(error) != dbcore::EngineResult::AccessDenied) return false;
  const bool isReadable = std::ranges::all_of(kDataTables, [this](const Table& table) {
    const std::string name = table.name;
    return executeGeneralSQLQuery("CREATE TEMP VIEW " + name +
                                  " AS SELECT *, '64Bit' AS ProcessorFamily, "
                                  "'64Bit' AS ReferencingProcessorFamily FROM main." +
                                  name) &&
           executeGeneralSQLQuery("SELECT 1 FROM " + name + " LIMIT 0");
  });
  if (!isReadable) lastSqliteError = error;
  return isReadable;
}

bool PIMSqliteWrapper::updateCurrentVersion() {
  const auto write = [this](const char* key, int version) {
    return insertOrReplaceRecordWithMapIntoTable(
        {{"Key", key}, {"Value", StringUtils::IntToUTF8(version)}}, kMetaTable.name);
  };
  return write("schema_version", kSchemaVersion) &&
         write("schema_compatibility_version", kCompatibilityVersion);
}

bool PIMSqliteWrapper::getPIMDbSchemaVersion(int& schemaVersion, int& compatibilityVersion) {
  if (!executeGeneralSQLQuery("select count(*) from pim_meta")) {
    if (lastSqliteError != dbcore::kEngineError) return false;
    schemaVersion = compatibilityVersion = 0;
    if (logger) {
      logger->logInfo(
          "Could not get PIMDb SchemaVersion from current pim db, so tring to update the schema");
    }
    return true;
  }
  int version = 0;
  if (!readVersion("schema_version", version) ||
      !readVersion("schema_compatibility_version", compatibilityVersion)) {
    return false;
  }
  schemaVersion = version;
  return true;
}

bool PIMSqliteWrapper::readVersion(const char* key, int& version) {
  KeyValueMap result{{"Value", ""}};
  if (!getMapValuesWithMapAndPredicatesFromTable({{"Key", key}}, " == ", " AND ", kMetaTable.name,
                                                 result)) {
    if (logger) logger->logMessage("", "Error get %s  from the pim_meta table", key);
    return false;
  }
  version = StringUtils::UTF8ToInt(result["Value"]);
  return true;
}

bool PIMSqliteWrapper::isPIMDbUpToDate() {
  int count = 0;
  return getTableCount(count) && count > 0;
}
