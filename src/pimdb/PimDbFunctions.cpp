#include "pimdb/PimDbFunctions.h"

#include <new>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "pimdb/DBSessionManager.h"
#include "pimdb/InstallLocation.h"
#include "yelmutils/StringUtils.h"

using PIMWrapper::DBSessionManager;
using PIMWrapper::InstallLocation;
using PIMWrapper::PIMDBCommunicator;
using PIMWrapper::ZVPIMDBSession;

namespace {

constexpr auto isAnyMissing = PIMDBCommunicator::isAnyMissing;

// Turns exceptions into status numbers, since callers know nothing else.
template <typename Work>
int withoutExceptions(Work work) noexcept {
  try {
    return work();
  } catch (const std::bad_alloc&) {
    return PIMDB_OUT_OF_MEMORY;
  } catch (...) {
    return PIMDB_GENERAL_ERROR;
  }
}

template <typename Work>
int inSession(const char* sessionId, Work work) {
  return withoutExceptions([&]() -> int {
    ZVPIMDBSession* session = DBSessionManager::getInstance().getSession(sessionId);
    return session ? work(*session) : PIMDB_NO_SUCH_SESSION;
  });
}

// Does one operation of the session's `PIMDBCommunicator`, as most functions here. If several
// operations have the same name, the types of the arguments choose one.
template <typename... Arguments>
int forward(const char* sessionId,
            PIMDBWrapperStatus (PIMDBCommunicator::*operation)(std::type_identity_t<Arguments>...),
            Arguments... arguments) {
  return inSession(sessionId, [&](ZVPIMDBSession& session) {
    return (session.getPIMDBCommicator().*operation)(arguments...);
  });
}

int handOut(ZVPIMDBSession& session, PIMDBWrapperStatus status,
            const std::optional<std::string>& text, char** out) {
  if (!text) return status;
  if (out == nullptr) return PIMDB_INVALID_ARGUMENT;
  *out = session.getMemoryManager().copy(*text);
  return status;
}

// Like forward(), for an operation that reads a text.
template <typename... Arguments>
int forwardText(const char* sessionId, char** out,
                PIMDBWrapperStatus (PIMDBCommunicator::*operation)(
                    std::type_identity_t<Arguments>..., std::string&),
                Arguments... arguments) {
  return inSession(sessionId, [&](ZVPIMDBSession& session) {
    std::string text;
    const auto status = (session.getPIMDBCommicator().*operation)(arguments..., text);
    return handOut(session, status, text, out);
  });
}

PIMDBWrapperStatus getInstallStatus(PIMDBCommunicator& store, const char* sapCode,
                                    const char* productVersion, ZVProcessorFamily family,
                                    ZVInstallStatus* status) {
  PIMDBWrapperStatus result =
      store.getProductInstallStatus(sapCode, productVersion, family, status);
  if (result == PIMDB_SUCCESS) {
    std::optional<std::string> folder;
    result = InstallLocation(store, sapCode, productVersion, family).getInstallDir(folder);
  }
  if (result == PIMDB_NOT_FOUND && status != nullptr) *status = ZV_STATUS_NOT_INSTALLED;
  return result;
}

// Hands out one of the paths that an InstallLocation finds.
int forwardPath(const char* sessionId, char** out,
                PIMDBWrapperStatus (InstallLocation::*find)(std::optional<std::string>&),
                const char* sapCode, const char* productVersion, ZVProcessorFamily family) {
  if (isAnyMissing({sapCode, productVersion})) return PIMDB_INVALID_ARGUMENT;
  return inSession(sessionId, [&](ZVPIMDBSession& session) {
    InstallLocation location(session.getPIMDBCommicator(), sapCode, productVersion, family);
    std::optional<std::string> path;
    const auto status = (location.*find)(path);
    return handOut(session, status, path, out);
  });
}

// Reads the next item of a list with commas. Returns where the item after that begins, or null. A
// comma or a backslash that follows a backslash is a part of the item.
const char* StringFindNextLiteral(const char* position, std::string& item) {
  item.clear();
  while (*position == ' ' || *position == '\t') ++position;
  for (; *position != '\0' && *position != ','; ++position) {
    if (position[0] == '\\' && (position[1] == ',' || position[1] == '\\')) ++position;
    item += *position;
  }
  return *position == ',' ? position + 1 : nullptr;
}

}  // namespace

int pimDbCreateSession(const char** sessionId, DBOpenMode mode) {
  if (sessionId == nullptr) return PIMDB_INVALID_ARGUMENT;
  return withoutExceptions(
      [&] { return DBSessionManager::getInstance().createSession(mode, sessionId); });
}

int pimDbSetYELMLogger(const char* sessionId, void* logger) {
  if (logger == nullptr) return PIMDB_INVALID_ARGUMENT;
  return inSession(sessionId, [&](ZVPIMDBSession& session) {
    session.getPIMDBCommicator().setLogger(static_cast<YELMUtils::YELMLogger*>(logger));
    return PIMDB_SUCCESS;
  });
}

int pimDbCloseSession(const char* sessionId) {
  if (sessionId == nullptr) return PIMDB_INVALID_ARGUMENT;
  return withoutExceptions([&] {
    DBSessionManager& sessions = DBSessionManager::getInstance();
    if (!sessions.isSessionActive(sessionId)) return PIMDB_NO_SUCH_SESSION;
    sessions.removeSession(sessionId);
    return PIMDB_SUCCESS;
  });
}

int pimDbGetProductInstallStatus(const char* sessionId, const char* sapCode,
                                 const char* productVersion, ZVProcessorFamily family,
                                 ZVInstallStatus* status) {
  return inSession(sessionId, [&](ZVPIMDBSession& session) {
    return getInstallStatus(session.getPIMDBCommicator(), sapCode, productVersion, family, status);
  });
}

int pimDbGetPackageInstallStatus(const char* sessionId, const char* sapCode,
                                 const char* productVersion, ZVProcessorFamily family,
                                 const char* packageName, const char* packageVersion,
                                 ZVInstallStatus* status) {
  return forward(sessionId, &PIMDBCommunicator::getPackageInstallStatus, sapCode, productVersion,
                 family, packageName, packageVersion, status);
}

int pimDbGetProductMetaInfo(const char* sessionId, const char* sapCode, const char* productVersion,
                            ZVProcessorFamily family, ProductMetaInfoKey key, char** value) {
  if (isAnyMissing({sapCode, productVersion, value})) return PIMDB_INVALID_ARGUMENT;
  return forwardText(sessionId, value, &PIMDBCommunicator::getProductMetaInfo, sapCode,
                     productVersion, family, key);
}

int pimDbGetProductMetaInfoC(const char* sessionId, const char* sapCode, const char* productVersion,
                             ZVProcessorFamily family, const char* key, char** value) {
  if (isAnyMissing({sapCode, productVersion, value})) return PIMDB_INVALID_ARGUMENT;
  return forwardText(sessionId, value, &PIMDBCommunicator::getProductMetaInfo, sapCode,
                     productVersion, family, key);
}

int pimDbGetPackageMetaInfo(const char* sessionId, const char* sapCode, const char* productVersion,
                            ZVProcessorFamily family, const char* packageName,
                            const char* packageVersion, PackageMetaInfoKey key, char** value) {
  if (isAnyMissing({sapCode, productVersion, packageName, packageVersion, value})) {
    return PIMDB_INVALID_ARGUMENT;
  }
  return forwardText(sessionId, value, &PIMDBCommunicator::getPackageMetaInfo, sapCode,
                     productVersion, family, packageName, packageVersion, key);
}

int pimDbGetPackageMetaInfoC(const char* sessionId, const char* sapCode, const char* productVersion,
                             ZVProcessorFamily family, const char* packageName,
                             const char* packageVersion, const char* key, char** value) {
  if (isAnyMissing({sapCode, productVersion, packageName, packageVersion, value})) {
    return PIMDB_INVALID_ARGUMENT;
  }
  return forwardText(sessionId, value, &PIMDBCommunicator::getPackageMetaInfo, sapCode,
                     productVersion, family, packageName, packageVersion, key);
}

int pimDbGetProductInstalledVersions(const char* sessionId, const char* sapCode,
                                     ZVProcessorFamily family, const char* language,
                                     char** versions) {
  if (isAnyMissing({sapCode, versions})) return PIMDB_INVALID_ARGUMENT;
  return inSession(sessionId, [&](ZVPIMDBSession& session) -> int {
    PIMDBCommunicator& store = session.getPIMDBCommicator();
    std::string stored, version;
    const auto status = store.getProductInstalledVersions(sapCode, family, language, stored);
    if (stored.empty()) return status == PIMDB_SUCCESS ? PIMDB_NOT_FOUND : status;

    std::vector<std::string> present;
    for (const char* next = stored.c_str(); next != nullptr;) {
      next = StringFindNextLiteral(next, version);
      const auto result = getInstallStatus(store, sapCode, version.c_str(), family, nullptr);
      if (result == PIMDB_SUCCESS) {
        present.push_back(version);
      } else if (result != PIMDB_NOT_FOUND) {
        return result;
      }
    }
    if (present.empty()) return PIMDB_NOT_FOUND;
    return handOut(session, status, StringUtils::CombineStrings(present, ","), versions);
  });
}

int pimDbGetProductInstallDir(const char* sessionId, const char* sapCode,
                              const char* productVersion, ZVProcessorFamily family,
                              char** installDir) {
  return forwardPath(sessionId, installDir, &InstallLocation::getInstallDir, sapCode,
                     productVersion, family);
}

int pimDbGetProductLaunchPath(const char* sessionId, const char* sapCode,
                              const char* productVersion, ZVProcessorFamily family,
                              char** launchPath) {
  return forwardPath(sessionId, launchPath, &InstallLocation::getLaunchPath, sapCode,
                     productVersion, family);
}

int pimDbGetInstalledPackagesForProduct(const char* sessionId, const char* sapCode,
                                        const char* productVersion, ZVProcessorFamily family,
                                        ZVProdStruct** product) {
  return forward(sessionId, &PIMDBCommunicator::getInstalledPackagesForProduct, sapCode,
                 productVersion, family, product);
}

int pimDbGetPackageDependentProductList(const char* sessionId, const char* packageName,
                                        const char* packageVersion, ZVProdRefStruct** list,
                                        int** count) {
  return forward(sessionId, &PIMDBCommunicator::getPackageDependentProductList, packageName,
                 packageVersion, list, count);
}

int pimDbGetAllProducts(const char* sessionId, ZVProdRefStruct*** list, int** count) {
  return forward(sessionId, &PIMDBCommunicator::getAllProductsList, list, count);
}

int pimDbGetAllTopLevelProducts(const char* sessionId, ZVProdRefStruct*** list, int** count) {
  return forward(sessionId, &PIMDBCommunicator::getAllTopLevelProductsList, list, count);
}

int pimDbGetProductDependentProductList(const char* sessionId, const char* sapCode,
                                        const char* productVersion, ZVProcessorFamily family,
                                        ZVProdRefStruct*** list, int** count) {
  return forward(sessionId, &PIMDBCommunicator::getProductDependentProductList, sapCode,
                 productVersion, family, list, count);
}

int pimDbGetProductReferenceProductList(const char* sessionId, const char* sapCode,
                                        const char* productVersion, ZVProcessorFamily family,
                                        ZVProdRefStruct*** list, int** count) {
  return forward(sessionId, &PIMDBCommunicator::getProductReferenceProductList, sapCode,
                 productVersion, family, list, count);
}

int pimDbBeginTransaction(const char* sessionId, const char* name) {
  return forward(sessionId, &PIMDBCommunicator::beginTransction, name);
}

int pimDbEndTransaction(const char* sessionId, const char* name) {
  return forward(sessionId, &PIMDBCommunicator::endTransaction, name);
}

int pimDbAddProduct(const char* sessionId, const char* sapCode, const char* productVersion,
                    ZVProcessorFamily family, ZVInstallStatus status) {
  return forward(sessionId, &PIMDBCommunicator::addProduct, sapCode, productVersion, family,
                 status);
}

int pimDbAddProductMetaInfo(const char* sessionId, const char* sapCode, const char* productVersion,
                            ZVProcessorFamily family, ProductMetaInfoKey key, const char* value,
                            bool join) {
  return forward(sessionId, &PIMDBCommunicator::addProductMetaInfo, sapCode, productVersion, family,
                 key, value, join);
}

int pimDbAddProductMetaInfoC(const char* sessionId, const char* sapCode, const char* productVersion,
                             ZVProcessorFamily family, const char* key, const char* value,
                             bool join) {
  return forward(sessionId, &PIMDBCommunicator::addProductMetaInfo, sapCode, productVersion, family,
                 key, value, join);
}

int pimDbAddPackage(const char* sessionId, const char* sapCode, const char* productVersion,
                    ZVProcessorFamily family, const char* packageName, const char* packageVersion,
                    bool addReference) {
  return forward(sessionId, &PIMDBCommunicator::addPackageInfo, sapCode, productVersion, family,
                 packageName, packageVersion, addReference);
}

int pimDbAddPackageMetaInfo(const char* sessionId, const char* sapCode, const char* productVersion,
                            ZVProcessorFamily family, const char* packageName,
                            const char* packageVersion, PackageMetaInfoKey key, const char* value,
                            bool join) {
  return forward(sessionId, &PIMDBCommunicator::addPackageMetaInfo, sapCode, productVersion, family,
                 packageName, packageVersion, key, value, join);
}

int pimDbAddPackageMetaInfoC(const char* sessionId, const char* sapCode, const char* productVersion,
                             ZVProcessorFamily family, const char* packageName,
                             const char* packageVersion, const char* key, const char* value,
                             bool join) {
  return forward(sessionId, &PIMDBCommunicator::addPackageMetaInfo, sapCode, productVersion, family,
                 packageName, packageVersion, key, value, join);
}

int pimDbAddDependentProduct(const char* sessionId, const char* sapCode, const char* productVersion,
                             ZVProcessorFamily family, const char* referencedSapCode,
                             const char* referencedProductVersion,
                             ZVProcessorFamily referencedFamily) {
  return forward(sessionId, &PIMDBCommunicator::addDependentProduct, sapCode, productVersion,
                 family, referencedSapCode, referencedProductVersion, referencedFamily);
}

int pimDbSetProductInstallDir(const char* sessionId, const char* sapCode,
                              const char* productVersion, ZVProcessorFamily family,
                              const char* installDir, const char* launchPath) {
  return inSession(sessionId, [&](ZVPIMDBSession& session) {
    InstallLocation location(session.getPIMDBCommicator(), sapCode, productVersion, family);
    return location.set(installDir, launchPath);
  });
}

int pimDbDeleteProduct(const char* sessionId, const char* sapCode, const char* productVersion,
                       ZVProcessorFamily family) {
  return forward(sessionId, &PIMDBCommunicator::deleteProductInfo, sapCode, productVersion, family);
}

int pimDbDeletePackage(const char* sessionId, const char* sapCode, const char* productVersion,
                       ZVProcessorFamily family, const char* packageName,
                       const char* packageVersion) {
  return forward(sessionId, &PIMDBCommunicator::deletePackageInfo, sapCode, productVersion, family,
                 packageName, packageVersion);
}

int pimDbDeleteDependentProduct(const char* sessionId, const char* sapCode,
                                const char* productVersion, ZVProcessorFamily family,
                                const char* referencedSapCode, const char* referencedProductVersion,
                                ZVProcessorFamily referencedFamily) {
  return forward(sessionId, &PIMDBCommunicator::deleteDependentProduct, sapCode, productVersion,
                 family, referencedSapCode, referencedProductVersion, referencedFamily);
}

int pimDbDeleteTopLevelProduct(const char* sessionId, const char* sapCode,
                               const char* productVersion, ZVProcessorFamily family) {
  return forward(sessionId, &PIMDBCommunicator::deleteTopLevelProduct, sapCode, productVersion,
                 family);
}
