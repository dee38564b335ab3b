// A host that shows the products on offer and installs one of them: "host SETUP", with the path of
// the client's installer. docs/hosting.md explains what is said here.

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <iostream>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "core/host/HostRecords.h"

namespace {

// The maker's catalogue: one product, which the installer brings along.
constexpr char kCatalogue[] = R"(
<channels><channel name="qzm"><products><product id="BBBB" version="1.0">
  <displayName>Beta</displayName><type>Desktop</type>
  <platforms><platform id="OSX10-64">
    <languageSet name="en_US" packageType="zvPackage" baseVersion="1.0" productVersion="1.0.0.1">
      <locales><locale name="en_US"/></locales>
    </languageSet>
  </platform></platforms>
</product></products></channel></channels>)";

// What the client's other components answer: at once, and later by a message of their own.
struct Answer {
  const char* question;
  std::string reply;
  const char* result = nullptr;
  const char* content = "";
};
const Answer kAnswers[] = {
    {"GetUserProfileXml", "<profileData><AccessToken>token</AccessToken></profileData>"},
    {"getSystemStatistics",
     "<result><os_version><os_is64>1</os_is64></os_version>"
     "<os_versionstring>10.11.6</os_versionstring></result>"},
    {"IsOnline", "true"},
    {"getDataforService", kCatalogue},
    {"ElevatedTaskRequest", "<output><result>success</result></output>"},
    {"downloadCompleteFile", "", "DownloadProgress", "<isComplete>true</isComplete>"},
    {"getPreferences", "", "onGetPreferencesComplete",
     "<preferenceData>&lt;Preferences/&gt;</preferenceData>"},
    {"checkForUpdates", "", "UpdatesFetchResult", "<xjuTracker>&lt;Updates/&gt;</xjuTracker>"},
    {"closeSessionAsync", "", "CloseSessionResult"},
};

std::string installer;
std::atomic<bool> isOver = false;
std::mutex mutex;
std::vector<std::pair<std::string, std::string>> results;  // names and data, to be handed in
std::string list;  // the products, as the plug-in told them last

// The text of the first such element.
std::string element(const std::string& xml, const std::string& name) {
  const std::size_t begin = xml.find("<" + name + ">") + name.size() + 2;
  const std::size_t end = xml.find("</" + name + ">");
  return end == std::string::npos ? "" : xml.substr(begin, end - begin);
}

std::string answer(const std::string& question, const std::string& data) {
  static int sessions = 0;
  if (question == "createSession") {
    return "<output><result>success</result><SessionKey>" + std::to_string(++sessions) +
           "</SessionKey><tempPath>/tmp</tempPath></output>";
  }
  if (question == "ElevatedTaskRequest") {
    // With the user's own rights here. A client starts it as root.
    std::system(("'" + installer + "' " + element(data, "cmdArg") + " &").c_str());
  }
  for (const Answer& answer : kAnswers) {
    if (question != answer.question) continue;
    if (answer.result != nullptr) {
      results.emplace_back(answer.result, "<output><SessionKey>" + element(data, "SessionKey") +
                                              "</SessionKey>" + answer.content + "</output>");
    }
    return answer.reply;
  }
  return "";
}

// Here the plug-in talks to the client's components, on any thread, also before a call into it
// returns.
const char* receive(const MessageStruct* message, ReleaseFn* release) {
  const std::lock_guard lock(mutex);
  const std::string name = message->message;
  const std::string data = message->xmlData;
  if (name == "UpdateUI" && data.find("<object>") != std::string::npos) list = data;
  *release = [](const void* text) {
    std::free(const_cast<void*>(text));
    return true;
  };
  return ::strdup(
      answer(name == "PerformSessionJob" ? element(data, "operation") : name, data).c_str());
}

std::string send(const std::string& name, const std::string& data = "") {
  const MessageStruct message{.version = 2,
                              .targetType = "Applet",
                              .targetID = "AppdAvuve_DE",
                              .targetVersion = "1.0",
                              .targetInstanceID = "1",
                              .sourceID = "AppsPanel_UI",
                              .sourceVersion = "1.0",
                              .sourceInstanceID = "1",
                              .message = name.c_str(),
                              .xmlData = data.c_str(),
                              .isAsync = 0,
                              .enableLog = 0,
                              .mainThread = 0,
                              .requestID = "",
                              .isMsgExternal = 0};
  ReleaseFn release = nullptr;
  const char* const text = processMessage(&message, &release);
  const std::string reply = text;
  if (release != nullptr) release(text);
  return reply;
}

void waitAMoment() {
  std::this_thread::sleep_for(std::chrono::milliseconds(10));
}

// Hands in the results, also while finalize() waits for them.
void handInResults() {
  while (!isOver) {
    std::vector<std::pair<std::string, std::string>> waiting;
    {
      const std::lock_guard lock(mutex);
      waiting.swap(results);
    }
    for (const auto& [name, data] : waiting) send(name, data);
    waitAMoment();
  }
}

std::string currentList() {
  const std::lock_guard lock(mutex);
  return list;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) return 2;
  installer = arguments[1];
  InitializationStructure functions{};
  functions.sendMessageFn = receive;
  if (initialize("<CommandLineArguments/>", &functions) != 0) return 1;
  std::thread delivery(handInResults);

  send("Init", "<data/>");
  send("SignInComplete", "<data/>");
  // The list is complete when the panel's menu offers to refresh it.
  while (element(send("GetMenuList"), "enabled") != "true") waitAMoment();
  const std::string products = currentList();
  for (std::size_t at = 0; (at = products.find("<object>", at)) != std::string::npos; ++at) {
    const std::string row = products.substr(at);
    std::cout << element(row, "productName") << ' ' << element(row, "productVersion") << ": "
              << element(row, "mode") << '\n';
  }

  // A click on the product's button.
  send("UserAction",
       "<propertyChange><propertyID>userActionProperty</propertyID><data><applet>"
       "<CommandLineArguments><context>BBBB_1.0</context><event>click</event>"
       "<componentMode>download</componentMode></CommandLineArguments></applet></data>"
       "</propertyChange>");
  std::string mode;
  while (mode != "uptodate" && mode != "error") {
    waitAMoment();
    mode = element(currentList(), "mode");
  }
  std::cout << "Beta 1.0: " << mode << '\n';

  send("ShuttingDown");
  send("OnUIQuit", "1");
  const int result = finalize("");
  isOver = true;
  delivery.join();
  return result;
}
