#include "pimdb/PIMDBInterface.h"

#include <algorithm>
#include <string_view>

#include "pimdb/DBSessionManager.h"
#include "pimdb/PimDbFunctions.h"
#include "yelmutils/FileUtils.h"
#include "yelmutils/Log.h"
#include "yelmutils/StringUtils.h"

namespace velto::ProductsPanel {
namespace {

constexpr std::string_view kInstallDirToken = "[INSTALLDIR]";

thread_local PIMDBPass* currentPass = nullptr;

bool succeeded(int status, const char* failure) {
  if (status == PIMDB_SUCCESS) return true;
  PANEL_LOG(Error, "PIMDBInterface", failure, status);
  return false;
}

}  // namespace

PIMDBPass::PIMDBPass() : outer(std::exchange(currentPass, nullptr)) {
  const int opened = pimDbCreateSession(&sessionId, DB_READ_ONLY);
  if (!succeeded(opened, "pimDbCreateSession returned error = %d") && opened == PIMDB_BUSY) {
    return;  // each question then opens the database by itself
  }
  currentPass = this;
  // If the products can't be read now, each question reads the file.
  if (auto* session = PIMWrapper::DBSessionManager::getInstance().getSession(sessionId)) {
    session->getPIMDBCommicator().keepProducts();
  }
}

PIMDBPass::~PIMDBPass() {
  currentPass = outer;
  if (sessionId) pimDbCloseSession(sessionId);
}

PIMDBInterface::PIMDBInterface(DBOpenMode mode)
    : pass(mode == DB_READ_ONLY ? currentPass : nullptr) {
  if (pass) {
    sessionId = pass->sessionId;
  } else {
    succeeded(pimDbCreateSession(&sessionId, mode), "pimDbCreateSession returned error = %d");
  }
}

PIMDBInterface::~PIMDBInterface() {
  if (pass == nullptr && sessionId) pimDbCloseSession(sessionId);
}

template <typename Answer>
Answer PIMDBInterface::answerOf(const Question& question,
                                Answer (PIMDBInterface::*ask)(const Question&) const,
                                std::map<Question, Answer> PIMDBPass::*known) const {
  if (pass == nullptr) return (this->*ask)(question);
  const auto [answer, isNew] = (pass->*known).try_emplace(question);
  if (isNew) answer->second = (this->*ask)(question);
  return answer->second;
}

ZVProcessorFamily PIMDBInterface::platformToProcessorFamilyEnum(const std::string& platform) {
  const std::string name = StringUtils::ToUpper(platform);
  return name == "WIN32" || name == "OSX10" || name == "OSX" ? ZV_PROCESSOR_32BIT
                                                             : ZV_PROCESSOR_64BIT;
}

bool PIMDBInterface::isProductInstalledInLanguage(const std::string& sapCode,
                                                  const std::string& version,
                                                  const std::string& platform,
                                                  const std::string& language) const {
  const Question product{sapCode, version, platformToProcessorFamilyEnum(platform)};
  if (!answerOf(product, &PIMDBInterface::isInstalled, &PIMDBPass::installed)) return false;
  if (language.empty()) return true;

  std::string text;
  std::vector<std::string> languages;
  if (!getProductMetaInfo(sapCode, version, platform, ProductMetaInfoKey::InstallLang, text)) {
    return false;
  }
  StringUtils::SplitStrings(languages, text, ",");
  return std::find(languages.begin(), languages.end(), language) != languages.end();
}

bool PIMDBInterface::isInstalled(const Question& product) const {
  return isRecordedAsInstalled(product) && !isPatched(product);
}

// A patch lies in the folder of the version that it patches, and that one stays recorded as
// installed. It is enough if one of the two records names the other version.
bool PIMDBInterface::isPatched(const Question& product) const {
  const auto& [sapCode, version, family] = product;
  std::string text;
  if (auto* session = PIMWrapper::DBSessionManager::getInstance().getSession(sessionId)) {
    session->getPIMDBCommicator().getProductInstalledVersions(sapCode.c_str(), family, "", text);
  }
  if (text == version) return false;  // usually there is no other one
  std::vector<std::string> recorded;
  StringUtils::SplitStrings(recorded, text, ",");
  const auto named = [&](const std::string& record, ProductMetaInfoKey key) -> std::string {
    char* name = nullptr;
    pimDbGetProductMetaInfo(sessionId, sapCode.c_str(), record.c_str(), family, key, &name);
    return name == nullptr ? "" : name;
  };
  const std::string latest = named(version, ProductMetaInfoKey::LatestInstalledVersion);
  return std::ranges::any_of(recorded, [&](const std::string& other) {
    return other != version &&
           (other == latest || named(other, ProductMetaInfoKey::BaseVersion) == version) &&
           isRecordedAsInstalled({sapCode, other, family});
  });
}

bool PIMDBInterface::isRecordedAsInstalled(const Question& product) const {
  if (!sessionId) return false;
  const auto& [sapCode, version, family] = product;
  ZVInstallStatus installStatus = ZV_STATUS_NOT_INSTALLED;
  const int status = pimDbGetProductInstallStatus(sessionId, sapCode.c_str(), version.c_str(),
                                                  family, &installStatus);
  return status != PIMDB_NOT_FOUND &&
         succeeded(status, "pimDbGetProductInstallStatus returned error = %d") &&
         installStatus == ZV_STATUS_INSTALLED;
}

std::vector<std::string> PIMDBInterface::versionsInstalledInLanguage(
    const std::string& sapCode, const std::string& language, const std::string& platform) const {
  return answerOf({sapCode, language, platformToProcessorFamilyEnum(platform)},
                  &PIMDBInterface::installedVersions, &PIMDBPass::versions);
}

std::vector<std::string> PIMDBInterface::installedVersions(const Question& product) const {
  std::vector<std::string> versions;
  if (!sessionId) return versions;
  const auto& [sapCode, language, family] = product;
  char* text = nullptr;
  const int status =
      pimDbGetProductInstalledVersions(sessionId, sapCode.c_str(), family, language.c_str(), &text);
  if (status != PIMDB_NOT_FOUND &&
      succeeded(status, "pimDbGetProductInstalledVersions returned error = %d")) {
    StringUtils::SplitStrings(versions, text, ",");
  }
  std::erase_if(versions, [&](const std::string& version) {
    return !answerOf({sapCode, version, family}, &PIMDBInterface::isInstalled,
                     &PIMDBPass::installed);
  });
  return versions;
}

std::string PIMDBInterface::getInstalledDirectory(const std::string& sapCode,
                                                  const std::string& version,
                                                  const std::string& platform) const {
  if (!sessionId) return {};
  char* folder = nullptr;
  const int status = pimDbGetProductInstallDir(sessionId, sapCode.c_str(), version.c_str(),
                                               platformToProcessorFamilyEnum(platform), &folder);
  return succeeded(status, "pimDbGetProductInstallDir returned error = %d") ? folder : "";
}

std::string PIMDBInterface::getAppLaunchPath(const std::string& sapCode, const std::string& version,
                                             const std::string& platform) const {
  if (!sessionId) return {};
  char* stored = nullptr;
  const int status = pimDbGetProductLaunchPath(sessionId, sapCode.c_str(), version.c_str(),
                                               platformToProcessorFamilyEnum(platform), &stored);
  if (!succeeded(status, "pimDbGetProductLaunchPath returned error = %d")) return {};

  std::string path = stored, installedPlatform;
  if (path.empty() || !getProductMetaInfo(sapCode, version, platform, ProductMetaInfoKey::Platform,
                                          installedPlatform)) {
    return {};
  }
  const std::size_t token = StringUtils::ToUpper(path).find(kInstallDirToken);
  if (token != std::string::npos) {
    path.replace(token, kInstallDirToken.size(), getInstalledDirectory(sapCode, version, platform));
  }
  const bool is64Bit = StringUtils::ToUpper(installedPlatform) == "OSX10-64";
  YELMUtils::FileUtils::ResolveToken(path, path, is64Bit);
  return path;
}

std::string PIMDBInterface::getInstalledBuildVersion(const std::string& sapCode,
                                                     const std::string& version,
                                                     const std::string& platform) const {
  std::string build;
  if (sessionId) {
    getProductMetaInfo(sapCode, version, platform, ProductMetaInfoKey::BuildVersion, build);
  }
  return build;
}

bool PIMDBInterface::getProductMetaInfo(const std::string& sapCode, const std::string& version,
                                        const std::string& platform, ProductMetaInfoKey key,
                                        std::string& value) const {
  char* text = nullptr;
  const int status = pimDbGetProductMetaInfo(sessionId, sapCode.c_str(), version.c_str(),
                                             platformToProcessorFamilyEnum(platform), key, &text);
  if (!succeeded(status, "pimDbGetProductMetaInfo returned error = %d")) return false;
  value = text;
  return true;
}

}  // namespace velto::ProductsPanel
