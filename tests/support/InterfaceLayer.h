#pragma once

#include <algorithm>
#include <set>
#include <string>

#include "tests/support/ScriptedHost.h"

namespace test {

// What the interface layer says about a product that is installed.
constexpr char kInstalled[] = "<result><installed>true</installed></result>";

// The message with which the interface layer reports that it has done an operation for a session.
// `elements` is what the message says besides the session's key.
struct DoneJob {
  const char* operation;
  const char* result;
  const char* elements;
};
inline constexpr DoneJob kDoneJobs[] = {
    {"prepareNewDownload", "DowloadPrepared", "<fileSize>8</fileSize>"},
    {"startDownload", "DownloadProgress", "<isComplete>true</isComplete>"},
    {"resumeCurrentDownload", "DownloadProgress", "<isComplete>true</isComplete>"},
    {"performPostDownloadAction", "ExtractionProgress", "<isComplete>true</isComplete>"},
    {"acquireDeployementLock", "DeploymentLockUpdate", ""},
    {"startInstallation", "InstallProgress", "<isComplete>true</isComplete>"},
    {"resumeCurrentInstallation", "InstallProgress", "<isComplete>true</isComplete>"},
    {"downloadUpdates", "UpdateDownloadProgress",
     "<result>success</result><downloadComplete>true</downloadComplete>"},
    {"installUpdates", "UpdateInstallProgress",
     "<result>success</result><installComplete>true</installComplete>"},
};

// Whether one of the message's elements contains exactly this text.
inline bool asksAbout(const velto::ProductsPanel::MessageObject& message, const std::string& text) {
  return message.xmlData.find(">" + text + "<") != std::string::npos;
}

// From now on, the interface layer says that the products with these codes are installed. They are
// installer codes or, for products that aren't ZORB, package codes. The set isn't copied: it may
// change later.
inline void answerInstalled(ScriptedHost& host, const std::set<std::string>& codes) {
  for (const char* question :
       {"getIfProdInstalledInLang", "getIfProdInstalled", "getIfNonZorbProdInstalled"}) {
    host.answer(question, [&codes](const velto::ProductsPanel::MessageObject& message) {
      const auto isAsked = [&](const std::string& code) { return asksAbout(message, code); };
      return std::ranges::any_of(codes, isAsked) ? kInstalled : "";
    });
  }
}

}  // namespace test
