#include "pimdb/PIMDBCommunicator.h"

#include <algorithm>
#include <iterator>

#include "dbcore/EngineCodes.h"
#include "platform/Enumerations.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/StringUtils.h"

using YELMUtils::FileUtils;

namespace PIMWrapper {
namespace {

// In the order of the enumerations, which have the same names.
constexpr const char* kProductKeys[] = {
    "AppLaunch",    "InstallLang",          "LatestInstalledVersion",  "BaseVersion",
    "Platform",     "ConflictingProcesses", "ConflictingProcessesXML", "Name",
    "BuildVersion",
};
static_assert(std::size(kProductKeys) == platform::valueCount<ProductMetaInfoKey>);
constexpr const char* kPackageKeys[] = {
    "Type",           "SequenceNumber", "UninstallPIMX",   "UninstallPIMXHash", "RepairPIMX",
    "RepairPIMXHash", "InstallSize",    "ProcessorFamily", "TargetFolderList",
};
static_assert(std::size(kPackageKeys) == platform::valueCount<PackageMetaInfoKey>);
constexpr const char* kFamilies[] = {"32Bit", "64Bit"};

// In the order of dbcore::EngineResult.
constexpr PIMDBWrapperStatus kStatuses[] = {
    PIMDB_SUCCESS,       PIMDB_ACCESS_DENIED,     PIMDB_BUSY,
    PIMDB_OUT_OF_MEMORY, PIMDB_IO_ERROR,          PIMDB_DATABASE_CORRUPT,
    PIMDB_NOT_FOUND,     PIMDB_CONSTRAINT_FAILED, PIMDB_GENERAL_ERROR,
};
static_assert(std::size(kStatuses) == platform::valueCount<dbcore::EngineResult>);

template <std::size_t size>
const char* textOf(const char* const (&texts)[size], std::int32_t number) {
  return number >= 0 && number < static_cast<std::int32_t>(size) ? texts[number] : "";
}

}  // namespace

std::string PIMDBCommunicator::databasePath() {
  std::string path;
  if (!FileUtils::GetDirectoryPath(FileUtils::LocalApplicationSupport2, path)) return {};
  FileUtils::AppendPath(path, "Velto/caps/zvpim.db");
  return path;
}

PIMDBWrapperStatus PIMDBCommunicator::init(DBOpenMode mode) {
  if (sqliteWrapper.isInitialized()) return PIMDB_SUCCESS;

  const std::string path = databasePath();
  // For an empty path the engine would make a temporary file.
  if (path.empty()) return PIMDB_ACCESS_DENIED;
  std::string folder = path;
  FileUtils::GetParentDirectory(folder);
  FileUtils::CreateDirectoryAtPath(folder);

  const PIMDBWrapperStatus status = statusOf(sqliteWrapper.initWithDBPath(
      path.c_str(), mode == DB_READ_ONLY ? PIMDBOpenMode::ReadOnly : PIMDBOpenMode::ReadWrite));
  if (status != PIMDB_SUCCESS) sqliteWrapper.closeDB();
  return status;
}

PIMDBWrapperStatus PIMDBCommunicator::finalize() {
  return sqliteWrapper.closeDB() ? PIMDB_SUCCESS : PIMDB_CLOSE_FAILED;
}

void PIMDBCommunicator::keepProducts() {
  if (!keptProducts.emplace().read(sqliteWrapper)) keptProducts.reset();
}

void PIMDBCommunicator::setLogger(YELMUtils::YELMLogger* newLogger) {
  logger = newLogger;
  sqliteWrapper.setYELMLogger(newLogger);
}

bool PIMDBCommunicator::isValidInstallStatus(ZVInstallStatus status) {
  return status >= 0 && status <= ZV_STATUS_NOT_INSTALLED;
}

bool PIMDBCommunicator::isValidProcessorFamily(ZVProcessorFamily family) {
  return family == ZV_PROCESSOR_32BIT || family == ZV_PROCESSOR_64BIT;
}

std::string PIMDBCommunicator::toProcessorFamilyString(ZVProcessorFamily family) {
  return textOf(kFamilies, family);
}

ZVProcessorFamily PIMDBCommunicator::toProcessorFamilyEnum(const std::string& text) {
  const auto found = std::find(std::begin(kFamilies), std::end(kFamilies), text);
  return static_cast<ZVProcessorFamily>(found - std::begin(kFamilies));
}

std::string PIMDBCommunicator::toInstallStatusString(ZVInstallStatus status) {
  return isValidInstallStatus(status) ? StringUtils::IntToUTF8(status) : "";
}

ZVInstallStatus PIMDBCommunicator::getInstallStatusFromString(const char* text) {
  const int number = StringUtils::UTF8ToInt(text);
  const bool isKnown = *text != '\0' && number >= 0 && number < ZV_STATUS_NOT_INSTALLED;
  return isKnown ? static_cast<ZVInstallStatus>(number) : ZV_STATUS_NOT_INSTALLED;
}

const char* PIMDBCommunicator::getStringFromProductMetaInfoKey(ProductMetaInfoKey key) {
  return textOf(kProductKeys, static_cast<std::int32_t>(key));
}

const char* PIMDBCommunicator::getStringFromPackageMetaInfoKey(PackageMetaInfoKey key) {
  return textOf(kPackageKeys, static_cast<std::int32_t>(key));
}

PIMDBWrapperStatus PIMDBCommunicator::mapSqliteErrorToPIMDBWrapperStatus(int engineCode) {
  return kStatuses[static_cast<int>(dbcore::engineResult(engineCode))];
}

void PIMDBCommunicator::insertIntoQueryMap(QueryMap& map, const char* sapCode,
                                           const char* productVersion,
                                           ZVProcessorFamily processorFamily,
                                           const char* packageName, const char* packageVersion,
                                           const char* key, const char* referencingSapCode,
                                           const char* referencingProductVersion,
                                           ZVProcessorFamily referencingProcessorFamily) {
  const auto familyText = [](ZVProcessorFamily family) {
    return isValidProcessorFamily(family) ? kFamilies[family] : nullptr;
  };
  const std::pair<const char*, const char*> columns[] = {
      {"SAPCode", sapCode},
      {"ProductVersion", productVersion},
      {"ProcessorFamily", familyText(processorFamily)},
      {"PackageName", packageName},
      {"PackageVersion", packageVersion},
      {"Key", key},
      {"ReferencingSAPCode", referencingSapCode},
      {"ReferencingProductVersion", referencingProductVersion},
      {"ReferencingProcessorFamily", familyText(referencingProcessorFamily)},
  };
  for (const auto& [column, text] : columns) {
    if (text != nullptr) map.try_emplace(column, text);
  }
}

bool PIMDBCommunicator::isAnyMissing(std::initializer_list<const void*> required) {
  return std::find(required.begin(), required.end(), nullptr) != required.end();
}

bool PIMDBCommunicator::isProduct(const char* sapCode, const char* productVersion,
                                  ZVProcessorFamily family) {
  return !isAnyMissing({sapCode, productVersion}) && isValidProcessorFamily(family);
}

std::string PIMDBCommunicator::valueAt(const ResultSet& rows, int row, int column) {
  std::string value;
  rows.getValueAtRowAndColumn(row, column, value);
  return value;
}

void PIMDBCommunicator::keepFailure(PIMDBWrapperStatus& first, PIMDBWrapperStatus status) {
  const bool isFailure =
      status != PIMDB_SUCCESS && status != PIMDB_INVALID_ARGUMENT && status != PIMDB_NOT_FOUND;
  if (first == PIMDB_SUCCESS && isFailure) first = status;
}

PIMDBWrapperStatus PIMDBCommunicator::statusOf(bool isDone) const {
  if (isDone) return PIMDB_SUCCESS;
  const auto status = mapSqliteErrorToPIMDBWrapperStatus(sqliteWrapper.getLastSqliteError());
  // When the wrapper refuses a call, the engine's last code is still that of an earlier success.
  return status == PIMDB_SUCCESS ? PIMDB_GENERAL_ERROR : status;
}

}  // namespace PIMWrapper
