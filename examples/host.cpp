// A host with one product: it shows, installs, updates and removes it, has the user sign out and in
// again, and ends. Start it as "host SETUP", with the path of the client's installer.
// docs/hosting.md explains the messages.

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <iostream>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "core/host/HostRecords.h"

namespace {

// The maker's catalogue: one product, which the installer brings along.
std::string catalogue(const std::string& build) {
  return R"(
<channels><channel name="qzm"><products><product id="BBBB" version="1.0">
  <displayName>Beta</displayName><type>Desktop</type>
  <platforms><platform id="OSX10-64">
    <languageSet name="en_US" packageType="zvPackage" baseVersion="1.0" productVersion=")" +
         build + R"(">
      <locales><locale name="en_US"/></locales>
    </languageSet>
  </platform></platforms>
</product></products></channel></channels>)";
}

// What the client's other components answer to a question: the reply and, for some questions, a
// result that comes later in a message of its own.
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
    {"ElevatedTaskRequest", "<output><result>success</result></output>"},
    {"downloadCompleteFile", "", "DownloadProgress", "<isComplete>true</isComplete>"},
    {"getPreferences", "", "onGetPreferencesComplete",
     "<preferenceData>&lt;Preferences/&gt;</preferenceData>"},
    {"checkForUpdates", "", "UpdatesFetchResult", "<xjuTracker>&lt;Updates/&gt;</xjuTracker>"},
    {"closeSessionAsync", "", "CloseSessionResult"},
};

char machine[] = "/tmp/host-XXXXXX";  // a new folder each time, which stands for the whole machine
std::string installer;
std::atomic<bool> isOver = false;

// The plug-in's threads use what follows, too, so it has a lock.
std::mutex mutex;
std::vector<std::pair<std::string, std::string>> results;  // names and data, to be handed in
std::string build = "1.0.0.1";                             // the build that the maker offers
std::string row;     // the product's row, as the plug-in has told it last
std::string dialog;  // the plug-in's last question
// English texts by their names. The plug-in tells the others.
std::map<std::string, std::string> texts = {
    {"AppPreferences", "Uninstall {0}"},
    {"AppPreferencesMessage", "Keep the preferences of this application?"},
    {"KeepPreferences", "Keep"},
    {"removePreferences", "Remove"},
};

// Returns the text of the first element with this name that ends behind `from`.
std::string element(const std::string& xml, const std::string& name, std::size_t from = 0) {
  const std::size_t end = xml.find("</" + name + ">", from);
  if (end == std::string::npos) return "";
  const std::size_t begin = xml.rfind('>', end) + 1;
  return xml.substr(begin, end - begin);
}

// Answers what texts such as "$$$/VORQ/AppsPanel/Cancel=Cancel" are in the user's language.
std::string localize(const std::string& question) {
  constexpr std::size_t kPrefix = sizeof "$$$/VORQ/AppsPanel/" - 1;
  std::string reply = "<localizedData>";
  for (std::size_t at = 0; (at = question.find("<data>", at)) != std::string::npos; ++at) {
    std::string text = element(question, "data", at);
    const std::size_t end = text.find('=');
    const std::string name = text.substr(kPrefix, end - kPrefix);
    if (end != std::string::npos) texts.emplace(name, text.substr(end + 1));
    for (std::size_t quote; (quote = text.find('"')) != std::string::npos;) {
      text.replace(quote, 1, "&quot;");
    }
    reply += "<data toLocalize=\"" + text + "\">" + texts[name] + "</data>";
  }
  return reply + "</localizedData>";
}

std::string answer(const std::string& question, const std::string& data) {
  static int sessions = 0;
  if (question == "createSession") {
    return "<output><result>success</result><SessionKey>" + std::to_string(++sessions) +
           "</SessionKey><tempPath>" + machine + "</tempPath></output>";
  }
  if (question == "getDataforService") return catalogue(build);
  if (question == "LocalizeData") return localize(data);
  if (question == "ShowPopup") dialog = data;
  if (question == "UpdateUI" && data.find("<object>") != std::string::npos) row = data;
  if (question == "ElevatedTaskRequest") {
    // Here the installer has the user's own rights. A real client starts it as root, and answers
    // only when the user has entered his password or refused it.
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

// Takes the plug-in's messages to the client's components. They come on any thread, even before a
// call into the plug-in returns.
const char* receive(const MessageStruct* message, ReleaseFn* release) {
  const std::lock_guard lock(mutex);
  const std::string name = message->message;
  const std::string data = message->xmlData;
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

void set(std::string& document, const std::string& text) {
  const std::lock_guard lock(mutex);
  document = text;
}

// Waits until the plug-in has told this document, and takes it.
std::string take(std::string& document) {
  while (true) {
    {
      const std::lock_guard lock(mutex);
      if (!document.empty()) return std::exchange(document, "");
    }
    waitAMoment();
  }
}

// --- The user ---

void act(const std::string& property, const std::string& context, const std::string& action) {
  send("UserAction", "<propertyChange><propertyID>" + property +
                         "</propertyID><data><applet><CommandLineArguments><context>" + context +
                         "</context>" + action +
                         "</CommandLineArguments></applet></data></propertyChange>");
}

void click(const std::string& button, const std::string& property = "userActionProperty") {
  act(property, "BBBB_1.0", "<event>click</event><componentMode>" + button + "</componentMode>");
}

// An error comes as the name of its text.
[[noreturn]] void giveUp(const std::string& error) {
  const std::lock_guard lock(mutex);
  std::cout << "Beta 1.0: " << texts[element(error, "errDesc")] << std::endl;
  std::quick_exit(1);
}

// Waits until the product's row is in this mode, and the panel has finished its work.
void waitFor(const std::string& mode) {
  std::string current;
  while (current != mode) {
    const std::string document = take(row);
    current = element(document, "mode");
    if (!element(document, "errDesc").empty()) giveUp(document);
  }
  while (element(send("GetMenuList"), "enabled") != "true") waitAMoment();
  std::cout << "Beta 1.0: " << mode << '\n';
}

void answerDialog() {
  const std::string question = take(dialog);
  std::cout << element(question, "title") << ". " << element(question, "bodyText") << ' '
            << element(question, "primaryButton") << '\n';
  act("userActionAppsPopup", element(question, "popupContext"),
      "<buttonClicked>primary</buttonClicked>");
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::cerr << "usage: host SETUP, the path of the client's installer\n";
    return 2;
  }
  installer = arguments[1];
  // The installer gets this variable, too.
  ::setenv("PANEL_PLATFORM_ROOT", ::mkdtemp(machine), 1);
  InitializationStructure functions{};
  functions.sendMessageFn = receive;
  if (initialize("<CommandLineArguments/>", &functions) != 0) return 1;
  std::thread delivery(handInResults);

  send("Init", "<data/>");
  send("SignInComplete", "<data/>");
  waitFor("install");
  click("download");
  waitFor("uptodate");

  set(build, "1.0.0.2");
  send("DoFullRefresh", "Manual");
  waitFor("update");
  click("update");
  waitFor("uptodate");

  click("Uninstall", "userActionManageApp");
  answerDialog();
  waitFor("install");

  send("SigningOut", "<data/>");
  set(row, "");
  send("SignedOut");
  send("Init", "<data/>");
  send("SignInComplete", "<data/>");
  waitFor("install");

  send("ShuttingDown");
  send("OnUIQuit", "1");
  const int result = finalize("");
  isOver = true;
  delivery.join();
  std::filesystem::remove_all(machine);
  return result;
}
