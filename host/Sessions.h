#pragma once

#include <map>
#include <mutex>
#include <string>

namespace host {

// One piece of work that the interface layer does for the plug-in.
struct Session {
  std::string key;
  std::string type;    // "InstallSession" or "UpdateSession"
  std::string folder;  // for its files; gone when it closes
};

class Sessions {
 public:
  // Each session gets a folder of its own below this one.
  explicit Sessions(const std::string& folder) : folder(folder) {}
  ~Sessions();

  // Without a key when its folder can't be made.
  Session open(const std::string& type);
  void close(const std::string& key);
  std::map<std::string, Session> all() const;

 private:
  const std::string folder;
  mutable std::mutex mutex;
  std::map<std::string, Session> sessions;
};

}  // namespace host
