#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "host/Message.h"

namespace host {

// A job that takes time. It goes on while its session has it.
struct Work {
  const Message job;
  int percent = 0;
};

// One piece of work that the interface layer does for the plug-in.
struct Session {
  std::string key;
  std::string type;    // "InstallSession" or "UpdateSession"
  std::string folder;  // for its files; gone when it closes
  Message download;    // the last one that was prepared
  std::shared_ptr<Work> work;
};

// Nothing changes for a session that is closed.
class Sessions {
 public:
  // Each session gets a folder of its own below this one.
  explicit Sessions(const std::string& folder) : folder(folder) {}
  ~Sessions();

  // Without a key when its folder can't be made.
  Session open(const std::string& type);
  void close(const std::string& key);
  std::map<std::string, Session> all() const;
  // Empty for one that is closed.
  Session find(const std::string& key) const;

  void prepareDownload(const std::string& key, const Message& job);
  // Begins the work, in place of the last.
  std::weak_ptr<Work> beginWork(const std::string& key, const Message& job);
  // Null when there was none.
  std::shared_ptr<Work> endWork(const std::string& key);

 private:
  const std::string folder;
  mutable std::mutex mutex;
  std::map<std::string, Session> sessions;
};

}  // namespace host
