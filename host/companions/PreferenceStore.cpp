#include "host/Desktop.h"
#include "host/Documents.h"
#include "yelmutils/XmlBuilder.h"

namespace host {
namespace {

constexpr char kReceiver[] = "K7Prefs_CoreExt";

std::string keyOf(const Message& message) {
  return textAt(message.data, "/k7prefs/appID") + "/" + textAt(message.data, "/k7prefs/key");
}

std::string getValue(Desktop& desktop, const Message& message) {
  return desktop.state.user().preferences.get(keyOf(message),
                                              textAt(message.data, "/k7prefs/default"));
}

std::string setValue(Desktop& desktop, const Message& message) {
  const std::string value = textAt(message.data, "/k7prefs/value");
  return desktop.state.user().preferences.set(keyOf(message), value) ? "Success" : "Failure";
}

std::string configurationPath(Desktop&, const Message&) {
  return "<output>" + YELMUtils::escapeXml(hostFile("Configuration.xml")) + "</output>";
}

const Answer kAnswers[] = {
    {kReceiver, "GetValue", getValue},
    {kReceiver, "SetValue", setValue},
    {kReceiver, "GetLocalConfigXmlPath", configurationPath},
};

}  // namespace

Answers preferenceStoreAnswers() {
  return kAnswers;
}

}  // namespace host
