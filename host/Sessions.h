#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "host/Message.h"

namespace host {

// Work of the interface layer that takes time, such as a download. It goes on as long as its
// session has it.
struct Work {
  // What the plug-in has asked for.
  const Message job;
  int percent = 0;
};

// A native session: the interface layer opens one for each piece of work that it does for the
// plug-in.
struct Session {
  std::string key;
  std::string type;    // "InstallSession" or "UpdateSession"
  std::string folder;  // for the session's files, until it closes
  Message download;    // the request that has prepared the last download
  std::shared_ptr<Work> work;
};

// The native sessions that are open. Calls with the key of a closed session change nothing.
class Sessions {
 public:
  // Each session gets a folder of its own in this one.
  explicit Sessions(const std::string& folder) : folder(folder) {}
  ~Sessions();

  // Opens a session. Its key is empty when its folder can't be made.
  Session open(const std::string& type);
  // Closes the session, and removes its folder.
  void close(const std::string& key);
  std::map<std::string, Session> all() const;
  // Returns the session with this key. An empty one when it is closed.
  Session find(const std::string& key) const;

  // Keeps the request to prepare a download, which says where the file comes from and where it
  // goes.
  void prepareDownload(const std::string& key, const Message& job);
  // Gives the session new work, instead of what it had. Returns an empty pointer when the session
  // is closed.
  std::weak_ptr<Work> beginWork(const std::string& key, const Message& job);
  // Takes the work from the session, so that it doesn't go on, and returns it. Null when there was
  // none.
  std::shared_ptr<Work> endWork(const std::string& key);

 private:
  const std::string folder;
  mutable std::mutex mutex;
  std::map<std::string, Session> sessions;
};

}  // namespace host
