/*
 * Runs the panel in a single thread and plays everything around it, so that a derived test can
 * hand in any message and look at what comes out. The panel's requests meet the answers scripted
 * in answerRequests. A job isn't answered at once: doJob appends its outcome to the results, and
 * deliverResults hands them in one by one, as the worker would. A delivered result can make the
 * panel start more jobs, which add more results, until the queue is empty. Tests can change the
 * service's data or intercept results with beforeResult, and then read the panel's messages with
 * takeMessages.
 */
#pragma once

#include <gmock/gmock.h>

#include <deque>
#include <filesystem>
#include <fstream>
#include <functional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "clients/JobDocument.h"
#include "core/base/NotificationDataVO.h"
#include "core/base/Notify.h"
#include "platform/Clock.h"
#include "tests/core/HostedManager.h"
#include "tests/global/PreferenceStore.h"
#include "tests/support/InterfaceLayer.h"
#include "tests/support/Profile.h"
#include "tests/support/Updates.h"

namespace test {

// The whole panel behind the manager, with a client whose components all do what they are asked:
// runs end with the list, and clicks with an installed product. The test's thread is also the
// host's and the worker's.
class ServedPanel : public AnsweringManager {
 protected:
  using Message = velto::ProductsPanel::MessageObject;
  using Result = velto::ProductsPanel::NotificationDataVO;

  ServedPanel() {
    // The working directory lies three levels deep so that a relative path can climb and still end
    // up in the watched folder: "../../x" becomes a/x there, and the destructor finds it.
    std::filesystem::create_directories(surroundings / "a/b/c");
    std::filesystem::current_path(surroundings / "a/b/c");
    // The answers must be in place before the first message, since the panel may ask the host
    // while it handles it.
    answerRequests();
    tell("ProcessCommandLine", "");
    signIn();
  }
  // Whatever came from outside, no path led out of the machine.
  ~ServedPanel() override {
    std::set<std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(surroundings.path)) {
      files.insert(entry.path().filename());
    }
    EXPECT_THAT(files, testing::ElementsAre("a", "b", "c"));
    // The members are destroyed after this body, so the process leaves the temporary folder before
    // that is removed.
    std::filesystem::current_path("/");
  }

  // Hands in a message that is queued, and then all the results that follow from it.
  void tell(const std::string& name, const std::string& data) {
    handle(name, data);
    deliverResults();
  }
  void deliverResults() {
    constexpr int kPatience = 500;  // a strange answer may be asked for again and again
    // Stops when the queue is empty or after 500 results. What is left then is dropped, so that
    // the next message starts with an empty queue.
    for (int i = 0; i < kPatience && deliverResult(); ++i) continue;
    results.clear();
  }
  // False when nothing is reported any more.
  bool deliverResult() {
    if (results.empty()) return false;
    // The result is copied and taken off the queue before it is delivered, because beforeResult
    // may change it and both calls below may append new ones.
    Result result = results.front();
    results.pop_front();
    if (beforeResult) beforeResult(result);
    handle(result.messageName, result.messageData);
    return true;
  }
  static void handle(const std::string& name, const std::string& data) {
    // The message lives only until notify returns. No exception may get out, however strange the
    // data is.
    Result message{name, data};
    EXPECT_NO_THROW(velto::ProductsPanel::notify(
        velto::ProductsPanel::notifications::BLDataHandlerCommand::BL_DATAHANDLER, &message));
  }
  // The arguments are inserted as they are, so callers pass finished markup, and strange text can
  // break the document on purpose.
  static std::string userAction(const std::string& property, const std::string& arguments) {
    return "<propertyChange><propertyID>" + property +
           "</propertyID><data><applet><CommandLineArguments>" + arguments +
           "</CommandLineArguments></applet></data></propertyChange>";
  }
  static std::string clickIn(const std::string& row, const std::string& mode) {
    return userAction("userActionProperty", "<context>" + row +
                                                "</context><event>click</event><componentMode>" +
                                                mode + "</componentMode>");
  }
  // Answers one dialog per call, the first in the order of the container, and does nothing if none
  // is open. The key under which the dialog is kept is the context that the answer has to name.
  void confirmDialog() {
    const auto& dialogs = panel.session.globalSessionData.popupsByContext;
    if (dialogs.empty()) return;
    tell("UserAction",
         userAction("userActionAppsPopup", "<context>" + dialogs.begin()->first +
                                               "</context><buttonClicked>primary</buttonClicked>"));
  }
  // Whatever has happened, another user finds the panel as the first one did.
  void restart() {
    // The installed products and the stored preferences are reset before the sign-out, so that the
    // new sign-in reads the first state. Changes a test made to icons, preferences, updates or
    // beforeResult stay.
    installedCodes = {"{FILM}"};
    store.values.clear();
    tell("SignedOut", "");
    signIn();
  }

  // What the panel sent since the last call. All of it is well-formed. Requests for texts don't
  // count: each is asked for once.
  std::vector<Message> takeMessages() {
    // This empties the host's record, so each message is returned by one call only, be it this one
    // or takeSent.
    std::vector<Message> messages = host.takeMessages();
    for (const Message& message : messages) {
      // An empty text is allowed but is no document, so it isn't parsed.
      if (message.xmlData.empty()) continue;
      YELMUtils::XMLParser document;
      EXPECT_TRUE(document.initWithXMLString(message.xmlData))
          << message.message << ": " << message.xmlData;
    }
    // Removed only after the loop, so that these requests are checked for well-formed data too.
    std::erase_if(messages, [](const Message& sent) { return sent.message == "LocalizeData"; });
    return messages;
  }
  // Their names.
  std::vector<std::string> takeSent() {
    std::vector<std::string> names;
    for (const Message& message : takeMessages()) names.push_back(message.message);
    return names;
  }

  // What the service and the updater have.
  std::string icons = "<icons/>";
  std::string preferences =
      "<Preferences><ChannelsEnabled><Channel ChannelID=\"F\" enabled=\"1\"/></ChannelsEnabled>"
      "</Preferences>";
  // The update is for channel F, the one that the preferences above enable.
  std::string updates = "<Updates>" + update("FILM/1.1", {"F"}) + "</Updates>";
  // What the interface layer reports next.
  std::deque<Result> results;
  // Called with each result before it is delivered. It may change it, and add others.
  std::function<void(Result& result)> beforeResult;

 private:
  void signIn() {
    // Init comes before the sign-in. As the sign-in goes through tell, the jobs it sets off have
    // delivered their results when this returns.
    ask("Init", "<data/>", "view");
    tell("SignInComplete", "<data/>");
  }

  // One product to install and to remove, and one that is installed and has an update.
  static constexpr char kCatalogue[] = R"(<channels><channel name="qzm"><products>
<product id="DRAW" version="1.0"><displayName>Draw</displayName><type>Desktop</type>
<platforms><platform id="OSX10-64"><custom-data>
<custom-entry key="proxyXml"><value>&lt;PayloadInfo/&gt;</value></custom-entry></custom-data>
<languageSet name="en_US" packageType="application" packageCode="draw.package"
  bundleId="test.draw" bundleVersion="1.0" fileType="app">
<urls><manifestURL>https://server/manifest.xml</manifestURL></urls>
<locales><locale name="en_US"/></locales></languageSet></platform></platforms></product>
<product id="FILM" version="1.0"><displayName>Film</displayName><type>Desktop</type>
<platforms><platform id="OSX10-64">
<languageSet name="en_US" packageType="ZORB" productCode="{FILM}">
<locales><locale name="en_US"/></locales></languageSet></platform></platforms></product>
</products></channel></channels>)";
  static constexpr char kManifest[] =
      "<manifest><asset_list><asset><asset_path>https://server/a.zip</asset_path>"
      "<asset_type>zip</asset_type></asset></asset_list></manifest>";

  void answerRequests() {
    const std::pair<const char*, std::string> replies[] = {
        {"getSystemStatistics",
         "<result><os_version><os_name>macOS</os_name><os_major_version>10</os_major_version>"
         "<os_minor_version>11</os_minor_version><os_is64>1</os_is64></os_version>"
         "<os_versionstring>10.11.6</os_versionstring></result>"},
        {"sortLanguageListAccordingToOs",
         "<output><languages><language>en_US</language></languages></output>"},
        {"GetUserProfileXml", profile("1@user", "token")},
        {"LaunchLumoraHelper", "<output/>"},
        {"getApplicableVeltoCodes", channelReply("{FILM}")},
    };
    for (const auto& [name, reply] : replies) host.answer(name, reply);
    host.answer("createSession", [this](const Message&) {
      // Counted up before use, so the first session has the key "1" and the folder "1". The folder
      // is created at once because downloads are written into it.
      const std::string key = std::to_string(++sessionCount);
      std::filesystem::create_directory(machine / key);
      return "<output><SessionKey>" + key + "</SessionKey><tempPath>" + (machine / key) +
             "</tempPath></output>";
    });
    host.answer("PerformSessionJob", [this](const Message& message) {
      // The empty reply only says that the job was taken. Its outcome waits in the results.
      doJob(message.xmlData);
      return "";
    });
    host.answer("closeSessionAsync", [this](const Message& message) {
      report(velto::ProductsPanel::JobReply(message.xmlData).value("//SessionKey"),
             "CloseSessionResult", "");
      return "";
    });
    answerInstalled(host, installedCodes);
  }

  // The steps don't exclude each other: a job can match the table of finished jobs, change what is
  // installed and also name a file to download.
  void doJob(const std::string& document) {
    velto::ProductsPanel::JobReply job(document);
    const std::string key = job.value("//SessionKey"), operation = job.value("//operation");
    for (const DoneJob& done : kDoneJobs) {
      if (operation == done.operation) report(key, done.result, done.elements);
    }
    if (operation == "downloadCompleteFile") {
      report(key, "DownloadProgress", "<isComplete>true</isComplete>");
    } else if (operation == "getPreferences") {
      // The preferences are a document carried as text inside another one, so their markup is
      // escaped: "<Preferences>" becomes "&lt;Preferences&gt;". The updates below are packed in
      // the same way.
      report(key, "onGetPreferencesComplete",
             "<preferenceData>" + YELMUtils::escapeXml(preferences) + "</preferenceData>");
    } else if (operation == "checkForUpdates") {
      report(key, "UpdatesFetchResult",
             "<xjuTracker>" + YELMUtils::escapeXml(updates) + "</xjuTracker>");
    }
    if (operation == "startInstallation") {
      // Any mode but "Uninstall" counts as an installation. The codes are a set, so installing
      // twice changes nothing.
      if (job.value("//mode") == "Uninstall") {
        installedCodes.erase("draw.package");
      } else {
        installedCodes.insert("draw.package");
      }
    }
    const std::string address = job.value("//serverFilePath");
    // The result may already be queued at this point, but it is delivered later, so the file is
    // there when the panel learns of it.
    if (!address.empty()) download(address, job);
  }

  void download(const std::string& address, velto::ProductsPanel::JobReply& job) const {
    const auto isFor = [&](const char* part) { return address.find(part) != std::string::npos; };
    const std::string path = job.value("//localFilePath") + "/" + job.value("//localFileName");
    // The slash at the end keeps out a neighbouring folder whose name merely begins like the
    // machine's.
    EXPECT_THAT(path, testing::StartsWith(machine.path + "/"));
    // The address decides the content, and one that fits neither part gets the manifest. The
    // stream is a temporary, so the file is closed when the statement ends.
    std::ofstream(path) << (isFor("/products/") ? kCatalogue : isFor("/icons") ? icons : kManifest);
  }

  // Only queues the result. The panel gets it after the request that caused it has returned, never
  // in the middle of its own call.
  void report(const std::string& key, const std::string& name, const std::string& elements) {
    results.push_back(
        {name, "<output><SessionKey>" + key + "</SessionKey>" + elements + "</output>"});
  }

  const TemporaryFolder surroundings;
  // While this member lives, sleeping returns at once, so repeated attempts cost no time.
  const platform::Replaceable<void(double)>::Replacement clock =
      platform::sleepMs.replaceWith([](double) {});
  PreferenceStore store{host};
  int sessionCount = 0;
  std::set<std::string> installedCodes = {"{FILM}"};
};

}  // namespace test
