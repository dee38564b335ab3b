#include <libgen.h>

#include <algorithm>
#include <filesystem>

#include "yelmutils/FileUtils.h"

namespace YELMUtils {

bool FileUtils::RemoveSeparatorAtEnd(std::string& path) {
  if (path.empty()) return false;
  path.erase(path.find_last_not_of('/') + 1);
  return true;
}

bool FileUtils::getAbsoluteFilePath(const std::string& path, std::string& out) {
  std::error_code error;
  const std::string resolved = std::filesystem::canonical(path, error);
  out = error ? path : resolved;
  return !error;
}

bool FileUtils::GetParentDirectory(std::string& path) {
  if (path.empty()) return false;
  std::string copy = path;
  path = ::dirname(copy.data());
  return true;
}

bool FileUtils::AppendPath(std::string& base, const std::string& part, YELMLogger*) {
  if (base.empty() || part.empty()) return false;
  if (base.back() != '/') base += '/';
  base.append(part, std::min(part.find_first_not_of('/'), part.size()));
  return true;
}

bool FileUtils::GetFileNameFromPath(const std::string& path, std::string& out, YELMLogger*) {
  const std::size_t slash = path.rfind('/');
  if (slash != std::string::npos) out = path.substr(slash + 1);
  return true;
}

std::string FileUtils::RenameExtension(const std::string& path, const std::string& newExtension) {
  return path.substr(0, path.rfind('.')) + newExtension;
}

}  // namespace YELMUtils
