/*
 * Registers a record with the gateway of the process-wide manager, so that messages come to the
 * static `receive`. This keeps each one in the object that `current` names, and looks up the
 * answer by the message's name. One mutex guards both the messages and the answers.
 */
#include "tests/support/ScriptedHost.h"

#include <cstdlib>
#include <cstring>
#include <utility>

#include "core/host/ProcessMessageManager.h"
#include "tests/support/Markup.h"

namespace test {

using velto::ProductsPanel::GetMessageManager;

ScriptedHost* ScriptedHost::current = nullptr;

ScriptedHost::ScriptedHost() {
  current = this;
  record.sendMessageFn = receive;
  GetMessageManager()->getExternalGateway()->registerHost(&record);
}

ScriptedHost::~ScriptedHost() {
  // The empty record takes the place of this object's own before `current` becomes null, which
  // `receive` would dereference.
  const InitializationStructure none{};
  GetMessageManager()->getExternalGateway()->registerHost(&none);
  current = nullptr;
}

void ScriptedHost::answer(const std::string& name, Answer answer) {
  const std::lock_guard lock(mutex);
  answers[name] = std::move(answer);
}

void ScriptedHost::answer(const std::string& name, const std::string& reply) {
  answer(name, [reply](const MessageObject&) { return reply; });
}

std::vector<velto::ProductsPanel::MessageObject> ScriptedHost::messages() const {
  const std::lock_guard lock(mutex);
  return received;
}

std::vector<velto::ProductsPanel::MessageObject> ScriptedHost::takeMessages() {
  const std::lock_guard lock(mutex);
  return std::exchange(received, {});
}

std::vector<std::string> ScriptedHost::messageNames() const {
  std::vector<std::string> names;
  for (const MessageObject& message : messages()) names.push_back(message.message);
  return names;
}

std::string ScriptedHost::lastDocument() const {
  // At least one message must have come, since back() needs a list that isn't empty.
  return markup(messages().back().xmlData);
}

// The plug-in has to release the reply. When it forgets that, the address sanitizer finds it.
const char* ScriptedHost::receive(const MessageStruct* record, ReleaseFn* release) {
  const MessageObject message(*record);
  Answer answer;
  {
    const std::lock_guard lock(current->mutex);
    current->received.push_back(message);
    const auto found = current->answers.find(message.message);
    if (found == current->answers.end()) return nullptr;
    // The answer is copied and then called without the lock, so it may itself use this host.
    answer = found->second;
  }
  *release = [](const void* text) {
    std::free(const_cast<void*>(text));
    return true;
  };
  // The copy comes from malloc, to match the free() in the release function.
  return ::strdup(answer(message).c_str());
}

}  // namespace test
