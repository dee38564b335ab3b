#include "host/Sessions.h"

#include <filesystem>
#include <utility>

#include "platform/Folders.h"
#include "yelmutils/StringUtils.h"

namespace host {

Sessions::~Sessions() {
  for (const auto& [key, session] : all()) close(key);
}

Session Sessions::open(const std::string& type) {
  Session session;
  session.type = type;
  StringUtils::GUIDString(session.key);
  session.folder = folder + "/" + session.key;
  if (platform::createFolder(session.folder) != 0) return {};
  const std::lock_guard lock(mutex);
  return sessions[session.key] = session;
}

void Sessions::close(const std::string& key) {
  std::string path;
  {
    const std::lock_guard lock(mutex);
    const auto found = sessions.find(key);
    if (found == sessions.end()) return;
    path = found->second.folder;
    sessions.erase(found);
  }
  std::error_code ignored;
  std::filesystem::remove_all(path, ignored);
}

std::map<std::string, Session> Sessions::all() const {
  const std::lock_guard lock(mutex);
  return sessions;
}

Session Sessions::find(const std::string& key) const {
  const std::lock_guard lock(mutex);
  const auto found = sessions.find(key);
  return found == sessions.end() ? Session() : found->second;
}

void Sessions::prepareDownload(const std::string& key, const Message& job) {
  const std::lock_guard lock(mutex);
  const auto found = sessions.find(key);
  if (found != sessions.end()) found->second.download = job;
}

std::weak_ptr<Work> Sessions::beginWork(const std::string& key, const Message& job) {
  const std::lock_guard lock(mutex);
  const auto found = sessions.find(key);
  if (found == sessions.end()) return {};
  return found->second.work = std::make_shared<Work>(job);
}

std::shared_ptr<Work> Sessions::endWork(const std::string& key) {
  const std::lock_guard lock(mutex);
  const auto found = sessions.find(key);
  return found == sessions.end() ? nullptr : std::exchange(found->second.work, nullptr);
}

}  // namespace host
