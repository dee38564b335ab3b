#pragma once

#include <signal.h>

#include <filesystem>
#include <ostream>

#include "host/companions/SessionWork.h"
#include "platform/FileContent.h"
#include "sessions/SessionTypes.h"
#include "tests/endtoend/UsedPanel.h"

namespace test {

// The products of these tests: one for the download manager, and one for "Setup".
inline constexpr char kAlpha[] = "AAAA_1.0";
inline constexpr char kBeta[] = "BBBB_1.0";

// A peer of the plug-in that doesn't do what it is asked.
struct Fault {
  std::string name;
  std::string row;  // the product that it hits
  // The message that is answered otherwise, or a script for "Setup".
  std::string request = "";
  std::string reply = "";
  const char* result = "";  // the later message that tells of the failure
  YELMUtils::XmlFields details = {};
  bool keepsTurn = false;       // the other product has to wait until the user has decided
  int installerError = 0;       // what each run of the interface layer's installer ends with
  bool isProgressLate = false;  // a report of the download's progress is still on its way

  void report(host::Desktop& desktop, const std::string& session) const {
    host::report(desktop, session, result, details);
    if (isProgressLate) {
      host::report(desktop, session, "DownloadProgress", {{"bytesDownloaded", "400"}});
    }
  }

  friend std::ostream& operator<<(std::ostream& output, const Fault& fault) {
    return output << fault.name;
  }
};
inline constexpr auto kNameOfFault = [](const auto& info) { return info.param.name; };

// Lines of a script for "Setup", which says this instead of its own answer.
inline std::string response(const std::string& request, const std::string& result) {
  return request + " <ZVSetupMsg><MsgName>" + request +
         "Response</MsgName><MsgData><sessionID>1</sessionID>" + result +
         "</MsgData></ZVSetupMsg>\n";
}
inline std::string acceptance(const std::string& request) {
  return response(request, "<status>success</status>");
}
inline std::string refusal(const std::string& request) {
  return response(request, "<status>failed</status><errorCode>105</errorCode>");
}
inline std::string progress(const std::string& request, velto::ProductsPanel::ZVProgressType type,
                            const std::string& details) {
  return request +
         " <ZVSetupMsg><MsgName>zvpimProgressCallback</MsgName><MsgData><sessionID>1</sessionID>"
         "<progressType>" +
         std::to_string(static_cast<int>(type)) + "</progressType>" + details +
         "</MsgData></ZVSetupMsg>\n";
}
inline std::string failure(const std::string& request, velto::ProductsPanel::ZVProgressType type,
                           int code) {
  return acceptance(request) +
         progress(request, type, "<errorCode>" + std::to_string(code) + "</errorCode>");
}
// Of the work that has failed.
inline std::string lateProgress(const std::string& request) {
  return progress(request, velto::ProductsPanel::ZVProgressType::RUNNING,
                  "<overallProgressPercentage>40</overallProgressPercentage>");
}

// Whatever happened, no installer is left running.
class TroubledPanel : public UsedPanel {
 protected:
  void TearDown() override {
    UsedPanel::TearDown();
    EXPECT_TRUE(waitUntil([this] { return setups().empty(); }));
  }

  void cause(const Fault& fault) {
    if (fault.installerError != 0) {
      desktop.state.installerError = fault.installerError;
      return;
    }
    if (fault.request.starts_with("zvpim")) {
      scriptSetup(fault.request);
      return;
    }
    desktop.replaceAnswer(fault.request, [this, fault](const host::Message& message) {
      const std::string session = host::sessionOf(message);
      if (*fault.result != '\0') {
        fault.report(desktop, session);
      } else {
        // It has the job, and never gets on with it.
        desktop.state.sessions.beginWork(session, message);
      }
      return fault.reply;
    });
  }
  void repair(const Fault& fault) {
    scriptSetup("");
    desktop.state.installerError = 0;
    desktop.replaceAnswer(fault.request, {});
  }

  // The processes of this panel's "Setup".
  std::vector<pid_t> setups() const {
    std::vector<pid_t> setups;
    for (const auto& process : std::filesystem::directory_iterator("/proc")) {
      if (contentOf(process.path() / "cmdline").starts_with(desktop.state.folder)) {
        setups.push_back(std::stoi(process.path().filename()));
      }
    }
    return setups;
  }

  bool waitForState(const std::string& state) {
    return waitUntil([&] { return std::ranges::count(sessionStates(), state) > 0; });
  }

 private:
  // See `Conversation`. On a full disk the script stays as it is.
  void scriptSetup(const std::string& lines) const {
    static_cast<void>(platform::replaceFile(desktop.state.folder + "/ZVCore/Setup.script", lines));
  }
};

}  // namespace test
