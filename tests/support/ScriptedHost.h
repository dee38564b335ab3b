#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "core/host/HostRecords.h"
#include "core/host/MessageObject.h"

namespace test {

// The host as the plug-in sees it. As long as this object exists, it gets the messages of the
// process-wide manager, keeps them, and answers each by its name.
class ScriptedHost {
 public:
  using MessageObject = velto::ProductsPanel::MessageObject;
  using Answer = std::function<std::string(const MessageObject&)>;

  ScriptedHost();
  ~ScriptedHost();
  ScriptedHost(const ScriptedHost&) = delete;
  ScriptedHost& operator=(const ScriptedHost&) = delete;

  // Sets how messages with this name are answered from now on. A message without an answer gets no
  // reply.
  void answer(const std::string& name, Answer answer);
  // Sets the reply to all messages with this name from now on.
  void answer(const std::string& name, const std::string& reply);

  std::vector<MessageObject> messages() const;
  // Returns the messages that have come since the last call, and forgets them.
  std::vector<MessageObject> takeMessages();
  std::vector<std::string> messageNames() const;
  // Returns the data of the last message, without indentation.
  std::string lastDocument() const;

  // The host's functions, for a manager that the test starts itself.
  InitializationStructure record{};

 private:
  static const char* receive(const MessageStruct* message, ReleaseFn* release);

  static ScriptedHost* current;
  mutable std::mutex mutex;
  std::vector<MessageObject> received;
  std::map<std::string, Answer> answers;
};

}  // namespace test
