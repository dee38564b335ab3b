#pragma once

#include <map>
#include <string>

#include "clients/JobDocument.h"
#include "tests/support/ScriptedHost.h"

namespace test {

// Where the panel's document lies in the store.
constexpr char kPanelPreferences[] = "com.velto.vorq.apps/Apps_Panel_Pref";

// The host's preference store, which keeps what it is given.
class PreferenceStore {
 public:
  explicit PreferenceStore(ScriptedHost& host) : host(host) { answer(); }

  void answer() {
    host.answer("GetValue", [this](const ScriptedHost::MessageObject& message) {
      velto::ProductsPanel::JobReply request(message.xmlData);
      const auto found = values.find(keyOf(request));
      return found == values.end() ? request.value("/k7prefs/default") : found->second;
    });
    host.answer("SetValue", [this](const ScriptedHost::MessageObject& message) {
      velto::ProductsPanel::JobReply request(message.xmlData);
      values[keyOf(request)] = request.value("/k7prefs/value");
      return "Success";
    });
  }
  // By application and key, as in "com.velto.vorq.apps/Apps_Panel_Pref".
  std::map<std::string, std::string> values;

 private:
  static std::string keyOf(velto::ProductsPanel::JobReply& request) {
    return request.value("/k7prefs/appID") + "/" + request.value("/k7prefs/key");
  }

  ScriptedHost& host;
};

}  // namespace test
