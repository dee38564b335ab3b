/*
 * Answers the plug-in's general questions to the interface layer with small XML texts. The table
 * at the end pairs each message name with either a fixed text or a function that reads the
 * request's fields and builds the reply. Sessions and proxy credentials live in the desktop's
 * state, so what one message stores a later one can use.
 */
#include <algorithm>

#include "host/Desktop.h"
#include "host/Documents.h"
#include "yelmutils/XmlBuilder.h"

// The component that downloads and installs. Each piece of its work has a native session.
namespace host {
namespace {

constexpr char kReceiver[] = "AppsPanel_IL";
constexpr char kSuccess[] = "<output><result>success</result></output>";

// The version stands here twice, in parts (10, 11, 6) and whole (10.11.6), so a change must touch
// both.
constexpr char kStatistics[] =
    "<result><os_version><os_name>macOS</os_name><os_major_version>10</os_major_version>"
    "<os_minor_version>11</os_minor_version><os_servicepack>6</os_servicepack><os_is64>1</os_is64>"
    "</os_version><os_versionstring>10.11.6</os_versionstring><sys_drive>/</sys_drive>"
    "<system_ram>8192</system_ram></result>";

std::string createSession(Desktop& desktop, const Message& message) {
  const Session session = desktop.state.sessions.open(textAt(message.data, "/dlmargs/sessionType"));
  // An empty key means that no session could be opened. The caller then gets an error instead of a
  // folder.
  if (session.key.empty()) {
    return "<output><result>failed</result><errorType>pathUnavailable</errorType></output>";
  }
  return YELMUtils::buildXml(
      "output", {{"result", "success"}, {"SessionKey", session.key}, {"tempPath", session.folder}});
}

// The language of the system comes first.
std::string sortLanguages(Desktop&, const Message& message) {
  std::vector<std::string> languages = textsAt(message.data, "/dlmargs/languages/language");
  // The partition is stable, so the other languages keep the order of the request: de_DE, en_US,
  // fr_FR becomes en_US, de_DE, fr_FR.
  std::ranges::stable_partition(languages, [](const std::string& name) { return name == "en_US"; });
  YELMUtils::XmlFields fields;
  for (const std::string& language : languages) fields.emplace_back("language", language);
  return "<output><result>success</result>" + YELMUtils::buildXml("languages", fields) +
         "</output>";
}

// Each user has credentials of his own for the network proxy.
std::string keepProxy(Desktop& desktop, const Message& message) {
  Account& user = desktop.state.user();
  user.proxyUser.set(textAt(message.data, "/dlmargs/proxyUserName"));
  user.proxyPassword.set(textAt(message.data, "/dlmargs/password"));
  return kSuccess;
}

// Reads back what keepProxy stored for the current user.
std::string tellProxy(Desktop& desktop, const Message&) {
  const Account& user = desktop.state.user();
  return YELMUtils::buildXml("output", {{"proxyUserName", user.proxyUser.get()},
                                        {"proxyPassword", user.proxyPassword.get()}});
}

const Answer kAnswers[] = {
    {kReceiver, "startApplet", kSuccess},
    {kReceiver, "closeApplet", ""},
    {kReceiver, "getSystemStatistics", kStatistics},
    {kReceiver, "sortLanguageListAccordingToOs", sortLanguages},
    {kReceiver, "createSession", createSession},
    {kReceiver, "setProxyCredentials", keepProxy},
    {kReceiver, "readGlobalQZMPref", tellProxy},
    {kReceiver, "checkErrorInInstallLoc", "<result><browseErrorCode>0</browseErrorCode></result>"},
};

}  // namespace

Answers interfaceLayerAnswers() {
  return kAnswers;
}

}  // namespace host
