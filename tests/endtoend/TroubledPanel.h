#pragma once

#include <signal.h>

#include <filesystem>
#include <ostream>

#include "host/companions/SessionWork.h"
#include "platform/FileContent.h"
#include "sessions/SessionTypes.h"
#include "tests/endtoend/UsedPanel.h"

namespace test {

// A product that the download manager installs.
inline constexpr char kAlpha[] = "AAAA_1.0";
// A product that "Setup" installs.
inline constexpr char kBeta[] = "BBBB_1.0";

// A companion of the plug-in that doesn't do what it is asked.
struct Fault {
  std::string name;
  std::string row;  // the product whose work fails
  // The message that isn't answered as usual, or a script for "Setup".
  std::string request = "";
  std::string reply = "";
  const char* result = "";  // the name of the later message that tells of the failure
  YELMUtils::XmlFields details = {};
  bool keepsTurn = false;       // other products have to wait until the user has decided
  int installerError = 0;       // the exit code of the interface layer's installer
  bool isProgressLate = false;  // a report of the download's progress is still on its way

  // Tells the plug-in that the work of this native session has failed.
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

// Returns a line of a script for "Setup": it answers the request with this result.
inline std::string response(const std::string& request, const std::string& result) {
  return request + " <ZVSetupMsg><MsgName>" + request +
         "Response</MsgName><MsgData><sessionID>1</sessionID>" + result +
         "</MsgData></ZVSetupMsg>\n";
}
// Returns a line of a script for "Setup": it accepts the request, and does nothing.
inline std::string acceptance(const std::string& request) {
  return response(request, "<status>success</status>");
}
// Returns a line of a script for "Setup": it refuses the request.
inline std::string refusal(const std::string& request) {
  return response(request, "<status>failed</status><errorCode>105</errorCode>");
}
// Returns a line of a script for "Setup": after the request, it reports progress of this type.
inline std::string progress(const std::string& request, velto::ProductsPanel::ZVProgressType type,
                            const std::string& details) {
  return request +
         " <ZVSetupMsg><MsgName>zvpimProgressCallback</MsgName><MsgData><sessionID>1</sessionID>"
         "<progressType>" +
         std::to_string(static_cast<int>(type)) + "</progressType>" + details +
         "</MsgData></ZVSetupMsg>\n";
}
// Returns a script by which "Setup" accepts the request, and then fails with this error code.
inline std::string failure(const std::string& request, velto::ProductsPanel::ZVProgressType type,
                           int code) {
  return acceptance(request) +
         progress(request, type, "<errorCode>" + std::to_string(code) + "</errorCode>");
}
// Returns a line of a script for "Setup": it reports progress of the work that has already failed.
inline std::string lateProgress(const std::string& request) {
  return progress(request, velto::ProductsPanel::ZVProgressType::RUNNING,
                  "<overallProgressPercentage>40</overallProgressPercentage>");
}

// A panel whose companions may have faults. In the end, no "Setup" may be left running.
class TroubledPanel : public UsedPanel {
 protected:
  void TearDown() override {
    UsedPanel::TearDown();
    EXPECT_TRUE(waitUntil([this] { return setups().empty(); }));
  }

  // Has the fault happen from now on.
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
        // The interface layer has taken the work, but doesn't go on with it.
        desktop.state.sessions.beginWork(session, message);
      }
      return fault.reply;
    });
  }
  // Ends this fault, and all faults of "Setup" and of the interface layer's installer.
  void repair(const Fault& fault) {
    scriptSetup("");
    desktop.state.installerError = 0;
    desktop.replaceAnswer(fault.request, {});
  }

  // Returns the ids of all processes of this panel's "Setup".
  std::vector<pid_t> setups() const {
    std::vector<pid_t> setups;
    for (const auto& process : std::filesystem::directory_iterator("/proc")) {
      if (contentOf(process.path() / "cmdline").starts_with(desktop.state.folder)) {
        setups.push_back(std::stoi(process.path().filename()));
      }
    }
    return setups;
  }

  // Waits until a session has been in this state. False when that takes too long.
  bool waitForState(const std::string& state) {
    return waitUntil([&] { return std::ranges::count(sessionStates(), state) > 0; });
  }

 private:
  // Sets the script for "Setup", which `Conversation` explains. On a full disk the old script
  // stays.
  void scriptSetup(const std::string& lines) const {
    static_cast<void>(platform::replaceFile(desktop.state.folder + "/ZVCore/Setup.script", lines));
  }
};

}  // namespace test
