#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "core/host/HostRecords.h"
#include "core/host/MessageObject.h"

namespace test {

// The host as the plug-in sees it: keeps every message it gets, and answers by the message's name.
// The process-wide manager sends to it while it lives.
class ScriptedHost {
 public:
  using MessageObject = velto::ProductsPanel::MessageObject;
  using Answer = std::function<std::string(const MessageObject&)>;

  ScriptedHost();
  ~ScriptedHost();
  ScriptedHost(const ScriptedHost&) = delete;
  ScriptedHost& operator=(const ScriptedHost&) = delete;

  // What messages of that name get from now on. Without an answer there is no reply.
  void answer(const std::string& name, Answer answer);
  void answer(const std::string& name, const std::string& reply);

  std::vector<MessageObject> messages() const;
  // Those since the last call. They are forgotten.
  std::vector<MessageObject> takeMessages();
  std::vector<std::string> messageNames() const;
  // What the last message says, without indentation.
  std::string lastDocument() const;

  // For a manager that the test starts itself.
  InitializationStructure record{};

 private:
  static const char* receive(const MessageStruct* message, ReleaseFn* release);

  static ScriptedHost* current;
  mutable std::mutex mutex;
  std::vector<MessageObject> received;
  std::map<std::string, Answer> answers;
};

}  // namespace test
